import { useRouter } from 'vue-router';
import type { RouteLocationRaw } from 'vue-router';

import { useMobileShell } from './mobile-shell';

/** Gives the way to any page: one of the phone's tabs opens in its tab, every other on top. */
export function useGoTo(): (location: RouteLocationRaw) => Promise<void> {
  const router = useRouter();
  const shell = useMobileShell();

  return async (location) => {
    if (!shell) {
      await router.push(location);
      return;
    }
    const { entryOf, isEntryRoot } = shell.navigation.value;
    const name = String(router.resolve(location).name);
    const entry = entryOf(name);
    if (entry && isEntryRoot(name)) shell.navigator.switchEntry(entry, location);
    else await shell.navigator.open(location);
  };
}
