import type { SheetPreview } from '@/api/document-preview';

interface SheetCell {
  colSpan: number;
  /** A note that runs across the whole table */
  isBannerNote: boolean;
  text: string;
}

export interface SheetLayout {
  banners: string[];
  bodyRows: SheetCell[][];
  colCount: number;
  headers: string[];
}

type Row = readonly (null | string)[];

const textOf = (cell: null | string | undefined) => cell?.trim() ?? '';
const filled = (row: Row) => row.filter(textOf).length;
/** A title row of the file: all its text stands in the first cell. */
const isTitleRow = (row: Row) => filled(row) === 1 && textOf(row[0]) !== '';
const spanOf = (span: number | undefined) => Math.max(1, span ?? 1);

/** Makes titles, one header row and the body out of the raw cells of a worksheet. */
export function layOutSheet(sheet: SheetPreview): SheetLayout {
  const banners = (sheet.bannerLines ?? []).filter((line) => line.trim());
  const rows = (sheet.rows ?? []).map((cells, index) => ({
    cells,
    spans: sheet.rowColSpans?.[index] ?? [],
  }));
  let headers = [...(sheet.headers ?? [])];
  if (banners.length === 0) headers = takeTitles(headers, rows, banners);
  while (headers.length > 1 && !textOf(headers.at(-1))) headers.pop();
  if (repeatsHeaders(headers, rows[0]?.cells)) rows.shift();

  const colCount = Math.max(
    1,
    headers.length,
    ...rows.map(({ cells }) => cells.length),
    ...rows.map(({ spans }) => spans.reduce((sum, span) => sum + spanOf(span), 0)),
  );
  const bodyRows = rows
    .filter(({ cells }) => filled(cells) > 0)
    .map(({ cells, spans }) => layOutRow(cells, spans, colCount));
  return { banners, bodyRows, colCount, headers };
}

/** Finds the titles of a sheet that names none, and with them its real header row. */
function takeTitles(headers: string[], rows: { cells: Row }[], banners: string[]): string[] {
  const texts = new Set(headers.map(textOf).filter(Boolean));
  // A merged title cell is repeated over the whole row.
  const uniform = headers.length > 1 && texts.size <= 1;
  const found = rows.findIndex(({ cells }) => !isTitleRow(cells));
  const titles = rows.splice(0, found === -1 ? rows.length : found);
  banners.push(...titles.map(({ cells }) => textOf(cells[0])));
  if (!uniform) return headers;
  if (titles.length === 0) {
    const [title = ''] = texts;
    banners.push(...title.split(' / ').map(textOf).filter(Boolean));
    return [];
  }
  const [next] = rows;
  if (!next) return headers;
  if (filled(next.cells) < 2) return [];
  rows.shift();
  return next.cells.map(textOf);
}

function repeatsHeaders(headers: readonly string[], row: Row | undefined): boolean {
  return (
    headers.length > 0 &&
    row?.length === headers.length &&
    headers.every((header, index) => textOf(header) === textOf(row[index]))
  );
}

function layOutRow(cells: Row, spans: readonly number[], colCount: number): SheetCell[] {
  if (colCount > 1 && (cells.length === 1 || isTitleRow(cells))) {
    return [{ colSpan: colCount, isBannerNote: true, text: textOf(cells[0]) }];
  }
  const spanned = spans.length === cells.length;
  let covered = 0;
  return cells.map((text, index) => {
    const left = colCount - covered;
    const last = index === cells.length - 1;
    const colSpan = Math.max(1, last ? left : Math.min(left, spanned ? spanOf(spans[index]) : 1));
    covered += colSpan;
    return { colSpan, isBannerNote: false, text: text ?? '' };
  });
}
