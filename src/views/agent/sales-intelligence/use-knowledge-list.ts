/*
 * Loads the knowledge entries once and offers them as a list that is held in memory. `load` starts
 * a reading that can be waited for, `renew` repeats it when the user returns, and `arrives` serves
 * callers that only need some successful reading.
 */
import { computed, ref, shallowRef } from 'vue';

import { listSalesKnowledgeApi } from '@/api/agent/intelligence';
import type { SalesKnowledge } from '@/api/agent/intelligence';
import { answered } from '@/api/failures/answered';
import { failingWith } from '@/api/failures/failure-text';
import { onReturn } from '@/framework/kept-page';
import { useHeldList } from '@/records/desktop/use-held-list';
import { useStep } from '@/records/use-step';

/** The newest hundred */
export function useKnowledgeList() {
  const entries = shallowRef<readonly SalesKnowledge[]>([]);
  // Stays true after the first success, so a renewal that fails does not turn a filled list into a
  // failed one.
  const known = ref(false);
  const reads = useStep({
    describe: failingWith('智能销售资料未能读取，请核对当前菜单权限。'),
  });
  const list = useHeldList({
    emptyFilters: () => ({}),
    // There are no filters here, so every entry matches.
    matches: () => true,
    records: () => entries.value,
  });
  onReturn(renew);
  let reading: Promise<boolean>;
  void load();

  return {
    ...list,
    arrives,
    entries,
    failed: computed(() => !known.value && !reads.busy.value),
    failure: reads.failure,
    load,
    loading: reads.busy,
    refresh: load,
    renew,
  };

  function load(): Promise<boolean> {
    reading = reads.start(read);
    return reading;
  }

  function renew(): void {
    void reads.renew(read);
  }

  /** For whoever only needs them to be there */
  async function arrives(): Promise<boolean> {
    // Entries that are known suffice, even if older. While a reading runs, the promise of the last
    // `load` is awaited instead of starting another one.
    return known.value || (reads.busy.value ? reading : load());
  }

  async function read(isCurrent: () => boolean): Promise<void> {
    const answer = await answered(listSalesKnowledgeApi(), Array.isArray);
    // An overtaken reading changes neither the entries nor `known`.
    if (!isCurrent()) return;
    entries.value = answer;
    known.value = true;
  }
}
