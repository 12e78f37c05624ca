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
  /** The value names what it is; its label is only read out. */
  bare?: boolean;
  label: string;
  /** Tabular figures */
  numeric?: boolean;
  value: string;
}

export interface CardTag {
  label: string;
  tone?: 'brand' | SemanticTone;
}
