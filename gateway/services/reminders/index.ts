import type { Gateway } from '../../core/types';
import { registerOfficeInboxes } from './office-inboxes';
import { registerSalesInbox } from './sales-inbox';

export function registerReminders(gateway: Gateway): void {
  registerSalesInbox(gateway);
  registerOfficeInboxes(gateway);
}
