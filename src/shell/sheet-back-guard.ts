import { getCurrentInstance, inject } from 'vue';
import {
  isNavigationFailure,
  matchedRouteKey,
  NavigationFailureType,
  onBeforeRouteLeave,
  onBeforeRouteUpdate,
  routerKey,
} from 'vue-router';
import type { RouteLocationNormalized, Router } from 'vue-router';

import { isSignInPath } from './leave-guard';
import { topSheet } from './sheet-stack';

interface PopTracker {
  /** The browser moves through its history. */
  pending: boolean;
  /** Full path that the move leads to. */
  target?: string;
}

const trackers = new WeakMap<Router, PopTracker>();

function popTrackerOf(router: Router): PopTracker {
  const known = trackers.get(router);
  if (known) return known;
  const tracker: PopTracker = { pending: false };
  trackers.set(router, tracker);
  router.options.history.listen((to, _from, { delta }) => {
    // An address that the user typed is no step in the history.
    if (delta === 0) return;
    tracker.pending = true;
    tracker.target = fullPathOf(router, to);
  });
  router.afterEach((_to, _from, failure) => {
    // A superseded navigation ends while its successor, maybe this very pop, is still under way.
    if (isNavigationFailure(failure, NavigationFailureType.cancelled)) return;
    clearPop(tracker);
  });
  return tracker;
}

function fullPathOf(router: Router, location: string): string {
  try {
    return router.resolve(location).fullPath;
  } catch {
    return location;
  }
}

function clearPop(tracker: PopTracker): void {
  tracker.pending = false;
  tracker.target = undefined;
}

function isBackTo({ pending, target }: PopTracker, to: RouteLocationNormalized): boolean {
  return pending && !isSignInPath(to.path) && (target === undefined || target === to.fullPath);
}

/** Turns a history back into closing the top layer. */
function createSheetBackGuard(tracker: PopTracker): (to: RouteLocationNormalized) => boolean {
  return (to) => {
    const top = topSheet();
    if (!isBackTo(tracker, to) || top?.leavesWithPage?.()) return true;
    clearPop(tracker);
    top?.close('back');
    return top === undefined;
  };
}

/** Installed by every layer; the first guard that runs uses the back press up. */
export function useSheetBackGuard(): void {
  if (!getCurrentInstance()) return;
  const router = inject(routerKey, undefined);
  const record = inject(matchedRouteKey, undefined);
  if (!router || !record?.value) return;
  const guard = createSheetBackGuard(popTrackerOf(router));
  onBeforeRouteLeave(guard);
  onBeforeRouteUpdate(guard);
}

/** The open layers will take this back press. */
export function sheetStackClaimsBack(router: Router, to: RouteLocationNormalized): boolean {
  const top = topSheet();
  return top !== undefined && !top.leavesWithPage?.() && isBackTo(popTrackerOf(router), to);
}
