import { nextTick } from 'vue';

const FIELDS = [
  'input:not([type="hidden"], [type="checkbox"], [type="radio"], [type="button"], [type="submit"], [readonly]):enabled',
  'textarea:not([readonly]):enabled',
  'select:enabled',
  'button[role="combobox"]:enabled',
  '[contenteditable]:not([contenteditable="false"])',
].join(', ');

const HIDDEN = '[hidden], [inert], [aria-hidden="true"]';

/** The first field of a form that takes input, or one marked to go before it. */
export function firstField(body: Element | null): HTMLElement | undefined {
  const fields = [...(body?.querySelectorAll<HTMLElement>(FIELDS) ?? [])].filter(isShown);
  return fields.find((field) => field.matches('[data-first-field]')) ?? fields[0];
}

/** Whether the user types in one of the form's fields already. */
export function isTypingIn(body: Element | null): boolean {
  const focused = document.activeElement;
  return focused !== null && body?.contains(focused) === true && focused.matches(FIELDS);
}

/** The button that the save shortcut presses. */
export function submitButton(body: Element | null): HTMLElement | undefined {
  return [...(body?.querySelectorAll<HTMLElement>('button[type="submit"]') ?? [])].find(isShown);
}

function isShown(element: HTMLElement): boolean {
  return !element.closest(HIDDEN) && element.getClientRects().length > 0;
}

/** Leads to the first field that is not filled as it should be, once the form says so. */
export async function leadToFault(form: HTMLElement | null): Promise<void> {
  await nextTick();
  const faulty = form?.querySelector('[data-invalid]') ?? null;
  faulty?.scrollIntoView({ block: 'center' });
  // What is chosen elsewhere has a button in place of a field.
  const entry = firstField(faulty) ?? faulty?.querySelector<HTMLElement>('button:enabled');
  entry?.focus({ preventScroll: true });
}
