/*
 * Checks the metrics of an appraisal and turns the values entered for them into scores and a
 * weighted total. Both paths go through the same points calculation, so a metric is tried under
 * its method before anyone scores by it. Numbers are bigints in fixed decimal units, which keeps
 * sums exact.
 */
import type { HrMetric } from '../../../src/api/hr/record-fields';
import { moneyText } from '../../core/money';
import { textOf } from '../../core/text-of';
import { divided, unitsOf } from './decimals';
import { refused } from './stored-record';

/**
 * 100.00 in hundredths, serving both as the full score and as the sum of the weights.
 */
const FULL = 100_00n;

/** The metrics as they were sent, or why they are not taken. */
export function checkMetrics(value: unknown, method: unknown): HrMetric[] {
  // Anything but an array counts as empty and is refused below.
  const metrics = (Array.isArray(value) ? value : []) as HrMetric[];
  if (metrics.length === 0 || metrics.length > 30) throw refused('考核指标须为1至30项。');
  const names = new Set(metrics.map(({ name }) => textOf(name)));
  if (names.has('') || names.size < metrics.length) throw refused('指标名称须填写且不能重复。');
  const weight = metrics.reduce(
    (sum, metric) => sum + unitsOf(metric.weight, 2, `${metric.name}的权重`),
    0n,
  );
  if (weight !== FULL) throw refused('各指标权重合计须为100。');
  // Nobody can put them right once the reviewer scores by them.
  for (const metric of metrics) pointsOf(String(method), metric, '0');
  return metrics;
}

/** Of values by name those whose metric is still there */
export function valuesOf(metrics: unknown, values: object): Record<string, string> {
  const names = (metrics as HrMetric[]).map(({ name }) => name);
  return Object.fromEntries(Object.entries(values).filter(([name]) => names.includes(name)));
}

/** Each metric's score and all of them by weight, under the rules that the record was set up with. */
export function scoresOf(
  method: unknown,
  metrics: readonly HrMetric[],
  values: Record<string, string>,
) {
  const points = metrics.map((metric) => {
    const value = values[metric.name];
    if (!textOf(value)) throw refused(`请填写${metric.name}。`);
    return { metric, points: pointsOf(String(method), metric, value) };
  });
  // Points and weights are both in hundredths, so one factor of 100.00 is divided out: 80.00 at
  // weight 60 and 90.00 at weight 40 give 84.00.
  const total = points.reduce(
    (sum, entry) => sum + entry.points * unitsOf(entry.metric.weight, 2, '权重'),
    0n,
  );
  return {
    score: moneyText(divided(total, FULL)),
    scores: Object.fromEntries(points.map((entry) => [entry.metric.name, moneyText(entry.points)])),
  };
}

/** In hundredths of a point. */
function pointsOf(method: string, metric: HrMetric, value: unknown): bigint {
  if (method !== 'KPI' && method !== 'OKR') {
    const given = unitsOf(value, 2, `${metric.name}的评分`);
    if (given > FULL) throw refused(`${metric.name}的评分须在0到100之间。`);
    return given;
  }
  const units = (text: unknown, part = '') => unitsOf(text, 4, `${metric.name}${part}`);
  const actual = units(value);
  // A range is all or nothing, with both limits included.
  if (method === 'KPI' && metric.direction === 'RANGE') {
    const least = units(metric.minimum, '的区间下限');
    const most = units(metric.maximum, '的区间上限');
    return actual >= least && actual <= most ? FULL : 0n;
  }
  const target = units(metric.target, '的目标值');
  if (method === 'OKR') {
    const baseline = units(metric.baseline, '的基线');
    const way = target - baseline;
    // Progress is measured towards the target, whichever way it lies: from baseline 50 to target
    // 30, an actual 35 has gone 15 of 20, which is 75.00.
    const gone = way < 0n ? baseline - actual : actual - baseline;
    return atMost(way === 0n ? FULL : ratio(gone, way < 0n ? -way : way), FULL);
  }
  const most = unitsOf(metric.maxScore, 2, `${metric.name}的评分上限`);
  // With DOWN less is better, so the fraction is turned over: target 10 and actual 8 give 125.00,
  // cut to the metric's own maximum. A zero divisor earns that maximum.
  const [part, whole] = metric.direction === 'DOWN' ? [target, actual] : [actual, target];
  return atMost(whole === 0n ? most : ratio(part, whole), most);
}

function ratio(part: bigint, whole: bigint): bigint {
  // Multiplying comes first because bigints hold no fractions. Moving away from the target earns
  // 0, not a negative score.
  return part <= 0n ? 0n : divided(part * FULL, whole);
}

const atMost = (value: bigint, most: bigint) => (value > most ? most : value);
