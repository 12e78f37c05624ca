/** Controls that are pressed twice by habit. */
const ANSWERS =
  'button[type="submit"], .ui-button[data-type="primary"], .crm-row-actions button, .crm-m-actionbar button, .crm-m-record__actions button';
const DIALOG = '[role="dialog"]';

/** Between the two taps of a habit, and from a new screen to a tap that was meant for the old one */
const AGAIN_MS = 450;
/** Pixels; a button in another place is pressed on purpose. */
const SAME_PLACE = 24;

interface Press {
  at: number;
  /** When what was pressed left the screen */
  goneAt?: number;
  surface: Element;
  x: number;
  y: number;
}

/**
 * Drops presses that were made before their outcome could be seen: a held Enter, and the second
 * press of an answer, also when another screen stands in its place by then.
 */
export function guardPresses(): () => void {
  let last: Press | undefined;
  const departures = new IntersectionObserver((entries) => {
    for (const { isIntersecting, target, time } of entries) {
      if (isIntersecting || target !== last?.surface) continue;
      last.goneAt = time;
      departures.disconnect();
    }
  });

  document.addEventListener('click', onClick, true);
  document.addEventListener('input', forget, true);
  document.addEventListener('keydown', dropHeldEnter, true);
  return () => {
    forget();
    document.removeEventListener('click', onClick, true);
    document.removeEventListener('input', forget, true);
    document.removeEventListener('keydown', dropHeldEnter, true);
  };

  function onClick(event: MouseEvent) {
    const { detail, target, timeStamp: at, clientX: x, clientY: y } = event;
    // Keys and scripts press without a place.
    if (detail === 0 || !(target instanceof Element)) return;
    if ((detail > 1 && target.closest(ANSWERS)) || (last && meantFor(last, event, target))) {
      event.preventDefault();
      event.stopImmediatePropagation();
      return;
    }
    forget();
    const surface = target.closest(ANSWERS) ?? target.closest(DIALOG);
    if (!surface) return;
    last = { at, surface, x, y };
    departures.observe(surface);
  }

  function forget() {
    last = undefined;
    departures.disconnect();
  }
}

/** Whether the press was meant for what stood there a moment ago. */
function meantFor({ at, goneAt, surface, x, y }: Press, event: MouseEvent, target: Element) {
  if (surface.contains(target)) return false;
  if (Math.hypot(event.clientX - x, event.clientY - y) > SAME_PLACE) return false;
  if (surface.contains(document.elementFromPoint(x, y))) return false;
  // A mouse tells its double clicks itself.
  if (event.detail > 1) return true;
  const touched = (event as PointerEvent).pointerType === 'touch';
  // Within a frame of its departure nobody has told of it yet.
  const left = goneAt ?? (surface.getClientRects().length > 0 ? at : event.timeStamp);
  return touched && event.timeStamp - Math.max(at, left) < AGAIN_MS;
}

/** In a text of several lines it goes on to write line after line. */
function dropHeldEnter(event: KeyboardEvent) {
  const { key, repeat, target } = event;
  if (key !== 'Enter' || !repeat || !(target instanceof HTMLElement)) return;
  if (target.isContentEditable || target instanceof HTMLTextAreaElement) return;
  event.preventDefault();
  event.stopImmediatePropagation();
}
