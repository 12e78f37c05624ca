/*
 * Connects the back planner with the router: computed values describe where the user is, and
 * `navigator` turns a wish to go back, open a page or switch tabs into a plan and the plan into a
 * navigation or a scroll. `noteArrival` runs once at the start and after each navigation that
 * succeeds, and refreshes two records that the plans use: the previous history location and the
 * last address of a tab's root.
 */
import { computed, nextTick, onScopeDispose, reactive, ref, watch } from 'vue';
import type { Ref } from 'vue';
import type { RouteLocationRaw, Router } from 'vue-router';

import {
  entryRootLocation,
  MOBILE_DEPTH_STATE_KEY,
  planBack,
  planEntryOpen,
  planEntrySwitch,
  planOpen,
  type EntrySwitchPlan,
} from '@/shell/back-planner';
import type { MobileNavigator } from '@/shell/mobile-shell';
import type { MobileEntryKey, MobileNavigation } from '@/shell/navigation';

interface ShellNavigatorOptions {
  identity: Readonly<Ref<string>>;
  navigation: Readonly<Ref<MobileNavigation>>;
  router: Router;
  scrollToTop: () => void;
}

/** Carries out with the router what the back planner decides. */
export function useShellNavigator(options: ShellNavigatorOptions) {
  const { identity, navigation, router, scrollToTop } = options;
  const route = router.currentRoute;
  // A copy, since `history.state` isn't reactive and `backPlan` would not follow it.
  const historyBack = ref<unknown>();
  // The full path, query included, at which a tab's root was last seen, for planners that ask
  // through `remembered`.
  const roots = reactive(new Map<MobileEntryKey, string>());
  const remembered = (key: MobileEntryKey) => roots.get(key);

  const routeName = computed(() => textName(route.value.name));
  const isRoot = computed(() => navigation.value.isEntryRoot(routeName.value));
  const entryKey = computed(() => navigation.value.entryOf(routeName.value));
  const backPlan = computed(() =>
    planBack({
      currentFullPath: route.value.fullPath,
      historyBack: historyBack.value,
      name: routeName.value,
      navigation: navigation.value,
      remembered,
      resolveName: nameOf,
    }),
  );
  /** Of the page before this one, if it is one of the application's */
  const cameFrom = computed(() => {
    const { value: back } = historyBack;
    return typeof back === 'string' ? navigation.value.page(nameOf(back))?.title : undefined;
  });

  function nameOf(location: string) {
    return textName(resolve(location)?.name);
  }

  // `router.resolve` throws for an unknown route name; callers get undefined instead.
  function resolve(location: RouteLocationRaw) {
    try {
      return router.resolve(location);
    } catch {
      return undefined;
    }
  }

  /** Without a depth the page counts as newly reached: a replaced entry would hand its own on. */
  async function visit(location: RouteLocationRaw, replace: boolean, depth?: number) {
    const target = resolve(location);
    if (!target) return;
    const { hash, path, query } = target;
    // A page that cannot be loaded is the matter of the router's error handler.
    const state = { [MOBILE_DEPTH_STATE_KEY]: depth };
    await router.push({ hash, path, query, replace, state }).catch(() => undefined);
  }

  function open(location: RouteLocationRaw) {
    // Planned from the history entry the user is still on, so it must be read before the push.
    const { depth, replace } = planOpen(router.options.history.state, isRoot.value);
    return visit(location, replace, depth);
  }

  function carryOut(plan: EntrySwitchPlan) {
    if (plan.kind === 'back') router.back();
    else if (plan.kind === 'scroll-top') scrollToTop();
    else if (plan.kind !== 'none') visit(plan.location, plan.kind === 'replace');
  }

  const navigator: MobileNavigator = {
    back: () => {
      const plan = backPlan.value;
      if (plan.kind === 'history') router.back();
      else if (plan.kind === 'replace') visit(plan.location, true);
    },
    open,
    switchEntry: (key, location) => {
      // A tab counts as left only from its root; deeper pages give the planner no `from`.
      const from = isRoot.value ? entryKey.value : undefined;
      const context = { from, historyBack: historyBack.value, to: key };
      if (location === undefined) {
        const root = entryRootLocation(navigation.value, key, remembered);
        carryOut(planEntrySwitch({ ...context, location: root }));
        return;
      }
      const target = resolve(location);
      if (!target) return;
      const name = textName(target.name);
      const { entryOf, isEntryRoot, tabbarVisible } = navigation.value;
      // Only a root of the very tab asked for counts as switching; with the tab bar hidden, or for
      // a deeper page or another tab's root, the location opens like any other page.
      if (tabbarVisible && isEntryRoot(name) && entryOf(name) === key) {
        carryOut(planEntryOpen({ ...context, location: target.fullPath }));
      } else {
        open(location);
      }
    },
  };

  function rememberRoot() {
    if (!navigation.value.tabbarVisible || !isRoot.value || !entryKey.value) return;
    roots.set(entryKey.value, route.value.fullPath);
  }

  function noteArrival() {
    historyBack.value = router.options.history.state.back;
    rememberRoot();
  }

  noteArrival();
  // What one identity visited must not be offered to the next. After the tick the root in view is
  // noted again, as no navigation need follow that would do it.
  watch(identity, async () => {
    roots.clear();
    await nextTick();
    rememberRoot();
  });
  onScopeDispose(
    router.afterEach((_to, _from, failure) => {
      if (!failure) noteArrival();
    }),
  );

  return { backPlan, cameFrom, entryKey, isRoot, navigator, routeName };
}

/**
 * Route names may be symbols, which count as no name here.
 */
function textName(name: unknown): string | undefined {
  return typeof name === 'string' ? name : undefined;
}
