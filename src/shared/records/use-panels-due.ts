import { computed, onScopeDispose, ref, watch } from 'vue';

/** How long a list stands before its panels are fetched. */
const PAUSE = 1000;

/** True once the panels belong on the page: when they are at hand, at the latest when one opens. */
export function usePanelsDue(options: {
  listStands: () => boolean;
  load: () => Promise<unknown>;
  open: () => boolean;
}) {
  const loaded = ref(false);
  let timer: ReturnType<typeof setTimeout> | undefined;

  const stop = watch(
    options.listStands,
    (stands) => {
      if (!stands || timer) return;
      timer = setTimeout(async () => {
        // Without a network they are asked for again when one opens.
        loaded.value = await options.load().then(
          () => true,
          () => false,
        );
      }, PAUSE);
    },
    { immediate: true },
  );
  onScopeDispose(() => {
    stop();
    clearTimeout(timer);
  });

  return computed(() => loaded.value || options.open());
}
