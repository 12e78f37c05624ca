import { onMounted, onScopeDispose, ref } from 'vue';
import type { Ref } from 'vue';

/** The page's own records stand first. */
const PAUSE = 1000;

/** Follows what is left of the screen above an on-screen keyboard, and the room for content. */
export function useShellSizes(body: Readonly<Ref<HTMLElement | null>>) {
  const viewportHeight = ref<string>();
  const listeners = new AbortController();
  // Whatever the document root says has all that stands on the page looked at again.
  const resizes = new ResizeObserver(() => setTimeout(publishContentSize, PAUSE));
  let root: ReturnType<typeof addRootRule> | undefined;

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
    root ??= addRootRule();
    root.style.setProperty('--crm-content-height', `${Math.max(0, height)}px`);
    root.style.setProperty('--crm-content-width', `${Math.max(0, width)}px`);
  }

  measureViewport();
  const { signal } = listeners;
  window.addEventListener('resize', measureViewport, { signal });
  window.visualViewport?.addEventListener('resize', measureViewport, { signal });
  // The observer tells the first size as well, when the page has its layout anyway.
  onMounted(() => body.value && resizes.observe(body.value));
  onScopeDispose(() => {
    listeners.abort();
    resizes.disconnect();
    root?.remove();
  });
  return { viewportHeight };
}

/** A style of the document root that is no attribute: each change of those has the theme look anew. */
function addRootRule() {
  const sheet = new CSSStyleSheet();
  sheet.insertRule(':root {}');
  document.adoptedStyleSheets = [...document.adoptedStyleSheets, sheet];
  const { style } = sheet.cssRules[0] as CSSStyleRule;
  return {
    remove() {
      document.adoptedStyleSheets = document.adoptedStyleSheets.filter((other) => other !== sheet);
    },
    style,
  };
}
