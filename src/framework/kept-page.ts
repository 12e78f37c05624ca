import {
  defineComponent,
  getCurrentInstance,
  hasInjectionContext,
  inject,
  onActivated,
  onDeactivated,
  onScopeDispose,
  provide,
  shallowReactive,
  shallowRef,
  triggerRef,
  watch,
} from 'vue';
import type { Component } from 'vue';
import { routeLocationKey, routerKey } from 'vue-router';
import type { RouteLocationNormalizedLoaded, Router } from 'vue-router';

import { onNewDay } from './new-day';

const pages = new Map<string, Component>();

const lasting = shallowRef(new Set<unknown>());

/** Whether a page comes back as it was left, as long as its tab is open. */
export const lastsInTab = (routeName: unknown) => lasting.value.has(routeName);

/**
 * Has the calling page come back as it was left. It reads anew then, and closes whatever it opened
 * outside of itself when it is left.
 */
export function useLastingPage(): void {
  const route = hasInjectionContext() ? inject(routeLocationKey, undefined) : undefined;
  if (!route?.name || lasting.value.has(route.name)) return;
  lasting.value.add(route.name);
  triggerRef(lasting);
}

type MayClose = () => boolean | Promise<boolean>;

const closers = new Map<string, MayClose>();

/** Asked before the tab closes of a page that would otherwise come back with what was typed. */
export function beforeTabCloses(mayClose: MayClose): void {
  const path = hasInjectionContext() ? inject(routeLocationKey, undefined)?.path : undefined;
  if (!path) return;
  closers.set(path, mayClose);
  onScopeDispose(() => closers.get(path) === mayClose && closers.delete(path));
}

export const mayCloseTab: (path: string) => boolean | Promise<boolean> = (path) =>
  closers.get(path)?.() ?? true;

/** Does something whenever a kept page that was left is seen again. */
export function onReturn(job: () => void): void {
  if (!getCurrentInstance()) return;
  let left = false;
  onDeactivated(() => {
    left = true;
  });
  onActivated(() => {
    if (left) job();
    left = false;
  });
}

const LONG_AWAY = 5 * 60 * 1000;

/**
 * The same where only the window was out of sight for a while, over lunch or over night, and where a
 * new day began in view. It waits until the page is `free`.
 */
export function onWindowReturn(job: () => void, free: () => boolean = () => true): void {
  let hiddenAt = Infinity;
  let shown = true;
  const due = shallowRef(false);
  onDeactivated(() => {
    shown = false;
    due.value = false;
  });
  onActivated(() => (shown = true));
  watch(
    () => due.value && free(),
    (now) => {
      if (!now) return;
      due.value = false;
      job();
    },
  );
  onNewDay(() => {
    hiddenAt = 0;
    follow();
  });
  document.addEventListener('visibilitychange', follow);
  window.addEventListener('online', follow);
  onScopeDispose(() => {
    document.removeEventListener('visibilitychange', follow);
    window.removeEventListener('online', follow);
  });

  function follow() {
    if (document.visibilityState === 'hidden') {
      hiddenAt = Math.min(hiddenAt, Date.now());
    } else if (navigator.onLine !== false) {
      // A device that wakes has no network yet: until then its user has not returned.
      if (shown && Date.now() - hiddenAt > LONG_AWAY) due.value = true;
      hiddenAt = Infinity;
    }
  }
}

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
