/*
 * Lays out a quotation as a sheet and tells what changed between two rounds. quotationSheet puts
 * the banners on top, then the lines, the total and the notes, and gives each amount both as a
 * formula and as the value already worked out. lineDiffsOf pairs the lines of two rounds by
 * product and leaves it to changeOf to name the difference. The small helpers turn a contract's
 * discount into the rate that quotations show, and back into a full price.
 */
import type { QuotationDiff } from '../../../src/api/sales/sales-documents';
import type { ContractLine } from '../../../src/api/sales/trade-record-fields';
import { sameDecimal } from '../../../src/shared/display-format';
import { capitalAmount } from '../../core/capital-amount';
import { centsOf, lineAmount, moneyText } from '../../core/money';
import { firstRowOf, type Sheet } from '../../core/workbook';
import type { MasterText } from './master-file';

/** A line of a contract, as the quotation tells it */
export interface QuotedLine extends ContractLine {
  code: string;
  remark: string;
}

/** The part of the price that is paid: quotations name it, contracts name the part taken off. */
export const paidRate = ({ discountRate }: Pick<ContractLine, 'discountRate'>): string =>
  plainNumber(moneyText(10_000n - centsOf(discountRate)));

/** 12.50 reads 12.5, 12.00 reads 12; 120 stays 120. */
export const plainNumber = (text: string) =>
  text.includes('.') ? text.replace(/\.?0+$/, '') : text;

/**
 * Priced anew without the discount, so it is rounded like any other line; adding the discount back
 * to lineAmount could be a cent off.
 */
export const fullAmount = (line: ContractLine) => lineAmount({ ...line, discountRate: '0' });

/**
 * The formulas name columns by letter, so the order of the headers is fixed: D quantity, E price,
 * F paid rate, G subtotal. In the total row the first cell spans six columns, which puts the sum
 * under G. Spans are keyed by position in rows, from 0: with 3 lines the total is 3 and the notes
 * start at 4, each across all 8 columns.
 */
export function quotationSheet(
  lines: readonly QuotedLine[],
  texts: {
    master?: MasterText;
    notes: readonly string[];
    titles: readonly string[];
    total: string;
  },
): Sheet {
  const { master, total } = texts;
  const banners = master ? master.before : texts.titles;
  const notes = [...(master?.after ?? []), ...texts.notes];
  const headers = [
    '产品编码',
    '产品名称',
    '单位',
    '数量',
    '单价（元）',
    '折扣率%',
    '小计（元）',
    '备注',
  ];
  // Row number in the finished sheet, which moves with the number of banners. If it is 5, three
  // lines fill rows 5 to 7, the second multiplies D6, E6 and F6, and the total sums G5:G7.
  const first = firstRowOf({ banners, headers });
  const last = first + lines.length - 1;
  return {
    banners,
    headers,
    name: '报价明细',
    rows: [
      ...lines.map((line, nth) => [
        line.code,
        line.productName ?? '',
        line.unitName,
        { value: line.quantity },
        { money: true, value: line.unitPrice },
        { value: paidRate(line) },
        {
          formula: `ROUND(D${first + nth}*E${first + nth}*F${first + nth}/100,2)`,
          money: true,
          value: line.lineAmount,
        },
        line.remark,
      ]),
      [
        `含税总额（大写）：${capitalAmount(total)}`,
        { formula: `SUM(G${first}:G${last})`, money: true, value: total },
        '',
      ],
      ...notes.map((note) => [note]),
    ],
    spans: {
      [lines.length]: [6, 1, 1],
      ...Object.fromEntries(notes.map((_, nth) => [lines.length + 1 + nth, [8]])),
    },
  };
}

/** What has changed between two rounds, line by line. */
export function lineDiffsOf(
  base: readonly QuotedLine[],
  target: readonly QuotedLine[],
): QuotationDiff['lineDiffs'] {
  // The newer round comes first, so products follow its order and the removed ones stand at the
  // end.
  const ids = new Set([...target, ...base].map(({ productId }) => productId));
  return [...ids].flatMap((id) => {
    const [before, after] = [base, target].map((lines) =>
      lines.find(({ productId }) => productId === id),
    );
    // Name and code are taken from the newer round; a removed product has them only in the older
    // one.
    const line = after ?? before;
    const changeType = changeOf(before, after);
    if (!line || !changeType) return [];
    // A missing side counts as 0.00. A new line of 30.00 gives a delta of 30.00, a removed line of
    // 50.00 one of minus 50.00.
    const [baseLineAmount = '0.00', targetLineAmount = '0.00'] = [
      before?.lineAmount,
      after?.lineAmount,
    ];
    return [
      {
        baseLineAmount,
        changeType,
        deltaAmount: moneyText(centsOf(targetLineAmount) - centsOf(baseLineAmount)),
        productName: line.productName ?? '',
        skuCode: line.code,
        targetLineAmount,
      },
    ];
  });
}

function changeOf(before: QuotedLine | undefined, after: QuotedLine | undefined): string {
  if (!before) return '新增';
  if (!after) return '移除';
  // An empty result means unchanged, and lineDiffsOf then leaves the product out. A different
  // remark or name alone is not a change; several changes are named together.
  const changes = [
    !sameDecimal(before.quantity, after.quantity) && '数量调整',
    !sameDecimal(before.unitPrice, after.unitPrice) && '单价调整',
    !sameDecimal(before.discountRate, after.discountRate) && '折扣调整',
  ];
  return changes.filter(Boolean).join('、');
}
