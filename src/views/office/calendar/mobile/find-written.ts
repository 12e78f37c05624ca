import { getOfficeAgendaApi, getOfficeEventApi } from '@/api/office/events';
import type { OfficeEvent, OfficeEventFields } from '@/api/office/events';

const MINUTE = 60_000;

/**
 * The event as it is stored, if a write whose answer got lost took effect: that of a new event, or
 * the change of the one given.
 */
export function findWritten(
  wanted: OfficeEventFields,
  before?: OfficeEvent,
): Promise<OfficeEvent | undefined> {
  return before ? findChanged(before, wanted) : findCreated(wanted);
}

async function findChanged({ id, revision }: OfficeEvent, wanted: OfficeEventFields) {
  const found = await getOfficeEventApi(id);
  return found.revision > revision && holds(found, wanted) ? found : undefined;
}

async function findCreated(wanted: OfficeEventFields): Promise<OfficeEvent | undefined> {
  const start = Date.parse(wanted.startAt);
  const query = {
    from: new Date(start - MINUTE).toISOString(),
    includeCancelled: false,
    page: 0,
    size: 100,
    to: new Date(start + MINUTE).toISOString(),
  };
  const { items } = await getOfficeAgendaApi(query);
  return items.find(
    ({ startAt, title }) => title === wanted.title && Date.parse(startAt) === start,
  );
}

/** Another title or another minute is somebody else's change. */
function holds(found: OfficeEvent, { endAt, startAt, ...texts }: OfficeEventFields): boolean {
  return (
    Date.parse(found.startAt) === Date.parse(startAt) &&
    Date.parse(found.endAt) === Date.parse(endAt) &&
    found.title === texts.title &&
    (found.description ?? '') === texts.description &&
    (found.location ?? '') === texts.location
  );
}
