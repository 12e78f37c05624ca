export interface MobilePickOption {
  /** One character in a round badge, such as the first of a person's name */
  avatar?: string;
  description?: string;
  disabled?: boolean;
  label: string;
  value: string;
}

export interface ObjectChoiceItem {
  badge?: string;
  hint?: string;
  id: string;
  name: string;
}

/** One day of the month grid. */
export interface MobileMonthCell {
  /** `YYYY-MM-DD` */
  day: string;
  /** 0 to 3 */
  dots: number;
  /** The day and its events in words */
  label: string;
  number: number;
  /** A day of the month before or after */
  other: boolean;
  /** Events that the dots do not show */
  overflow: number;
  today: boolean;
}

export interface MobileTableColumn {
  key: string;
  label: string;
  /** Right-aligned tabular figures */
  numeric?: boolean;
}

export interface MobileTableRow {
  cells: Readonly<Record<string, null | string | undefined>>;
  key: string;
}

/** Column headers of the month grid, Monday first */
export const MONTH_GRID_WEEKDAYS: readonly string[] = Object.freeze([
  '一',
  '二',
  '三',
  '四',
  '五',
  '六',
  '日',
]);
