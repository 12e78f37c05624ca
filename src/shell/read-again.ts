import { watch } from 'vue';

import { answeredWrites } from '@/api/failures/writes';
import { onWindowReturn } from '@/framework/kept-page';

import { useShellSlot } from './shell-slot';
import { sheetStackDepth } from './sheet-stack';

/**
 * Has a part of a kept page read again when it comes back into view, from behind a panel or from
 * another page, and anything was written since; also with the window after a while, unless it is
 * `busy` then, by default with a sheet over it. What is only `renewed` then stays as it was
 * without a network. Call the answer whenever it is read.
 */
export function useReadAgain(
  read: (how: { renewed: boolean }) => unknown,
  busy = sheetAbove(),
): () => void {
  const { active } = useShellSlot();
  let known = answeredWrites.value;

  watch(active, (shown) => shown && known !== answeredWrites.value && read({ renewed: false }), {
    flush: 'post',
  });
  onWindowReturn(
    () => active.value && read({ renewed: true }),
    () => !busy(),
  );

  return () => {
    known = answeredWrites.value;
  };
}

/** A panel is itself one of the layers. */
function sheetAbove(): () => boolean {
  const own = sheetStackDepth.value;
  return () => sheetStackDepth.value > own;
}
