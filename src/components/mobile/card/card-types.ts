import type { InjectionKey, Ref } from 'vue';

import type { SemanticTone } from '@/shared/crm-enum';

import type { MobileIconName } from '../icons/icon-paths';

export interface CardAction {
  ariaLabel?: string;
  disabled?: boolean;
  icon?: MobileIconName;
  label: string;
  loading?: boolean;
  onClick: () => unknown;
}

export interface CardField {
  label: string;
  /** Tabular figures */
  numeric?: boolean;
  value: string;
}

export interface CardTag {
  label: string;
  tone?: 'brand' | SemanticTone;
}

/** What a list with batch actions offers to its cards. */
export interface CardBatchLink {
  enabled: Readonly<Ref<boolean>>;
  /** Starts the batch selection with the record of this card element. */
  start: (card: HTMLElement) => void;
}

export const CARD_BATCH_KEY: InjectionKey<CardBatchLink> | string = 'crm-mobile-list-batch';
