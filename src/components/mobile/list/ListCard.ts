/*
 * Calls the given `draw` inside a component of its own, so reactive values read while drawing are
 * tracked for this card alone.
 */
import { defineComponent, type PropType } from 'vue';

import type { BatchSelection } from './batch-selection';
import type { DrawCard } from './list-card-types';

/** One record, drawn by itself: what its card reads draws no other card again. */
export const ListCard = defineComponent({
  name: 'ListCard',
  props: {
    draw: { type: Function as PropType<DrawCard>, required: true },
    item: { type: null as unknown as PropType<unknown>, required: true },
    selected: Boolean,
    selection: { type: Object as PropType<BatchSelection<unknown>>, required: true },
  },
  setup(props) {
    // Made once per card, but reads the item when called, so after a change of props it ticks the
    // current record.
    const toggle = (on?: boolean) => props.selection.toggle(props.item, on);
    return () => {
      const { draw, item, selected, selection } = props;
      return draw({ item, selected, selecting: selection.active.value, toggle });
    };
  },
});
