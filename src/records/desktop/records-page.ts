import type { SelectOptions } from '@/components/desktop/select/option';
import type { RecordColumn } from '@/components/desktop/table/record-column';
import type { RowAction } from '@/components/desktop/table/row-menu';
import type { CrmEnumEntry } from '@/shared/crm-enum';

/** A column of a desktop list, with what it shows of each record; without any of it the page does. */
export interface ListColumn<R> extends Omit<RecordColumn, 'dataIndex'> {
  /** Small, below the text */
  caption?: (record: R) => null | string | undefined;
  /** Codes, amounts and times, which are compared from row to row */
  figures?: boolean;
  key: string;
  /** In place of the text */
  status?: (record: R) => CrmEnumEntry | undefined;
  text?: (record: R) => null | string | undefined;
}

/** An action on a record; while the outcome of a write is open only those that just look are left. */
export interface ListAction extends RowAction {
  looks?: boolean;
}

export const VIEW_ACTION: ListAction = { key: 'view', label: '查看', looks: true };
export const EDIT_ACTION: ListAction = { key: 'edit', label: '编辑' };

/** What a list is asked for: a text, or one of the options. The data scope is known by its key. */
export interface QueryField<F> {
  disabled?: boolean;
  /** Stands in the empty field. */
  hint?: string;
  key: Extract<keyof F, string>;
  label: string;
  /** Looks for options by what is typed. */
  onSearch?: (text: string) => unknown;
  options?: SelectOptions;
  /** Drawn by the page itself, in the slot `field` */
  own?: boolean;
  /** Options are found by typing. */
  search?: boolean;
  /** Of a choice, in pixels */
  width?: number;
}

const LETTER = 14;
const GAP = 12;
/** With the mark beside it */
const MORE = 38;
const PADDING = 24;

/** The room in pixels that the longest row of buttons needs. */
export function actionsWidth(
  rows: readonly { actions: readonly RowAction[]; more: readonly RowAction[] }[],
): number {
  const widths = rows.map(({ actions, more }) => {
    const buttons = actions.map(({ label }) => label.length * LETTER);
    if (more.length > 0) buttons.push(MORE);
    return buttons.reduce((sum, width) => sum + width + GAP, PADDING - GAP);
  });
  return Math.max(100, ...widths);
}
