import type { OfficeEvent } from '../../../src/api/office/events';
import type {
  VisitEventDraft,
  VisitLink,
  VisitSourceReview,
  VisitSyncDraft,
} from '../../../src/api/office/visit-events';
import { invalid } from '../../core/error';
import type { Gateway } from '../../core/types';
import { catchesUp } from './dated-source';
import type { DatedSource } from './dated-source';
import { eventAnswer } from './event-answer';
import { linkedEvents } from './linked-events';

const events = '/crm-office/v1/office-events';
const type = 'CUSTOMER_VISIT_DUE';
/** The page comes with that of the visits, though without its buttons. */
const readers = { pages: ['/office/visit-schedule', '/sales/visits'] };
const linkReaders = { pages: [...readers.pages, '/office/calendar'] };
const writers = { buttons: ['CRM_CALENDAR_WRITE'], pages: ['/office/visit-schedule'] };

/** Events made from planned return visits. */
export function registerVisitEvents(gateway: Gateway): void {
  const linked = gateway.part(linkedEvents);

  function expectStart(visit: DatedSource, { startAt }: { startAt: string }): void {
    const planned = Date.parse(startAt) === Date.parse(visit.dueAt ?? '');
    if (!planned && !catchesUp(visit, startAt, gateway.clock.now())) {
      throw invalid({ startAt: '开始时间须为拜访的计划时间；已过期的拜访可安排在现在以后。' });
    }
  }

  gateway.get<never, OfficeEvent>(
    `${events}/by-visit/:id`,
    ({ params, user }) => eventAnswer(linked.eventOf(type, params.id ?? '', user)),
    readers,
  );

  gateway.get<never, VisitLink>(
    `${events}/:id/visit-link`,
    ({ params, user }) => {
      const { event, origin } = linked.originOf(params.id, user, isVisit);
      return { eventId: event.id, sourceCheckedAt: origin.checkedAt, visitId: origin.id };
    },
    linkReaders,
  );

  gateway.get<never, VisitSourceReview>(
    `${events}/:id/visit-source-review`,
    ({ params, user }) => {
      const { event, origin } = linked.originOf(params.id, user, isVisit);
      const { source, state } = linked.review(origin, user);
      return {
        calendarChanged: Date.parse(event.startAt) !== Date.parse(origin.startAt),
        checkedAt: gateway.clock.iso(),
        ...(source && {
          currentPlannedAt: source.dueAt ?? '',
          currentSourceVersion: source.version,
        }),
        eventId: event.id,
        expectedRevision: event.revision,
        policy: 'MANUAL_SNAPSHOT',
        sourceState: state,
        visitId: origin.id,
      };
    },
    linkReaders,
  );

  gateway.post<VisitEventDraft, OfficeEvent>(
    `${events}/from-visit`,
    ({ body, user }) => {
      const asked = { id: String(body.visitId), type } as const;
      return eventAnswer(linked.create(asked, user, body, (source) => expectStart(source, body)));
    },
    writers,
  );

  gateway.post<VisitSyncDraft, OfficeEvent>(
    `${events}/:id/visit-sync`,
    ({ body, params, user }) => {
      const { event, origin } = linked.originOf(params.id, user, isVisit);
      return eventAnswer(
        linked.sync(event, origin, user, body, (source) => expectStart(source, body)),
      );
    },
    writers,
  );
}

const isVisit = (asked: string) => asked === type;
