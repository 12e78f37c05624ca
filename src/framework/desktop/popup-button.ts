import { injectDropdownMenuRootContext, injectPopoverRootContext } from 'reka-ui';
import { computed, defineComponent, ref, shallowRef, useId } from 'vue';

/**
 * A button whose menu or panel joins the page when the pointer or the focus first comes near, as
 * drawing the closed ones takes longer than all else in the frame:
 *
 * <button v-bind="attributes">…</button>
 * <PopoverRoot v-if="button" v-model:open="open">
 *   <PopupButton :button="button" />
 *   <PopoverPortal><PopoverContent :reference="button">…
 */
export function usePopupButton(popup: 'dialog' | 'menu') {
  const id = useId();
  const button = shallowRef<HTMLElement>();
  const open = ref(false);

  function approach({ currentTarget }: Event) {
    if (currentTarget instanceof HTMLElement) button.value = currentTarget;
  }

  const attributes = computed(() => ({
    'aria-controls': open.value ? popupId(id) : undefined,
    'aria-expanded': open.value,
    'aria-haspopup': popup,
    id,
    onClick: (event: Event) => {
      approach(event);
      open.value = !open.value;
    },
    onFocus: approach,
    onKeydown: (event: KeyboardEvent) => {
      if (popup !== 'menu' || event.key !== 'ArrowDown') return;
      event.preventDefault();
      open.value = true;
    },
    onPointerenter: approach,
  }));

  return { attributes, button, open };
}

/** Gives a menu or panel the button outside of it as its own: for its name, its focus and its end. */
export const PopupButton = defineComponent({
  name: 'PopupButton',
  props: { button: { type: HTMLElement, required: true } },
  setup({ button }) {
    const root = injectPopoverRootContext(null) ?? injectDropdownMenuRootContext();
    root.triggerElement.value = button;
    root.triggerId = button.id;
    root.contentId = popupId(button.id);
    return () => null;
  },
});

const popupId = (buttonId: string) => `${buttonId}-popup`;
