export const SHELL_ROOT_ID = 'corvane-native-shell';

const DIALOG_SELECTORS = [
  '.ui-modal',
  '.ui-drawer[data-open]',
  '[role="dialog"][aria-modal="true"]',
  '[role="alertdialog"][aria-modal="true"]',
  'dialog[open]',
].join(',');

/** On their way out they are still drawn, but a press is meant for what lies below them. */
const LEAVING = '.ui-modal-leave-active, .ui-drawer:not([data-open])';

const ESCAPE_TARGETS = '.ui-modal__panel, .ui-drawer__panel, [tabindex]';

/** The last visible dialog of the application; the container's own do not count. */
export function topmostDialog(document: Document): HTMLElement | undefined {
  return [...document.querySelectorAll<HTMLElement>(DIALOG_SELECTORS)]
    .filter((element) => !element.closest(`#${SHELL_ROOT_ID}, ${LEAVING}`))
    .filter(isElementVisible)
    .at(-1);
}

function isElementVisible(element: HTMLElement): boolean {
  if (!element.isConnected) return false;
  const { display, visibility } = getComputedStyle(element);
  return display !== 'none' && visibility !== 'hidden' && element.getClientRects().length > 0;
}

/** Whether back cannot close the dialog: the lock screen, say, or the demand to sign in again. */
export function staysOpen(dialog: HTMLElement): boolean {
  return dialog.closest('dialog, .crm-login-expired') !== null;
}

/** Presses Escape where the dialog listens for it. */
export function closeDialogByEscape(dialog: HTMLElement): void {
  const { activeElement } = dialog.ownerDocument;
  const focused = activeElement && dialog.contains(activeElement) ? activeElement : undefined;
  const target = focused ?? dialog.querySelector(ESCAPE_TARGETS) ?? dialog;
  target.dispatchEvent(
    new KeyboardEvent('keydown', {
      bubbles: true,
      cancelable: true,
      code: 'Escape',
      key: 'Escape',
      keyCode: 27,
      which: 27,
    }),
  );
}
