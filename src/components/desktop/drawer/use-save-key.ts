import { onBeforeUnmount, onMounted } from 'vue';
import type { Ref } from 'vue';

/** Ctrl+S or ⌘S presses the button that saves what the focus is in. */
export function useSaveKey(options: {
  /** What saves the record itself */
  button: () => HTMLElement | null | undefined;
  listens: () => boolean;
  panel: Readonly<Ref<HTMLElement | null>>;
  saving: () => boolean;
}): void {
  onMounted(() => document.addEventListener('keydown', save));
  onBeforeUnmount(() => document.removeEventListener('keydown', save));

  function save(event: KeyboardEvent) {
    const combined = (event.ctrlKey || event.metaKey) && !event.altKey && !event.shiftKey;
    if (!combined || event.key.toLowerCase() !== 's' || event.isComposing) return;
    if (!options.listens()) return;
    const { target } = event;
    const inside = target instanceof Node && options.panel.value?.contains(target);
    if (!inside && target !== document.body) return;
    event.preventDefault();
    if (event.repeat || options.saving()) return;
    // A section that is saved on its own has its own save.
    const section = target instanceof Element ? target.closest('.crm-section') : null;
    const button = section?.querySelector<HTMLElement>('[data-crm-save]') ?? options.button();
    if (!button?.matches(':disabled')) button?.click();
  }
}
