/*
 * Keeps the id of one wanted record, has the list read again unless a read is under way, and once
 * the list is ready scrolls to that card and focuses it; the id clears after 4000 ms.
 */
import { nextTick, onScopeDispose, ref, watch } from 'vue';
import type { Ref } from 'vue';

const SHOWN_MS = 4000;

/** Brings the card of one record into view once the list stands, and marks it for a moment. */
export function useCardFocus(options: {
  list: { loader: { state: Readonly<{ status: string }> }; reload: () => unknown };
  /** The element of the page */
  root: Readonly<Ref<HTMLElement | null>>;
}) {
  const { loader, reload } = options.list;
  const focusId = ref('');
  const due = ref(false);
  let timer: ReturnType<typeof setTimeout> | undefined;
  onScopeDispose(() => clearTimeout(timer));

  watch(
    () => due.value && loader.state.status === 'ready',
    async (stands) => {
      if (!stands) return;
      due.value = false;
      // The cards of the fresh list can be found only after Vue has rendered them.
      await nextTick();
      const card = options.root.value?.querySelector<HTMLElement>(
        `[data-record="${focusId.value}"]`,
      );
      if (!card) return;
      card.scrollIntoView({ behavior: 'smooth', block: 'center' });
      // Lets script focus the card without adding it to the Tab order.
      card.tabIndex = -1;
      card.focus({ preventScroll: true });
    },
  );

  return { focus, focusId };

  function focus(id: string): void {
    focusId.value = id;
    due.value = true;
    clearTimeout(timer);
    timer = setTimeout(() => (focusId.value = ''), SHOWN_MS);
    if (loader.state.status !== 'loading') void reload();
  }
}
