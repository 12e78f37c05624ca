/*
 * Builds two tables of text cells for contracts, each with its header as the first row. One has a
 * row for each contract line, the other a row for each instalment that is not voided, which the
 * caller supplies through a function. Number and currency are repeated from the contract on each
 * row, missing optional texts become empty cells, and without contracts only the header remains.
 */
import type { PaymentPlanInstalment } from '../../../src/api/sales/payment-plans';
import type { StoredTrade } from '../trade/trade-book';

type Contract = StoredTrade<'contracts'>;

/** What was sold, line by line */
export const lineTable = (contracts: readonly Contract[]): string[][] => [
  ['合同', '产品', '规格', '数量', '单位', '单价', '让利%', '小计', '币种'],
  ...contracts.flatMap(({ fields }) =>
    fields.lines.map((line) => [
      fields.number,
      line.productName ?? '',
      line.specification ?? '',
      line.quantity,
      line.unitName,
      line.unitPrice,
      line.discountRate,
      line.lineAmount,
      fields.currency,
    ]),
  ),
];

/** What is to be paid by when, without what was stopped */
export const planTable = (
  contracts: readonly Contract[],
  plansOf: (contract: Contract) => readonly PaymentPlanInstalment[],
): string[][] => [
  ['合同', '期次', '到期日期', '计划金额', '未收金额', '币种', '收款方式', '备注'],
  ...contracts.flatMap((contract) =>
    plansOf(contract)
      .filter(({ status }) => status !== 'VOIDED')
      .map((plan) => [
        contract.fields.number,
        String(plan.sequenceNumber),
        plan.dueDate,
        plan.plannedAmount,
        plan.outstandingAmount,
        contract.fields.currency,
        plan.paymentMethod ?? '',
        plan.remark ?? '',
      ]),
  ),
];
