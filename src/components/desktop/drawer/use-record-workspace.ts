import { nextTick, onBeforeUnmount, onMounted, readonly, ref, shallowRef, watch } from 'vue';
import type { CSSProperties, Ref } from 'vue';

/** The page's own movement when a drawer opens has ended by then. */
const SETTLE_MS = 220;

/**
 * The box over the page's work area, inside the window, for drawers that leave the sidebar and
 * the header free. `anchor` is any element of the page, `open` the drawer's flag.
 */
export function useRecordWorkspace(
  anchor: Readonly<Ref<Element | null | undefined>>,
  open: Readonly<Ref<boolean>>,
) {
  const workspaceWidth = ref(640);
  const workspaceStyle = shallowRef<CSSProperties>({ position: 'fixed', visibility: 'hidden' });
  let area: HTMLElement | null = null;
  let observer: ResizeObserver | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;

  watch(
    open,
    async (isOpen) => {
      if (!isOpen) return;
      await nextTick();
      measure();
      clearTimeout(timer);
      timer = setTimeout(measure, SETTLE_MS);
    },
    { immediate: true },
  );

  onMounted(() => {
    measure();
    window.addEventListener('resize', measure);
    window.addEventListener('scroll', measure, { capture: true, passive: true });
  });

  onBeforeUnmount(() => {
    clearTimeout(timer);
    observer?.disconnect();
    window.removeEventListener('resize', measure);
    window.removeEventListener('scroll', measure, { capture: true });
  });

  return { workspaceStyle: readonly(workspaceStyle), workspaceWidth: readonly(workspaceWidth) };

  /** Closed it needs no place, and asking for it would have the page laid out before its time. */
  function measure() {
    const main = open.value && findArea();
    if (!main) return;
    const rect = main.getBoundingClientRect();
    const left = Math.max(0, rect.left);
    const top = Math.max(0, rect.top);
    const width = Math.max(0, Math.min(window.innerWidth, rect.right) - left);
    const height = Math.max(0, Math.min(window.innerHeight, rect.bottom) - top);
    const shown = workspaceStyle.value;
    const next = { height: `${height}px`, left: `${left}px`, top: `${top}px`, width: `${width}px` };
    if (Object.entries(next).every(([side, size]) => shown[side as keyof typeof next] === size)) {
      return;
    }
    workspaceWidth.value = width;
    workspaceStyle.value = { bottom: 'auto', position: 'fixed', right: 'auto', ...next };
  }

  function findArea(): HTMLElement | null {
    if (!area) {
      area = anchor.value?.closest('main') ?? null;
      if (area && typeof ResizeObserver === 'function') {
        observer = new ResizeObserver(measure);
        observer.observe(area);
      }
    }
    return area;
  }
}
