/*
 * Decides which actions a row offers: the history for every record, the stage step only where
 * canEdit holds, and the follow-up only if the caller allows it.
 */
import type { OpportunityRecord } from '@/api/sales/opportunity-records';

export type OpportunityActionKey = 'FOLLOWUP' | 'HISTORY' | 'STAGE';

/** What the menu of a row offers. */
export function opportunityRowActions(
  { canEdit }: OpportunityRecord,
  { followUps }: { followUps: boolean },
): { key: OpportunityActionKey; label: string }[] {
  return [
    { key: 'HISTORY', label: '阶段历史' },
    ...(canEdit ? [{ key: 'STAGE', label: '推进阶段' } as const] : []),
    ...(followUps ? [{ key: 'FOLLOWUP', label: '跟进' } as const] : []),
  ];
}
