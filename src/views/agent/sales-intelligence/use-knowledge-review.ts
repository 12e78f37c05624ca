import { computed, ref, watch } from 'vue';

import type { SalesKnowledgeWork } from './use-sales-knowledge';

/** What a reviewer has to say is missed only once they want to go on. */
export function useKnowledgeReview({ drawer, note, review }: SalesKnowledgeWork) {
  const tried = ref(false);
  watch(drawer.record, () => (tried.value = false));

  return {
    decide(action: 'PUBLISH' | 'REVOKE') {
      tried.value = true;
      void review(action);
    },
    noteFault: computed(() =>
      tried.value && !note.value.trim() ? '请先查看当前知识正文，并填写审核意见。' : '',
    ),
  };
}
