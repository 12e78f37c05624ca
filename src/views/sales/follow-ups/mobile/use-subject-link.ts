/*
 * Turns the subject named in the page's address into a call of onFound. The wanted subject waits
 * until a first page of the list exists, is looked for there, and is asked for from the service
 * when it is missing. A change of the target or of the first page starts the lookup again and
 * overrides an older one still under way.
 */
import { shallowRef, watch } from 'vue';
import type { Ref } from 'vue';

import { pageFollowUpSubjectsApi } from '@/api/sales/follow-up-operations';
import type { FollowUpSubject, FollowUpSubjectRef } from '@/api/sales/follow-up-operations';
import type { PageTools } from '@/records/use-page-tools';
import { useRecordLinks } from '@/records/mobile/list';
import { createTurns } from '@/shared/late-answers';

import { followUpSubjectKey, isSubjectType } from '../follow-up-subjects';

/** Links to the page that open one subject: found in the list, or asked for. */
export function useSubjectLink(options: {
  firstPage: Readonly<Ref<readonly FollowUpSubject[] | undefined>>;
  /** Without the subject when it cannot be read. */
  onFound: (wanted: FollowUpSubjectRef, subject?: FollowUpSubject) => void;
  page: PageTools;
}): void {
  const { firstPage, onFound, page } = options;
  const wanted = shallowRef<FollowUpSubjectRef>();
  const turns = createTurns();

  useRecordLinks({
    keys: ['subjectType', 'subjectId'],
    onRecord(subjectId) {
      const { subjectType } = page.route.query;
      if (isSubjectType(subjectType)) wanted.value = { subjectId, subjectType };
    },
    page,
    recordId: ({ subjectId }) => subjectId,
  });
  // After a failure the target waits for the next first page.
  watch([wanted, firstPage], lookUp);

  async function lookUp() {
    const target = wanted.value;
    // Begun before the early return, so that clearing or replacing the target also outdates a
    // request still under way.
    const isCurrent = turns.begin();
    if (!target || !firstPage.value) return;
    const matches = (subject: FollowUpSubject) =>
      followUpSubjectKey(subject) === followUpSubjectKey(target);
    let found = firstPage.value.find(matches);
    if (!found) {
      const answer = await pageFollowUpSubjectsApi(target, 1, 10).catch(() => undefined);
      if (!answer || !isCurrent()) return;
      found = answer.items.find(matches);
    }
    // Cleared before the callback, so a later first page does not open the same subject again; the
    // watcher runs once more and stops for want of a target.
    wanted.value = undefined;
    onFound(target, found);
  }
}
