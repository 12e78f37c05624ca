/*
 * Puts a contract into words and into numbers from one set of ContractFacts: contractSections
 * yields the sections of the written document, contractSheets the sheets of its workbook. Both
 * print the total, the total in words and the line amounts as they are handed in, so these have to
 * agree before either is called. The sections open with the parties and the priced lines, then
 * take their clauses either from standard wording or from the lines of a master. The sheets repeat
 * the priced lines with live formulas, whose column letters and row numbers depend on the layout
 * built here.
 */
import type { DocumentSection } from '../../../src/api/document-preview';
import type { ContractDocumentGeneration } from '../../../src/api/sales/contract-documents';
import type { PaymentPlanDraft } from '../../../src/api/sales/payment-plans';
import type { ContractLine } from '../../../src/api/sales/trade-record-fields';
import { currencyName, currencySign } from '../../../src/shared/money';
import { centsOf, groupedAmount, moneyText } from '../../core/money';
import { firstRowOf, type Sheet, type SheetCell } from '../../core/workbook';
import { paidRate, plainNumber } from './quotation-text';

type Instalment = PaymentPlanDraft & { sequenceNumber: number };

export interface ContractFacts {
  /** Label and value, as far as they are known */
  buyer: [label: string, value: string][];
  /**
   * Fills the first row of the parties table by itself, so the pairs in buyer need not repeat it.
   */
  buyerName: string;
  currency: string;
  lines: readonly ContractLine[];
  number: string;
  plans: readonly Instalment[];
  /** Where the seller is paid, as far as somebody wrote it */
  sellerAccount: string;
  sellerName: string;
  title: string;
  /**
   * Printed as given. Nothing here adds up the lines to check it, although the workbook stores it
   * beside a SUM formula.
   */
  total: string;
  /**
   * The total in words. It is not derived from total here, so whoever changes one must change the
   * other.
   */
  uppercase: string;
}

/**
 * Shared by the document table and the product sheet. The order fixes the letters in the formulas:
 * D is quantity, F unit price, G the percentage paid, H the line amount. Moving a column means
 * changing the formulas and the spans too.
 */
const headersIn = (currency: string) => [
  '序号',
  '产品名称',
  '规格说明',
  '数量',
  '单位',
  `单价（${currencyName(currency)}）`,
  '折扣',
  `小计（${currencyName(currency)}）`,
];

const standardTerms = {
  deliveryTerms: '合同生效后按双方约定的地点与日期交付，买方在到货后 5 个工作日内完成验收。',
  warrantyTerms: '质保期自验收合格之日起 12 个月，期内免费维修与技术支持。',
};

/** The text of a contract; with a master of the tenant its words follow the facts. */
export function contractSections(
  facts: ContractFacts,
  terms: Partial<ContractDocumentGeneration>,
  masterLines: readonly string[] | undefined,
): DocumentSection[] {
  const { currency, lines, number, sellerAccount, title, total, uppercase } = facts;
  // Gives a heading with its paragraph, or nothing at all for empty text, so an unused clause
  // leaves no bare heading behind.
  const clause = (heading: string, text: string | undefined): DocumentSection[] =>
    text
      ? [
          { heading, kind: 'HEADING' },
          { kind: 'PARAGRAPH', text },
        ]
      : [];
  // With a master, the standard delivery and warranty wording is not used; terms that no single
  // master line contains whole are added under heading four, and if none are left over that
  // heading disappears. Without a master, an empty delivery or warranty term falls back to the
  // standard text, while empty special clauses are dropped.
  const own: DocumentSection[] = masterLines
    ? [
        { heading: '三、合同条款', kind: 'HEADING' },
        ...masterLines.map((text): DocumentSection => ({ kind: 'PARAGRAPH', text })),
        ...clause('四、补充约定', unplaced(terms, masterLines).join('\n')),
      ]
    : [
        ...clause('三、交付与验收', terms.deliveryTerms || standardTerms.deliveryTerms),
        ...clause('四、维保与技术支持', terms.warrantyTerms || standardTerms.warrantyTerms),
        ...clause(
          '五、保密、不可抗力与争议解决',
          '双方对合同内容保密；因不可抗力不能履约的一方应及时通知对方；争议协商不成的，提交卖方所在地人民法院管辖。',
        ),
        ...clause('六、补充约定', terms.specialClauses),
      ];
  return [
    { heading: title, kind: 'HEADING' },
    { kind: 'PARAGRAPH', text: `合同编号：${number}` },
    { heading: '一、签约双方', kind: 'HEADING' },
    {
      kind: 'TABLE',
      rows: [['甲方（买方）', facts.buyerName], ...facts.buyer, ['乙方（卖方）', facts.sellerName]],
    },
    { heading: '二、标的与价款', kind: 'HEADING' },
    {
      headers: headersIn(currency),
      kind: 'TABLE',
      rows: [
        ...lines.map((line, nth) => [
          String(nth + 1),
          line.productName ?? '',
          line.specification || '按产品标准规格',
          plainNumber(line.quantity),
          line.unitName,
          groupedAmount(line.unitPrice),
          `${paidRate(line)}%`,
          groupedAmount(line.lineAmount),
        ]),
        [`含税总价（大写）：${uppercase}`, `${currencySign(currency)}${groupedAmount(total)}`],
      ],
    },
    ...(sellerAccount
      ? [{ kind: 'PARAGRAPH' as const, text: `乙方收款账户：${sellerAccount}` }]
      : []),
    ...own,
    ...['甲方', '乙方'].map((party): DocumentSection => ({
      kind: 'PARAGRAPH',
      text: `${party}（盖章）：\n授权代表（签字）：\n日期：`,
    })),
  ];
}

/** What was agreed on beyond a master that has no place for it */
const unplaced = (
  { deliveryTerms, specialClauses, warrantyTerms }: Partial<ContractDocumentGeneration>,
  lines: readonly string[],
) =>
  [deliveryTerms, warrantyTerms, specialClauses].filter(
    (text) => text && !lines.some((line) => line.includes(text)),
  );

/** The lines and, if there are any, the instalments, with formulas that count. */
export function contractSheets(facts: ContractFacts): Sheet[] {
  const { buyerName, currency, lines, number, plans, sellerName, title, total, uppercase } = facts;
  const headers = headersIn(currency);
  const banners = [
    `${title} 明细附表`,
    `合同编号：${number}`,
    `甲方：${buyerName}\u3000乙方：${sellerName}`,
  ];
  // Must get the same banners and headers as the sheet below, because the formulas count rows from
  // here. With a first row of 5 and two lines, last is 6 and the total reads SUM(H5:H6).
  const first = firstRowOf({ banners, headers });
  const last = first + lines.length - 1;
  // The spans are keyed by index into rows, counted from zero: with two lines, index 2 is the
  // total and index 3 the note. The total's label covers seven columns so that its amount lands in
  // column H, below the figures it sums.
  const products: Sheet = {
    banners,
    headers,
    name: '产品明细',
    rows: [
      ...lines.map((line, nth): SheetCell[] => {
        const row = first + nth;
        return [
          { value: String(nth + 1) },
          line.productName ?? '',
          line.specification || '按产品标准规格',
          { value: line.quantity },
          line.unitName,
          { money: true, value: line.unitPrice },
          { value: paidRate(line) },
          { formula: `ROUND(D${row}*F${row}*G${row}/100,2)`, money: true, value: line.lineAmount },
        ];
      }),
      [
        `含税总价（大写）：${uppercase}`,
        { formula: `SUM(H${first}:H${last})`, money: true, value: total },
      ],
      ['单价、折扣与小计均为含税价，小计按两位小数四舍五入。'],
    ],
    spans: { [lines.length]: [7, 1], [lines.length + 1]: [8] },
  };
  return plans.length > 0 ? [products, planSheet(plans, currency)] : [products];
}

function planSheet(plans: readonly Instalment[], currency: string): Sheet {
  // Added up in whole cents as bigint, so no rounding creeps in. This is the sum of the
  // instalments and not the contract total. The sheet has no banners, so its data starts in row 2:
  // three instalments give SUM(C2:C4).
  const planned = moneyText(plans.reduce((sum, plan) => sum + centsOf(plan.plannedAmount), 0n));
  return {
    headers: ['期次', '付款条件', `金额（${currencyName(currency)}）`, '计划日期'],
    name: '付款计划',
    rows: [
      ...plans.map((plan): SheetCell[] => [
        { value: String(plan.sequenceNumber) },
        plan.remark ?? '',
        { money: true, value: plan.plannedAmount },
        plan.dueDate,
      ]),
      ['合计', '', { formula: `SUM(C2:C${plans.length + 1})`, money: true, value: planned }, ''],
    ],
  };
}
