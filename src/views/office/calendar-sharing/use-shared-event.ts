/*
 * Keeps the state of one open calendar event and carries its two writes: saving whom it is shared
 * with and answering an invitation to it. `show` reads the event, and the scope decides which of
 * two reads fills the state. `share` and `answer` build their body from the revision on show and
 * send it through `write`. Success leads to a fresh read; a 409 takes up the newer state and
 * leaves it to the user to send again. The event is open as long as `event` holds an object, and
 * the identity of that object tells late answers whether they still apply.
 */
import { computed, nextTick, ref, shallowRef } from 'vue';

import {
  getEventSharingApi,
  getSharedEventParticipationApi,
  listEventParticipantsApi,
  respondToSharedEventApi,
  updateEventSharingApi,
} from '@/api/office/events';
import type {
  EventDecision,
  EventParticipation,
  EventResponseRequest,
  EventSharingUpdate,
  OfficeEvent,
  ShareableMember,
} from '@/api/office/events';
import { definiteFailureStatus } from '@/api/failures/write-outcome';
import { createFocusReturn } from '@/components/desktop/focus-return';
import { SAVED_UNREAD_TEXT } from '@/records/writes/open-outcome';
import type { PageWork } from '@/records/desktop/use-page-work';
import { usePageWrite } from '@/records/writes/use-page-write';

import { buildSharedEventResponse, buildSharingUpdate } from './sharing-rules';

export type SharingScope = 'mine' | 'received';

/** The open event: whom the user shares it with, or how the user answers it. */
export function useSharedEvent(options: {
  canWrite: () => boolean;
  /** Its rows tell how the user answered. */
  renewList: () => unknown;
  scope: () => SharingScope;
  selfId: () => string;
  work: PageWork;
}) {
  const { canWrite, renewList, scope, selfId, work } = options;
  const event = shallowRef<OfficeEvent>();
  const participation = shallowRef<EventParticipation>();
  const participations = shallowRef<readonly EventParticipation[]>([]);
  const members = shallowRef<readonly ShareableMember[]>([]);
  const membersMissing = ref(false);
  const saved = shallowRef<readonly string[]>([]);
  const selected = shallowRef<readonly string[]>([]);
  const opener = createFocusReturn();
  const sharing = usePageWrite({
    send: ({ id, ...update }: EventSharingUpdate & { id: string }) =>
      updateEventSharingApi(id, update),
    work,
  });
  const response = usePageWrite({
    send: ({ id, ...body }: EventResponseRequest & { id: string }) =>
      respondToSharedEventApi(id, body),
    work,
  });

  const canShare = computed(
    () => canWrite() && scope() === 'mine' && event.value?.ownerUserId === selfId(),
  );
  const canAnswer = computed(
    () => canWrite() && participation.value !== undefined && event.value?.status === 'SCHEDULED',
  );
  // Only the set of people counts, not the order of ticking. The copies matter, since sorting in
  // place would reorder the lists on show.
  const dirty = computed(
    () => [...saved.value].sort().join() !== [...selected.value].sort().join(),
  );

  return {
    answer,
    canAnswer,
    canShare,
    clear,
    close,
    dirty,
    event,
    members,
    membersMissing,
    open: computed(() => event.value !== undefined),
    participation,
    participations,
    saved,
    selected,
    share,
    show,
    toggle,
    /** Saving the same list again finds out what became of it. */
    unconfirmed: sharing.unconfirmed,
  };

  function clear() {
    event.value = undefined;
    participation.value = undefined;
    participations.value = [];
    members.value = [];
    membersMissing.value = false;
    saved.value = [];
    selected.value = [];
    sharing.discard();
    response.discard();
  }

  function close(): Promise<void> {
    return work.guarded(async () => {
      work.reset();
      work.report('');
      // Vue renders the closed state first; only then does the focus go back to where it was.
      await nextTick();
      opener.restore();
    });
  }

  /** Also reads the open one again. */
  function show({ id }: Pick<OfficeEvent, 'id'>): Promise<void> {
    return work.guarded(() => {
      // Reading the open event again must not replace the remembered element, which would then lie
      // inside the panel and not at the place it was opened from.
      if (!event.value) opener.remember();
      return read(id);
    });
  }

  async function read(id: string): Promise<boolean> {
    work.reset();
    return work.read(async (isCurrent) => {
      // Panels and data load side by side. If the panels are not ready the data is dropped again,
      // so no event counts as open without something to show it.
      const [panelsReady] = await Promise.all([
        work.panelsReady(),
        scope() === 'received' ? readReceived(id, isCurrent) : readOwn(id, isCurrent),
      ]);
      if (!panelsReady && isCurrent()) clear();
    });
  }

  async function readReceived(id: string, isCurrent: () => boolean): Promise<void> {
    const view = await getSharedEventParticipationApi(id);
    if (!isCurrent()) return;
    event.value = view.event;
    participation.value = view.participation;
  }

  /** Without the directory, people can still be taken off the list. */
  async function readOwn(id: string, isCurrent: () => boolean): Promise<void> {
    // Settled separately because only the sharing itself is required; a missing directory just
    // leaves `members` empty and sets `membersMissing`.
    const [sharing, directory] = await Promise.allSettled([
      getEventSharingApi(id),
      listEventParticipantsApi(),
    ]);
    if (!isCurrent()) return;
    // Thrown after the check for currency, so an overtaken read reports no failure.
    if (sharing.status === 'rejected') throw sharing.reason;
    membersMissing.value = directory.status === 'rejected';
    members.value = directory.status === 'fulfilled' ? directory.value.members : [];
    hold(sharing.value);
    // Starts the selection equal to the saved list, so `dirty` is false. Both refs share one array
    // here, which holds because `toggle` replaces the array and does not change it.
    selected.value = saved.value;
  }

  // Leaves `selected` alone, because after a conflict the ticks still have to be merged with the
  // new list.
  function hold(sharing: Awaited<ReturnType<typeof getEventSharingApi>>) {
    event.value = sharing.event;
    participations.value = sharing.participations ?? [];
    saved.value = sharing.participantUserIds;
  }

  function toggle(userId: string, on: boolean) {
    // Removing the id first keeps it from appearing twice when it is ticked again;
    // `buildSharingUpdate` refuses duplicates.
    const others = selected.value.filter((id) => id !== userId);
    selected.value = on ? [...others, userId] : others;
  }

  async function share(): Promise<void> {
    const shown = event.value;
    if (!shown || !canShare.value) return;
    // The body is built inside the callback, so a selection that `buildSharingUpdate` refuses
    // fails the write like a failed request and does not escape from `share`.
    const done = await write(() => {
      const update = buildSharingUpdate(selfId(), selected.value, shown.revision);
      return sharing.send({ ...update, id: shown.id });
    });
    if (done === 'saved') await finish(shown.id, '共享名单已保存。');
    else if (done === 409) await takeUpChanges(shown);
  }

  async function answer(decision: EventDecision): Promise<void> {
    const shown = event.value;
    const invitation = participation.value;
    if (!shown || !invitation || !canAnswer.value) return;
    const done = await write(() => {
      const body = buildSharedEventResponse(selfId(), shown, invitation, decision);
      return response.send({ ...body, id: shown.id });
    });
    if (done === 'saved') {
      // Not awaited, so a slow list does not hold up the event's own read.
      void renewList();
      await finish(shown.id, '已回应日程邀请。');
    } else if (done === 409) await takeUpInvitation(shown, invitation);
  }

  async function finish(id: string, text: string): Promise<void> {
    work.tell(text);
    // If only the read after saving fails, its failure text is replaced by one that still says the
    // write succeeded.
    if (!(await read(id)) && work.failure.value) work.report(`${text}${SAVED_UNREAD_TEXT}`);
  }

  /** `saved`, or the status with which the service refused it. */
  async function write(send: () => Promise<unknown>): Promise<number | 'saved' | undefined> {
    // `work.write` only tells whether it worked, so the status is caught on the way and the error
    // thrown on for `work` to handle.
    let refused: number | undefined;
    const done = await work.write(async () => {
      try {
        await send();
      } catch (error) {
        refused = definiteFailureStatus(error);
        throw error;
      }
    });
    if (done) return 'saved';
    // The event is no longer there for the user; the reason stays.
    if (refused === 404) {
      // Copied before the reset and reported after it, so the reason outlasts the event.
      const reason = work.failure.value;
      work.reset();
      work.report(reason);
    }
    return refused;
  }

  /** After a conflict: what was ticked stays so on the newer list, which can be saved again. */
  async function takeUpChanges(before: OfficeEvent): Promise<void> {
    const fresh = await getEventSharingApi(before.id).catch(() => undefined);
    // The user may have closed the event or opened another during the read; the ticks then no
    // longer belong to it.
    if (!fresh || event.value !== before) return;
    // Both differences must be taken before `hold` overwrites `saved`. With a, b saved, c ticked
    // and b unticked, a newer list a, b, d becomes a, b, d, c and, without b, ends as a, d, c.
    const ticked = selected.value.filter((id) => !saved.value.includes(id));
    const unticked = saved.value.filter((id) => !selected.value.includes(id));
    hold(fresh);
    selected.value = [...new Set([...saved.value, ...ticked])].filter(
      (id) => !unticked.includes(id),
    );
    work.report(`${work.failure.value} 已载入最新名单，您的勾选仍在，请核对后再保存。`);
  }

  /** The same for an answer: what its owner made of the event meanwhile is answered anew. */
  async function takeUpInvitation(
    before: OfficeEvent,
    { responseRevision }: EventParticipation,
  ): Promise<void> {
    // If this read fails, the message of the refused answer simply stays on show.
    const fresh = await getSharedEventParticipationApi(before.id).catch(() => undefined);
    // Both revisions unchanged means there is nothing newer to show, so the original failure
    // stands. A failed read makes this false and is caught by `!fresh` below.
    const known =
      fresh?.event.revision === before.revision &&
      fresh.participation.responseRevision === responseRevision;
    if (!fresh || known || event.value !== before) return;
    event.value = fresh.event;
    participation.value = fresh.participation;
    void renewList();
    work.report(
      fresh.event.status === 'SCHEDULED'
        ? '日程已变化，已载入最新内容，请核对后再回应。'
        : '日程已由创建者取消，无需回应。',
    );
  }
}
