/*
 * Connects leads with the rest of the gateway: it offers them as subjects for follow-ups and
 * registers the lead routes with the pages they belong to.
 */
import { forPages } from '../../core/page-rights';
import type { Gateway } from '../../core/types';
import { followUpSubjects } from '../follow-ups';
import { registerLeadActions } from './lead-actions';
import { isOpenLead, leadBook } from './lead-book';
import { registerLeadBulkPreviews } from './lead-bulk-previews';
import { registerLeadContactValues } from './lead-contact-values';
import { registerLeadExports } from './lead-exports';
import { registerLeadRecords } from './lead-records';
import { registerLeadSources } from './lead-sources';

const api = '/crm-api/v1';

/** Where leads are shown beside their own page */
const further = {
  [`${api}/lead-records`]: ['/overview', '/sales/inbound', '/sales/marketing'],
  [`${api}/lead-records/:id`]: ['/sales/customers', '/sales/follow-ups', '/sales/opportunities'],
  [`${api}/leads`]: ['/overview'],
  [`${api}/leads/:id/owner-history`]: ['/sales/workbench'],
};

export function registerLeads(gateway: Gateway): void {
  const book = gateway.part(leadBook);
  // A function is added instead of a list, so each call reads the leads and the user's rights as
  // they are then. Disabled or closed leads stay in the result but cannot be written to; deleted
  // ones are left out.
  gateway.part(followUpSubjects).push((user) =>
    book
      .ofTenant(user.tenantId ?? '')
      .filter((stored) => !stored.control.deleted && book.accessOf(stored, user).canRead)
      .map((stored) => ({
        canWrite: book.accessOf(stored, user).canEdit && isOpenLead(stored),
        name: stored.lead.name,
        subjectId: stored.lead.id,
        subjectType: 'LEAD',
      })),
  );
  // New lead routes belong on this gateway too; registered on the plain one, they would miss the
  // page list given here.
  const own = forPages(gateway, ['/sales/leads'], further);
  registerLeadRecords(own);
  registerLeadActions(own);
  registerLeadBulkPreviews(own);
  registerLeadContactValues(own);
  registerLeadSources(own);
  registerLeadExports(own);
}
