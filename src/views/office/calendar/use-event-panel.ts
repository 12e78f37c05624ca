/*
 * Holds the event opened below the desktop calendar together with its form, and carries out its
 * reads, saves and cancellations. Opening remembers where the focus was and fills the form; `base`
 * keeps a copy of that filling, against which unsaved changes are measured. Save and cancel first
 * check their input and then go through write, which hands the sending to the page's shared work.
 * A refusal with status 409 makes the panel read the newer event and lay it under what was typed.
 */
import { computed, nextTick, reactive, ref, shallowRef } from 'vue';

import {
  buildOfficeEventPayload,
  describeCalendarFailure,
  emptyEventForm,
  EVENT_CANCELLED_TEXT,
} from '@/api/office/calendar-rules';
import type { EventFormModel } from '@/api/office/calendar-rules';
import { eventFaults } from '@/api/office/event-rules';
import {
  cancelOfficeEventApi,
  createOfficeEventApi,
  getOfficeEventApi,
  getSharedEventParticipationApi,
  updateOfficeEventApi,
} from '@/api/office/events';
import type { OfficeEvent, OfficeEventFields } from '@/api/office/events';
import { definiteFailureStatus } from '@/api/failures/write-outcome';
import { createFocusReturn } from '@/components/desktop/focus-return';
import { keepTyped } from '@/records/writes/keep-typed';
import { useEventLength } from '@/records/use-event-length';
import { useTakenTime } from '@/records/use-taken-time';
import type { Identified } from '@/records/writes/use-open-request';
import type { PageWork } from '@/records/desktop/use-page-work';
import { usePageWrite } from '@/records/writes/use-page-write';
import { localInputToIso, toLocalDateTimeInput } from '@/shared/date-time-input';

/** The event that is written to, as it was read */
interface Known {
  /**
   * The revision the user had in front of them, sent along with a change or a cancellation; a new
   * event has neither this nor an id.
   */
  expectedRevision?: number;
  id?: string;
}

/** The open event below the calendar: a new one, one's own, or one that a colleague shares. */
export function useEventPanel(options: {
  canWrite: () => boolean;
  /** The day of a new event. */
  newDay: () => string;
  selfId: () => string;
  work: PageWork;
}) {
  const { canWrite, newDay, selfId, work } = options;
  const open = ref(false);
  const event = shallowRef<OfficeEvent>();
  const form = reactive(emptyEventForm());
  useEventLength(form);
  /** The form as it was before anybody typed. */
  const base = shallowRef(emptyEventForm());
  const cancelReason = ref('');
  /** Faults show once somebody has tried to save, or to cancel. */
  const tried = ref<'cancel' | 'save'>();
  /** What a newer version of the event has brought into the form. */
  const notice = ref('');
  const opener = createFocusReturn();
  const saving = usePageWrite({
    // The id decides: with one, the remaining fields and the expected revision update that event;
    // without one, a new event is created.
    send: ({ id, ...fields }: Identified<OfficeEventFields & Known>) =>
      id ? updateOfficeEventApi(id, fields) : createOfficeEventApi(fields),
    work,
  });
  const ending = usePageWrite({
    send: ({ id, ...body }: Identified<Required<Known> & { reason: string }>) =>
      cancelOfficeEventApi(id, body),
    work,
  });

  // False while no event is open, so a new event is not `own`; editable therefore treats the
  // missing event as a case of its own.
  const own = computed(() => event.value?.ownerUserId === selfId());
  const editable = computed(
    () => canWrite() && (!event.value || (event.value.status === 'SCHEDULED' && own.value)),
  );
  const changed = computed(() =>
    (Object.keys(form) as (keyof EventFormModel)[]).some((key) => form[key] !== base.value[key]),
  );
  // A cancel reason that was begun counts as unsaved work too, even if the form is untouched. What
  // cannot be edited is never dirty.
  const dirty = computed(
    () => open.value && editable.value && (changed.value || cancelReason.value.trim() !== ''),
  );
  // Builds the payload only to learn whether that throws; the result is dropped and the error
  // becomes the text. Empty means that the form can be sent, or that nothing editable is open.
  const fault = computed(() => {
    try {
      if (open.value && editable.value) buildOfficeEventPayload(form, event.value);
      return '';
    } catch (error) {
      return describeCalendarFailure(error);
    }
  });

  // Without something editable there is no span, so the times of an event that is only being read
  // are not passed on.
  const taken = useTakenTime({
    event: () => event.value,
    span: () =>
      open.value && editable.value
        ? [localInputToIso(form.startAt), localInputToIso(form.endAt)]
        : undefined,
  });

  return {
    cancel,
    cancelFault: computed(() => (tried.value === 'cancel' ? cancelFault() : '')),
    cancelReason,
    canEdit,
    clear,
    close,
    create,
    dirty,
    editable,
    event,
    fault,
    faults: computed(() => (tried.value === 'save' ? eventFaults(form) : {})),
    form,
    leave,
    notice,
    open,
    own,
    save,
    show,
    startNew,
    taken,
    /** Pressing the same button again finds out what came of it. */
    unconfirmed: computed(() => saving.unconfirmed.value || ending.unconfirmed.value),
  };

  // Judges the event it is given, not the open one, and so can be asked about events that nobody
  // has opened.
  function canEdit({ ownerUserId, status }: OfficeEvent): boolean {
    return canWrite() && status === 'SCHEDULED' && ownerUserId === selfId();
  }

  // Puts everything back to no open event. Both writes are discarded as well, so that nothing of a
  // former event's attempt is carried into the next one.
  function clear() {
    open.value = false;
    event.value = undefined;
    cancelReason.value = '';
    notice.value = '';
    tried.value = undefined;
    saving.discard();
    ending.discard();
    fill(emptyEventForm());
  }

  // The fields are copied into the form rather than the form being replaced, because
  // useEventLength and the returned object hold on to that one reactive object. Typing changes
  // only the copy, so base keeps the values it was given.
  function fill(next: EventFormModel) {
    base.value = next;
    Object.assign(form, next);
  }

  function close(): Promise<void> {
    return work.guarded(() => {
      work.report('');
      return leave();
    });
  }

  /** The focus goes back to where the event was opened. */
  async function leave(): Promise<void> {
    work.reset();
    // Waits until Vue has updated the page after the reset, and only then moves the focus.
    await nextTick();
    opener.restore();
  }

  function create(): Promise<void> {
    return work.guarded(startNew);
  }

  /** Nothing that was typed is in the way any more. */
  async function startNew(): Promise<void> {
    // Remembered before the reset and the wait for the panels, either of which may move the focus.
    opener.remember();
    work.reset();
    work.report('');
    if (!(await work.panelsReady())) return;
    const day = newDay();
    // A new event is proposed for one hour: on 2026-03-01 it runs from 09:00 to 10:00. These times
    // go into base as well, so an untouched proposal is not dirty.
    fill({ ...emptyEventForm(), endAt: `${day}T10:00`, startAt: `${day}T09:00` });
    open.value = true;
  }

  /** Also reads the open one again. */
  function show({ id, ownerUserId }: OfficeEvent): Promise<void> {
    return work.guarded(async () => {
      // With an event already open, the first opener is kept, and closing later still leads back
      // to it.
      if (!open.value) opener.remember();
      work.reset();
      await work.read(async (isCurrent) => {
        // Event and panels are fetched side by side. The form is filled only if both are there and
        // no later read has taken over.
        const [found, panelsReady] = await Promise.all([read(id, ownerUserId), work.panelsReady()]);
        if (!isCurrent() || !panelsReady) return;
        event.value = found;
        fill(formOf(found));
        open.value = true;
      });
    });
  }

  // One's own event is read directly; a colleague's comes through the participation call, whose
  // answer carries the event inside.
  async function read(id: string, ownerUserId: string): Promise<OfficeEvent> {
    if (ownerUserId === selfId()) return getOfficeEventApi(id);
    return (await getSharedEventParticipationApi(id)).event;
  }

  /** The saved event, when it was saved. */
  async function save(): Promise<OfficeEvent | undefined> {
    // isMissing also notes the attempt in `tried`, which is what makes the faults appear at the
    // fields.
    if (isMissing('save', Object.keys(eventFaults(form)).length > 0)) return undefined;
    return write(() => {
      const before = event.value;
      const fields = buildOfficeEventPayload(form, before);
      return saving.send({ ...fields, ...(before && knownOf(before)) });
    });
  }

  /** The event, when it was cancelled. */
  async function cancel(): Promise<OfficeEvent | undefined> {
    const before = event.value;
    if (!before || isMissing('cancel', cancelFault() !== '')) return undefined;
    return write(async () => {
      await ending.send({ ...knownOf(before), reason: cancelReason.value.trim() });
      // The answer is the event as it was before the cancellation, so its status still reads
      // SCHEDULED. Callers can take from it that the cancellation went through, not the new state.
      return before;
    });
  }

  /** What is missing is told at its field, nowhere else. */
  function isMissing(step: 'cancel' | 'save', missing: boolean): boolean {
    tried.value = step;
    if (missing) work.report('');
    return missing;
  }

  function cancelFault(): string {
    // Counted after trimming: blanks alone are refused, a length of 1 or 1000 passes, 1001 does
    // not.
    const { length } = cancelReason.value.trim();
    return length >= 1 && length <= 1000 ? '' : '请填写 1–1000 字取消原因';
  }

  async function write(send: () => Promise<OfficeEvent>): Promise<OfficeEvent | undefined> {
    if (!editable.value) return undefined;
    notice.value = '';
    let refused: number | undefined;
    const saved = await work.write(async () => {
      try {
        return await send();
      } catch (error) {
        // Only noted here. The error is thrown on, so that work.write can deal with it first, and
        // the conflict is taken up once that is over.
        refused = definiteFailureStatus(error);
        throw error;
      }
    });
    if (refused === 409) await takeUpChanges();
    return saved?.answer;
  }

  /** After a conflict: the newer event lies below what was typed, which can be saved again. */
  async function takeUpChanges(): Promise<void> {
    const before = event.value;
    const fresh = before && (await getOfficeEventApi(before.id).catch(() => undefined));
    // Nothing is merged if the fresh read failed, if another event was opened meanwhile, or if the
    // revision is the same, as then there is nothing newer to take up.
    if (!fresh || event.value !== before || fresh.revision === before.revision) return;
    const latest = formOf(fresh);
    const contested = keepTyped({
      base: base.value,
      form,
      labels: {
        description: '说明',
        endAt: '结束',
        location: '地点',
        startAt: '开始',
        title: '标题',
      },
      latest,
    });
    // From here on only what differs from the newer event counts as changed.
    base.value = latest;
    // Set before the notice, because editable then judges the fresh event: one that is no longer
    // SCHEDULED gets the other text. The next save also sends this event's revision.
    event.value = fresh;
    notice.value = editable.value
      ? `已载入最新日程，您填写的内容仍在，请核对后再保存。${contested}`
      : EVENT_CANCELLED_TEXT;
  }
}

const knownOf = ({ id, revision }: OfficeEvent) => ({ expectedRevision: revision, id });

/**
 * Missing texts become empty strings and the times become local input values, the shape that the
 * form is compared in.
 */
function formOf(event: OfficeEvent): EventFormModel {
  return {
    description: event.description ?? '',
    endAt: toLocalDateTimeInput(event.endAt),
    location: event.location ?? '',
    startAt: toLocalDateTimeInput(event.startAt),
    title: event.title,
  };
}
