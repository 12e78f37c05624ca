import { computed, inject, onBeforeUnmount, ref, type Ref } from 'vue';

import { createLongPress } from '../long-press';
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
  const canStart = computed(() => !selecting() && batch?.enabled.value === true);
  if (!batch) return { canStart, handlers: {}, pressing };

  const press = createLongPress({
    accept: ({ target }) =>
      canStart.value && target instanceof Element && !target.closest(INTERACTIVE),
    onLongPress: () => {
      if (canStart.value && card.value) batch.start(card.value);
    },
    onPressChange: (tracked) => {
      pressing.value = tracked;
    },
  });
  onBeforeUnmount(press.cancel);

  const handlers = {
    onClickCapture: press.click,
    onContextmenu: press.contextmenu,
    onPointercancel: press.pointercancel,
    onPointerdown: press.pointerdown,
    onPointerleave: press.pointerleave,
    onPointermove: press.pointermove,
    onPointerup: press.pointerup,
  };
  return { canStart, handlers, pressing };
}
