/*
 * Mirrors a media query in a read-only ref, from its present answer through each change. Call it
 * inside an effect scope, whose end removes the listener.
 */
import { onScopeDispose, readonly, ref } from 'vue';
import type { Ref } from 'vue';

export function useMediaQuery(text: string): Readonly<Ref<boolean>> {
  const query = window.matchMedia(text);
  const matches = ref(query.matches);
  const update = () => {
    matches.value = query.matches;
  };
  query.addEventListener('change', update);
  onScopeDispose(() => query.removeEventListener('change', update));
  return readonly(matches);
}
