import { watch } from 'vue';

import { answeredWrites } from '@/api/failures/writes';

import { useShellSlot } from './shell-slot';

/**
 * Has a part of a kept page read again when it comes back into view, from behind a panel or from
 * another page, and anything was written since. Call the answer whenever it is read.
 */
export function useReadAgain(read: () => unknown): () => void {
  const { active } = useShellSlot();
  let known = answeredWrites.value;

  watch(active, (shown) => shown && known !== answeredWrites.value && read(), { flush: 'post' });

  return () => {
    known = answeredWrites.value;
  };
}
