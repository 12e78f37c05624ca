import { computed, ref, shallowRef, watchEffect } from 'vue';

import type { ListConditions } from '@/components/mobile/list/query';

/** The filter sheet of a list: it edits a draft, and only "查询" applies it. */
export function useListFilterSheet<F extends object>(options: {
  canApply: (draft: F) => boolean;
  query: ListConditions<F>;
  summary: (draft: F) => string;
}) {
  const { query } = options;
  const open = ref(false);
  const canApply = computed(
    () => query.draft.value !== undefined && options.canApply(query.draft.value),
  );
  /** The form stays in the sheet while that slides away. */
  const draft = shallowRef<F>();
  watchEffect(() => {
    if (query.draft.value) draft.value = query.draft.value;
  });

  return {
    canApply,
    draft,
    open,
    summary: computed(() => (draft.value ? options.summary(draft.value) : '')),
    openFilter() {
      query.openDraft();
      open.value = true;
    },
    apply() {
      if (!canApply.value) return;
      open.value = false;
      query.applyDraft();
    },
    discard() {
      open.value = false;
      query.discardDraft();
    },
  };
}
