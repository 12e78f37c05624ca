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
  const subpage = ref('');
  const canApply = computed(
    () => query.draft.value !== undefined && options.canApply(query.draft.value),
  );
  /** The form stays in the sheet while that slides away. */
  const draft = shallowRef<F>();
  watchEffect(() => {
    if (query.draft.value) draft.value = query.draft.value;
  });

  function close() {
    open.value = false;
    subpage.value = '';
  }

  return {
    canApply,
    draft,
    open,
    subpage,
    summary: computed(() => (draft.value ? options.summary(draft.value) : '')),
    openFilter() {
      query.openDraft();
      subpage.value = '';
      open.value = true;
    },
    openSubpage(name: string) {
      subpage.value = name;
    },
    closeSubpage() {
      subpage.value = '';
    },
    apply() {
      if (!canApply.value) return;
      close();
      query.applyDraft();
    },
    discard() {
      close();
      query.discardDraft();
    },
  };
}
