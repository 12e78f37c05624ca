import { defineComponent, inject, provide, shallowReactive, shallowRef, watch } from 'vue';
import type { Component } from 'vue';
import { routeLocationKey, routerKey } from 'vue-router';
import type { RouteLocationNormalizedLoaded, Router } from 'vue-router';

const pages = new Map<string, Component>();

/**
 * A wrapper that bears the name of a route. Kept-alive pages are known by component name, and
 * every page in a file `index.vue` would bear the same one.
 */
export function keptPage(routeName: string): Component {
  let page = pages.get(routeName);
  if (!page) {
    page = defineComponent({
      name: routeName,
      setup(_props, { slots }) {
        const router = inject(routerKey, undefined);
        if (router) provide(routeLocationKey, ownAddress(router));
        return () => slots.default?.();
      },
    });
    pages.set(routeName, page);
  }
  return page;
}

/** What `useRoute` gives inside a page: one kept out of sight never sees the address of another. */
function ownAddress({ currentRoute }: Router): RouteLocationNormalizedLoaded {
  const own = shallowRef(currentRoute.value);
  watch(
    currentRoute,
    (next) => {
      if (next.path === own.value.path) own.value = next;
    },
    { flush: 'sync' },
  );
  const address = {} as RouteLocationNormalizedLoaded;
  for (const key of Object.keys(own.value) as (keyof RouteLocationNormalizedLoaded)[]) {
    Object.defineProperty(address, key, { enumerable: true, get: () => own.value[key] });
  }
  return shallowReactive(address);
}
