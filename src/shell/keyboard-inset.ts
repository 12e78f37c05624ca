/*
 * Reports how many pixels at the lower edge the visual viewport no longer reaches, as a read-only
 * ref. Opening the layer attaches listeners and measures at once; closing it or disposing the
 * scope detaches them and returns the value to 0. Without a visual viewport it stays 0.
 */
import { onScopeDispose, readonly, ref, toValue, watch } from 'vue';
import type { MaybeRefOrGetter, Ref } from 'vue';

function coveredHeight(viewport: VisualViewport): number {
  // A window 800 high with a viewport of 500 at offset 0 gives 300. A difference of one pixel or
  // less counts as nothing covered.
  const covered = Math.round(window.innerHeight - (viewport.height + viewport.offsetTop));
  return Number.isFinite(covered) && covered > 1 ? covered : 0;
}

/** Pixels that the on-screen keyboard covers at the lower edge, measured while the layer is open. */
export function useKeyboardInset(open: MaybeRefOrGetter<boolean>): Readonly<Ref<number>> {
  const inset = ref(0);
  let stop: (() => void) | undefined;

  function listen() {
    const viewport = window.visualViewport;
    if (!viewport) return;
    const measure = () => {
      inset.value = coveredHeight(viewport);
    };
    viewport.addEventListener('resize', measure);
    viewport.addEventListener('scroll', measure);
    stop = () => {
      viewport.removeEventListener('resize', measure);
      viewport.removeEventListener('scroll', measure);
    };
    measure();
  }

  function release() {
    stop?.();
    stop = undefined;
    inset.value = 0;
  }

  watch(
    () => toValue(open),
    (isOpen) => {
      // Releasing first keeps one set of listeners at most, since stop remembers only the latest.
      release();
      if (isOpen) listen();
    },
    { immediate: true },
  );
  onScopeDispose(release);
  return readonly(inset);
}
