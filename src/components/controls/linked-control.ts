import { onMounted, onUpdated, useId, useTemplateRef } from 'vue';

interface ControlState {
  /** Id of the texts that explain the control. */
  describedBy?: string;
  /** What the control is to be called, where others look for it. */
  id?: string;
  invalid?: boolean;
  required?: boolean;
}

const CONTROLS = 'input, select, textarea, button[role="combobox"]';

/**
 * Ties the template's `label` to what the slot brought into its `control`: to the one input, or to
 * the whole as a group when there are several. Done by hand, as it costs no second drawing.
 */
export function useLinkedControl(state: () => ControlState = () => ({})): void {
  const label = useTemplateRef<HTMLElement>('label');
  const control = useTemplateRef<HTMLElement>('control');
  const ownId = useId();

  onMounted(link);
  onUpdated(link);

  function link() {
    if (!control.value) return;
    const { describedBy, id = ownId, invalid, required } = state();
    const inputs = control.value.querySelectorAll<HTMLElement>(CONTROLS);
    const input =
      control.value.querySelector<HTMLElement>(`#${CSS.escape(id)}`) ??
      (inputs.length === 1 ? inputs[0] : undefined);
    if (input && !input.id) input.id = id;
    if (label.value) {
      label.value.id = `${ownId}-label`;
      setOrDrop(label.value, 'for', input?.id);
      setOrDrop(control.value, 'role', !input && 'group');
      setOrDrop(control.value, 'aria-labelledby', !input && label.value.id);
    }
    if (!input) return;
    setOrDrop(input, 'aria-describedby', describedBy);
    setOrDrop(input, 'aria-invalid', invalid && 'true');
    // A button that opens a choice has no such word.
    const tells = !input.matches('button:not([role])');
    setOrDrop(input, 'aria-required', required && tells && 'true');
  }
}

function setOrDrop(element: HTMLElement, name: string, value: false | string | undefined) {
  if (value) element.setAttribute(name, value);
  else element.removeAttribute(name);
}
