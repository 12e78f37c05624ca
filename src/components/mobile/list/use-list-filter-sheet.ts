import { ref } from 'vue';

import type { ListConditions } from '@/shared/records/list-query';

/** The filter sheet of a list: it edits a draft, and only "查询" applies it. */
export function useListFilterSheet<F extends object>(options: {
  canApply: () => boolean;
  query: ListConditions<F>;
}) {
  const { query } = options;
  const open = ref(false);
  const subpage = ref('');

  function close() {
    open.value = false;
    subpage.value = '';
  }

  return {
    open,
    subpage,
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
      if (!options.canApply()) return;
      close();
      query.applyDraft();
    },
    discard() {
      close();
      query.discardDraft();
    },
  };
}
