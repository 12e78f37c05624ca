import type { KeyedColumn } from './record-column';

/** The room that folded actions need. */
const FOLDED_WIDTH = 104;

/** The room of a column that stands below the name instead. */
const CAPTION_WIDTH = 200;

/** Least width of a table whose actions fold, or that has a caption. */
export function foldedWidth(
  columns: readonly KeyedColumn[],
  width: number | string | undefined,
  {
    captioned,
    folds,
    gone,
  }: {
    captioned: boolean;
    folds: boolean;
    /** Columns that have made room */
    gone: readonly KeyedColumn[];
  },
): number | string | undefined {
  if (typeof width !== 'number') return width;
  const given = gone.reduce((sum, column) => sum + (Number(column.width) || 0), 0);
  const actions = columns.find(({ key }) => key === 'actions')?.width;
  const spared = folds && typeof actions === 'number' ? Math.max(0, actions - FOLDED_WIDTH) : 0;
  return width - given - spared - (captioned ? CAPTION_WIDTH : 0);
}

/** The name's column takes in the caption with its room, and is called after both. */
export function captionColumn(
  columns: readonly KeyedColumn[],
  titleKey: string,
  caption: KeyedColumn | undefined,
): readonly KeyedColumn[] {
  if (!caption) return columns;
  return columns
    .filter((column) => column !== caption)
    .map((column) => {
      if (column.key !== titleKey) return column;
      const widths = [column.width, caption.width].filter((width) => typeof width === 'number');
      return {
        ...column,
        below: caption,
        title: `${column.title} / ${caption.title}`,
        width: widths.length === 2 ? widths.reduce((sum, width) => sum + width) : column.width,
      };
    });
}

/**
 * Where not all columns fit, the actions and the record's name stay in view: the name right after
 * the actions, which fold and take only the room that they need.
 */
export function pinColumns(columns: readonly KeyedColumn[], titleKey: string): KeyedColumn[] {
  const actions = columns.filter(({ key }) => key === 'actions');
  const titles = columns.filter(({ key }) => key === titleKey);
  const others = columns.filter((column) => !actions.includes(column) && !titles.includes(column));
  const first = others.filter(({ key }) => key === 'select');
  return [
    ...actions.map((column) => ({ ...column, fixed: 'left' as const, width: 1 })),
    ...first,
    ...titles.map((column) => ({ ...column, fixed: 'left' as const })),
    ...others.filter((column) => !first.includes(column)),
  ];
}
