import { onMounted, onUnmounted } from 'vue';

import { focusableElements, isFocusNowhere } from '@/shell/focusable-elements';

/** Whoever knows a better place has given it the focus by then. */
const OTHERS_FIRST = 150;
/** What is still grey by then stays so, like the button of a form that was sent and is empty again. */
const PATIENCE = 1000;
const HOME = 'main, [role="dialog"]';

/**
 * What has the focus on a page or in a dialog may turn grey while it is busy, or go with what it
 * settled. The focus then comes back to it, or goes to what is left nearest by: from nowhere, no key
 * would reach the dialog any more.
 */
export function keepFocusOnPage(): void {
  let focused: Element | undefined;
  let around: Element[] = [];
  let waiting: ReturnType<typeof setTimeout> | undefined;
  /** It turned grey, and may soon be as before. */
  let isGrey = false;

  const changes = new MutationObserver(() => {
    if (!focused) return;
    const isDue = isGrey ? !staysGrey(focused) : !waiting && isLost(focused);
    if (!isDue) return;
    isGrey = false;
    clearTimeout(waiting);
    waiting = setTimeout(bringBack, OTHERS_FIRST);
  });

  onMounted(() => {
    document.addEventListener('focusin', note);
    document.addEventListener('focusout', forget);
    document.addEventListener('keydown', goOn);
    const what = { attributeFilter: ['disabled'], childList: true, subtree: true };
    changes.observe(document.body, what);
  });
  onUnmounted(() => {
    document.removeEventListener('focusin', note);
    document.removeEventListener('focusout', forget);
    document.removeEventListener('keydown', goOn);
    changes.disconnect();
    clearTimeout(waiting);
  });

  function note({ target }: FocusEvent) {
    focused = target instanceof Element && target.closest(HOME) ? target : undefined;
    around = [];
    // A dialog may have it itself, and has no page around it.
    let place = focused?.matches(HOME) ? focused : focused?.parentElement;
    for (; place; place = place.parentElement) {
      around.push(place);
      if (place.matches(HOME)) break;
    }
  }

  /** Left by the user, and not because it went or turned grey */
  function forget({ target }: FocusEvent) {
    queueMicrotask(() => {
      if (target === focused && focused && !isLost(focused)) focused = undefined;
    });
  }

  function bringBack() {
    const wasGrey = isGrey;
    isGrey = false;
    waiting = undefined;
    if (!focused || !(isFocusNowhere() || document.activeElement === focused)) return;
    if (staysGrey(focused) && !wasGrey) {
      isGrey = true;
      waiting = setTimeout(bringBack, PATIENCE);
      return;
    }
    // The next change tells.
    if (around.at(-1)?.querySelector('[data-busy]')) return;
    const place = isLost(focused) ? nearest() : focused;
    if (place instanceof HTMLElement) place.focus({ preventScroll: true });
  }

  /** Tab goes on from what is grey just now: from nowhere it would begin at the top of the page. */
  function goOn(event: KeyboardEvent) {
    const from = focused;
    if (event.key !== 'Tab' || !from || !staysGrey(from) || !isFocusNowhere()) return;
    const follows = (stop: Element) =>
      Boolean(from.compareDocumentPosition(stop) & Node.DOCUMENT_POSITION_FOLLOWING);
    const stops = focusableElements(around.at(-1));
    const next = event.shiftKey
      ? (stops.filter((stop) => !follows(stop)).at(-1) ?? stops.at(-1))
      : (stops.find(follows) ?? stops[0]);
    if (!next) return;
    event.preventDefault();
    next.focus();
  }

  function nearest(): Element | undefined {
    const home = around.at(-1);
    const place = around.find((element) => element.isConnected && focusableElements(element)[0]);
    return place === home ? home : focusableElements(place)[0];
  }
}

const staysGrey = (element: Element) => element.isConnected && element.matches(':disabled');
const isLost = (element: Element) => !element.isConnected || element.matches(':disabled');
