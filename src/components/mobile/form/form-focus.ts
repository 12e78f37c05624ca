import { focusableElements } from '@/shell/focusable-elements';

/** Brings a field into view and focuses it; false when it is not in the page. */
export function focusFieldElement(id: string): boolean {
  const element = document.getElementById(id);
  if (!element) return false;
  const takesFocus = element.matches('input, textarea, select, button, [tabindex]');
  const target = takesFocus
    ? element
    : (focusableElements(element.closest('.ui-form-item'))[0] ?? element);
  target.scrollIntoView({ block: 'center' });
  target.focus({ preventScroll: true });
  return true;
}

/** Whether the value of a field is the text that the user sees there. */
export function isTextField(id: string): boolean {
  return document.getElementById(id)?.matches('input:not([type="checkbox"]), textarea') ?? false;
}

/** Taking the focus away closes the on-screen keyboard. */
export function dropFocus(): void {
  const { activeElement } = document;
  if (activeElement instanceof HTMLElement && activeElement !== document.body) activeElement.blur();
}
