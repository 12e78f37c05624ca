/*
 * Hands the calling component's chrome to the surrounding phone layout, together with its owner
 * and a flag for being out of view, and binds the registration. Without a phone layout it does
 * nothing.
 */
import { computed, toValue } from 'vue';
import type { MaybeRefOrGetter } from 'vue';

import type { MobileChrome } from './chrome-record';
import { useMobileShell } from './mobile-shell';
import { bindRegistration, ensureOwner } from './shell-binding';
import { useShellSlot } from './shell-slot';

export {
  batchSelectionTitle,
  buildMoreMenu,
  selectMoreMenuItem,
  type MobileBatch,
  type MobileChrome,
  type MobileCreate,
  type MobileIconAction,
  type MobileTextAction,
  type MoreMenuEntry,
} from './chrome-record';

/** Tells the phone layout what to draw around the calling component while that is in view. */
export function useMobileChrome(chrome: MaybeRefOrGetter<MobileChrome>): void {
  const shell = useMobileShell();
  if (!shell) return;
  const { active } = useShellSlot();
  // Computed values, so a changed chrome or slot can be read without registering again.
  const registration = shell.registerChrome(
    computed(() => toValue(chrome)),
    ensureOwner(),
    computed(() => !active.value),
  );
  bindRegistration(shell, registration);
}
