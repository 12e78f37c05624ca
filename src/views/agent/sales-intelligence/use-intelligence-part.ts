import { ref, watch } from 'vue';

import { usePageTools } from '@/records/use-page-tools';

export type IntelligencePart = 'dashboard' | 'knowledge' | 'rules';

/** The part of the page that is shown: a link that names an entry of knowledge leads to its own. */
export function useIntelligencePart() {
  const part = ref<IntelligencePart>('dashboard');
  const { route } = usePageTools('/agent/sales-intelligence');
  watch(
    () => route.query.knowledgeId,
    (id) => id && (part.value = 'knowledge'),
    { immediate: true },
  );
  return part;
}
