/*
 * Turns records into `ListCard`s. Whether each is ticked is read here and passed on as a boolean,
 * so a tick runs this render again, while cards whose props stayed the same are not redrawn.
 */
import { defineComponent, h, type PropType } from 'vue';

import type { ListItemKey } from '@/components/mobile/list/query';

import type { BatchSelection } from './batch-selection';
import type { DrawCard } from './list-card-types';
import { ListCard } from './ListCard';

export const ListCardGroup = defineComponent({
  name: 'ListCardGroup',
  props: {
    draw: { type: Function as PropType<DrawCard>, required: true },
    itemKey: { type: Function as PropType<(item: unknown) => ListItemKey>, required: true },
    items: { type: Array as PropType<readonly unknown[]>, required: true },
    selection: { type: Object as PropType<BatchSelection<unknown>>, required: true },
  },
  setup: (props) => () => {
    const { draw, itemKey, items, selection } = props;
    // Keys must be unique: by them a card keeps its component when records are added or move.
    return items.map((item) =>
      h(ListCard, {
        draw,
        item,
        key: itemKey(item),
        selected: selection.isSelected(item),
        selection,
      }),
    );
  },
});
