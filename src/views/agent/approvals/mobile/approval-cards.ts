/*
 * Prepares approval insights for the mobile list: the filter by type with its removable chip, the
 * order of the types, and the card for one item. Card and chip take their words from the shared
 * labels, so a type is called the same in both.
 */
import type { ApprovalInsightItem, ApprovalInsightType } from '@/api/agent/approval-insights';
import type { ListCondition } from '@/records/mobile/list';
import type { RecordCard } from '@/records/mobile/list/record-card';
import { textOrDash } from '@/shared/display-format';
import { formatMoney } from '@/shared/money';
import { formatShanghaiDateTime } from '@/shared/shanghai-time';

import { APPROVAL_INSIGHT_TYPE_LABELS, formatWaitingHours } from '../approval-insight-texts';

export interface ApprovalFilters {
  /** What waits is not asked for by the tiers of sales records. */
  dataScope?: never;
  /**
   * Empty stands for all types, and then no chip is shown.
   */
  type: '' | ApprovalInsightType;
}

/** In the order of the buttons with their counts */
export const APPROVAL_INSIGHT_TYPE_ORDER: readonly ApprovalInsightType[] = Object.freeze([
  'CONTRACT',
  'INVOICE',
  'PAYMENT',
  'OFFICE',
]);

/**
 * CONTRACT, for example, gives 待审批合同.
 */
export const waitingLabel = (type: ApprovalInsightType) =>
  `待审批${APPROVAL_INSIGHT_TYPE_LABELS[type]}`;

/** Chosen by the buttons with the counts */
export const APPROVAL_CONDITIONS: readonly ListCondition<ApprovalFilters>[] = [
  {
    chip: ({ type }) =>
      type
        ? {
            fullLabel: `类别 ${waitingLabel(type)}`,
            key: 'type',
            label: waitingLabel(type),
            // Returns a new filter object with the type emptied and leaves the other filters as
            // they were.
            remove: (rest) => ({ ...rest, type: '' }),
          }
        : undefined,
    key: 'type',
  },
];

function formatInsightAmount({
  amount,
  currency,
}: Pick<ApprovalInsightItem, 'amount' | 'currency'>): string {
  // Zero is a known amount and is formatted; null and undefined are not finite numbers and become
  // the dash.
  return Number.isFinite(amount) ? formatMoney(amount, currency || 'CNY') : '—';
}

/**
 * The reference stands both in the title and in the first field, trimmed, or as the placeholder
 * when there is none. A type without a label is titled 审批, so an unknown kind still gets a card.
 */
export function approvalInsightCard(item: ApprovalInsightItem): RecordCard {
  const { reference, submittedAt, type, waitingSeconds } = item;
  const name = textOrDash(reference?.trim());
  return {
    fields: [
      { label: '关联记录', value: name },
      { label: '金额', numeric: true, value: formatInsightAmount(item) },
      { label: '提交时间', numeric: true, value: formatShanghaiDateTime(submittedAt) },
      { label: '已等待', numeric: true, value: formatWaitingHours(waitingSeconds) },
    ],
    tags: [],
    title: `${APPROVAL_INSIGHT_TYPE_LABELS[type] ?? '审批'} · ${name}`,
  };
}
