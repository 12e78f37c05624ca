/*
 * Holds the form and state for one source and its calendar event, while `kind` supplies the calls.
 * A new kind clears the form and runs `load`, which looks for an event first: a scheduled one is
 * shown and waits for `compare`; otherwise the source is read for a new event. Either way `source`
 * opens the form, `save` drafts from it, `send` creates or syncs, and onSaved reads the result
 * back. The three steps share one failure text and one set of turns, so late answers can be
 * dropped.
 */
import { computed, reactive, ref, shallowRef, watch } from 'vue';
import type { Ref } from 'vue';
import { onBeforeRouteUpdate } from 'vue-router';

import { emptyEventForm } from '@/api/office/calendar-rules';
import { eventFaults } from '@/api/office/event-rules';
import { isOverdueSource, movedSpan } from '@/api/office/business-schedule-rules';
import type { BusinessScheduleForm } from '@/api/office/business-schedule-rules';
import { getOfficeEventApi } from '@/api/office/events';
import type { OfficeEvent } from '@/api/office/events';
import {
  definiteFailureStatus,
  describeSentAgain,
  localErrorMessage,
} from '@/api/failures/write-outcome';
import { keepTyped } from '@/records/writes/keep-typed';
import { SAVED_UNREAD_TEXT } from '@/records/writes/open-outcome';
import { useEventLength } from '@/records/use-event-length';
import { useTakenTime } from '@/records/use-taken-time';
import { useDropGuard } from '@/records/desktop/use-drop-guard';
import { usePendingWrite } from '@/records/writes/use-pending-write';
import type { Identified } from '@/records/writes/use-pending-write';
import { useStep } from '@/records/use-step';
import { localInputToIso, toLocalDateTimeInput } from '@/shared/date-time-input';
import { createTurns } from '@/shared/late-answers';

import type { DueSource, ScheduleKind } from './schedule-kind';

/**
 * Length given to a new event whose source names an instant but no end.
 */
const HALF_HOUR = 30 * 60_000;

export type Schedule = ReturnType<typeof useSchedule>;

/**
 * One source and its one event: made here, compared with the source and brought in line with it.
 * What was typed stays in the form whatever is read again.
 */
export function useSchedule<S extends DueSource, Draft extends object>(options: {
  canWrite: () => boolean;
  /** Another one for another source or user */
  kind: Readonly<Ref<ScheduleKind<S, Draft>>>;
}) {
  /** Of a new event, or of the one that is to follow its source */
  interface Write {
    draft: Draft;
    linked?: OfficeEvent;
  }
  const { kind } = options;
  const turns = createTurns();
  const failure = ref('');
  // `describe` looks up `kind` when a failure happens, so the same steps serve after a change of
  // source.
  const step = { describe: (error: unknown) => kind.value.describe(error), failure, turns };
  const loading = useStep(step);
  const reviewing = useStep(step);
  const saving = useStep({
    ...step,
    // With neither a definite status nor a local message, the write may have gone through, which
    // calls for the text about sending again.
    describe: (error) =>
      definiteFailureStatus(error) === undefined && localErrorMessage(error) === undefined
        ? describeSentAgain(error)
        : kind.value.describe(error),
  });
  const { discard, submit, unconfirmed } = usePendingWrite({ onSaved, send, step: saving });
  const busy = computed(() => [loading, reviewing, saving].some((one) => one.busy.value));

  const event = shallowRef<OfficeEvent>();
  /** When the source was last compared with the event */
  const checkedAt = ref('');
  const source = shallowRef<S>();
  const review = shallowRef<{ notice: string; state: string }>();
  /** A cancelled event follows nothing: another one can take its place. */
  const syncs = computed(() => event.value?.status === 'SCHEDULED');
  const form = reactive(emptyEventForm());
  useEventLength(form);
  // What the code last filled in; `dirty` and `fill` measure the form against it to find what was
  // typed.
  const base = shallowRef(emptyEventForm());
  /** Faults show once somebody has tried to save. */
  const tried = ref(false);
  const taken = useTakenTime({
    event: () => (syncs.value ? event.value : undefined),
    // Without a source the form is not in use, so there is no span to look at.
    span: () =>
      source.value ? [localInputToIso(form.startAt), localInputToIso(form.endAt)] : undefined,
  });
  const dirty = () =>
    source.value !== undefined &&
    (Object.keys(form) as (keyof BusinessScheduleForm)[]).some(
      (key) => form[key] !== base.value[key],
    );

  const { mayFollow } = useDropGuard({
    busy: () => saving.busy.value,
    dirty,
    open: () => source.value !== undefined,
    questions: { drop: ['放弃尚未提交的日程内容？'], leave: ['放弃尚未提交的日程内容并离开？'] },
    reset: clearForm,
  });
  // The same page may open for another source.
  onBeforeRouteUpdate(() => mayFollow());

  watch(
    kind,
    () => {
      // Must come before the load: `fill` keeps typed text, so words meant for the former source
      // would pass into the form of the new one.
      clearForm();
      void load();
    },
    { immediate: true },
  );

  return {
    busy,
    checkedAt,
    compare,
    event,
    failure,
    faults: computed((): ReturnType<typeof eventFaults> => (tried.value ? eventFaults(form) : {})),
    form,
    load,
    loading: loading.busy,
    review,
    reviewing: reviewing.busy,
    save,
    saving: saving.busy,
    source,
    syncs,
    taken,
    unconfirmed,
  };

  function clearForm() {
    base.value = emptyEventForm();
    // Form and base now hold the same values, so nothing counts as typed. Assigning into the
    // reactive object keeps everything bound to `form` connected.
    Object.assign(form, base.value);
    tried.value = false;
  }

  function fill(latest: BusinessScheduleForm) {
    // Needs the old base to tell typed fields from filled ones, so base moves on only afterwards.
    // A title filled as A, typed over with B and read anew as C stays B; C becomes the base, and
    // the form still counts as changed.
    keepTyped({ base: base.value, form, labels: {}, latest });
    base.value = latest;
  }

  /** What is read anew shows what became of an open write. */
  function forget() {
    discard();
    source.value = undefined;
    review.value = undefined;
  }

  function load(): Promise<boolean> {
    // A load is not held back by `busy` and may start in the middle of a review or save; from here
    // only its own flag counts.
    reviewing.busy.value = false;
    saving.busy.value = false;
    event.value = undefined;
    forget();
    return loading.start(async (isCurrent) => {
      const { findEvent, firstTitle, readLink, readSource } = kind.value;
      const linked = await findEvent().catch((error: unknown) => {
        // A source without an event is the normal start of a new one; any other failure ends the
        // load.
        if (definiteFailureStatus(error) === 404) return undefined;
        throw error;
      });
      if (linked) {
        // The link is read before anything is shown, so an event it rejects does not appear.
        const checked = await readLink(linked, '日程关联身份无效。');
        if (!isCurrent()) return;
        show(linked, checked);
        // A scheduled event ends the load here, with no source and so no open form until
        // `compare`. A cancelled one goes on to the source.
        if (syncs.value) return;
      }
      const [found, title] = await Promise.all([
        readSource().catch((error: unknown) => {
          // Gone with its event
          if (linked && definiteFailureStatus(error) === 404) return undefined;
          throw error;
        }),
        firstTitle(),
      ]);
      // When the source of a cancelled event is gone, the event alone stays on show.
      if (!found || !isCurrent()) return;
      source.value = found;
      const { dueAt } = found;
      // Due at 10:00 fills in 10:00 to 10:30. A day without an hour, or something overdue, keeps
      // the times of the empty form.
      fill({
        ...emptyEventForm(),
        ...(dueAt &&
          !isOverdueSource(found) && {
            endAt: toLocalDateTimeInput(new Date(Date.parse(dueAt) + HALF_HOUR)),
            startAt: toLocalDateTimeInput(dueAt),
          }),
        title,
      });
    });
  }

  function show(linked: OfficeEvent, checked: string) {
    event.value = linked;
    checkedAt.value = checked;
  }

  /** What became of the source since; the form then leads to where it is now. */
  async function compare(): Promise<void> {
    const before = event.value;
    if (!before || busy.value) return;
    // Comes before the read, so nothing can be saved from the previous comparison; typed text
    // stays in the form.
    forget();
    await reviewing.start(async (isCurrent) => {
      const found = await kind.value.review(before);
      if (!isCurrent()) return;
      // Brings the revision that `send` later passes on as expectedRevision.
      event.value = found.event;
      review.value = found;
      source.value = found.source;
      if (!found.source) return;
      const { description = '', location = '', title } = found.event;
      fill({
        description,
        location,
        title,
        ...movedSpan(startOf(found.source, found.event), found.event),
      });
    });
  }

  /** A day without an hour keeps that of the event; what is overdue, its whole time. */
  function startOf(known: S, { startAt }: OfficeEvent): string {
    if (isOverdueSource(known)) return startAt;
    const { dueAt, dueDate } = known;
    // The first 10 characters are the day: an event at 09:30 leaves `T09:30`, which is put behind
    // dueDate.
    return dueAt ?? `${dueDate}${toLocalDateTimeInput(startAt).slice(10)}`;
  }

  async function save(): Promise<void> {
    const known = source.value;
    if (!known || busy.value || !options.canWrite()) return;
    // Left out for a cancelled event, so that the save creates a new one.
    const linked = syncs.value ? event.value : undefined;
    // Set before the draft, which may throw on a faulty form; the faults have to show then too.
    tried.value = true;
    try {
      const draft = kind.value.draft(known, form);
      await submit({ draft, ...(linked && { linked }) });
    } catch (error) {
      failure.value = kind.value.describe(error);
    }
  }

  // A write carries the event it was drafted for, so when sent again it names the same id and
  // revision, whatever `event` holds by then.
  function send({ draft, linked, requestId }: Identified<Write>): Promise<OfficeEvent> {
    const { create, sync } = kind.value;
    return linked
      ? sync(linked.id, { ...draft, expectedRevision: linked.revision, requestId })
      : create({ ...draft, requestId });
  }

  async function onSaved(saved: OfficeEvent): Promise<void> {
    // Taken before the reads, so that their answers are dropped if the turn has passed to
    // something newer.
    const isCurrent = turns.current();
    forget();
    clearForm();
    // The saved event shows at once, still without a time of comparison, and stays there if the
    // reads below fail.
    show(saved, '');
    try {
      const fresh = await getOfficeEventApi(saved.id);
      const checked = await kind.value.readLink(fresh, '关联结果无效，请重新读取。');
      if (isCurrent()) show(fresh, checked);
    } catch (error) {
      if (isCurrent()) failure.value = localErrorMessage(error) ?? SAVED_UNREAD_TEXT;
    }
  }
}
