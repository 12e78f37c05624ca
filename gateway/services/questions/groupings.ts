/*
 * Holds the ways a figure can be split, with the wording that asks for one and the metric codes it
 * fits. Several entries share the SOURCE dimension, so the family pattern decides which of them
 * belongs to a given code. splits brings the two conditions together for a grouping and a metric.
 */
import type { BiDimension } from '../../../src/api/bi/bi-analytics';
import { metrics } from '../metrics/metric-definitions';
import type { MetricCode } from '../metrics/metric-definitions';

/** A way to split a figure. One dimension is something else for each kind of record. */
export interface Grouping {
  dimension: BiDimension;
  /** What the codes of its figures begin with; any unless given */
  family?: RegExp;
  name: string;
  words: RegExp;
}

/**
 * The term counts with a lead word before it or 分布 after it: 按产品, 各个产品 and 产品分布 match, a bare 产品
 * does not.
 */
const grouping = (
  name: string,
  dimension: BiDimension,
  spoken: string,
  family?: RegExp,
): Grouping => ({
  dimension,
  family,
  name,
  words: new RegExp(`(?:按|各个?|每个?)(?:${spoken})|(?:${spoken})分布`),
});

export const groupings: readonly Grouping[] = [
  grouping('来源', 'SOURCE', '来源|渠道', /^(LEAD|POOL)/),
  grouping('方式', 'SOURCE', '方式|跟进方式', /^FOLLOW/),
  grouping('满意度', 'SOURCE', '满意度', /^VISIT/),
  grouping('状态', 'STATUS', '状态|阶段'),
  grouping('产品', 'PRODUCT', '产品'),
  grouping('月', 'MONTH', '月'),
  grouping('日', 'DAY', '日|天'),
  grouping('币种', 'SOURCE', '币种', /^(OPPORTUNITY|CONTRACT|INVOICE)/),
  {
    ...grouping('负责人', 'OWNER', ''),
    words:
      /(?:按|各个?|每个?)(?:负责人|人员|员工|销售|同事|人)|(?:负责人|人员|员工|销售|个人)?排(?:名|行榜?)/,
  },
];

export const groupingNamed = (wanted: string): Grouping | undefined =>
  groupings.find(({ name }) => name === wanted);

/**
 * The metric must list the dimension and its code must fit the family. A code beginning with
 * FOLLOW can pass for 方式 but not for 来源, though both stand for SOURCE.
 */
export function splits({ dimension, family }: Grouping, code: MetricCode): boolean {
  const { dimensions }: { dimensions: readonly BiDimension[] } = metrics[code];
  return dimensions.includes(dimension) && (family?.test(code) ?? true);
}
