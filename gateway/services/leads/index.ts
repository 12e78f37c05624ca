import type { Gateway } from '../../core/types';
import { followUpSubjects } from '../follow-ups';
import { registerLeadActions } from './lead-actions';
import { leadBook } from './lead-book';
import { registerLeadBulkPreviews } from './lead-bulk-previews';
import { registerLeadRecords } from './lead-records';

export function registerLeads(gateway: Gateway): void {
  const book = gateway.part(leadBook);
  gateway.part(followUpSubjects).push((user) =>
    book
      .ofTenant(user.tenantId ?? '')
      .filter((stored) => !stored.control.deleted && book.accessOf(stored, user).canRead)
      .map((stored) => ({
        canWrite:
          book.accessOf(stored, user).canEdit &&
          stored.control.enabled &&
          ['NEW', 'QUALIFIED'].includes(stored.lead.status),
        name: stored.lead.name,
        subjectId: stored.lead.id,
        subjectType: 'LEAD',
      })),
  );
  registerLeadRecords(gateway);
  registerLeadActions(gateway);
  registerLeadBulkPreviews(gateway);
}
