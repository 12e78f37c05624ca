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

  const hooks = [
    router.beforeResolve((_to, from) => {
      if (body.value && isKept(from.name)) positions.set(from.name, body.value.scrollTop);
    }),
    router.afterEach(async (to, from, failure) => {
      if (failure) return;
      const kept = isKept(to.name);
      await nextTick();
      if (body.value && (kept || to.path !== from.path)) {
        body.value.scrollTop = (kept && positions.get(to.name)) || 0;
      }
      onArrived?.();
    }),
  ];
  watch(identity, () => positions.clear());
  onScopeDispose(() => hooks.forEach((remove) => remove()));

  return {
    scrollToTop: () => {
      const calm = window.matchMedia('(prefers-reduced-motion: reduce)').matches;
      body.value?.scrollTo({ behavior: calm ? 'auto' : 'smooth', top: 0 });
    },
  };
}
