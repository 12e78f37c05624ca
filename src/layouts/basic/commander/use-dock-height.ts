/*
 * Turns the shared ratio into the CSS height of the dock and lets pointer and arrow keys change
 * it. An observer on the enclosing aside calls measure(), and its two sizes feed the computed
 * height; the handlers write only the ratio, and the height follows.
 */
import { computed, onUnmounted, ref, watch } from 'vue';
import type { Ref } from 'vue';

import { useCommanderWorkspace } from '@/framework/desktop/commander-workspace';

const LEAST_HEIGHT = 180;
/** The height that stays for the menu above the dock. */
const MENU_HEIGHT = 132;

/** The dock takes a share of the sidebar, which its upper edge changes. */
export function useDockHeight(dock: Readonly<Ref<HTMLElement | null>>) {
  const { setSidebarCommanderRatio, sidebarCommanderRatio } = useCommanderWorkspace();
  const sidebarHeight = ref(0);
  const room = ref(0);

  const height = computed(() => {
    if (sidebarHeight.value === 0) return `${(sidebarCommanderRatio.value * 100).toFixed(2)}%`;
    const wanted = Math.round(sidebarHeight.value * sidebarCommanderRatio.value);
    // In a sidebar of 800 with a room of 700, a ratio of 0.5 gives 400px and 0.9 is cut to 568px.
    // Below a room of 312 the least height wins over the menu's.
    const most = Math.max(LEAST_HEIGHT, room.value - MENU_HEIGHT);
    return `${Math.min(most, Math.max(LEAST_HEIGHT, wanted))}px`;
  });

  // After the browser's own layout: asking earlier would make it lay out the whole new page twice.
  const sizes = new ResizeObserver(measure);
  watch(dock, (shown) => {
    sizes.disconnect();
    const sidebar = shown?.closest('aside');
    if (sidebar) sizes.observe(sidebar);
  });
  onUnmounted(() => sizes.disconnect());

  return { drag, height, ratio: sidebarCommanderRatio, resizeByKey };

  function measure() {
    sidebarHeight.value = dock.value?.closest('aside')?.clientHeight ?? 0;
    room.value = dock.value?.parentElement?.clientHeight ?? sidebarHeight.value;
  }

  function drag(press: PointerEvent) {
    press.preventDefault();
    measure();
    const grip = press.currentTarget as HTMLElement;
    const ratio = sidebarCommanderRatio.value;
    const listening = new AbortController();
    const { signal } = listening;
    grip.setPointerCapture(press.pointerId);
    // Counted from the press, so moves don't add up: 60 pixels upwards in a sidebar of 600 add 0.1
    // to the starting ratio.
    grip.addEventListener(
      'pointermove',
      ({ clientY }) =>
        setSidebarCommanderRatio(ratio + (press.clientY - clientY) / (sidebarHeight.value || 600)),
      { signal },
    );
    grip.addEventListener('lostpointercapture', () => listening.abort(), { signal });
  }

  function resizeByKey(event: KeyboardEvent) {
    const step = { ArrowDown: -0.05, ArrowUp: 0.05 }[event.key];
    if (!step) return;
    event.preventDefault();
    setSidebarCommanderRatio(sidebarCommanderRatio.value + step);
  }
}
