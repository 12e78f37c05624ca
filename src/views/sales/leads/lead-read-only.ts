/*
 * Puts into words why a lead is read-only: nothing without a reason, a notice with the deletion
 * and retention dates for a deleted lead, and otherwise the text listed for the reason or a
 * general one.
 */
import { LEAD_READ_ONLY_TEXTS } from '@/api/sales/lead-rules';
import type { LeadRecord } from '@/api/sales/leads';
import { deletedRecordNotice } from '@/records/deleted-record';

function deletedLeadNotice(
  { control, restoreExpired }: Pick<LeadRecord, 'control' | 'restoreExpired'>,
  actorName: string,
): string {
  const { deletedAt, retainUntil } = control;
  const expired = restoreExpired === true;
  return deletedRecordNotice({ actorName, deletedAt, expired, retainUntil, subject: '线索' });
}

/** Why the user cannot maintain a lead, or the empty text. */
export function leadReadOnlyText(record: LeadRecord, deletedByName: string): string {
  const { readOnlyReason: reason } = record;
  if (!reason) return '';
  if (reason === 'DELETED') return deletedLeadNotice(record, deletedByName);
  return LEAD_READ_ONLY_TEXTS[reason] ?? '当前只读。';
}
