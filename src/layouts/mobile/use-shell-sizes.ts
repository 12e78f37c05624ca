import { onMounted, onScopeDispose, ref } from 'vue';
import type { Ref } from 'vue';

/** Follows what is left of the screen above an on-screen keyboard, and the room for content. */
export function useShellSizes(body: Readonly<Ref<HTMLElement | null>>) {
  const viewportHeight = ref<string>();
  const listeners = new AbortController();
  const resizes = new ResizeObserver(publishContentSize);

  function measureViewport() {
    const viewport = window.visualViewport;
    // Zooming in shows less of the page but must not squeeze it.
    const height = Math.round(viewport ? viewport.height * viewport.scale : window.innerHeight);
    if (Number.isFinite(height) && height > 0) viewportHeight.value = `${height}px`;
  }

  function publishContentSize() {
    if (!body.value) return;
    const { clientHeight, clientWidth } = body.value;
    const style = getComputedStyle(body.value);
    const height = clientHeight - parseFloat(style.paddingTop) - parseFloat(style.paddingBottom);
    const width = clientWidth - parseFloat(style.paddingLeft) - parseFloat(style.paddingRight);
    const root = document.documentElement.style;
    root.setProperty('--crm-content-height', `${Math.max(0, height)}px`);
    root.setProperty('--crm-content-width', `${Math.max(0, width)}px`);
  }

  measureViewport();
  const { signal } = listeners;
  window.addEventListener('resize', measureViewport, { signal });
  window.visualViewport?.addEventListener('resize', measureViewport, { signal });
  onMounted(() => {
    publishContentSize();
    if (body.value) resizes.observe(body.value);
  });
  onScopeDispose(() => {
    listeners.abort();
    resizes.disconnect();
  });
  return { viewportHeight };
}
