import type { ObjectDirective } from 'vue';

import './long-press.css';

export interface LongPressOptions {
  /** Called with the pointer-down event that started the press. */
  onLongPress: (event: PointerEvent) => void;
  /** False leaves the press alone. */
  accept?: (event: PointerEvent) => boolean;
  onPressChange?: (pressing: boolean) => void;
}

export interface LongPressHandlers {
  pointerdown: (event: PointerEvent) => void;
  pointermove: (event: PointerEvent) => void;
  pointerup: () => void;
  pointercancel: () => void;
  pointerleave: () => void;
  contextmenu: (event: Event) => void;
  /** Attach in the capture phase; true when the click belonged to a long press and was swallowed. */
  click: (event: Event) => boolean;
  cancel: () => void;
  readonly pressing: boolean;
}

const LONG_PRESS_MS = 500;
const LONG_PRESS_TOLERANCE = 10;
/** Some platforms send no click after a long press; the next real tap must then still count. */
const SWALLOW_CLICK_MS = 400;

export function createLongPress(options: LongPressOptions): LongPressHandlers {
  let tracked: { pointerId: number; x: number; y: number } | undefined;
  let delayTimer: ReturnType<typeof setTimeout> | undefined;
  let fired = false;
  let swallowTimer: ReturnType<typeof setTimeout> | undefined;

  function endTracking() {
    clearTimeout(delayTimer);
    if (!tracked) return;
    tracked = undefined;
    options.onPressChange?.(false);
  }

  function forgetLongPress() {
    clearTimeout(swallowTimer);
    swallowTimer = undefined;
    fired = false;
  }

  function release() {
    endTracking();
    if (fired && swallowTimer === undefined) {
      swallowTimer = setTimeout(forgetLongPress, SWALLOW_CLICK_MS);
    }
  }

  return {
    pointerdown(event) {
      if (event.pointerType === 'mouse' && event.button !== 0) return;
      endTracking();
      forgetLongPress();
      if (options.accept && !options.accept(event)) return;
      tracked = { pointerId: event.pointerId, x: event.clientX, y: event.clientY };
      options.onPressChange?.(true);
      delayTimer = setTimeout(() => {
        endTracking();
        fired = true;
        options.onLongPress(event);
      }, LONG_PRESS_MS);
    },
    pointermove(event) {
      if (!tracked || event.pointerId !== tracked.pointerId) return;
      const moved = Math.hypot(event.clientX - tracked.x, event.clientY - tracked.y);
      if (moved > LONG_PRESS_TOLERANCE) endTracking();
    },
    pointerup: release,
    pointercancel: release,
    pointerleave: release,
    contextmenu(event) {
      if (tracked || fired) event.preventDefault();
    },
    click(event) {
      if (!fired) return false;
      forgetLongPress();
      event.preventDefault();
      event.stopImmediatePropagation();
      return true;
    },
    cancel: endTracking,
    get pressing() {
      return tracked !== undefined;
    },
  };
}

const NAME_TIP_MS = 1800;
const TIP_GAP = 8;

let tip: HTMLElement | undefined;
let tipOwner: HTMLElement | undefined;
let tipTimer: ReturnType<typeof setTimeout> | undefined;

function tipElement(): HTMLElement {
  if (!tip?.isConnected) {
    tip = document.createElement('div');
    tip.className = 'crm-m-name-tip';
    tip.setAttribute('role', 'tooltip');
    tip.hidden = true;
    document.body.append(tip);
  }
  return tip;
}

function hideTip() {
  clearTimeout(tipTimer);
  tipOwner = undefined;
  if (!tip) return;
  tip.hidden = true;
  tip.textContent = '';
}

function showTip(owner: HTMLElement) {
  const name = owner.getAttribute('aria-label')?.trim() || owner.title.trim();
  if (!name) return;
  const element = tipElement();
  element.textContent = name;
  element.hidden = false;
  tipOwner = owner;

  const anchor = owner.getBoundingClientRect();
  const { width, height } = element.getBoundingClientRect();
  const centred = anchor.left + anchor.width / 2 - width / 2;
  const left = Math.max(TIP_GAP, Math.min(centred, window.innerWidth - width - TIP_GAP));
  const above = anchor.top - height - TIP_GAP;
  element.style.left = `${Math.round(left)}px`;
  element.style.top = `${Math.round(above >= TIP_GAP ? above : anchor.bottom + TIP_GAP)}px`;

  clearTimeout(tipTimer);
  tipTimer = setTimeout(hideTip, NAME_TIP_MS);
}

const LATER_EVENTS = [
  'pointermove',
  'pointerup',
  'pointercancel',
  'pointerleave',
  'contextmenu',
] as const;

/**
 * Recognises long presses on an element. All but one listener follows with the first press: long
 * lists hold hundreds of such elements, and most are never touched.
 */
export function attachLongPress(element: HTMLElement, options: LongPressOptions): () => void {
  const attached = new AbortController();
  const { signal } = attached;
  let press: LongPressHandlers | undefined;
  element.addEventListener('pointerdown', start, { signal });

  return () => {
    press?.cancel();
    attached.abort();
  };

  function start(event: PointerEvent) {
    press ??= listen();
    press.pointerdown(event);
  }

  function listen() {
    const handlers = createLongPress(options);
    for (const type of LATER_EVENTS)
      element.addEventListener(type, handlers[type] as EventListener, { signal });
    element.addEventListener('click', handlers.click, { capture: true, signal });
    return handlers;
  }
}

/** Each button that shows its name; what listens to its presses comes with the first one. */
const named = new WeakMap<Element, (() => void) | undefined>();

/** One listener for all of them: long lists hold hundreds. */
function listenForNames() {
  document.addEventListener(
    'pointerdown',
    ({ target }) => {
      const element = target instanceof Element && target.closest<HTMLElement>('.crm-m-pressable');
      if (!element || !named.has(element) || named.get(element)) return;
      // Attached on the way down, it hears this very press.
      named.set(
        element,
        attachLongPress(element, {
          onLongPress: () => showTip(element),
          onPressChange: (pressing) => element.classList.toggle('crm-m-pressing', pressing),
        }),
      );
    },
    true,
  );
}

let listening = false;

/** Touch screens have no hover: a long press on an icon button shows its name. */
export const longPressNameTip: ObjectDirective<HTMLElement> = {
  mounted(element) {
    if (!listening) listenForNames();
    listening = true;
    element.classList.add('crm-m-pressable');
    named.set(element, undefined);
  },
  beforeUnmount(element) {
    named.get(element)?.();
    named.delete(element);
    if (tipOwner === element) hideTip();
  },
};
