/*
 * Serves what falls due in sales as nodes for a calendar, and lets users make office events from
 * it. Reading goes through the user's own sources; making or syncing an event goes through the
 * linked events, with a check of the start handed along. Visits can be read here but not
 * scheduled: the other three types pass the type check and visits are answered as not found. A
 * review sets the source as it is now beside the event, and leaves updating to an explicit sync.
 */
import type {
  BusinessEventWrite,
  BusinessLink,
  BusinessSource,
  SchedulableSourceType,
  SourceReview,
} from '../../../src/api/office/business-events';
import type { OfficeEvent } from '../../../src/api/office/events';
import type {
  BusinessNodeList,
  BusinessNodeType,
  VisitSource,
} from '../../../src/api/sales/calendar-nodes';
import { invalid, notFound } from '../../core/error';
import type { Gateway } from '../../core/types';
import { businessSources } from './business-sources';
import { catchesUp } from './dated-source';
import type { DatedSource } from './dated-source';
import { eventAnswer } from './event-answer';
import { linkedEvents } from './linked-events';
import type { EventOrigin, StoredEvent } from './stored-event';

const nodes = '/crm-api/v1/sales-calendar-nodes';
const events = '/crm-api/v1/office-events';
/** Events are made of nodes on pages that come with the calendar and with that of the visits. */
const linkReaders = { pages: ['/office/business-schedule', '/office/calendar'] };
const visitReaders = { pages: ['/office/visit-schedule', '/sales/visits'] };
/**
 * Nodes can be read from their own page and from the pages of both groups above.
 */
const readers = {
  pages: ['/office/business-nodes', ...linkReaders.pages, ...visitReaders.pages],
};
const writers = { buttons: ['CRM_CALENDAR_WRITE'], pages: ['/office/business-schedule'] };

/** Business nodes, and the events made from what falls due without being a visit. */
export function registerBusinessEvents(gateway: Gateway): void {
  const linked = gateway.part(linkedEvents);
  const sources = gateway.part(businessSources);

  // Two ways to pass: the start fits the due moment or day, or it counts as catching up on
  // something late.
  function expectStart(source: DatedSource, body: BusinessEventWrite): void {
    const late = catchesUp(source, body.startAt, gateway.clock.now());
    if (!startsWhenDue(source, body) && !late) {
      throw invalid({ startAt: '开始时间与业务日期不符。' });
    }
  }

  gateway.get<never, BusinessNodeList>(
    nodes,
    ({ query, user }) => {
      // A limit that is absent, zero or no number falls back to 100, as the horizon falls back to
      // 7 days.
      const limit = Number(query.get('limit')) || 100;
      const found = sources.nodesOf(user, Number(query.get('horizonDays')) || 7);
      // Measured on the full list before the cut: 120 nodes with a limit of 100 give 100 items and
      // truncated as true.
      return { items: found.slice(0, limit), scope: 'SELF', truncated: found.length > limit };
    },
    readers,
  );

  gateway.get<never, VisitSource>(
    `${nodes}/visits/:id`,
    ({ params, tenantId, user }) => {
      // A visit is dated by an instant, so dueAt is filled in by its source; the fallback serves
      // the type.
      const visit = sources.known('CUSTOMER_VISIT_DUE', params.id ?? '', user);
      const { dueAt, id, ownerUserId, version } = visit;
      return { id, ownerUserId, plannedAt: dueAt ?? '', tenantId, version };
    },
    visitReaders,
  );

  gateway.get<never, BusinessSource>(
    `${nodes}/sources/:type/:id`,
    ({ params, tenantId, user }) => {
      const type = schedulable(params.type);
      // The reference is taken out, so the answer carries the other fields of the source and its
      // version.
      const { reference: _, ...source } = sources.known(type, params.id ?? '', user);
      return { ...source, observedAt: gateway.clock.iso(), tenantId, type };
    },
    readers,
  );

  gateway.get<never, OfficeEvent>(
    `${events}/by-business/:type/:id`,
    ({ params, user }) =>
      eventAnswer(linked.eventOf(schedulable(params.type), params.id ?? '', user)),
    readers,
  );

  gateway.get<never, BusinessLink>(
    `${events}/:id/business-link`,
    ({ params, user }) => {
      const { event, origin } = linked.originOf(params.id, user, isSchedulable);
      // Gives the time stored with the origin, unlike the review below, which stamps the source
      // with the present.
      return linkOf(event, origin, origin.checkedAt);
    },
    linkReaders,
  );

  gateway.get<never, SourceReview>(
    `${events}/:id/business-source-review`,
    ({ params, user }) => {
      const { event, origin } = linked.originOf(params.id, user, isSchedulable);
      const { source, state } = linked.review(origin, user);
      // Only the three ids are taken from this link, so the time passed in plays no part.
      const { eventId, sourceId, sourceType } = linkOf(event, origin, '');
      return {
        ...(source && {
          currentSource: {
            ...linkOf(event, source, gateway.clock.iso()),
            dueAt: source.dueAt,
            dueDate: source.dueDate,
            sourceVersion: source.version,
            timeBasis: source.timeBasis,
          },
        }),
        eventId,
        expectedRevision: event.revision,
        policy: 'MANUAL_SNAPSHOT_WITH_EXPLICIT_SYNC',
        sourceId,
        sourceState: state,
        sourceType,
      };
    },
    linkReaders,
  );

  gateway.post<BusinessEventWrite, OfficeEvent>(
    `${events}/from-business`,
    ({ body, user }) => {
      const asked = { id: String(body.sourceId), type: schedulable(body.sourceType) };
      // The start can only be judged against the source, which create looks up; hence a callback
      // instead of a check beforehand.
      return eventAnswer(linked.create(asked, user, body, (source) => expectStart(source, body)));
    },
    writers,
  );

  gateway.post<BusinessEventWrite, OfficeEvent>(
    `${events}/:id/business-sync`,
    ({ body, params, user }) => {
      const { event, origin } = linked.originOf(params.id, user, isSchedulable);
      // A sync renews an event from its own source. Naming another id or type is refused, so it
      // can't tie the event to a different record.
      if (body.sourceId !== origin.id || body.sourceType !== origin.type) throw notFound();
      return eventAnswer(
        linked.sync(event, origin, user, body, (source) => expectStart(source, body)),
      );
    },
    writers,
  );
}

/**
 * Takes a present source or the origin stored with an event, since both carry the same four
 * fields.
 */
function linkOf(
  { id: eventId }: StoredEvent,
  { entityId, entityType, id: sourceId, type }: DatedSource | EventOrigin,
  sourceCheckedAt: string,
): BusinessLink {
  return {
    entityId,
    entityType,
    eventId,
    sourceCheckedAt,
    sourceId,
    sourceType: schedulable(type),
  };
}

/**
 * The business node types that become events here; a visit is deliberately answered with false.
 * Adding a type opens the source, event and sync routes to it together.
 */
const isSchedulable = (type: string | undefined): type is SchedulableSourceType =>
  type === 'CONTRACT_EXPIRING' || type === 'FOLLOW_UP_DUE' || type === 'PAYMENT_PLAN_DUE';

function schedulable(type: BusinessNodeType | string | undefined): SchedulableSourceType {
  if (!isSchedulable(type)) throw notFound();
  return type;
}

/** An appointment starts at the source's instant, or at a chosen time of its day. */
function startsWhenDue({ dueAt, dueDate }: DatedSource, { startAt, timeZone }: BusinessEventWrite) {
  const start = Date.parse(startAt);
  // Instants are compared as milliseconds, so 09:00+08:00 equals 01:00Z. For a bare date the day
  // in the user's zone decides: 2027-01-31T17:00Z is already 1 February in Asia/Shanghai and fits
  // a due date of 2027-02-01.
  return dueAt ? start === Date.parse(dueAt) : dayIn(timeZone, start) === dueDate;
}

function dayIn(timeZone: string, moment: number): string {
  try {
    // The Swedish locale writes a short date as 2027-02-01, the form that due dates have. An
    // unknown zone makes the constructor throw, which is answered as a field error.
    return new Intl.DateTimeFormat('sv-SE', { dateStyle: 'short', timeZone }).format(moment);
  } catch {
    throw invalid({ timeZone: '时区无效。' });
  }
}
