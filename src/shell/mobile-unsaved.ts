import type { UnsavedRegistration } from './leave-guard';
import { useMobileShell } from './mobile-shell';
import { bindRegistration, ensureOwner, nearestOwner } from './shell-binding';

export type { UnsavedRegistration } from './leave-guard';

/** Has the phone layout ask before the calling component's input is lost. */
export function useMobileUnsaved(registration: UnsavedRegistration): void {
  const shell = useMobileShell();
  if (!shell) return;
  bindRegistration(shell, shell.registerUnsaved(registration, nearestOwner()));
}

/** Counts a form that someone above registered as input of the calling component. */
export function adoptMobileUnsaved(registration: UnsavedRegistration): void {
  const shell = useMobileShell();
  if (!shell) return;
  shell.adoptUnsaved(registration, ensureOwner());
}
