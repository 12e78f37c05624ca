/*
 * Turns rows of texts into a CSV or workbook response, whose content type comes from the file
 * built.
 */
import { markedText } from './marked-text';
import { workbookFileOf } from './workbook';

type Rows = readonly (readonly string[])[];

/** One sheet of texts with its headers, as a file that office programs open. */
export function spreadsheetOf([headers = [], ...rows]: Rows, format: 'csv' | 'xlsx'): Response {
  const content =
    format === 'csv'
      ? csvFileOf([headers, ...rows])
      : workbookFileOf([{ headers, name: 'Sheet1', rows }]);
  return new Response(content, { headers: { 'Content-Type': content.type } });
}

export const csvFileOf = (rows: Rows): Blob => new Blob([csvOf(rows)], { type: 'text/csv' });

function csvOf(rows: Rows): string {
  const cellOf = (value: string) => `"${markedText(value).replaceAll('"', '""')}"`;
  // The byte order mark lets Excel recognise UTF-8. Every cell is quoted, so commas and line
  // breaks inside it split nothing.
  return `\uFEFF${rows.map((row) => `${row.map(cellOf).join(',')}\r\n`).join('')}`;
}
