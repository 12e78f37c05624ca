/*
 * Describes how to look for leads, customers, contacts and opportunities by keyword. Each entry
 * asks its own service for a short first page and turns the answer into the same form of hit, so
 * that the search can treat them alike. Entries are kept by page path, and the exported list
 * follows the order of `SEARCHED_PAGES`.
 */
import type { CrmRequestConfig } from '@/api/request';
import { queryContactRecordsApi } from '@/api/sales/contact-records';
import { listCustomerRecordsApi } from '@/api/sales/customer-records';
import { listLeadRecordsApi } from '@/api/sales/leads';
import { queryOpportunityRecordsApi } from '@/api/sales/opportunity-records';
import { opportunityStageLabel } from '@/records/sales/opportunity-stages';
import { lookupCrmEnum } from '@/shared/crm-enum';
import { SEARCHED_PAGES } from '@/shared/phone-links';
import { formatShanghaiDateTime } from '@/shared/shanghai-time';

export interface RecordHit {
  /** What tells it from others of the same name */
  facts: string;
  id: string;
  name: string;
  status: string;
}

export interface SearchKind {
  /**
   * `config` is handed on to the request as it is; through it the search passes the signal that
   * can abort the call.
   */
  find: (
    keyword: string,
    config: CrmRequestConfig,
  ) => Promise<{ hits: readonly RecordHit[]; total: number }>;
  label: string;
  /** The page that opens its records */
  path: string;
}

/**
 * Only the page size asked for, not a limit on `total`: with 23 matches, 5 are requested while the
 * total still says 23.
 */
const SHOWN = 5;

/**
 * Drops empty parts before joining, so `facts('A', null, 'B')` gives `A · B` without a stray
 * separator.
 */
const facts = (...texts: (null | string | undefined)[]) => texts.filter(Boolean).join(' · ');

/**
 * With literal paths in `SEARCHED_PAGES`, the compiler demands an entry for each of them.
 */
const kinds: Record<(typeof SEARCHED_PAGES)[number], Omit<SearchKind, 'path'>> = {
  '/sales/leads': {
    async find(keyword, config) {
      const query = { deleted: false, keyword, page: 1, size: SHOWN };
      const { items, total } = await listLeadRecordsApi(query, config);
      const hits = items.map(({ lead: { createdAt, id, name, sourceType, status } }) => ({
        facts: facts(
          lookupCrmEnum('leadSource', sourceType).label,
          formatShanghaiDateTime(createdAt),
        ),
        id,
        name,
        status: lookupCrmEnum('leadStatus', status).label,
      }));
      return { hits, total };
    },
    label: '线索',
  },
  '/sales/customers': {
    async find(keyword, config) {
      const query = { keyword, scope: 'ACCESSIBLE' } as const;
      const { items, total } = await listCustomerRecordsApi(query, 1, SHOWN, config);
      const hits = items.map(({ customer: { customerNumber, id, name, status } }) => ({
        facts: facts(customerNumber),
        id,
        name,
        status: lookupCrmEnum('customerStatus', status).label,
      }));
      return { hits, total };
    },
    label: '客户',
  },
  '/sales/contacts': {
    async find(keyword, config) {
      const { items, total } = await queryContactRecordsApi({ keyword }, 1, SHOWN, config);
      // An active contact gets an empty status, so that only the exception is marked. Any status
      // other than `ACTIVE` reads as disabled.
      const hits = items.map(({ contact, customerName }) => ({
        facts: facts(customerName, contact.businessRole),
        id: contact.id,
        name: contact.displayName,
        status: contact.status === 'ACTIVE' ? '' : '已停用',
      }));
      return { hits, total };
    },
    label: '联系人',
  },
  '/sales/opportunities': {
    async find(keyword, config) {
      const { items, total } = await queryOpportunityRecordsApi({ keyword }, 1, SHOWN, config);
      const hits = items.map(({ customerName, opportunity: { id, name, stage } }) => ({
        facts: facts(customerName),
        id,
        name,
        status: opportunityStageLabel(stage),
      }));
      return { hits, total };
    },
    label: '商机',
  },
};

/**
 * The path is also the key by which the search finds a group again, so it has to be unique among
 * the kinds.
 */
export const SEARCH_KINDS: readonly SearchKind[] = SEARCHED_PAGES.map((path) => ({
  ...kinds[path],
  path,
}));
