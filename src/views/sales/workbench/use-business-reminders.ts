/*
 * Reads the business matters that fall due and filters them by type and keyword on the client.
 * There are two sets of filters: a draft that the form edits, and the applied ones passed in by
 * the caller, which change on search or reset. The horizon goes to the service, so it takes effect
 * with a load, and search always loads.
 */
import { computed, onScopeDispose, reactive, ref, shallowRef } from 'vue';

import { failingWith } from '@/api/failures/failure-text';
import { getSalesWorkbenchApi } from '@/api/sales/sales-workbench';
import type { SalesWorkbenchSnapshot, WorkbenchItem } from '@/api/sales/sales-workbench';
import { onReturn, onWindowReturn } from '@/framework/kept-page';
import { useStep } from '@/records/use-step';
import { matchesKeyword } from '@/shared/search-text';

export interface BusinessReminderFilters {
  horizonDays: number;
  keyword: string;
  type: string;
}

/**
 * A fresh object on each call, since the filters are later changed in place.
 */
export const newReminderFilters = (): BusinessReminderFilters => ({
  horizonDays: 7,
  keyword: '',
  type: '',
});

/**
 * Business matters that fall due, read at once and filtered here. The applied filters are the page's
 * own, so that who comes back to the tab finds the table as it was.
 */
export function useBusinessReminders(applied: BusinessReminderFilters) {
  const step = useStep({ describe: failingWith('工作台加载失败，请刷新重试。') });
  const filters = reactive({ ...applied });
  const snapshot = shallowRef<SalesWorkbenchSnapshot>();
  const shown = shallowRef<WorkbenchItem>();
  const open = ref(false);

  const items = computed(() => {
    const { keyword, type } = applied;
    // No type lets all items through; the keyword is matched against the reference alone.
    return (snapshot.value?.items ?? []).filter(
      (item) => (!type || item.type === type) && matchesKeyword([item.reference], keyword),
    );
  });

  onScopeDispose(() => (open.value = false));
  onReturn(() => void load());
  // Held back while an item is open, because load closes it.
  onWindowReturn(
    () => void load(),
    () => !open.value,
  );
  void load();

  return {
    close: () => (open.value = false),
    failure: step.failure,
    filters,
    items,
    load,
    loading: step.busy,
    open,
    reset,
    search,
    show,
    shown,
    snapshot,
  };

  async function load(): Promise<void> {
    open.value = false;
    await step.start(async (isCurrent) => {
      const answer = await getSalesWorkbenchApi(applied.horizonDays);
      if (isCurrent()) snapshot.value = answer;
    });
    // Old rows are dropped after a failure, which leaves the list empty instead of out of date.
    if (step.failure.value) snapshot.value = undefined;
  }

  function search(): Promise<void> {
    // The trimmed keyword comes last and so wins over the typed one, which stays as it is in the
    // form.
    Object.assign(applied, filters, { keyword: filters.keyword.trim() });
    return load();
  }

  function reset(): Promise<void> {
    // The draft is reset first, as search copies it to the applied filters.
    Object.assign(filters, newReminderFilters());
    return search();
  }

  function show(item: WorkbenchItem) {
    shown.value = item;
    open.value = true;
  }
}
