/** What the frame of a record page shows. */
export type MobileDetailStatus = 'error' | 'loading' | 'ready' | 'unreadable';

/** One line above the summary card. */
export interface MobileDetailBanner {
  key: string;
  text: string;
  tone?: 'danger' | 'info' | 'warning';
}

export interface MobileDetailTag {
  label: string;
  tone?: 'brand' | 'danger' | 'info' | 'neutral' | 'success' | 'warning';
}

export interface MobileFieldItem {
  label: string;
  value: string;
  /** Tabular figures */
  numeric?: boolean;
  /** Spans both columns of the grid layout. */
  wide?: boolean;
}

export interface MobileBarAction {
  ariaLabel?: string;
  danger?: boolean;
  disabled?: boolean;
  label: string;
  loading?: boolean;
  onClick: () => unknown;
}

export interface MobileDetailActions {
  primary?: MobileBarAction;
  secondary?: MobileBarAction;
}

export interface MobileRelatedItem {
  count?: null | number;
  description?: string;
  key: string;
  label: string;
}
