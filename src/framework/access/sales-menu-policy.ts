import { canAccessPath, hasButtonGrant } from './crm-visibility';
import { hasMenuPermission } from './menu-permission';
import { navigationSnapshot } from './navigation-grant';

const SALES_WRITE_BUTTONS: ReadonlyMap<string, string> = new Map([
  ['/sales/leads', 'CRM_LEAD_WRITE'],
  ['/sales/customers', 'CRM_CUSTOMER_WRITE'],
  ['/sales/customer-operations', 'CRM_CUSTOMER_WRITE'],
  ['/sales/contacts', 'CRM_CONTACT_WRITE'],
  ['/sales/opportunities', 'CRM_OPPORTUNITY_WRITE'],
  ['/sales/follow-ups', 'CRM_FOLLOWUP_WRITE'],
  ['/sales/commercial', 'CRM_TRADE_WRITE'],
  ['/sales/invoices', 'CRM_INVOICE_WRITE'],
  ['/sales/visits', 'CRM_VISIT_WRITE'],
  ['/sales/marketing', 'CRM_MARKETING_MANAGE'],
]);

/** Whether the user may write on a sales page. */
export function canWriteSalesRoute(path: string): boolean {
  const button = SALES_WRITE_BUTTONS.get(path);
  return button !== undefined && hasMenuPermission(navigationSnapshot.value, path, button);
}

/** Unlike the write test, this and the next follow pages that come with another one's menu. */
export function isSalesRouteVisible(path: string): boolean {
  return path.startsWith('/sales/') && canAccessPath(path);
}

export function hasSalesRouteButton(path: string, buttonCode: string): boolean {
  return path.startsWith('/sales/') && hasButtonGrant(path, buttonCode);
}
