/*
 * Turns a press of the back button into one action. The container's own layers and start phase are
 * asked first, and the application only when they answer 'business'. There a dialog comes before a
 * sheet or the page, and these before navigation. Both levels share one exit presser, so its
 * warning and its second press hold across them.
 */
import { NATIVE_BACK_EVENT } from '@/shell/native-back';

import { createExitPresser, decideBusinessBack, decideShellBack } from './back-decision';
import type { ShellBackAction } from './back-decision';
import type { BusinessBridge } from './business-bridge';
import { closeDialogByEscape, staysOpen, topmostDialog } from './business-dialogs';
import type { ShellUiState } from './shell-ui';

interface BackButtonDeps {
  /** Null as long as the application is not ready, or for good when it could not be reached. */
  business: () => BusinessBridge | null;
  exit: () => void;
  showToast: (text: string) => void;
  /** Does what a press means to the container's own layers. */
  steps: Record<Exclude<ShellBackAction, 'business' | 'exit' | 'press-exit'>, () => void>;
  ui: ShellUiState;
  window: Window;
}

export function createBackButton(deps: BackButtonDeps) {
  const { exit, showToast, steps, ui, window } = deps;
  const exitPresser = createExitPresser({
    exit,
    now: () => Date.now(),
    warn: () => showToast('再按一次退出CorvaneCRM'),
  });

  function handleBack(): void {
    if (ui.withdrawing) return;
    const action = decideShellBack(ui);
    if (action === 'business') handleBusinessBack();
    else if (action === 'exit') exit();
    else if (action === 'press-exit') exitPresser.press();
    else steps[action]();
  }

  function handleBusinessBack(): void {
    const business = deps.business();
    const dialog = topmostDialog(window.document);
    // Working out `handled` already acts: without a dialog it closes the top layer or, if there
    // was none, offers the press to the page. With a dialog open neither is touched.
    const action = decideBusinessBack({
      dialogOpen: dialog !== undefined,
      dialogStays: dialog !== undefined && staysOpen(dialog),
      handled: !dialog && (business?.closeTopLayer() || !dispatchPageBack()),
      hasSession: business?.hasSession() ?? false,
      mobileLayout: business?.mobileLayout() ?? false,
      mobilePlan: business?.mobilePlan() ?? null,
      path: business?.currentRoute().path ?? '',
      previousPath: (window.history.state as null | { back?: unknown })?.back,
    });
    // 'handled' needs no case, because the press was used up while the input was gathered.
    switch (action.kind) {
      case 'close-dialog':
        if (dialog) closeDialogByEscape(dialog);
        break;
      case 'history':
        // Going to another page ends the count, so a press before it cannot make the next one
        // leave.
        exitPresser.reset();
        business?.back();
        break;
      case 'replace':
        exitPresser.reset();
        void business?.replace(action.location).catch(() => undefined);
        break;
      case 'root':
        exitPresser.press();
        break;
      case 'wait-login':
        showToast('正在完成登录，请稍候');
        break;
    }
  }

  /** True when no page took the press. */
  function dispatchPageBack(): boolean {
    // dispatchEvent returns false only if a listener called preventDefault, which has no effect
    // unless the event is cancelable.
    return window.dispatchEvent(new CustomEvent(NATIVE_BACK_EVENT, { cancelable: true }));
  }

  return { handleBack, resetExit: exitPresser.reset };
}
