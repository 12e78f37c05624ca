import { nextTick, onScopeDispose, ref, watch } from 'vue';
import type { Ref } from 'vue';

import { useShellSlot } from '@/shell/shell-slot';

const NEAR = 24;

/**
 * Keeps the newest message in view, unless the user reads earlier ones. The body may hold other
 * pages, too, as long as this one is out of sight.
 */
export function useThreadScroll(body: Readonly<Ref<HTMLElement | null | undefined>>) {
  const { active } = useShellSlot();
  const hasNew = ref(false);
  let atEnd = true;
  let top = 0;
  // The keyboard, a growing reply and the window take their room from the messages.
  const sizes = new ResizeObserver(() => atEnd && void toEnd());

  watch(
    body,
    (element, _before, onCleanup) => {
      if (!element) return;
      element.addEventListener('scroll', follow, { passive: true });
      sizes.observe(element);
      onCleanup(() => {
        element.removeEventListener('scroll', follow);
        sizes.unobserve(element);
      });
    },
    { immediate: true },
  );
  onScopeDispose(() => sizes.disconnect());

  return { hasNew, isAtEnd: () => atEnd, toEnd, toStart };

  function follow() {
    if (!body.value || !active.value) return;
    const { clientHeight, scrollHeight, scrollTop } = body.value;
    const isNear = scrollHeight - scrollTop - clientHeight <= NEAR;
    // Whoever scrolls up leaves the end; it may also have moved away by itself.
    if (isNear || scrollTop < top) atEnd = isNear;
    if (atEnd) hasNew.value = false;
    top = scrollTop;
  }

  async function toEnd(): Promise<void> {
    hasNew.value = false;
    atEnd = true;
    await nextTick();
    if (!body.value || !active.value) return;
    body.value.scrollTop = body.value.scrollHeight;
    top = body.value.scrollTop;
  }

  async function toStart(): Promise<void> {
    atEnd = false;
    await nextTick();
    body.value?.scrollTo(0, 0);
  }
}
