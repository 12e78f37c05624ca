/*
 * Finds the business record and the visit behind one event and turns them into labelled places to
 * go. A read clears the former answer, asks for the two links one after the other and publishes
 * them together at the end; only followUp is set earlier, as soon as the business link is known.
 * The turn taken at the start is asked after each wait, so a read that was overtaken or cleared
 * stops without writing anything more.
 */
import { onScopeDispose, shallowRef } from 'vue';

import { getOfficeEventBusinessLinkApi } from '@/api/office/business-events';
import type { EventLinkKind, OfficeEvent } from '@/api/office/events';
import { getOfficeEventVisitLinkApi } from '@/api/office/visit-events';
import { normalizeRequestError } from '@/api/failures/request-error';
import { describeRequestFailure } from '@/api/failures/request-failure';
import { accessibleLocation } from '@/framework/access/palisk-routes';
import { useAccessStore } from '@/framework/stores';
import { createTurns } from '@/shared/late-answers';
import { entityRecordRoute, recordEntityLabel } from '@/shared/reminder-items';
import type { PageLocation } from '@/shared/reminder-items';

interface EventLink {
  key: EventLinkKind;
  label: string;
  /** None where the user may not open it. */
  location: null | PageLocation;
}

const followable = ['CUSTOMER', 'LEAD', 'OPPORTUNITY'];

/**
 * An event that does not tell what it was made from is asked for both kinds. With madeFrom 'visit'
 * the business request is skipped, and the other way round.
 */
const mayComeFrom = ({ madeFrom }: OfficeEvent, kind: EventLinkKind): boolean =>
  madeFrom === undefined || madeFrom === kind;

/** The business records behind one of the user's own events. */
export function useEventLinks() {
  const access = useAccessStore();
  const turns = createTurns();
  const links = shallowRef<readonly EventLink[]>([]);
  const failure = shallowRef<{ traceId?: string }>();
  /** Where a follow-up of the event's subject is written. */
  const followUp = shallowRef<null | PageLocation>(null);
  onScopeDispose(turns.end);

  return { clear, failure, followUp, links, read };

  function clear() {
    turns.end();
    links.value = [];
    failure.value = undefined;
    followUp.value = null;
  }

  async function read(event: OfficeEvent): Promise<void> {
    clear();
    // Taken after clear, because clear ends the turns that were there before.
    const isCurrent = turns.current();
    try {
      const found: EventLink[] = [];
      const business =
        mayComeFrom(event, 'business') && (await orNone(getOfficeEventBusinessLinkApi(event.id)));
      if (!isCurrent()) return;
      if (business) {
        const { entityId, entityType } = business;
        const location = allowed(entityRecordRoute(entityType, entityId));
        found.push({ key: 'business', label: unnamed(recordEntityLabel(entityType)), location });
        // A CUSTOMER with the id 7 leads to /sales/follow-ups with subjectId 7 and subjectType
        // CUSTOMER. A record of a type outside the list leaves followUp null.
        if (followable.includes(entityType)) {
          const query = { subjectId: entityId, subjectType: entityType };
          followUp.value = allowed({ path: '/sales/follow-ups', query });
        }
      }
      const visit =
        mayComeFrom(event, 'visit') && (await orNone(getOfficeEventVisitLinkApi(event.id)));
      if (!isCurrent()) return;
      if (visit) {
        const { visitId } = visit;
        const location = allowed({ path: '/office/visit-schedule', query: { visitId } });
        found.push({ key: 'visit', label: unnamed('客户回访'), location });
      }
      links.value = found;
    } catch (error) {
      // A late failure belongs to an event that is no longer asked about, so it is not shown.
      if (!isCurrent()) return;
      const context = { action: 'read-block', surface: 'mobile-page' } as const;
      failure.value = { traceId: describeRequestFailure(error, context).traceId };
    }
  }

  function allowed(location: null | PageLocation): null | PageLocation {
    return accessibleLocation(location, access.accessRoutes);
  }
}

const unnamed = (kind: string) => `${kind} · 名称暂不可用`;

/** Most events have no link, which is no failure. */
async function orNone<T>(answer: Promise<T>): Promise<T | undefined> {
  try {
    return await answer;
  } catch (error) {
    // The 404 becomes undefined, and read goes on to the next kind. Any other error is thrown
    // again and ends in `failure`, with links left empty.
    if (normalizeRequestError(error).status === 404) return undefined;
    throw error;
  }
}
