/*
 * Offers to bring a calendar event in line after its visit was cancelled, finished early or moved.
 * Both offers run the same way: check the right to write, look up the event, ask the user, send
 * one request and tell how it ended. Each step that finds nothing to do ends the offer without a
 * word. The requests carry the revision that was read before the question, so the service can tell
 * whether the event has changed meanwhile.
 */
import { cancelOfficeEventApi } from '@/api/office/events';
import type { EventCancelRequest, OfficeEvent } from '@/api/office/events';
import { getOfficeEventByVisitApi, syncOfficeEventFromVisitApi } from '@/api/office/visit-events';
import { CRM_SILENT_CONFIG } from '@/api/request';
import { getVisitCalendarSourceApi } from '@/api/sales/calendar-nodes';
import type { BusinessRecord } from '@/api/sales/trade-records';
import { describeWriteFailure } from '@/api/failures/write-outcome';
import { message } from '@/components/controls';
import { ask } from '@/components/desktop/confirm';
import { hasOfficeMenuButton } from '@/framework/access/office-menu-policy';
import { faceDateTime } from '@/records/face-date-time';
import { cutText } from '@/shared/cut-text';
import { named } from '@/shared/named';

import { useOpenRequest } from '../writes/use-open-request';

const LOOK_TEXT = '请在“我的日程”中核对。';

/**
 * After a visit was called off, or done before its time and so without a reason: its event stays
 * in the calendar, unless the user wants it gone too.
 */
export async function offerToCancelEvent({ data, id }: BusinessRecord, reason = ''): Promise<void> {
  if (!hasOfficeMenuButton('/office/calendar', 'CRM_CALENDAR_WRITE')) return;
  // Without a reason the visit was done, and once its planned time has passed the event is simply
  // history. A time that cannot be parsed gives NaN, which compares as false, so the offer goes
  // on.
  if (!reason && Date.parse(String(data.plannedAt)) < Date.now()) return;
  const event = await eventOf(id);
  // An event that is already over takes up no time any more.
  if (!event || Date.parse(event.endAt) < Date.now()) return;
  const ended = reason ? '回访已取消' : '回访已提前完成';
  const wanted = await ask('同时取消日程？', `${nameOf(event)}是为这次回访安排的，${ended}。`, {
    cancelText: '保留日程',
    okText: '取消日程',
  });
  if (!wanted) return;
  const { sendAgain } = useOpenRequest({
    send: (body: EventCancelRequest) => cancelOfficeEventApi(event.id, body),
  });
  // An empty reason is filtered out, so that no colon is left hanging: with a reason the text
  // reads “回访已取消：…”, without one just “回访已提前完成”.
  const words = cutText([ended, reason].filter(Boolean).join('：'), 1000);
  const sent = sendAgain({ expectedRevision: event.revision, reason: words });
  await tell(sent, '日程已取消。', '日程未确认取消。');
}

/** After a visit was given another time: the same. */
export async function offerToMoveEvent(visitId: string): Promise<void> {
  if (!hasOfficeMenuButton('/office/visit-schedule', 'CRM_CALENDAR_WRITE')) return;
  const event = await eventOf(visitId);
  const visit = event && (await getVisitCalendarSourceApi(visitId).catch(() => undefined));
  // Compared as instants, since the same moment can be written in two ways. A visit that could not
  // be read ends the offer here, too.
  if (!visit || Date.parse(visit.plannedAt) === Date.parse(event.startAt)) return;
  const { plannedAt, version: sourceVersion } = visit;
  const wanted = await ask(
    '日程随回访改期？',
    `${nameOf(event)}是为这次回访安排的，回访已改到 ${faceDateTime(plannedAt)}。`,
    { cancelText: '保留原时间', okText: '移动日程' },
  );
  if (!wanted) return;
  const { description = '', endAt, location = '', revision, startAt, title } = event;
  // The length stays: an event from 09:00 to 10:30 whose visit moves to 14:00 ends at 15:30.
  const end = Date.parse(plannedAt) + Date.parse(endAt) - Date.parse(startAt);
  const { sendAgain } = useOpenRequest({
    send: (body: Parameters<typeof syncOfficeEventFromVisitApi>[1]) =>
      syncOfficeEventFromVisitApi(event.id, body),
  });
  const moved = sendAgain({
    description,
    endAt: new Date(end).toISOString(),
    expectedRevision: revision,
    location,
    sourceVersion,
    startAt: plannedAt,
    title,
  });
  await tell(moved, '日程已移动。', '日程未确认移动。');
}

/** Most visits have none; nobody waits for it. */
async function eventOf(visitId: string): Promise<OfficeEvent | undefined> {
  // A failed lookup counts as no event, so the visit's own step is not disturbed by it.
  const event = await getOfficeEventByVisitApi(visitId, CRM_SILENT_CONFIG).catch(() => undefined);
  return event?.status === 'SCHEDULED' ? event : undefined;
}

function nameOf({ startAt, title }: OfficeEvent): string {
  return `日程“${named(title)}”（${faceDateTime(startAt)}）`;
}

/**
 * Takes a request that is already under way. A failure is told and not thrown, so the callers end
 * normally either way.
 */
async function tell(sent: Promise<unknown>, done: string, failed: string): Promise<void> {
  try {
    await sent;
    void message.success(done);
  } catch (error) {
    void message.warning(describeWriteFailure(error, `${failed}${LOOK_TEXT}`), 8);
  }
}
