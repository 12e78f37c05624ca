/** Latin letters and digits take half the width of Chinese ones; of several lines the longest counts. */
export const widthOf = (text: string, size: number): number =>
  Math.max(
    ...text
      .split('\n')
      .map((line) =>
        [...line].reduce(
          (sum, letter) => sum + (letter < '\u007F' && letter !== '%' ? size / 2 : size),
          0,
        ),
      ),
  );

/**
 * The columns of a table that fills the room: what is short, like an amount, stands in one line, and
 * the longest texts share what is left. Rows with joined cells say nothing of a column.
 */
export function columnWidths(
  rows: readonly (readonly (null | string)[])[],
  { padding, room, size }: { padding: number; room: number; size: number },
): number[] {
  const columns = Math.max(...rows.map((row) => row.length));
  const whole = rows.filter((row) => row.length === columns);
  const wanted = Array.from(
    { length: columns },
    (_, column) => padding + Math.max(...whole.map((row) => widthOf(row[column] ?? '', size))),
  );
  const total = wanted.reduce((sum, width) => sum + width, 0);
  if (total <= room) return wanted.map((width) => (width * room) / total);
  let left = room;
  let waiting = columns;
  const widths = new Map<number, number>();
  for (const [column, width] of [...wanted.entries()].sort(([, one], [, other]) => one - other)) {
    widths.set(column, Math.min(width, left / waiting));
    left -= widths.get(column) ?? 0;
    waiting -= 1;
  }
  return wanted.map((_, column) => widths.get(column) ?? 0);
}
