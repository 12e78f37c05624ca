import type { VNodeChild } from 'vue';

/** What a page's `card` content is given for each record. */
export interface ListCardProps<T> {
  item: T;
  selected: boolean;
  /** Batch mode is on. */
  selecting: boolean;
  toggle: (on?: boolean) => void;
}

export type DrawCard = (props: ListCardProps<unknown>) => VNodeChild;
