import type { ContactRecord } from '@/api/sales/contact-records';
import { contactMenuActions, followUpQuickAction, type RecordQuickAction } from '@/records/sales';
import type { RecordMenuAction } from '@/records/mobile/list/record-card';

/** A follow-up of the contact's customer. */
export function contactQuickAction(
  { access, contact }: ContactRecord,
  { followUp }: { followUp: boolean },
): RecordQuickAction | undefined {
  const offered = contact.status === 'ACTIVE' && followUp && access.canEdit;
  return offered ? followUpQuickAction(contact.displayName) : undefined;
}

/** The "more" sheet of a card; the contact's page has editing in its header instead. */
export function contactListActions(record: ContactRecord): RecordMenuAction[] {
  const editable = record.canEdit && record.contact.status === 'ACTIVE';
  return [...(editable ? [{ key: 'edit', label: '编辑' }] : []), ...contactMenuActions(record)];
}
