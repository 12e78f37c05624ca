import { defineComponent, type PropType, type VNodeChild } from 'vue';

export interface ListCardProps<T> {
  item: T;
  selected: boolean;
  /** Batch mode is on. */
  selecting: boolean;
  toggle: (on?: boolean) => void;
}

/** Draws one record by itself, so that a further batch or a tick draws no other card again. */
export const ListCardSlot = defineComponent({
  name: 'ListCardSlot',
  props: {
    card: {
      type: Function as PropType<(props: ListCardProps<unknown>) => VNodeChild>,
      required: true,
    },
    item: { type: null as unknown as PropType<unknown>, required: true },
    selected: Boolean,
    selecting: Boolean,
    toggle: { type: Function as PropType<(item: unknown, on?: boolean) => void>, required: true },
  },
  setup(props) {
    const toggle = (on?: boolean) => props.toggle(props.item, on);
    return () =>
      props.card({
        item: props.item,
        selected: props.selected,
        selecting: props.selecting,
        toggle,
      });
  },
});
