/*
 * Decides which actions the menu of a record offers. Each kind has a fixed list of pairs, a
 * condition and an action; the pairs whose condition holds are kept in their order and reduced to
 * the action. Conditions combine the actions listed on the record with the user's right to
 * maintain it.
 */
import type { BusinessRecord, BusinessRecordAction } from '@/api/sales/trade-records';
import { TRADE_IN_USE_TEXTS } from '@/api/sales/trade-rules';
import type { RecordMenuAction } from '@/records/mobile/list/record-card';

import type { TradeMobileKind } from './trade-texts';

export type TradeActionKey =
  'cancel' | 'complete' | 'deactivate' | 'edit' | 'history' | 'plans' | 'submit' | 'void';

export interface OfferedAction extends RecordMenuAction {
  key: TradeActionKey;
}

/** What the user may do with a record, in the order of its menu. */
export function tradeDetailActions(
  kind: TradeMobileKind,
  { actions, inUse }: Pick<BusinessRecord, 'actions' | 'inUse'>,
  maintain: boolean,
): OfferedAction[] {
  // Both are needed: without the right to maintain, even an action that the record lists is not
  // offered.
  const may = (action: BusinessRecordAction) => maintain && actions.includes(action);
  // A record in use keeps its void entry even when VOID is not among its actions, so the user sees
  // it disabled with the reason in place of finding it gone.
  const voids = may('VOID') || (maintain && inUse === true);
  const voiding: OfferedAction = {
    ...(inUse && { disabled: true, hint: TRADE_IN_USE_TEXTS[kind] }),
    group: 'danger',
    key: 'void',
    label: '作废',
  };
  // Entries marked true only look at something, so a reader without the right to maintain still
  // gets them: plans and history for a contract, history alone for a payment or a visit, and
  // nothing for a product.
  const offers: Record<TradeMobileKind, [offered: boolean, OfferedAction][]> = {
    contracts: [
      [may('EDIT'), { key: 'edit', label: '编辑' }],
      [may('SUBMIT'), { key: 'submit', label: '提交审批' }],
      [true, { group: 'related', key: 'plans', label: '回款计划与记录' }],
      [true, history],
      [voids, voiding],
    ],
    payments: [
      [may('EDIT'), { key: 'edit', label: '编辑' }],
      [may('SUBMIT'), { key: 'submit', label: '提交审批' }],
      [true, history],
      [voids, voiding],
    ],
    products: [
      [may('EDIT'), { key: 'edit', label: '编辑产品' }],
      [may('DEACTIVATE'), { group: 'danger', key: 'deactivate', label: '停用产品' }],
    ],
    visits: [
      [may('COMPLETE'), { key: 'complete', label: '完成回访' }],
      [true, history],
      [may('CANCEL'), { group: 'danger', key: 'cancel', label: '取消回访' }],
    ],
  };
  return offers[kind].filter(([offered]) => offered).map(([, action]) => action);
}

const history: OfferedAction = { group: 'history', key: 'history', label: '状态历史' };
