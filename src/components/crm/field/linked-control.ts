import { onMounted, onUpdated, ref, useId } from 'vue';
import type { Ref } from 'vue';

export interface ControlState {
  /** Id of the texts that explain the control. */
  describedBy?: string;
  invalid?: boolean;
  required?: boolean;
}

/**
 * Ties a label to the control that a slot brought: to its one input, or to the whole as a group
 * when there are several.
 */
export function useLinkedControl(
  control: Readonly<Ref<HTMLElement | null>>,
  state: () => ControlState = () => ({}),
) {
  const labelId = useId();
  const ownId = useId();
  const controlId = ref<string>();

  onMounted(link);
  onUpdated(link);

  return { controlId, labelId };

  function link() {
    const inputs = control.value?.querySelectorAll<HTMLElement>('input, select, textarea') ?? [];
    const input = inputs.length === 1 ? inputs[0] : undefined;
    if (input && !input.id) input.id = ownId;
    controlId.value = input?.id;
    if (!input) return;
    const { describedBy, invalid, required } = state();
    setOrDrop(input, 'aria-describedby', describedBy);
    setOrDrop(input, 'aria-invalid', invalid && 'true');
    setOrDrop(input, 'aria-required', required && 'true');
  }
}

function setOrDrop(element: HTMLElement, name: string, value: false | string | undefined) {
  if (value) element.setAttribute(name, value);
  else element.removeAttribute(name);
}
