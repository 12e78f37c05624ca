import { nextTick, watch } from 'vue';
import type { Ref } from 'vue';

import { firstField } from './drawer/first-field';

/** Of a panel that closed under a question: the question ends later, and its opener went with it. */
let restoreBelow: (() => void) | undefined;

/** Brings the focus back to where it was before something opened above it. */
export function createFocusReturn() {
  let opener: HTMLElement | null = null;
  /** The drawer or dialog around it, in case its content has changed by then. */
  let home: HTMLElement | null = null;
  let neighbour: ReturnType<typeof noteRow>;

  function restore(): void {
    const usable = opener?.isConnected && !opener.matches(':disabled');
    const target = usable ? opener : home;
    if (target?.isConnected) target.focus({ preventScroll: true });
    opener = null;
    home = null;
  }

  return {
    /** Call it before the focus moves. */
    remember: () => {
      restoreBelow = undefined;
      const focused = document.activeElement;
      opener = focused instanceof HTMLElement && focused !== document.body ? focused : null;
      home = opener?.closest<HTMLElement>('[role="dialog"][tabindex="-1"]') ?? null;
      neighbour = noteRow(opener);
    },
    restore,
    /**
     * The same for a drawer or dialog, which a link may have opened, or a row that is gone by now.
     * What has opened meanwhile keeps the focus.
     */
    restoreFrom: (closing?: HTMLElement | null) => {
      const isLost = () => isFocusLost() || closing?.contains(document.activeElement);
      if (!isLost()) {
        restoreBelow = restore;
        return;
      }
      restore();
      if (isLost()) restoreBelow?.();
      restoreBelow = undefined;
      if (isLost()) focusNear(neighbour);
    },
  };
}

/** A row that leaves its list hands the focus to the one that takes its place. */
export function keepFocusInRows(rows: () => unknown): void {
  let neighbour: ReturnType<typeof noteRow>;
  watch(rows, () => {
    neighbour = noteRow(document.activeElement);
  });
  const follow = () =>
    neighbour && document.activeElement === document.body && focusNear(neighbour);
  watch(rows, follow, { flush: 'post' });
}

function focusNear(neighbour: ReturnType<typeof noteRow>): void {
  const place = neighbour?.() ?? document.querySelector<HTMLElement>('main[tabindex]');
  // What lies under an open drawer cannot have it, and Escape has to reach the drawer.
  const target = place?.closest('[inert]') ? topPanel() : place;
  target?.focus({ preventScroll: true });
}

function topPanel(): HTMLElement | undefined {
  return [...document.querySelectorAll<HTMLElement>('[role="dialog"][tabindex="-1"]')]
    .filter((panel) => !panel.closest('[inert]'))
    .at(-1);
}

/** Gives the first button of the row that stands in the place of this one by then. */
function noteRow(element: Element | null) {
  const row = element?.closest('tbody > tr, article');
  const list = row?.parentElement;
  if (!row || !list) return undefined;
  const place = [...list.children].indexOf(row);
  return () => {
    // A link has led to another page, and this one is only kept.
    if (!list.isConnected) return undefined;
    const next = list.children[Math.min(place, list.children.length - 1)];
    return next?.querySelector<HTMLElement>('button:enabled, a[href]');
  };
}

/** A control that turns grey while it is busy loses the focus, and has it again afterwards. */
export function keepFocusThrough(busy: Readonly<Ref<boolean>>): void {
  const { remember, restore } = createFocusReturn();
  watch(busy, (isBusy) => isBusy && remember());
  watch(busy, (isBusy) => !isBusy && isFocusLost() && restore(), { flush: 'post' });
}

/**
 * A button may go with what it settled. The panel around it then has the focus, so that Escape and
 * Tab go on from there.
 */
export function keepFocusWithin(panel: Readonly<Ref<HTMLElement | null | undefined>>): void {
  let focused: Element | undefined;
  const removals = new MutationObserver(() => {
    if (!focused || focused.isConnected) return;
    focused = undefined;
    if (document.activeElement === document.body) panel.value?.focus({ preventScroll: true });
  });
  const note = ({ target }: FocusEvent) => {
    focused = target instanceof Element ? target : undefined;
  };
  watch(
    panel,
    (element, _before, onCleanup) => {
      if (!element) return;
      element.addEventListener('focusin', note);
      removals.observe(element, { childList: true, subtree: true });
      onCleanup(() => {
        element.removeEventListener('focusin', note);
        removals.disconnect();
      });
    },
    { flush: 'post', immediate: true },
  );
}

/** A form that was sent and is empty again has its button off: the next entry begins at its top. */
export async function focusNextEntry(form: Element | null): Promise<void> {
  await nextTick();
  if (isFocusLost()) firstField(form)?.focus();
}

/** A control that is switched off keeps the focus until the next frame. */
export function isFocusLost(): boolean {
  const focused = document.activeElement;
  return focused === document.body || Boolean(focused?.matches(':disabled'));
}
