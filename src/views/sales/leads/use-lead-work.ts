import { computed, onScopeDispose, ref } from 'vue';

import { leadOperationScope } from '@/api/sales/lead-operation-rules';
import { describeLeadFailure } from '@/api/sales/lead-rules';
import { getSessionTenant } from '@/framework/session/palisk-session';
import { useUserStore } from '@/framework/stores';
import { createTurns } from '@/shared/late-answers';
import { useDropGuard } from '@/shared/records/use-drop-guard';
import type { DropQuestion } from '@/shared/records/use-drop-guard';

export type LeadWork = ReturnType<typeof useLeadWork>;

const DROP_QUESTION: DropQuestion = ['关闭未保存资料', '资料尚未保存，确认关闭并放弃本次修改？'];

/**
 * What the page is doing, and what it says about it. After a write that was not confirmed it only
 * reads, until the list stands again.
 */
export function useLeadWork(options: {
  dirty: () => boolean;
  listing: () => boolean;
  /** Closes the open lead and forgets everything about it. */
  onReset: () => void;
  open: () => boolean;
}) {
  const user = useUserStore();
  /** One for each user on the page, and one for each lead that is opened. */
  const visits = createTurns();
  const turns = createTurns();

  const reading = ref(false);
  const saving = ref(false);
  const blocked = ref(false);
  const failure = ref('');
  const success = ref('');
  const busy = computed(() => options.listing() || reading.value || saving.value);
  // The stored tenant is not reactive, but it never changes without the user record.
  const identity = computed(() => leadOperationScope(getSessionTenant(), user.userInfo?.userId));

  const { guarded, sectionsHoldInput } = useDropGuard({
    busy: () => saving.value,
    dirty: options.dirty,
    open: options.open,
    questions: { drop: DROP_QUESTION, leave: DROP_QUESTION },
    reset,
  });
  onScopeDispose(restart);

  return {
    blocked,
    busy,
    failure,
    guarded,
    identity,
    isCurrent: turns.current,
    isHere: visits.current,
    read,
    reading,
    reset,
    restart,
    saving,
    sectionsHoldInput,
    success,
    whileSaving,
  };

  function reset(): void {
    turns.end();
    reading.value = false;
    options.onReset();
  }

  /** For another user: nothing of the last one stays, and no answer of theirs counts. */
  function restart(): void {
    visits.end();
    reset();
    saving.value = false;
    blocked.value = false;
    failure.value = '';
    success.value = '';
  }

  /** True when everything was read in time. */
  async function read(job: (isCurrent: () => boolean) => Promise<void>): Promise<boolean> {
    const isCurrent = turns.current();
    reading.value = true;
    failure.value = '';
    try {
      await job(isCurrent);
      return isCurrent();
    } catch (error) {
      if (isCurrent()) failure.value = describeLeadFailure(error);
      return false;
    } finally {
      if (isCurrent()) reading.value = false;
    }
  }

  /** Whatever keeps the page from starting anything else. */
  async function whileSaving<T>(job: (isHere: () => boolean) => Promise<T>): Promise<T> {
    const isHere = visits.current();
    saving.value = true;
    try {
      return await job(isHere);
    } finally {
      if (isHere()) saving.value = false;
    }
  }
}
