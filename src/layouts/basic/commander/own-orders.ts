import { shallowReactive } from 'vue';

import type { EventLog } from './event-log';

interface OwnOrder {
  /** The end of the session's log when it was given */
  after: number;
  /** The instructions that the log has gained by it: none by an answer */
  turns: 0 | 1;
}

/**
 * Tells what the user has ordered since this page was loaded from what waits from earlier, or was
 * ordered in another browser.
 */
export function createOwnOrders() {
  const last = shallowReactive(new Map<string, OwnOrder>());

  return {
    isOwn(sessionId: string, log: EventLog): boolean {
      const order = last.get(sessionId);
      if (!order) return false;
      const later = log.filter(
        ({ eventType, sequence }) => eventType === 'USER_TURN' && sequence > order.after,
      );
      return later.length <= order.turns;
    },
    note: (sessionId: string, order: OwnOrder) => void last.set(sessionId, order),
  };
}
