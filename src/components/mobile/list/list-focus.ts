import type { Ref } from 'vue';

/** True when the element then has the focus. */
export function giveFocus(element: HTMLElement | null | undefined): boolean {
  if (!element?.isConnected) return false;
  if (!element.hasAttribute('tabindex') && element.tabIndex < 0) element.tabIndex = -1;
  element.focus();
  return document.activeElement === element;
}

/** Loads move the focus only when the user has not put it elsewhere. */
function focusIsFree(root: HTMLElement | null): boolean {
  if (!root?.isConnected) return false;
  const focused = document.activeElement;
  if (!focused || focused === document.body || !focused.isConnected) return true;
  return root.contains(focused) && focused.closest('.crm-m-more, .crm-m-alert--page') !== null;
}

/** The card elements, when there is exactly one for each record. */
export function cardElements(container: HTMLElement | null, itemCount: number): HTMLElement[] {
  const cards = container ? ([...container.children] as HTMLElement[]) : [];
  return cards.length === itemCount ? cards : [];
}

export function useListFocus(options: {
  cards: Readonly<Ref<HTMLElement | null>>;
  footer: Readonly<Ref<{ focusStatus: () => boolean } | null>>;
  itemCount: () => number;
  root: Readonly<Ref<HTMLElement | null>>;
}) {
  const { cards, footer, root } = options;

  function focusFooter(): boolean {
    return focusIsFree(root.value) && footer.value?.focusStatus() === true;
  }

  /** Goes to the record at the index, else to what the load ended with. */
  function focusAfterLoad(index: number): void {
    if (!focusIsFree(root.value)) return;
    const card = cardElements(cards.value, options.itemCount())[index];
    const name =
      card?.querySelector<HTMLElement>('[data-card-focus]') ??
      card?.querySelector<HTMLElement>('h2, h3') ??
      card;
    if (giveFocus(name) || footer.value?.focusStatus()) return;
    const outcome =
      root.value?.querySelector<HTMLElement>('.crm-m-alert--page .crm-m-alert__action') ??
      root.value?.querySelector<HTMLElement>('[data-empty-kind], .crm-m-load-failed');
    giveFocus(outcome);
  }

  return { focusAfterLoad, focusFooter };
}
