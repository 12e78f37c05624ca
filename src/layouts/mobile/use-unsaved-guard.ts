/*
 * Asks before unsaved input is lost, on three ways: the router guard for navigation,
 * `beforeunload` for leaving the document and `closePanel` for a full-screen panel. The leave
 * guard and `passes` both use `confirmLeave`, so the question is the same on either way, while on
 * unload the browser asks its own.
 */
import { computed, onScopeDispose } from 'vue';
import type { RouteLocationNormalized, Router } from 'vue-router';

import { isPageOfUser } from '@/framework/before-unload';
import {
  createBeforeUnloadGuard,
  createLeaveGuard,
  discardUnsaved,
  isUnsavedDirty,
  isUnsavedSaving,
  LEAVE_CONFIRM_TEXT,
  leaveGuardMessage,
  leaveGuardSubject,
  type UnsavedRegistration,
  type UnsavedSubject,
} from '@/shell/leave-guard';
import { sheetStackClaimsBack } from '@/shell/sheet-back-guard';
import type { MobileShellRegistry } from '@/shell/shell-registry';

import type { DockConfirm } from './dock-confirm';

interface UnsavedGuardOptions {
  confirm: DockConfirm;
  registry: MobileShellRegistry;
  router: Router;
  sameView: (to: RouteLocationNormalized, from: RouteLocationNormalized) => boolean;
  sessionEnding: () => boolean;
  title: () => string;
}

/** No input is lost without the user's word, whichever way leads off the page. */
export function useUnsavedGuard(options: UnsavedGuardOptions) {
  const { confirm, registry, router, sameView, sessionEnding, title } = options;
  const { activeUnsaved } = registry;

  /** Under a full-screen panel only the panel's own input is at stake. */
  const scoped = computed(() =>
    registry.chrome.value.onClose
      ? registry.activeUnsavedOf(registry.chromeOwner.value)
      : activeUnsaved(),
  );

  async function confirmLeave(subject: UnsavedSubject): Promise<boolean> {
    const side = await confirm.ask({
      content: leaveGuardMessage(subject),
      icon: 'warn',
      left: { label: LEAVE_CONFIRM_TEXT.discard, tone: 'danger' },
      right: { label: LEAVE_CONFIRM_TEXT.keep, tone: 'primary' },
      safe: 'right',
      title: LEAVE_CONFIRM_TEXT.title,
    });
    // Only the left answer gives the input up; `dismiss` settles with the safe side, here the
    // right one, and so keeps it.
    return side === 'left';
  }

  /** True when nothing is at stake or the user gave it up. */
  async function passes(unsaved: readonly UnsavedRegistration[] = activeUnsaved()) {
    if (!unsaved.some(isUnsavedDirty)) return true;
    if (!(await confirmLeave(leaveGuardSubject(unsaved, title())))) return false;
    // Runs only after consent, and before true lets the caller act on it.
    discardUnsaved(unsaved);
    return true;
  }

  async function closePanel(): Promise<boolean> {
    // Read before the wait, so the handler called is that of the panel the user was asked about.
    const { onClose } = registry.chrome.value;
    const unsaved = scoped.value;
    // While something is saving the panel stays open, without a question; false also tells that
    // there was no panel or that the user kept the input.
    if (!onClose || unsaved.some(isUnsavedSaving) || !(await passes(unsaved))) return false;
    onClose();
    return true;
  }

  const guard = {
    activeUnsaved,
    confirm: confirmLeave,
    dismiss: () => {
      const request = confirm.state.value;
      if (request) confirm.settle(request.safe);
    },
    fallbackSubject: title,
    sameView,
    sessionEnding,
    yieldTo: (to: RouteLocationNormalized) => sheetStackClaimsBack(router, to),
  };
  const beforeUnload = createBeforeUnloadGuard({
    activeUnsaved,
    // Not the caller's `sessionEnding`, which only the route guard gets.
    sessionEnding: () => !isPageOfUser(),
  });
  const removeGuard = router.beforeEach(createLeaveGuard(guard));
  window.addEventListener('beforeunload', beforeUnload);
  onScopeDispose(() => {
    removeGuard();
    window.removeEventListener('beforeunload', beforeUnload);
  });

  // `dirty` speaks for the scoped input alone, whereas `passes` without an argument asks about all
  // active input.
  return { closePanel, dirty: computed(() => scoped.value.some(isUnsavedDirty)), passes };
}
