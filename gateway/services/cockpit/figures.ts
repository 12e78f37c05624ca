/*
 * Adds the routes for the sales metrics: the catalogue, an overview, a single report, its paged
 * details and its export. Where the path names a metric, askedMetric resolves the name first,
 * checkedQuery then tests the body against the dimensions of that metric, and only after both is
 * the metric book asked. The route prefix, the reader rights, checkedQuery and detailPage are also
 * used by the other cockpit modules.
 */
import type {
  BiDetailItem,
  BiDetailPage,
  BiMetricDefinition,
  BiMetricReport,
  BiQuery,
} from '../../../src/api/bi/bi-analytics';
import { isValidBiQuery } from '../../../src/api/bi/bi-query';
import { shanghaiClock } from '../../../src/shared/date-range';
import { invalid, notFound } from '../../core/error';
import { pageOf } from '../../core/paging';
import type { Gateway } from '../../core/types';
import { governanceAudit } from '../configuration/governance-audit';
import { metricBook } from '../metrics/metric-book';
import { definitionOf, metricCode, metrics } from '../metrics/metric-definitions';
import type { MetricCode } from '../metrics/metric-definitions';
import type { MetricRecord } from '../metrics/metric-records';
import { figureFile } from './figure-file';

export const cockpitPath = '/crm-api/v1/bi';
export const cockpitReaders = { buttons: ['CRM_BI_READ'], pages: ['/bi/reports'] };

/** The catalogue of figures, their values, and the records behind them. */
export function registerFigures(gateway: Gateway): void {
  const audit = gateway.part(governanceAudit);
  const book = gateway.part(metricBook);
  const fileOf = gateway.part(figureFile);
  const codes = Object.keys(metrics) as MetricCode[];

  gateway.get<never, BiMetricDefinition[]>(
    `${cockpitPath}/catalog`,
    () => codes.map(definitionOf),
    cockpitReaders,
  );

  gateway.post<BiQuery, BiMetricReport[]>(
    `${cockpitPath}/overview`,
    ({ body, user }) => {
      // One query serves all metrics here, so the dimension that was sent is overwritten;
      // checkedQuery without a definition accepts NONE alone.
      const query = checkedQuery({ ...body, dimension: 'NONE' });
      return codes.map((code) => book.report(code, user, query));
    },
    cockpitReaders,
  );

  gateway.post<BiQuery, BiMetricReport>(
    `${cockpitPath}/reports/:metric`,
    ({ body, params, user }) => {
      const code = askedMetric(params.metric);
      return book.report(code, user, checkedQuery(body, definitionOf(code)));
    },
    cockpitReaders,
  );

  gateway.post<BiQuery, BiDetailPage>(
    `${cockpitPath}/reports/:metric/details`,
    ({ body, params, query, user }) => {
      const code = askedMetric(params.metric);
      const found = book.recordsOf(code, user, checkedQuery(body, definitionOf(code)));
      return detailPage(found, query, gateway.clock.now());
    },
    cockpitReaders,
  );

  gateway.post<BiQuery>(
    `${cockpitPath}/reports/:metric/export`,
    ({ body, params, user }) => {
      const code = askedMetric(params.metric);
      // The file is built before the audit note, so an export refused for its size throws here and
      // leaves no note behind.
      const file = fileOf(code, user, checkedQuery(body, definitionOf(code)));
      audit.note(user, { action_type: 'BI_EXPORT_PREPARED', entity_kind: '经营驾驶舱' });
      // The later buttons replace those of cockpitReaders: an export asks for CRM_BI_EXPORT
      // instead of CRM_BI_READ, with the pages unchanged.
      return file;
    },
    { ...cockpitReaders, buttons: ['CRM_BI_EXPORT'] },
  );
}

export function askedMetric(name: string | undefined): MetricCode {
  const code = metricCode(name);
  if (!code) throw notFound('没有这项指标。');
  return code;
}

/**
 * The period and currency are tested before the dimension, so a query with both faults is answered
 * with the first. The query comes back unchanged, which lets callers wrap it in place.
 */
export function checkedQuery(
  query: BiQuery,
  { dimensions }: Pick<BiMetricDefinition, 'dimensions'> = { dimensions: ['NONE'] },
): BiQuery {
  if (!isValidBiQuery(query)) {
    throw invalid({}, '请选择有效起止日（结束日不含、最多366日）和三位币种。');
  }
  if (!dimensions.includes(query.dimension)) throw invalid({}, '该指标不支持这种分组方式。');
  return query;
}

export function detailPage(
  found: readonly MetricRecord[],
  asked: URLSearchParams,
  now: number,
): BiDetailPage {
  const { items, total } = pageOf(found, asked);
  const generatedAt = shanghaiClock(now).replace('T', ' ');
  return { generatedAt, items: items.map(detailOf), total };
}

/**
 * Only currency and product are held back. Everything else passes through, so a field added to
 * MetricRecord would reach the client as well.
 */
const detailOf = ({ currency: _, product: __, ...item }: MetricRecord): BiDetailItem => item;
