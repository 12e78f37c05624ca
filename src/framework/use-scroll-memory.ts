/*
 * Saves the scroll position of the page body under the route's name before a navigation completes,
 * and sets it again once the next page is rendered. Lists inside the body are noted separately as
 * they scroll, and are put back when a kept page returns. Both memories live as long as the
 * calling scope's composable.
 */
import { nextTick, onScopeDispose, watch } from 'vue';
import type { Ref } from 'vue';
import type { RouteRecordNameGeneric, Router } from 'vue-router';

interface ScrollMemoryOptions {
  body: Readonly<Ref<HTMLElement | null>>;
  identity: Readonly<Ref<unknown>>;
  isKept: (name: RouteRecordNameGeneric) => boolean;
  onArrived?: () => void;
  router: Router;
}

/** A kept page shows again where the user left it; every other one starts at its top. */
export function useScrollMemory({
  body,
  identity,
  isKept,
  onArrived,
  router,
}: ScrollMemoryOptions) {
  const positions = new Map<RouteRecordNameGeneric, number>();
  const parts = rememberParts(body);

  // Reading in `beforeResolve` comes before the route changes, while the old page still fills the
  // body.
  const hooks = [
    router.beforeResolve((_to, from) => {
      if (body.value && isKept(from.name)) positions.set(from.name, body.value.scrollTop);
    }),
    router.afterEach(async (to, from, failure) => {
      if (failure) return;
      const kept = isKept(to.name);
      // The new page has to be rendered first, or its height could not hold the position.
      await nextTick();
      // A page that is not kept stays where it is when only query or hash change, since the path
      // is the same.
      if (body.value && (kept || to.path !== from.path)) {
        body.value.scrollTop = (kept && positions.get(to.name)) || 0;
      }
      if (kept && to.path !== from.path) parts.restore();
      onArrived?.();
    }),
  ];
  // Positions saved under one identity do not carry over to the next.
  watch(identity, () => positions.clear());
  onScopeDispose(() => hooks.forEach((remove) => remove()));

  return {
    scrollToTop: () => {
      const calm = window.matchMedia('(prefers-reduced-motion: reduce)').matches;
      body.value?.scrollTo({ behavior: calm ? 'auto' : 'smooth', top: 0 });
    },
  };
}

/** Lists that scroll inside a kept page lose their place whenever the page is out of the document. */
function rememberParts(body: Readonly<Ref<HTMLElement | null>>) {
  const places = new WeakMap<Element, { left: number; top: number }>();
  // A WeakMap cannot be iterated, so weak references list its keys without keeping removed
  // elements alive.
  let scrolled: WeakRef<Element>[] = [];
  // Scroll events do not bubble; capturing lets the body hear those of the lists inside it.
  watch(body, (element) => element?.addEventListener('scroll', note, { capture: true }));

  return { restore };

  function note({ target }: Event) {
    // The body's own position is kept by route name instead.
    if (!(target instanceof Element) || target === body.value) return;
    if (!places.has(target)) scrolled.push(new WeakRef(target));
    places.set(target, { left: target.scrollLeft, top: target.scrollTop });
  }

  function restore() {
    scrolled = scrolled.filter((part) => part.deref());
    for (const part of scrolled) {
      const element = part.deref();
      // Lists of pages that are out of the document keep their noted place for a later return.
      if (element?.isConnected) element.scrollTo(places.get(element));
    }
  }
}
