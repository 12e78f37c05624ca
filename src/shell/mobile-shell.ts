import { hasInjectionContext, inject, onUnmounted } from 'vue';
import type { ComputedRef, InjectionKey } from 'vue';
import type { RouteLocationRaw } from 'vue-router';

import type { MobileEntryKey, MobileNavigation } from './navigation';
import type { MobileShellRegistry } from './shell-registry';

export interface MobileNavigator {
  back: () => void;
  /** Ends with the navigation. */
  open: (location: RouteLocationRaw) => Promise<void>;
  /** Goes to a tab, or opens a location as that tab's page. */
  switchEntry: (key: MobileEntryKey, location?: RouteLocationRaw) => void;
}

/** What the phone layout offers to everything below it. */
export interface MobileShellContext extends Pick<
  MobileShellRegistry,
  'adoptUnsaved' | 'chrome' | 'registerChrome' | 'registerUnsaved' | 'release'
> {
  /** Closes the open full-screen panel after asking about its input. */
  closePanel: () => Promise<boolean>;
  navigation: Readonly<ComputedRef<MobileNavigation>>;
  navigator: MobileNavigator;
  onSessionRestored: (callback: () => unknown) => () => void;
  refreshBadges: () => void;
  requestLogout: () => void;
}

export const MOBILE_SHELL_KEY: InjectionKey<MobileShellContext> = Symbol('crm-mobile-shell');

/** The phone layout around the calling component; nothing on the desktop face. */
export function useMobileShell(): MobileShellContext | undefined {
  return hasInjectionContext() ? inject(MOBILE_SHELL_KEY, undefined) : undefined;
}

export function useMobileNavigator(): MobileNavigator | undefined {
  return useMobileShell()?.navigator;
}

/** Gives the function that has the tab badges counted anew. */
export function useBadgeRefresh(): () => void {
  const shell = useMobileShell();
  return () => shell?.refreshBadges();
}

/** Runs the callback each time the user signed in again after the sign-in had expired. */
export function onMobileSessionRestored(callback: () => unknown): void {
  const stop = useMobileShell()?.onSessionRestored(callback);
  if (stop) onUnmounted(stop);
}
