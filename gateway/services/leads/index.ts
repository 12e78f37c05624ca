import type { Gateway } from '../../core/types';
import { followUpSubjects } from '../follow-ups';
import { registerLeadActions } from './lead-actions';
import { leadBook } from './lead-book';
import { registerLeadBulkPreviews } from './lead-bulk-previews';
import { registerLeadContactValues } from './lead-contact-values';
import { registerLeadExports } from './lead-exports';
import { registerLeadRecords } from './lead-records';
import { registerLeadSources } from './lead-sources';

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
  registerLeadContactValues(gateway);
  registerLeadSources(gateway);
  registerLeadExports(gateway);
}
