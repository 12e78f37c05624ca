/*
 * Maps a counted record to the path and query of the page where it opens. Tasks, follow-ups and
 * documents have rules of their own, and the other kinds are looked up in a table. An id that is
 * not a UUID or a kind without a page gives null, and useCockpit then offers nothing to open.
 */
import type { BiEntityType } from '@/api/bi/bi-analytics';
import { asUuid } from '@/shared/random';
import type { PageLocation } from '@/shared/reminder-items';

const RECORD_PAGES: Readonly<Partial<Record<BiEntityType, PageLocation>>> = {
  CONTACT: { path: '/sales/contacts' },
  CONTRACT: { path: '/sales/commercial', query: { tab: 'contracts' } },
  CUSTOMER: { path: '/sales/customers' },
  INVOICE: { path: '/sales/invoices' },
  LEAD: { path: '/sales/leads' },
  OPPORTUNITY: { path: '/sales/opportunities' },
  PAYMENT: { path: '/sales/commercial', query: { tab: 'payments' } },
  VISIT: { path: '/sales/visits' },
};
/**
 * A follow-up on another kind of subject, such as CONTACT, opens nowhere.
 */
const FOLLOWED = ['CUSTOMER', 'LEAD', 'OPPORTUNITY'];
const DOCUMENT_PAGES: Readonly<Record<string, string>> = {
  ANNOUNCEMENT: '/office/announcements',
  LOG: '/office/logs',
};

/** A record behind a figure; follow-ups and documents tell their kind in one of their codes. */
export interface CountedRecord {
  entityId: string;
  entityType: string;
  source?: string;
  status?: string;
}

/** Where a record opens; whether the user may go there is another question. */
export function biDrillRoute(record: CountedRecord): null | PageLocation {
  const { entityType, source = '', status = '' } = record;
  const entityId = asUuid(record.entityId);
  if (!entityId) return null;
  if (entityType === 'FOLLOW_UP') {
    // For a follow-up the id is that of its subject, and the status carries the subject's type.
    const query = { subjectId: entityId, subjectType: status };
    return FOLLOWED.includes(status) ? { path: '/sales/follow-ups', query } : null;
  }
  if (entityType === 'OFFICE_TASK') return { path: '/office/tasks', query: { taskId: entityId } };
  if (entityType === 'OFFICE_DOCUMENT') {
    // A source without an entry, such as WEEKLY, goes to the reports page.
    const own = Object.hasOwn(DOCUMENT_PAGES, source) ? DOCUMENT_PAGES[source] : undefined;
    return { path: own ?? '/office/reports', query: { entityId } };
  }
  if (!Object.hasOwn(RECORD_PAGES, entityType)) return null;
  const page = RECORD_PAGES[entityType as BiEntityType];
  // Builds a new object, so the shared table stays unchanged; the entry's own query, such as the
  // contracts tab, is kept beside the id.
  return page ? { ...page, query: { ...page.query, entityId } } : null;
}
