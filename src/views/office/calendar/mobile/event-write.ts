/*
 * Builds the callbacks with which the mobile form creates or updates an event. They share the
 * event as last known, the fields last sent and a text on what others changed. Each submit goes
 * through send, which fills these before describeFailure or verify reads them. After a conflict
 * the newer event takes the place of the old one, so the next save is measured against its
 * revision.
 */
import { describeCalendarFailure, EVENT_CANCELLED_TEXT } from '@/api/office/calendar-rules';
import type { EventFormModel } from '@/api/office/calendar-rules';
import { createOfficeEventApi, getOfficeEventApi, updateOfficeEventApi } from '@/api/office/events';
import type { OfficeEvent, OfficeEventFields } from '@/api/office/events';
import { describeMobileSubmitFailure } from '@/api/failures/mobile-failure';
import { normalizeRequestError } from '@/api/failures/request-error';
import type { MobileFormOptions } from '@/components/mobile/form';
import { keepTyped } from '@/records/writes/keep-typed';
import { toShanghaiDateTimeInput } from '@/shared/date-time-input';

import { findWritten } from './find-written';
import { buildMobileEventPayload } from './calendar-mobile';

/**
 * The keys also serve as the list of fields that can be amended after an event is created.
 */
export const EVENT_FIELD_LABELS = {
  title: '标题',
  startAt: '开始',
  endAt: '结束',
  location: '地点',
  description: '说明',
} as const;

type EventWrite = Pick<
  MobileFormOptions<OfficeEvent>,
  'amend' | 'describeFailure' | 'kind' | 'onConflict' | 'submit' | 'verify' | 'versioned'
>;

/** How the form writes a new event or changes one, and finds out what became of it. */
export function eventWrite(model: EventFormModel, edited?: OfficeEvent): EventWrite {
  let event = edited;
  // Set before the request leaves, so that verify can look for the event even if no answer came
  // back.
  let sent: OfficeEventFields | undefined;
  /** What others changed meanwhile in the fields that were typed into */
  let contested = '';

  return {
    ...(!edited && {
      amend: {
        fields: Object.keys(EVENT_FIELD_LABELS),
        submit: ({ requestId }) => send(requestId),
      },
    }),
    describeFailure(error) {
      if (normalizeRequestError(error).status !== 409) {
        return describeMobileSubmitFailure(error, { versioned: Boolean(event) });
      }
      return { detail: contested, kind: 'rejected', message: describeCalendarFailure(error) };
    },
    kind: edited ? 'edit' : 'create',
    async onConflict() {
      // A new event has no stored version to load. For an existing one the whole form is
      // overwritten, unlike in takeUpChanges, which works from what was typed.
      if (!event) return;
      event = await getOfficeEventApi(event.id);
      Object.assign(model, eventFormOf(event));
    },
    submit: ({ requestId }) => send(requestId),
    async verify() {
      if (!sent) return 'not-saved';
      // Searches by the fields last sent, and with the event if one is known, since an unanswered
      // creation leaves no id to ask for.
      const written = await findWritten(sent, event);
      // Later saves of the form change the event that was made.
      event ??= written;
      return written ? 'saved' : 'not-saved';
    },
    versioned: Boolean(edited),
  };

  async function send(requestId: string): Promise<OfficeEvent> {
    const fields = buildMobileEventPayload(model, event);
    sent = fields;
    contested = '';
    // Without an event this creates one; once verify has found the event that was made, the same
    // form updates it instead of making a second.
    if (!event) return createOfficeEventApi({ ...fields, requestId });
    const body = { ...fields, expectedRevision: event.revision, requestId };
    try {
      return await updateOfficeEventApi(event.id, body);
    } catch (error) {
      // Awaited before the error goes on, because describeFailure reads contested as its detail.
      if (normalizeRequestError(error).status === 409) await takeUpChanges(event);
      throw error;
    }
  }

  /** A newer event lies below what was typed, which can be saved again. */
  async function takeUpChanges(before: OfficeEvent): Promise<void> {
    const fresh = await getOfficeEventApi(before.id).catch(() => undefined);
    if (fresh?.status === 'CANCELLED') contested = EVENT_CANCELLED_TEXT;
    // Without a newer revision there is nothing to take up, and a cancelled event is not loaded
    // into the form; in both cases the known event stays.
    if (contested || !fresh || fresh.revision === before.revision) return;
    const latest = eventFormOf(fresh);
    // The event as it was before serves as the base: only against it can a field the user changed
    // be told from one that is merely out of date.
    const others = keepTyped({
      base: eventFormOf(before),
      form: model,
      labels: EVENT_FIELD_LABELS,
      latest,
    });
    contested = `已载入最新日程，您填写的内容仍在，请核对后再保存。${others}`;
    event = fresh;
  }
}

/**
 * Times must be converted just as in buildMobileEventPayload, which recognises an untouched time
 * by comparing the two strings.
 */
export function eventFormOf(event: OfficeEvent): EventFormModel {
  return {
    description: event.description ?? '',
    endAt: toShanghaiDateTimeInput(event.endAt),
    location: event.location ?? '',
    startAt: toShanghaiDateTimeInput(event.startAt),
    title: event.title,
  };
}
