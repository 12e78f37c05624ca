import type { SheetPreview } from '../../src/api/document-preview';
import { groupedAmount } from './money';
import { escapedXml } from './xml';
import { zipOf } from './zip';

/** A text, or a number that office programs count with; `formula` is what gives it. */
export type SheetCell = string | { formula?: string; money?: boolean; value: string };

export interface Sheet {
  /** Titles and notes above the table, each in a row of its own */
  banners?: readonly string[];
  headers?: readonly string[];
  name: string;
  rows: readonly (readonly SheetCell[])[];
  /** By row, how many columns each of its cells covers; one column each unless given */
  spans?: Readonly<Record<number, readonly number[]>>;
}

const schemas = 'http://schemas.openxmlformats.org';
const office = 'application/vnd.openxmlformats-officedocument.spreadsheetml';

/** The number of the sheet's row in which the table's own rows begin. */
export const firstRowOf = ({ banners = [], headers = [] }: Pick<Sheet, 'banners' | 'headers'>) =>
  banners.length + (headers.length > 0 ? 2 : 1);

/** A file that office programs open. */
export function workbookFileOf(sheets: readonly Sheet[]): Blob {
  const relations = (entries: readonly [type: string, target: string][]) =>
    `<Relationships xmlns="${schemas}/package/2006/relationships">${entries
      .map(
        ([type, target], nth) =>
          `<Relationship Id="r${nth + 1}" Type="${schemas}/officeDocument/2006/relationships/${type}" Target="${target}"/>`,
      )
      .join('')}</Relationships>`;
  const override = (part: string, type: string) =>
    `<Override PartName="/xl/${part}.xml" ContentType="${office}.${type}+xml"/>`;
  const parts = sheets.map((sheet, nth) => ({ path: `sheet${nth + 1}`, sheet }));
  const types = [
    override('workbook', 'sheet.main'),
    override('styles', 'styles'),
    ...parts.map(({ path }) => override(path, 'worksheet')),
  ];
  const archive = zipOf({
    '[Content_Types].xml': `<Types xmlns="${schemas}/package/2006/content-types"><Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/>${types.join('')}</Types>`,
    '_rels/.rels': relations([['officeDocument', 'xl/workbook.xml']]),
    'xl/_rels/workbook.xml.rels': relations([
      ...parts.map(({ path }): [string, string] => ['worksheet', `${path}.xml`]),
      ['styles', 'styles.xml'],
    ]),
    'xl/styles.xml': stylesXml,
    'xl/workbook.xml': `<workbook xmlns="${schemas}/spreadsheetml/2006/main" xmlns:r="${schemas}/officeDocument/2006/relationships"><sheets>${parts
      .map(
        ({ sheet }, nth) =>
          `<sheet name="${escapedXml(sheet.name)}" sheetId="${nth + 1}" r:id="r${nth + 1}"/>`,
      )
      .join('')}</sheets></workbook>`,
    ...Object.fromEntries(parts.map(({ path, sheet }) => [`xl/${path}.xml`, worksheetXml(sheet)])),
  });
  return new Blob([archive], { type: `${office}.sheet` });
}

/** Style 1 is money: two decimals and groups of thousands. */
const stylesXml = `<styleSheet xmlns="${schemas}/spreadsheetml/2006/main"><fonts count="1"><font><sz val="11"/><name val="宋体"/></font></fonts><fills count="1"><fill><patternFill patternType="none"/></fill></fills><borders count="1"><border/></borders><cellStyleXfs count="1"><xf/></cellStyleXfs><cellXfs count="2"><xf/><xf numFmtId="4" applyNumberFormat="1"/></cellXfs></styleSheet>`;

function worksheetXml(sheet: Sheet): string {
  const { banners = [], headers = [], rows, spans = {} } = sheet;
  const start = firstRowOf(sheet);
  const merged: string[] = [];
  const rowOf = (cells: readonly SheetCell[], number: number, covered: readonly number[] = []) => {
    let column = 0;
    const drawn = cells.map((cell, nth) => {
      const place = `${columnName(column)}${number}`;
      column += covered[nth] ?? 1;
      const end = `${columnName(column - 1)}${number}`;
      if (end !== place) merged.push(`<mergeCell ref="${place}:${end}"/>`);
      return cellXml(cell, place);
    });
    return `<row r="${number}">${drawn.join('')}</row>`;
  };
  const drawn = [
    ...banners.map((line, nth) => rowOf([line], nth + 1)),
    ...(headers.length > 0 ? [rowOf(headers, start - 1)] : []),
    ...rows.map((cells, nth) => rowOf(cells, start + nth, spans[nth])),
  ];
  const merges = merged.length > 0 ? `<mergeCells>${merged.join('')}</mergeCells>` : '';
  return `<worksheet xmlns="${schemas}/spreadsheetml/2006/main"><sheetData>${drawn.join('')}</sheetData>${merges}</worksheet>`;
}

function cellXml(cell: SheetCell, place: string): string {
  if (typeof cell === 'string') {
    return `<c r="${place}" t="inlineStr"><is><t xml:space="preserve">${escapedXml(cell)}</t></is></c>`;
  }
  const formula = cell.formula ? `<f>${escapedXml(cell.formula)}</f>` : '';
  return `<c r="${place}"${cell.money ? ' s="1"' : ''}>${formula}<v>${cell.value}</v></c>`;
}

const columnName = (index: number): string =>
  (index >= 26 ? columnName(Math.floor(index / 26) - 1) : '') +
  String.fromCharCode(65 + (index % 26));

/** The same sheet as the client draws it. */
export function sheetPreviewOf({ banners, headers, name, rows, spans = {} }: Sheet): SheetPreview {
  const textOf = (cell: SheetCell) => {
    if (typeof cell === 'string') return cell;
    return cell.money ? groupedAmount(cell.value) : cell.value;
  };
  return {
    bannerLines: [...(banners ?? [])],
    formulas: rows.flat().flatMap((cell) => (typeof cell === 'string' ? [] : (cell.formula ?? []))),
    headers: [...(headers ?? [])],
    rowColSpans: rows.map((cells, nth) => [...(spans[nth] ?? cells.map(() => 1))]),
    rows: rows.map((cells) => cells.map(textOf)),
    sheetName: name,
  };
}
