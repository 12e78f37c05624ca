/*
 * Lets a held finger on a card start batch selection through an injected link, and hands back
 * whether that is possible and whether a finger is down. Eligibility is asked in `accept` and
 * again in `onLongPress`, as selection may have begun in between. Without a link nothing is
 * attached.
 */
import { computed, inject, onBeforeUnmount, onMounted, ref, type Ref } from 'vue';

import { attachLongPress } from '../long-press';
import { CARD_BATCH_KEY, type CardBatchLink } from './card-types';

const INTERACTIVE =
  'a, button, input, label, select, textarea, [role="button"], [tabindex]:not([tabindex="-1"])';

/** A long press on a card of a list with batch actions starts the selection with that card. */
export function useCardLongPress(
  card: Readonly<Ref<HTMLElement | null>>,
  selecting: () => boolean,
) {
  const batch = inject<CardBatchLink | undefined>(CARD_BATCH_KEY, undefined);
  const pressing = ref(false);
  const canStart = computed(() => batch?.enabled.value === true && !selecting());
  if (!batch) return { canStart, pressing };

  let detach: (() => void) | undefined;
  onMounted(() => {
    const element = card.value;
    if (!element) return;
    detach = attachLongPress(element, {
      accept: ({ target }) =>
        canStart.value && target instanceof Element && !target.closest(INTERACTIVE),
      onLongPress: () => {
        if (canStart.value) batch.start(element);
      },
      onPressChange: (tracked) => {
        pressing.value = tracked;
      },
    });
  });
  // `detach` stays unset when the card had no element at mount.
  onBeforeUnmount(() => detach?.());
  return { canStart, pressing };
}
