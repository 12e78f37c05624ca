import { onMounted, onScopeDispose, ref, watch } from 'vue';

/** How long a list stands before its panels are fetched. */
const PAUSE = 1000;

/** Whether a panel could be fetched; the next try asks for it again. */
export function panelArrives(load: () => Promise<unknown>): Promise<boolean> {
  return load().then(
    () => true,
    () => false,
  );
}

/**
 * True once the panels belong on the page: when they are at hand, at the latest when one opens.
 * From then on they stay, to close in their own way and to give the focus back.
 */
export function usePanelsDue(options: {
  listStands: () => boolean;
  load: () => Promise<unknown>;
  /** Only with the panels at hand: what failed to arrive once is not drawn later. */
  open: () => boolean;
}) {
  const due = ref(false);
  let timer: ReturnType<typeof setTimeout> | undefined;

  onMounted(() => watch(options.listStands, fetchSoon, { immediate: true }));
  // A link may have opened one before there is a list.
  watch(options.open, (isOpen) => (due.value ||= isOpen), { immediate: true });
  onScopeDispose(() => clearTimeout(timer));

  return due;

  function fetchSoon(stands: boolean) {
    if (!stands || timer) return;
    timer = setTimeout(async () => {
      // Without a network they are asked for again when one opens.
      if (await panelArrives(options.load)) due.value = true;
    }, PAUSE);
  }
}
