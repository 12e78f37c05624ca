import type { Gateway } from '../../core/types';
import { registerOfficeInboxes } from './office-inboxes';
import { registerSalesInbox } from './sales-inbox';
import { registerWaitingWork } from './waiting-work';

export function registerReminders(gateway: Gateway): void {
  registerSalesInbox(gateway);
  registerOfficeInboxes(gateway);
  registerWaitingWork(gateway);
}
