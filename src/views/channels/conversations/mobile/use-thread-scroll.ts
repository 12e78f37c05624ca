import { nextTick, onBeforeUnmount, onMounted, ref } from 'vue';
import type { Ref } from 'vue';

import { useShellSlot } from '@/shell/shell-slot';

const NEAR = 24;

/** Keeps the newest message in view, unless the user reads earlier ones. */
export function useThreadScroll(root: Readonly<Ref<HTMLElement | null>>) {
  const { active } = useShellSlot();
  const hasNew = ref(false);
  /** All pages of the phone share it. */
  let body: HTMLElement | null | undefined;
  let atEnd = true;
  let top = 0;
  // The keyboard and a growing reply take their room from the messages.
  const sizes = new ResizeObserver(() => atEnd && void toEnd());

  onMounted(() => {
    body = root.value?.closest<HTMLElement>('.crm-m-body');
    body?.addEventListener('scroll', follow, { passive: true });
    if (body) sizes.observe(body);
  });
  onBeforeUnmount(() => {
    body?.removeEventListener('scroll', follow);
    body = undefined;
    sizes.disconnect();
  });

  return { hasNew, isAtEnd: () => atEnd, toEnd, toStart };

  function follow() {
    if (!body || !active.value) return;
    const isNear = body.scrollHeight - body.scrollTop - body.clientHeight <= NEAR;
    // Whoever scrolls up leaves the end; it may also have moved away by itself.
    if (isNear || body.scrollTop < top) atEnd = isNear;
    if (atEnd) hasNew.value = false;
    top = body.scrollTop;
  }

  async function toEnd(): Promise<void> {
    hasNew.value = false;
    atEnd = true;
    await nextTick();
    if (!body || !active.value) return;
    body.scrollTop = body.scrollHeight;
    top = body.scrollTop;
  }

  async function toStart(): Promise<void> {
    atEnd = false;
    await nextTick();
    body?.scrollTo(0, 0);
  }
}
