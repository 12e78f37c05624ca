/*
 * Loads the approval snapshot of one scope and gives the view a list narrowed by type and by a
 * search on the reference. A read starts at once, on every change of scope and through the
 * returned load, while a focus refresh renews without the loading sign. Type and search work on
 * the snapshot already held, so changing them sends no request.
 */
import { computed, ref, shallowRef, watch } from 'vue';

import { getApprovalInsightsApi } from '@/api/agent/approval-insights';
import type { ApprovalInsightSnapshot, ApprovalInsightType } from '@/api/agent/approval-insights';
import type { AgentScope } from '@/api/agent/sales-reports';
import { answered } from '@/api/failures/answered';
import { failingWith } from '@/api/failures/failure-text';
import { useFocusRefresh } from '@/components/mobile/list/focus-refresh';
import { useLastingPage } from '@/framework/kept-page';
import { useStep } from '@/records/use-step';
import { matchesKeyword } from '@/shared/search-text';

import { filterApprovalInsights, isInsightSnapshot } from './approval-insight-texts';

/** What waits for approval in one scope; kind and search look through what is held. */
export function useApprovalInsights() {
  const describe = failingWith('审批事实暂不可用，请重试。');
  const { busy, failure, renew, start } = useStep({ describe });
  /** Read anew behind what is shown */
  const quiet = ref(false);
  const scope = ref<AgentScope>('SELF');
  const type = ref<'' | ApprovalInsightType>('');
  const search = ref('');
  const snapshot = shallowRef<ApprovalInsightSnapshot>();

  const items = computed(() =>
    filterApprovalInsights(snapshot.value?.items ?? [], type.value).filter(({ reference }) =>
      matchesKeyword([reference], search.value),
    ),
  );

  useLastingPage();
  useFocusRefresh(() => {
    // Taken before renew starts a read of its own: a refresh that falls into a visible load leaves
    // quiet false, so the loading sign stays.
    quiet.value = !busy.value;
    void renew(read, fail);
  });
  watch(scope, () => {
    // Items of the old scope must not stand under the new one while its answer is on the way.
    snapshot.value = undefined;
    void load();
  });
  void load();

  return {
    failure,
    items,
    load,
    loading: computed(() => busy.value && !quiet.value),
    scope,
    search,
    snapshot,
    type,
  };

  function load(): Promise<boolean> {
    quiet.value = false;
    return start(read, fail);
  }

  async function read(isCurrent: () => boolean): Promise<void> {
    const answer = await answered(getApprovalInsightsApi(scope.value), isInsightSnapshot);
    // An answer overtaken by a newer read is dropped, so a slow reply cannot replace what another
    // scope has shown.
    if (isCurrent()) snapshot.value = answer;
  }

  function fail(error: unknown): void {
    snapshot.value = undefined;
    failure.value = describe(error);
  }
}
