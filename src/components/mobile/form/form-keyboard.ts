/*
 * Moves the focus from field to field on Enter and scrolls the focused field into view once the
 * keyboard has taken its space. The caller binds the two returned handlers to the container; the
 * viewport listener lives from mount to unmount.
 */
import { onBeforeUnmount, onMounted } from 'vue';
import type { Ref } from 'vue';

import { focusableElements } from '@/shell/focusable-elements';

const ONE_LINE =
  'input:not([type="button"], [type="checkbox"], [type="file"], [type="radio"], [type="reset"], [type="submit"])';
/** The time a phone takes to bring up its keyboard. */
const KEYBOARD_DELAY = 300;

/** Enter goes to the next field and the focused field stays above the on-screen keyboard. */
export function useFormKeyboard(container: Readonly<Ref<HTMLElement | null>>) {
  let timer: ReturnType<typeof setTimeout> | undefined;

  onMounted(() => window.visualViewport?.addEventListener('resize', showFocused));
  onBeforeUnmount(() => {
    clearTimeout(timer);
    window.visualViewport?.removeEventListener('resize', showFocused);
  });

  return { onFocusin, onKeydown };

  function onFocusin() {
    clearTimeout(timer);
    // Covers a keyboard that is already up, when changing fields causes no resize.
    timer = setTimeout(showFocused, KEYBOARD_DELAY);
  }

  function showFocused() {
    const { activeElement } = document;
    if (activeElement && container.value?.contains(activeElement)) {
      activeElement.scrollIntoView({ block: 'nearest' });
    }
  }

  function onKeydown(event: KeyboardEvent) {
    const { target } = event;
    // While composing, Enter confirms the input method's candidate and must not move on.
    if (event.key !== 'Enter' || event.isComposing || !(target instanceof HTMLElement)) return;
    if (!target.matches(ONE_LINE) || target.closest('.crm-select')) return;
    event.preventDefault();
    const fields = focusableElements(container.value).filter((element) =>
      element.matches('input, textarea, select'),
    );
    // After the last field the index is past the end, so next is undefined and the focus is
    // dropped.
    const next = fields[fields.indexOf(target) + 1];
    if (next) next.focus();
    else target.blur();
  }
}
