import { zipOf } from './zip';

type Rows = readonly (readonly string[])[];

const schemas = 'http://schemas.openxmlformats.org';
const office = 'application/vnd.openxmlformats-officedocument.spreadsheetml';

/** One sheet of texts as a file that office programs open. */
export function spreadsheetOf(rows: Rows, format: 'csv' | 'xlsx'): Response {
  const [content, type] =
    format === 'csv' ? [csvOf(rows), 'text/csv'] : [zipOf(workbookOf(rows)), `${office}.sheet`];
  return new Response(content, { headers: { 'Content-Type': type } });
}

function csvOf(rows: Rows): string {
  // A cell that would be taken for a formula is marked as text.
  const cellOf = (value: string) => `"${value.replace(/^[=+\-@]/, "'$&").replaceAll('"', '""')}"`;
  return `\uFEFF${rows.map((row) => `${row.map(cellOf).join(',')}\r\n`).join('')}`;
}

function workbookOf(rows: Rows): Record<string, string> {
  const relation = (target: string, type: string) =>
    `<Relationships xmlns="${schemas}/package/2006/relationships"><Relationship Id="r1" Type="${schemas}/officeDocument/2006/relationships/${type}" Target="${target}"/></Relationships>`;
  const contentOf = (part: string, type: string) =>
    `<Override PartName="/xl/${part}.xml" ContentType="${office}.${type}+xml"/>`;
  const cellOf = (value: string) =>
    `<c t="inlineStr"><is><t xml:space="preserve">${escapedXml(value)}</t></is></c>`;
  return {
    '[Content_Types].xml': `<Types xmlns="${schemas}/package/2006/content-types"><Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/>${contentOf('workbook', 'sheet.main')}${contentOf('sheet', 'worksheet')}</Types>`,
    '_rels/.rels': relation('xl/workbook.xml', 'officeDocument'),
    'xl/_rels/workbook.xml.rels': relation('sheet.xml', 'worksheet'),
    'xl/workbook.xml': `<workbook xmlns="${schemas}/spreadsheetml/2006/main" xmlns:r="${schemas}/officeDocument/2006/relationships"><sheets><sheet name="Sheet1" sheetId="1" r:id="r1"/></sheets></workbook>`,
    'xl/sheet.xml': `<worksheet xmlns="${schemas}/spreadsheetml/2006/main"><sheetData>${rows
      .map((row) => `<row>${row.map(cellOf).join('')}</row>`)
      .join('')}</sheetData></worksheet>`,
  };
}

/** Without the characters that XML does not allow. */
export function escapedXml(value: string): string {
  const entities: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;' };
  return value
    .replace(/[^\t\n\r\u0020-\uD7FF\uE000-\uFFFD\u{10000}-\u{10FFFF}]/gu, '')
    .replace(/[&<>]/g, (character) => entities[character] ?? '');
}
