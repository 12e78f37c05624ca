import type { RecordEntity } from './record-files';

/** The pages on which the right to sensitive content is granted, by kind of record. */
export const RECORD_FILE_MENU_PATHS: Readonly<Record<RecordEntity, string>> = {
  CONTACT: '/sales/contacts',
  CONTRACT: '/sales/commercial',
  CUSTOMER: '/sales/customers',
  FOLLOWUP: '/sales/follow-ups',
  INVOICE: '/sales/invoices',
  LEAD: '/sales/leads',
  OPPORTUNITY: '/sales/opportunities',
  PAYMENT: '/sales/commercial',
  PRODUCT: '/sales/commercial',
  VISIT: '/sales/visits',
};
