import type { KeyedColumn } from './record-column';

/** The room that folded actions need. */
const FOLDED_WIDTH = 104;

/** Least width of a table whose actions fold. */
export function foldedWidth(
  columns: readonly KeyedColumn[],
  width: number | string | undefined,
): number | string | undefined {
  const actions = columns.find(({ key }) => key === 'actions')?.width;
  if (typeof width !== 'number' || typeof actions !== 'number') return width;
  return width - Math.max(0, actions - FOLDED_WIDTH);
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
