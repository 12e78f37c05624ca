/*
 * Reads the follow-ups of the chosen record together with their deletion states, the authors'
 * names and the hidden follow-ups. A load runs as a step whose isCurrent guards the shared refs,
 * so a late answer for a record left behind is dropped. Deletion states and names may fail without
 * failing the load. Call open when the record changes, which also resets the filters, and load to
 * read the same record again.
 */
import { computed, reactive, ref, shallowRef } from 'vue';

import { failingWith } from '@/api/failures/failure-text';
import { fetchRecordPeopleApi } from '@/api/record-people';
import { normalizeRequestError } from '@/api/failures/request-error';
import { describeCustomerOperationFailure } from '@/api/sales/customer-operation-failure';
import { listFollowUpLifecycleApi, listFollowUpsApi } from '@/api/sales/follow-up-operations';
import type {
  FollowUpLifecycleEntry,
  FollowUpRecord,
  FollowUpSubject,
} from '@/api/sales/follow-up-operations';
import { useUserStore } from '@/framework/stores';
import type { AssignmentMembers } from '@/records/sales';
import { useHiddenFollowUps } from '@/records/timeline/hidden-follow-ups';
import { useStep } from '@/records/use-step';
import { formatUserName } from '@/shared/display-format';

import { filterFollowUps, noFollowUpFilters } from './follow-up-filters';
import { followUpSubjectKey } from './follow-up-subjects';

export type FollowUpTimeline = ReturnType<typeof useFollowUpTimeline>;

/** Everything that was written about one record, and what of it can be deleted or restored. */
export function useFollowUpTimeline(options: {
  members: AssignmentMembers;
  /** The record can no longer be read. */
  onGone: (subject: FollowUpSubject, text: string) => void;
  report: (failure: string) => void;
  subject: () => FollowUpSubject | undefined;
}) {
  const { members, onGone, report } = options;
  const user = useUserStore();
  const followUps = shallowRef<readonly FollowUpRecord[]>([]);
  const lifecycle = shallowRef<readonly FollowUpLifecycleEntry[]>([]);
  const lifecycleFailure = ref('');
  const people = shallowRef<Readonly<Record<string, string>>>({});
  const filters = reactive(noFollowUpFilters());
  const failed = ref(false);
  const { forget: forgetHidden, hidden, look } = useHiddenFollowUps();
  /** Those shown are the record's own, not on their way yet. */
  const stands = ref(false);
  const {
    busy: loading,
    start,
    stop,
  } = useStep({
    describe: describeCustomerOperationFailure,
  });
  // The record that the shown follow-ups belong to; it tells a change of record from a new reading
  // of the same one.
  let shownKey = '';

  const found = computed(() => filterFollowUps(followUps.value, filters));

  return {
    authorOf,
    /** The follow-ups of the record itself */
    entries: computed(() => found.value.filter(isOwn)),
    failed,
    filters,
    followUps,
    forgetLifecycle,
    hidden,
    /** Those of the lead that a customer came from */
    inherited: computed(() => found.value.filter((followUp) => !isOwn(followUp))),
    lifecycle,
    lifecycleFailure,
    load,
    loading,
    open,
    stands,
  };

  function isOwn({ subjectType }: FollowUpRecord): boolean {
    // Beside the record's own, the answer may hold follow-ups of the lead that a customer came
    // from, so the type is enough to tell them apart.
    return subjectType === options.subject()?.subjectType;
  }

  /** For another record, or none. */
  function open(): Promise<boolean> {
    Object.assign(filters, noFollowUpFilters());
    return load();
  }

  /** What is shown stays in sight until the answer is there. */
  async function load(): Promise<boolean> {
    const subject = options.subject();
    const key = subject ? followUpSubjectKey(subject) : '';
    // Another record must not show the last one's follow-ups while its own are read.
    if (key !== shownKey) forget();
    shownKey = key;
    // Unlike the follow-ups, deletion states go at each load, also for the same record: an entry
    // carries the revision that a deletion or restoration is sent with.
    forgetLifecycle();
    if (!subject) {
      stop();
      return false;
    }
    return start(
      async (isCurrent) => {
        // Started before the follow-ups are awaited, so the requests run side by side. Both
        // readers handle their own failures, so leaving early here causes no unhandled rejection.
        const more = Promise.all([
          readLifecycle(subject, isCurrent),
          readPeople(subject, isCurrent),
        ]);
        const answer = await listFollowUpsApi(subject);
        if (!isCurrent()) return;
        followUps.value = answer;
        stands.value = true;
        failed.value = false;
        await Promise.all([more, look(subject, answer, isCurrent)]);
      },
      (error) => {
        // Goes first because it also resets failed, which is set further down.
        forget();
        const text = describeCustomerOperationFailure(error);
        // When the record is forbidden or not found, the caller is told to let go of it; other
        // failures keep it chosen and mark the timeline as failed. An error without a status
        // counts as 0 and so belongs to the others.
        if ([403, 404].includes(normalizeRequestError(error).status ?? 0))
          return onGone(subject, text);
        failed.value = true;
        report(text);
      },
    );
  }

  async function readLifecycle(subject: FollowUpSubject, isCurrent: () => boolean) {
    try {
      const answer = await listFollowUpLifecycleApi(subject);
      if (isCurrent()) lifecycle.value = answer;
    } catch (error) {
      if (isCurrent())
        lifecycleFailure.value = failingWith('删除及恢复状态暂不可用，请刷新动态后再操作。')(error);
    }
  }

  /** Without them the directory of members still knows most. */
  async function readPeople({ subjectId, subjectType }: FollowUpSubject, isCurrent: () => boolean) {
    const answer = await fetchRecordPeopleApi(subjectType, [subjectId], true).catch(
      () => undefined,
    );
    if (isCurrent() && answer) people.value = answer;
  }

  function forget() {
    followUps.value = [];
    forgetHidden();
    stands.value = false;
    people.value = {};
    failed.value = false;
  }

  function forgetLifecycle() {
    lifecycle.value = [];
    lifecycleFailure.value = '';
  }

  function authorOf({ ownerUserId }: FollowUpRecord): string {
    const listed = members.members.value.find(({ userId }) => userId === ownerUserId);
    // The directory's name comes first and the names read with the record fill its gaps; when the
    // directory is unavailable, they are not used either.
    const known = members.unavailable.value ? undefined : people.value[ownerUserId];
    return formatUserName(ownerUserId, () => listed?.displayName ?? known, {
      loading: members.loading.value,
      self: { name: user.userInfo?.realName, userId: user.userInfo?.userId },
      unavailableText: '姓名暂不可用',
    });
  }
}
