/*
 * Turns one metric's report into a CSV response: a head with name, period, value and query time,
 * then a breakdown by group where there is one, then a row for each counted record. The metric
 * book is asked twice with the same code, user and query, once for the report and once for the
 * records, so both halves answer the same question. The query is used as it comes; the export
 * route checks it beforehand.
 */
import type { BiQuery } from '../../../src/api/bi/bi-analytics';
import {
  biEntityTypeLabel,
  biSourceLabel,
  biStatusLabel,
  classificationOf,
} from '../../../src/records/bi-record-labels';
import { directory } from '../../core/directory';
import { conflict } from '../../core/error';
import { csvFileOf } from '../../core/spreadsheet';
import type { Gateway, GatewayUser } from '../../core/types';
import { metricBook } from '../metrics/metric-book';
import type { MetricCode } from '../metrics/metric-definitions';

const mostRows = 10_000;

/** The figure as it is shown, then every record that it counts. */
export function figureFile(gateway: Gateway) {
  const book = gateway.part(metricBook);
  const people = gateway.part(directory);
  const nameOf = (userId: string) => people.nameOf(userId) ?? '未分配';

  return (code: MetricCode, user: GatewayUser, query: BiQuery): Response => {
    const { definition, generatedAt, groups = [], value } = book.report(code, user, query);
    const found = book.recordsOf(code, user, query);
    // Exactly 10,000 records still export, while 10,001 are refused before any content is built,
    // so nobody gets a file that was quietly cut short.
    if (found.length > mostRows) {
      throw conflict(`结果超过${mostRows}行，请缩小统计期间或范围后再导出。`);
    }
    const content = csvFileOf([
      ['指标', definition.name],
      ['统计期间', `${query.start} 至 ${query.end}（止日不含）`],
      ['指标值', String(value ?? '无'), definition.monetary ? query.currency : definition.unit],
      ['查询时间', generatedAt],
      [],
      ...(groups.length > 0 ? [['分组', '指标值', '明细记录数']] : []),
      ...groups.map((group) => [
        groupName(code, query, group.key),
        String(group.value),
        String(group.records),
      ]),
      ...(groups.length > 0 ? [[]] : []),
      ['业务记录', '业务类型', '负责人', '状态', '来源/分类', '业务日', '指标值'],
      ...found.map(({ day, entityType, label, owner, source, status, value: part }) => [
        label,
        biEntityTypeLabel(entityType),
        nameOf(owner),
        biStatusLabel(entityType, status),
        biSourceLabel(entityType, source),
        day,
        part,
      ]),
    ]);
    return new Response(content, { headers: { 'Content-Type': content.type } });
  };

  function groupName(code: MetricCode, { dimension }: BiQuery, key: string): string {
    if (dimension === 'OWNER') return nameOf(key);
    if (dimension !== 'SOURCE' && dimension !== 'STATUS') return key || '未提供';
    const kind = dimension === 'SOURCE' ? 'source' : 'status';
    // A key without a classification is shown as it is, and an empty one as 未提供.
    return classificationOf(code, kind, key) ?? (key || '未提供');
  }
}
