/*
 * Freezes a fixed set of sales metrics for a period and shapes them into the text and the workbook
 * of a summary. frozenFigures reads the metric book once per metric; textOf and sheetsOf work from
 * the frozen result and do not query again, so both documents show the same figures. namesOnly
 * holds the amounts in the user's own prose against that same result. Metrics and values are
 * matched by position throughout.
 */
import type { BiGroup, BiQuery } from '../../../src/api/bi/bi-analytics';
import { formatBiValue, isBiMoneyMetric } from '../../../src/api/bi/bi-format';
import type { BiSummaryRequest, FrozenMetric } from '../../../src/api/bi/summary-documents';
import type { DocumentSection } from '../../../src/api/document-preview';
import { sameDecimal } from '../../../src/shared/display-format';
import { roundDecimal } from '../../../src/shared/money';
import { directory } from '../../core/directory';
import type { Gateway, GatewayUser } from '../../core/types';
import { firstRowOf } from '../../core/workbook';
import type { Sheet, SheetCell } from '../../core/workbook';
import { metricBook } from '../metrics/metric-book';
import type { MetricCode } from '../metrics/metric-definitions';

/**
 * This order carries over to the metrics, the totals, the values of each person and the columns of
 * the sheet.
 */
const counted: readonly MetricCode[] = [
  'LEAD_NEW',
  'CUSTOMER_NEW',
  'OPPORTUNITY_COUNT',
  'CONTRACT_COUNT',
  'CONTRACT_AMOUNT',
  'PAYMENT_AMOUNT',
];

interface Frozen {
  metrics: FrozenMetric[];
  /** What each person reached, in the order of the metrics */
  people: { name: string; values: string[] }[];
  /**
   * The totals as plain numbers in text, in the order of the metrics. The formatted ones would not
   * do for cells or for comparing amounts.
   */
  values: string[];
}

/** Its period is known to be sound. */
export type SummaryRequest = BiSummaryRequest &
  Required<Pick<BiSummaryRequest, 'endDateExclusive' | 'startDate'>>;

interface Summary {
  periodLabel: string;
  pool: Frozen;
  reportCode: string;
  reportTitle: string;
  request: SummaryRequest;
}

/** The figures of a period as they are at this moment. */
export function frozenFigures(gateway: Gateway) {
  const metrics = gateway.part(metricBook);
  const people = gateway.part(directory);

  return (user: GatewayUser, request: SummaryRequest): Frozen => {
    const { currency, endDateExclusive: end, scope, startDate: start } = request;
    // Grouped by owner, a single report yields both the total and the share of each person.
    const query: BiQuery = { currency, dimension: 'OWNER', end, scope, start };
    const reports = counted.map((code) => metrics.report(code, user, query));
    // The union over all reports: someone with one new lead and no contract still gets a row, with
    // 0 in the other columns.
    const owners = new Set(reports.flatMap(({ groups = [] }) => groups.map(({ key }) => key)));
    const valueOf = (groups: readonly BiGroup[] = [], owner: string) =>
      String(groups.find(({ key }) => key === owner)?.value ?? 0);
    return {
      metrics: reports.map(({ definition: { code, name, unit }, value }) => ({
        formattedValue: formatBiValue(value, code),
        metricKey: code,
        metricLabel: name,
        unit: isBiMoneyMetric(code) ? currency : unit,
      })),
      people: [...owners].map((owner) => ({
        name: people.nameOf(owner) ?? '未分配',
        values: reports.map(({ groups }) => valueOf(groups, owner)),
      })),
      values: reports.map(({ value }) => String(value ?? 0)),
    };
  };
}

export function textOf({ periodLabel, pool, reportCode, ...rest }: Summary): DocumentSection[] {
  const { reportTitle, request } = rest;
  return [
    { heading: reportTitle, kind: 'HEADING' },
    { kind: 'PARAGRAPH', text: `报告编号：${reportCode}\n统计周期：${periodLabel}` },
    { heading: '一、核心指标', kind: 'HEADING' },
    {
      headers: ['指标', '数值', '单位'],
      kind: 'TABLE',
      rows: pool.metrics.map(({ formattedValue, metricLabel, unit }) => [
        metricLabel,
        formattedValue,
        unit,
      ]),
    },
    ...listed('二、经营亮点', request.executiveHighlights),
    ...listed('三、风险预警与下阶段行动', request.riskAndActions),
  ];
}

function listed(heading: string, lines: readonly string[]): DocumentSection[] {
  // An empty list joins to an empty string, which || replaces with the default sentence, so the
  // heading never stands alone.
  const text = lines.map((line, nth) => `${nth + 1}. ${line}`).join('\n') || '本期未填写。';
  return [
    { heading, kind: 'HEADING' },
    { kind: 'PARAGRAPH', text },
  ];
}

/** The sums are formulas over the rows above them, where they add up at all. */
export function sheetsOf({ periodLabel, pool, reportTitle }: Summary): Sheet[] {
  const banners = [reportTitle, `统计周期：${periodLabel}`];
  const titleOf = ({ metricKey, metricLabel, unit }: FrozenMetric) =>
    isBiMoneyMetric(metricKey) ? `${metricLabel}（${unit}）` : metricLabel;
  const headers = ['负责人', ...pool.metrics.map(titleOf)];
  // firstRowOf must get the same banners and headers as the sheet below, or the formulas would
  // point at other rows. With a first row of 4 and three people, the last row is 6.
  const first = firstRowOf({ banners, headers });
  const last = first + pool.people.length - 1;
  const cellOf = (value: string, nth: number): SheetCell => ({
    money: isBiMoneyMetric(pool.metrics[nth]?.metricKey ?? ''),
    value,
  });
  // The frozen total goes along as the value of the cell beside the formula. Without people there
  // are no rows to sum, so the value stands alone.
  const totalOf = (value: string, nth: number): SheetCell => {
    // 66 is the character code of B, since column A holds the names: the first metric sums column
    // B, the sixth column G. Single letters reach only to Z.
    const column = String.fromCharCode(66 + nth);
    const formula = pool.people.length > 0 ? `SUM(${column}${first}:${column}${last})` : undefined;
    return { ...(cellOf(value, nth) as Exclude<SheetCell, string>), formula };
  };
  return [
    {
      banners,
      headers,
      name: '负责人业绩',
      rows: [
        ...pool.people.map(({ name, values }) => [name, ...values.map(cellOf)]),
        ['合计', ...pool.values.map(totalOf)],
      ],
    },
  ];
}

/** By how many places a figure is shorter in such a unit */
const shorter: Readonly<Record<string, number>> = { 万: 4, 亿: 8 };

/** Whether every amount in what the user wrote is one of the frozen figures, as exact as written. */
export function namesOnly(pool: Frozen, request: BiSummaryRequest): boolean {
  // Both the totals and the values of single people may be quoted.
  const known = [pool, ...pool.people].flatMap(({ values }) => values);
  // Two kinds of amount are picked out: a number followed by 万, 亿 or 元, and a bare number of at
  // least five digits or commas. Smaller bare numbers, such as 3 visits or 12%, are not compared.
  // Text without amounts passes.
  return [...request.executiveHighlights, ...request.riskAndActions]
    .flatMap((line) => [
      ...line.matchAll(/(\d[\d,]*(?:\.\d+)?)\s*([万亿元])|\d[\d,]{4,}(?:\.\d+)?/g),
    ])
    .every(([whole, amount = whole, unit = '']) => {
      // The known value is shifted and rounded to the precision the user chose. For 12.3万 that is
      // four places and one decimal: 123456.00 becomes 12.3456, then 12.3, and matches, whereas
      // 12.4万 does not.
      const decimals = amount.split('.')[1]?.length ?? 0;
      const places = shorter[unit] ?? 0;
      return known.some((value) =>
        sameDecimal(roundDecimal(`${value}e-${places}`, decimals), amount),
      );
    });
}
