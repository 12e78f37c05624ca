import { computed, nextTick, onMounted, ref, shallowRef, watch } from 'vue';
import type { Ref } from 'vue';

import { whenIdle } from '@/shared/when-idle';

import type * as Calendar from './calendar';

const calendar = shallowRef<typeof Calendar>();
let coming: Promise<void> | undefined;

/** What the label and the notes of the field around have written into its input. */
const linking = ['id', 'aria-describedby', 'aria-invalid', 'aria-required'];

/**
 * The control with the calendar, whose code is larger than most pages: it comes once the page has
 * nothing else to do or its field is touched. Until then, and while somebody writes into it, a plain
 * field takes its place.
 */
export function useCalendar(field: Readonly<Ref<HTMLElement | null>>) {
  const writing = ref(false);
  const control = computed(() => (writing.value ? undefined : calendar.value));

  onMounted(() => whenIdle(load));
  watch(control, async () => {
    const before = field.value?.querySelector('input');
    const focused = before === document.activeElement;
    await nextTick();
    const input = field.value?.querySelector('input');
    if (!before || !input) return;
    for (const name of linking) {
      const value = before.getAttribute(name);
      if (value) input.setAttribute(name, value);
    }
    if (!focused) return;
    input.focus();
    // What is typed next replaces a text that was selected.
    input.setSelectionRange(before.selectionStart, before.selectionEnd);
  });
  return { control, load, writing };
}

/** What does not arrive is asked for again when a field is touched next. */
function load(): void {
  coming ??= import('./calendar').then(
    (module) => void (calendar.value = module),
    () => void (coming = undefined),
  );
}
