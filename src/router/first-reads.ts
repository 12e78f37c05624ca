/*
 * Maps a layout and an address to the request addresses that belong to them; the table is plain
 * data and sends nothing itself. A key is the layout, one space and the address, as in 'desktop
 * /office/tasks'. The address may carry a query: 'desktop /sales/commercial?tab=contracts' stands
 * beside the entry without one and names contracts where that one names products. The type checks
 * the layout at the front but not the address behind it, so a mistyped address compiles. A key
 * without an entry, such as 'mobile /profile', gives undefined at run time, although the type
 * promises an array.
 */
import type { LayoutMode } from '@/shell/layout-decision';

/**
 * The member list without a query, which desktop entries such as '/sales/customers' and
 * '/sales/workbench' use, while phone entries take the variant below. One constant keeps the
 * spelling equal wherever it is listed; a change here also reaches the variant, which is built
 * from it. Both constants have to stand above the table, because its arrays are filled as the
 * module loads and a const that is read before its own line throws. A page need not read the
 * members in both layouts: 'desktop /bi/reports' lists them after the catalog, 'mobile
 * /bi/reports' lists the catalog alone.
 */
const COLLEAGUES = '/v1/sales-assignment-members';
/**
 * Becomes '/v1/sales-assignment-members?includeDepartmentNames=true', so as text it differs from
 * the plain list even though the path is the same. 'mobile /sales/leads', for example, holds this
 * address and then '/v1/lead-records?deleted=false&page=1&size=20'. The order of query parameters
 * counts in the same way: 'desktop /office/logs' puts scope and status before kind, 'mobile
 * /office/logs' puts kind and page before scope, and the two strings differ though their
 * parameters and values agree. Empty parameters such as 'keyword=' are part of the text too, so
 * neither sort nor shorten these addresses to make them look alike.
 */
const COLLEAGUES_BY_DEPARTMENT = `${COLLEAGUES}?includeDepartmentNames=true`;

/** What a page reads as soon as it opens, word by word; a journey tells which line is no longer true. */
export const firstReads: Readonly<Record<`${LayoutMode} ${string}`, readonly string[]>> = {
  'desktop /agent/approvals': ['/crm-agent/v1/agent-insights/approvals?scope=SELF'],
  'mobile /agent/approvals': ['/crm-agent/v1/agent-insights/approvals?scope=SELF'],
  'desktop /agent/operator-orchestration': [
    '/crm-agent/v1/assistant/commander/operator-orchestration/workspace',
  ],
  'mobile /agent/operator-orchestration': [
    '/crm-agent/v1/assistant/commander/operator-orchestration/workspace',
  ],
  'desktop /agent/reports': ['/crm-agent/v1/agent-drafts/sales-reports?page=0&scope=SELF&size=20'],
  'mobile /agent/reports': ['/crm-agent/v1/agent-drafts/sales-reports?page=0&scope=SELF&size=20'],
  'desktop /agent/sales-intelligence': ['/crm-agent/v1/intelligence/capabilities'],
  'mobile /agent/sales-intelligence': ['/crm-agent/v1/intelligence/capabilities'],
  'desktop /bi/reports': ['/v1/bi/catalog', COLLEAGUES],
  'mobile /bi/reports': ['/v1/bi/catalog'],
  'desktop /channels/accounts': [
    '/crm-channel/v1/channel-security/bindings',
    '/crm-channel/v1/channel-security/oauth-configuration',
  ],
  'desktop /channels/conversations': [
    '/crm-channel/v1/channel-accounts',
    '/crm-channel/v1/conversations',
    '/crm-channel/v1/channel-security/bindings',
    '/crm-channel/v1/channel-security/directory',
  ],
  'mobile /channels/conversations': [
    '/crm-channel/v1/channel-accounts',
    '/crm-channel/v1/conversations',
    '/crm-channel/v1/channel-security/bindings',
    '/crm-channel/v1/channels/conversation-unread',
  ],
  'mobile /hr/employees': ['/crm-hr/v1/hr/records?kind=EMPLOYEE&keyword=&page=1&scope=ALL&size=20'],
  'desktop /office/announcements': [
    '/crm-office/v1/office-content/documents?keyword=&scope=ALL&status=&kind=ANNOUNCEMENT&page=1&size=20',
  ],
  'mobile /office/announcements': [
    '/crm-office/v1/office-content/documents?keyword=&kind=ANNOUNCEMENT&page=1&scope=ALL&size=20&status=',
  ],
  'desktop /office/approvals': [
    '/crm-workflow/v1/approval-tasks/capabilities',
    '/crm-workflow/v1/approvals',
    '/crm-workflow/v1/approval-tasks',
  ],
  'mobile /office/approvals': [
    '/crm-workflow/v1/approval-tasks/capabilities',
    '/crm-workflow/v1/approval-tasks?status=PENDING',
  ],
  'desktop /office/directory': [
    '/crm-office/v1/office-content/directory',
    '/foundation-api/admin/hr-master/work-contacts/directory/staffs',
  ],
  'mobile /office/directory': ['/crm-office/v1/office-content/directory'],
  'desktop /office/logs': [
    '/crm-office/v1/office-content/documents?keyword=&scope=ALL&status=&kind=LOG&page=1&size=20',
  ],
  'mobile /office/logs': [
    '/crm-office/v1/office-content/documents?keyword=&kind=LOG&page=1&scope=ALL&size=20&status=',
  ],
  'desktop /office/reports': [
    '/crm-office/v1/office-content/documents?keyword=&scope=ALL&status=&kind=REPORT&page=1&size=20',
  ],
  'mobile /office/reports': [
    '/crm-office/v1/office-content/documents?keyword=&kind=REPORT&page=1&scope=ALL&size=20&status=',
  ],
  'desktop /office/tasks': ['/crm-office/v1/office-tasks?page=0&size=20'],
  'mobile /office/tasks': ['/crm-office/v1/office-tasks?page=0&size=20&status=OPEN'],
  'desktop /overview': [
    '/v1/leads',
    '/v1/accounts',
    '/v1/opportunities',
    '/v1/opportunity-records/summary',
  ],
  'mobile /overview': [
    '/v1/sales-workbench/todos?horizonDays=0&keyword=&page=1&poolRiskDays=7&scope=SELF&size=100&type=',
    '/v1/sales-workbench?horizonDays=7&limit=500',
  ],
  'desktop /profile': ['/admin/user/self-profile'],
  'desktop /projects/list': [
    '/crm-project/v1/projects?keyword=&owned=false&page=1&scope=ACTIVE&size=20',
  ],
  'mobile /projects/list': [
    '/crm-project/v1/projects?keyword=&owned=false&page=1&scope=ACTIVE&size=20',
  ],
  'desktop /sales/commercial': [
    '/v1/business-records/products/page?page=1&size=20',
    '/v1/business-records/options',
  ],
  'mobile /sales/commercial': [
    COLLEAGUES_BY_DEPARTMENT,
    '/v1/business-records/contracts/page?page=1&size=20',
    '/v1/business-records/options',
  ],
  'desktop /sales/commercial?tab=contracts': [
    '/v1/business-records/contracts/page?page=1&size=20',
    '/v1/business-records/options',
  ],
  'desktop /sales/contacts': [
    COLLEAGUES,
    '/v1/contact-records/page?page=1&size=20',
    '/v1/contact-records/customer-options',
  ],
  'mobile /sales/contacts': [
    COLLEAGUES_BY_DEPARTMENT,
    '/v1/contact-records/page?page=1&size=20',
    '/v1/contact-records/customer-options',
  ],
  'desktop /sales/customer-operations': ['/v1/accounts', '/v1/customer-pool'],
  'mobile /sales/customer-operations': [
    COLLEAGUES_BY_DEPARTMENT,
    '/v1/customer-pool/page?page=1&size=20',
  ],
  'desktop /sales/customers': [
    COLLEAGUES,
    '/v1/customer-records?keyword=&ownerUserId=&scope=ACCESSIBLE&status=&page=1&size=20',
  ],
  'mobile /sales/customers': [
    COLLEAGUES_BY_DEPARTMENT,
    '/v1/customer-records?scope=ACCESSIBLE&page=1&size=20',
  ],
  'desktop /sales/follow-ups': [COLLEAGUES, '/v1/follow-up-subjects'],
  'mobile /sales/follow-ups': [
    COLLEAGUES_BY_DEPARTMENT,
    '/v1/follow-up-subjects/page?page=1&size=20',
  ],
  'desktop /sales/inbound': [
    COLLEAGUES,
    '/v1/inbound-submissions?keyword=&page=1&size=20&status=',
    '/v1/inbound-sources?keyword=&page=1&size=100',
  ],
  'mobile /sales/inbound': [
    COLLEAGUES_BY_DEPARTMENT,
    '/v1/inbound-submissions?keyword=&page=1&size=20',
  ],
  'desktop /sales/invoices': [
    '/v1/business-records/invoices/page?page=1&size=20',
    '/v1/business-records/options',
  ],
  'mobile /sales/invoices': ['/v1/business-records/invoices/page?page=1&size=20'],
  'desktop /sales/leads': [
    '/v1/lead-records?deleted=false&keyword=&ownerUserId=&sourceType=&status=&page=1&size=20',
    '/v1/lead-file-capabilities',
  ],
  'mobile /sales/leads': [
    COLLEAGUES_BY_DEPARTMENT,
    '/v1/lead-records?deleted=false&page=1&size=20',
  ],
  'desktop /sales/marketing': ['/v1/marketing-records?page=1&size=20', COLLEAGUES],
  'mobile /sales/marketing': [COLLEAGUES_BY_DEPARTMENT, '/v1/marketing-records?page=1&size=20'],
  'desktop /sales/opportunities': [
    COLLEAGUES,
    '/v1/opportunity-records/page?page=1&size=20',
    '/v1/opportunity-records/customer-options',
  ],
  'mobile /sales/opportunities': [
    COLLEAGUES_BY_DEPARTMENT,
    '/v1/opportunity-records/page?page=1&size=20',
    '/v1/opportunity-records/customer-options',
  ],
  'desktop /sales/visits': [
    '/v1/business-records/visits/page?page=1&size=20',
    '/v1/business-records/options',
  ],
  'mobile /sales/visits': ['/v1/business-records/visits/page?page=1&size=20'],
  'desktop /sales/workbench': [
    COLLEAGUES,
    '/v1/sales-workbench/todos?horizonDays=7&keyword=&page=1&poolRiskDays=7&scope=SELF&size=20&type=',
  ],
  'mobile /sales/workbench': [
    '/v1/sales-workbench/todos?horizonDays=0&keyword=&page=1&poolRiskDays=7&scope=SELF&size=100&type=',
  ],
};
