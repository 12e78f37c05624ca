import { getCurrentScope, onScopeDispose, readonly, ref, watch } from 'vue';
import type { Ref } from 'vue';

/** True once the source has been busy for the whole delay, so that a fast load flashes nothing. */
export function useDelayedBusy(
  source: (() => unknown) | Readonly<Ref<unknown>>,
  delay = 300,
): Readonly<Ref<boolean>> {
  const shown = ref(false);
  let timer: ReturnType<typeof setTimeout> | undefined;

  // Synchronous, because a load that ends and starts again in one turn begins a new delay.
  watch(
    () => (typeof source === 'function' ? Boolean(source()) : source.value === true),
    (busy) => {
      clearTimeout(timer);
      shown.value = busy && delay <= 0;
      if (busy && delay > 0) timer = setTimeout(() => (shown.value = true), delay);
    },
    { flush: 'sync', immediate: true },
  );
  if (getCurrentScope()) onScopeDispose(() => clearTimeout(timer));

  return readonly(shown);
}
