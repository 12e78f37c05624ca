import { onScopeDispose, ref, watch } from 'vue';

/** True a frame after what is on top has been painted, for what lies further down a long page. */
export function useDrawnLater(above: () => boolean) {
  const due = ref(false);
  let frame = 0;

  const stop = watch(
    above,
    (drawn) => {
      if (!drawn || frame) return;
      frame = requestAnimationFrame(() => {
        frame = requestAnimationFrame(() => (due.value = true));
      });
    },
    { immediate: true },
  );
  onScopeDispose(() => {
    stop();
    cancelAnimationFrame(frame);
  });
  return due;
}
