import { computed, ref, shallowRef } from 'vue';

import { describeCustomerOperationFailure } from '@/api/sales/customer-operation-failure';
import { listFollowUpSubjectsApi } from '@/api/sales/follow-up-operations';
import type { FollowUpSubject, FollowUpSubjectType } from '@/api/sales/follow-up-operations';
import { definiteFailureStatus } from '@/api/failures/write-outcome';
import { useStep } from '@/records/use-step';

import { followUpSubjectKey } from './follow-up-subjects';

/** The records that can be followed up, and the one that the page works on. */
export function useSubjectList() {
  const subjects = shallowRef<readonly FollowUpSubject[]>([]);
  const type = ref<'' | FollowUpSubjectType>('');
  const chosenKey = ref('');
  const chosen = computed(() => find(chosenKey.value));
  const { busy: loading, failure, start } = useStep({ describe: describeCustomerOperationFailure });
  let lastLoad: Promise<boolean> | undefined;

  return {
    chosen,
    chosenKey,
    drop,
    failure,
    find,
    known: () => (loading.value || subjects.value.length > 0 ? lastLoad : load()),
    load,
    loading,
    subjects,
    type,
  };

  function find(key: string): FollowUpSubject | undefined {
    return subjects.value.find((subject) => followUpSubjectKey(subject) === key);
  }

  /**
   * True when they stand. A failure leaves none to choose from, unless the user only returned to the
   * page and has no network.
   */
  function load({ returned = false } = {}): Promise<boolean> {
    const keeps = returned && subjects.value.length > 0;
    lastLoad = start(
      async (isCurrent) => {
        const answer = await listFollowUpSubjectsApi();
        if (isCurrent()) subjects.value = answer;
      },
      (error) => {
        if (keeps && definiteFailureStatus(error) === undefined) return;
        subjects.value = [];
        failure.value = describeCustomerOperationFailure(error);
      },
    );
    return lastLoad;
  }

  /** It can no longer be read. */
  function drop(gone: FollowUpSubject) {
    subjects.value = subjects.value.filter((subject) => subject !== gone);
  }
}
