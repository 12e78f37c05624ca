import type { SourceState } from '../../../src/api/office/business-events';
import type { OfficeEventFields } from '../../../src/api/office/events';
import type { BusinessNodeType } from '../../../src/api/sales/calendar-nodes';
import { conflict, expectVersion, notFound } from '../../core/error';
import type { Gateway, GatewayUser } from '../../core/types';
import { businessSources } from './business-sources';
import type { DatedSource } from './dated-source';
import { eventBook } from './event-book';
import type { EventOrigin, StoredEvent } from './stored-event';

interface LinkedWrite extends Partial<OfficeEventFields> {
  expectedRevision?: number;
  sourceVersion: string;
}

const isScheduled = ({ status }: StoredEvent) => status === 'SCHEDULED';

/**
 * Events made from a business record. They stay as they are when the record changes, until their
 * owner has them follow it.
 */
export function linkedEvents(gateway: Gateway) {
  const events = gateway.part(eventBook);
  const sources = gateway.part(businessSources);

  return { create, eventOf, originOf, review, sync };

  /** The one that stands, else one that was cancelled. */
  function find(type: BusinessNodeType, id: string, user: GatewayUser): StoredEvent | undefined {
    const made = events
      .ownedBy(user)
      .filter(({ origin }) => origin?.type === type && origin.id === id);
    return made.find(isScheduled) ?? made.at(-1);
  }

  function eventOf(type: BusinessNodeType, id: string, user: GatewayUser): StoredEvent {
    const event = find(type, id, user);
    if (!event) throw notFound('该来源还没有关联日程。');
    return event;
  }

  /** Of one of the user's events, when its source is of the asked kind. */
  function originOf(
    eventId: string | undefined,
    user: GatewayUser,
    accepts: (type: BusinessNodeType) => boolean,
  ): { event: StoredEvent; origin: EventOrigin } {
    const event = events.own(eventId, user);
    const { origin } = event;
    if (!origin || !accepts(origin.type)) throw notFound('该日程没有关联来源。');
    return { event, origin };
  }

  /** `check` refuses times that do not suit the source. */
  function create(
    asked: Pick<DatedSource, 'id' | 'type'>,
    user: GatewayUser,
    body: LinkedWrite,
    check: (source: DatedSource) => void,
  ): StoredEvent {
    const source = current(asked, user, body);
    const earlier = find(asked.type, asked.id, user);
    if (earlier && isScheduled(earlier)) throw conflict('该来源已有关联日程。');
    check(source);
    return events.add(user, body, recorded(source, body));
  }

  function sync(
    event: StoredEvent,
    origin: EventOrigin,
    user: GatewayUser,
    body: LinkedWrite,
    check: (source: DatedSource) => void,
  ): StoredEvent {
    expectVersion(event.revision, body.expectedRevision);
    const source = current(origin, user, body);
    check(source);
    events.change(event, user, body);
    event.origin = recorded(source, event);
    return event;
  }

  function review(
    { id, type, version }: EventOrigin,
    user: GatewayUser,
  ): { source?: DatedSource; state: SourceState } {
    const source = sources.find(type, id, user);
    if (!source) return { state: 'UNAVAILABLE' };
    return {
      source,
      state: source.version === version ? 'AVAILABLE_UNCHANGED' : 'AVAILABLE_CHANGED',
    };
  }

  function current(
    { id, type }: Pick<DatedSource, 'id' | 'type'>,
    user: GatewayUser,
    { sourceVersion }: LinkedWrite,
  ): DatedSource {
    const source = sources.known(type, id, user);
    expectVersion(source.version, sourceVersion);
    return source;
  }

  function recorded(
    { dueAt, entityId, entityType, id, type, version }: DatedSource,
    { startAt = '' }: Partial<OfficeEventFields>,
  ): EventOrigin {
    const checkedAt = gateway.clock.iso();
    return { checkedAt, dueAt, entityId, entityType, id, startAt, type, version };
  }
}
