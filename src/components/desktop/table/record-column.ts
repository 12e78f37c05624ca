import type { TableColumn } from '@/framework/crm-table-settings';

/** A column as a page declares it; without a key it goes by its data field. */
export interface RecordColumn extends Omit<TableColumn, 'key'> {
  /** In windows narrower than this it stands below the record's name. */
  captionBelow?: number;
  key?: string;
  /** In windows narrower than this it makes room for what users act on. */
  rareBelow?: number;
  /** The text may take several lines; otherwise it is cut and shown in full on hover. */
  wrap?: boolean;
}

export type KeyedColumn = RecordColumn &
  TableColumn & {
    /** The column that now stands below this one's text. */
    below?: KeyedColumn;
  };

/** What a page's cell is given. */
export interface RecordCell<T> {
  column: KeyedColumn;
  index: number;
  record: T;
}

export function withKey(column: RecordColumn): KeyedColumn {
  return { ...column, key: column.key ?? column.dataIndex ?? '' };
}

export function cellText(record: object, column: KeyedColumn): string {
  const value = column.dataIndex
    ? (record as Record<string, unknown>)[column.dataIndex]
    : undefined;
  return value === null || value === undefined ? '' : String(value);
}

/** The same look means that no cell and no title has to be drawn again, whatever the widths. */
export function sameLook(a: readonly KeyedColumn[], b: readonly KeyedColumn[]): boolean {
  return (
    a.length === b.length &&
    a.every((column, index) => {
      const other = b[index];
      return (
        column.key === other?.key &&
        column.align === other.align &&
        column.below?.key === other.below?.key &&
        column.dataIndex === other.dataIndex &&
        column.fixed === other.fixed &&
        column.minWidth === other.minWidth &&
        column.resizable === other.resizable &&
        column.title === other.title &&
        column.wrap === other.wrap &&
        (column.width === undefined) === (other.width === undefined)
      );
    })
  );
}

export function cssLength(size: number | string | undefined): string | undefined {
  return typeof size === 'number' ? `${size}px` : size;
}
