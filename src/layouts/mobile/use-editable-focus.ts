import { ref } from 'vue';

const INPUTS_WITHOUT_KEYBOARD = new Set([
  'button',
  'checkbox',
  'color',
  'file',
  'hidden',
  'image',
  'radio',
  'range',
  'reset',
  'submit',
]);

/** Focusing the element brings up the on-screen keyboard. */
function isEditable(target: EventTarget | null): boolean {
  if (target instanceof HTMLInputElement) {
    return !target.readOnly && !INPUTS_WITHOUT_KEYBOARD.has(target.type);
  }
  if (target instanceof HTMLTextAreaElement) return !target.readOnly;
  return target instanceof HTMLElement && target.isContentEditable;
}

/** Follows whether the user types below the element with these handlers; a sheet lies beside it. */
export function useEditableFocus() {
  const editing = ref(false);
  return {
    editing,
    onFocusin: (event: FocusEvent) => {
      editing.value = isEditable(event.target);
    },
    onFocusout: ({ currentTarget }: FocusEvent) => {
      setTimeout(() => {
        const focused = document.activeElement;
        const inside = currentTarget instanceof Element && currentTarget.contains(focused);
        editing.value = inside && isEditable(focused);
      });
    },
  };
}
