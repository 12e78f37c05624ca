/*
 * Drafts a readable explanation for an answer given earlier. The reports kept in its snapshot are
 * the subject and fill both basis and draft. Fresh reports from the metric book serve for
 * comparison: with the same query to notice changes since, and with an earlier period to show how
 * things were before.
 */
import type { BiMetricReport } from '../../../src/api/bi/bi-analytics';
import { addDays, daysBetween, shanghaiDayOf } from '../../../src/shared/shanghai-time';
import { directory } from '../../core/directory';
import type { Gateway, GatewayUser } from '../../core/types';
import { analysisBook } from '../managed-ai/analysis-book';
import type { Findings } from '../managed-ai/analysis-book';
import { metricBook } from '../metrics/metric-book';
import { metricCode } from '../metrics/metric-definitions';
import { figureOf, shownReport } from './figures-shown';
import { isStock } from './inquiry';
import { snapshotBook } from './snapshots';

/** Explains the figures of an answer: what they count, what stands out, how they were before. */
export function offerExplanations(gateway: Gateway): void {
  const metrics = gateway.part(metricBook);
  const people = gateway.part(directory);
  const snapshots = gateway.part(snapshotBook);

  gateway.part(analysisBook).offer('BI_QUERY_EXPLANATION', {
    read: (id, user): Findings => {
      const reports = snapshots.find(id, user);
      // Raw values are compared, before any formatting. The draft keeps telling the figures of the
      // answer, and a change is mentioned under missing.
      const changed = reports.flatMap((report) => {
        const now = again(report, user, report.query);
        return now && now.value !== report.value ? `${nameOf(now)}现为${figureOf(now)}。` : [];
      });
      return {
        basis: reports.map((report) => ({
          cited: true,
          text: `${nameOf(report)}：${figureOf(report)}。${report.definition.rule}`,
        })),
        draft: [
          '【结论】',
          ...reports.map(
            (report) => `${nameOf(report)}：${figureOf(report)}${before(report, user)}。`,
          ),
          ...reports.flatMap(standsOut),
        ].join('\n'),
        missing: changed.length > 0 ? [`提问之后数据有变化：${changed.join('')}`] : [],
      };
    },
    title: '指标解读',
  });

  function again(
    { definition }: BiMetricReport,
    user: GatewayUser,
    query: BiMetricReport['query'],
  ): BiMetricReport | undefined {
    const code = metricCode(definition.code);
    return code && metrics.report(code, user, query);
  }

  /** Against as many days before; stock has no such past. */
  function before(report: BiMetricReport, user: GatewayUser): string {
    const { generatedAt, query } = report;
    const code = metricCode(report.definition.code);
    if (!code || isStock(code) || code === 'CUSTOMER_FORGOTTEN') return '';
    const tomorrow = addDays(shanghaiDayOf(generatedAt), 1);
    // A period still running is compared by the days gone so far. For December, asked on the 18th,
    // that is 18 days, set against 2026-11-13 to 2026-11-30.
    const passed = daysBetween(query.start, query.end < tomorrow ? query.end : tomorrow) ?? 0;
    const period = { end: query.start, start: addDays(query.start, -passed) };
    // A period that has not begun gives no positive number of days and so no comparison.
    const last = passed > 0 && again(report, user, { ...query, ...period });
    return last ? `；此前${passed}天为${figureOf(last)}` : '';
  }

  function standsOut(report: BiMetricReport): string[] {
    // The shown report is used for its readable keys. Only the first group is mentioned, so the
    // order of the groups decides what stands out.
    const [first] = shownReport(report, people.nameOf).groups ?? [];
    // Without records the share would divide by zero.
    if (!first || report.records === 0) return [];
    // The share is one of records, not of value, even for amounts: 3 of 8 give 38%.
    const share = Math.round((first.records / report.records) * 100);
    return [`${nameOf(report)}中，“${first.key}”有${first.records}条记录，占${share}%。`];
  }
}

const nameOf = ({ definition }: BiMetricReport): string => definition.name;
