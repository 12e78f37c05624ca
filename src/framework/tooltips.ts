/*
 * Shows a tooltip for the element under the pointer or with visible keyboard focus, using
 * listeners on the document. Pointer and focus events go through `point()`, which makes the
 * element the owner and starts a timer; the timer measures and places one reused bubble. Leaving,
 * pressing, scrolling or Escape clears timer, owner and bubble together.
 */
import './tooltips.css';

/**
 * One tooltip serves the whole page. An element asks for it with `data-crm-tip="text"`, or with
 * `data-crm-tip-cut` when its own text is to show in full while it is cut off.
 */
const ASKS = '[data-crm-tip], [data-crm-tip-cut]';
const HOVER_DELAY = 200;
const GAP = 6;

let started = false;
let owner: Element | null = null;
let timer: ReturnType<typeof setTimeout> | undefined;
let bubble: HTMLElement | undefined;

export function startTooltips(): void {
  if (started || typeof document === 'undefined') return;
  started = true;
  document.addEventListener('pointerover', (event) => {
    if (event.pointerType !== 'touch') point(event.target, HOVER_DELAY);
  });
  document.addEventListener('focusin', (event) => {
    if (event.target instanceof Element && event.target.matches(':focus-visible')) {
      point(event.target, 0);
    }
  });
  for (const type of ['focusout', 'pointerdown', 'scroll', 'wheel']) {
    // Scroll events of inner elements do not bubble, so they are caught on the way down.
    document.addEventListener(type, hide, { capture: true, passive: true });
  }
  document.addEventListener('keydown', (event) => {
    if (event.key === 'Escape') hide();
  });
  document.documentElement.addEventListener('pointerleave', hide);
}

function point(target: EventTarget | null, delay: number): void {
  const next = target instanceof Element ? target.closest(ASKS) : null;
  // Moving between children of the same owner neither restarts the delay nor makes the bubble
  // flicker.
  if (next === owner) return;
  // Must come before the new owner is set, because `hide()` clears the owner.
  hide();
  if (!next) return;
  owner = next;
  timer = setTimeout(() => show(next), delay);
}

function hide(): void {
  clearTimeout(timer);
  owner = null;
  bubble?.remove();
}

function show(element: Element): void {
  const text = tipOf(element);
  // The element may have left the document during the delay.
  if (!text || !element.isConnected) return;
  if (!bubble) {
    bubble = document.createElement('div');
    bubble.className = 'crm-tip';
    bubble.setAttribute('role', 'tooltip');
  }
  bubble.textContent = text;
  // The bubble has to be in the document before it is measured; detached it has no size.
  document.body.append(bubble);

  const place = element.getBoundingClientRect();
  const { height, width } = bubble.getBoundingClientRect();
  const left = place.left + (place.width - width) / 2;
  // With the element's top at 20 and a bubble 30 high this is 20 - 30 - 6 = -16, less than the
  // gap, so the bubble goes below.
  const above = place.top - height - GAP;
  bubble.style.left = `${Math.max(GAP, Math.min(left, innerWidth - width - GAP))}px`;
  bubble.style.top = `${above >= GAP ? above : place.bottom + GAP}px`;
}

function tipOf(element: Element): string {
  const tip = element.getAttribute('data-crm-tip');
  if (tip) return tip;
  // An empty tip also gets here. Height may exceed by one pixel before the text counts as cut.
  const cut =
    element.scrollWidth > element.clientWidth || element.scrollHeight > element.clientHeight + 1;
  const text = element instanceof HTMLInputElement ? element.value : element.textContent;
  return cut ? (text ?? '').trim() : '';
}
