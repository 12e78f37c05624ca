import { ref, watch } from 'vue';
import type { Ref } from 'vue';

/** A message of the page that came while a drawer or dialog lies over it, to be shown there. */
export function useMessageAbove(open: Readonly<Ref<boolean>>, message: Readonly<Ref<string>>) {
  const shown = ref('');
  watch(open, () => (shown.value = ''));
  watch(message, (text) => (shown.value = open.value ? text : ''));
  return shown;
}
