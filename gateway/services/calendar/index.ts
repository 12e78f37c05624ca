import type { Gateway } from '../../core/types';
import { registerBusinessEvents } from './business-events';
import { registerEventSharing } from './event-sharing';
import { callOffHandedOverEvents } from './handed-over-events';
import { registerPersonalEvents } from './personal-events';
import { registerVisitEvents } from './visit-events';

/** One book of events behind the office service and the sales service. */
export function registerCalendar(gateway: Gateway): void {
  registerEventSharing(gateway);
  registerVisitEvents(gateway);
  registerPersonalEvents(gateway);
  registerBusinessEvents(gateway);
  callOffHandedOverEvents(gateway);
}
