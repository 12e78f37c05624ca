const STOPS = 'a[href], button, input, [tabindex="0"]';
/** Where a row is filled in, Tab goes from field to field as anywhere. */
const FIELDS = 'input:not([type="checkbox"], [type="radio"]), textarea, [role="combobox"]';

/** In the rows of a table, arrows move along the row and Tab goes from row to row. */
export function moveByRow(event: KeyboardEvent): void {
  const { altKey, ctrlKey, key, metaKey, shiftKey, target } = event;
  const row = target instanceof Element ? target.closest('tr') : null;
  if (!row || altKey || ctrlKey || metaKey || row.querySelector(FIELDS)) return;
  const stops = stopsOf(row);
  const at = stops.findIndex((stop) => stop === target);
  if (key === 'ArrowLeft' || key === 'ArrowRight') {
    const next = stops[at + (key === 'ArrowLeft' ? -1 : 1)];
    if (at < 0 || !next) return;
    event.preventDefault();
    next.focus();
  }
  if (key !== 'Tab') return;
  const neighbour = nextRow(row, shiftKey);
  if (neighbour) {
    event.preventDefault();
    neighbour.focus();
  } else {
    // From the edge of the row the key itself leads on, out of the table.
    (shiftKey ? stops[0] : stops.at(-1))?.focus({ preventScroll: true });
  }
}

function nextRow(row: Element, back: boolean): HTMLElement | undefined {
  for (let next: Element | null = row; ;) {
    next = back ? next.previousElementSibling : next.nextElementSibling;
    if (!next) return undefined;
    const [first] = stopsOf(next);
    if (first) return first;
  }
}

function stopsOf(row: Element): HTMLElement[] {
  return [...row.querySelectorAll<HTMLElement>(STOPS)].filter(
    (stop) => !stop.matches(':disabled') && stop.getClientRects().length > 0,
  );
}
