import type { SheetPreview } from '../../src/api/document-preview';
import { widthOf } from './column-widths';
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
/** The widest column, in letters */
const longest = 50;
const lineHeight = 15;
/** The highest row that office programs accept */
const highest = 409;
/** On paper the amounts stand beside their products. */
const onePageWide = '<pageSetup paperSize="9" orientation="landscape" fitToHeight="0"/>';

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

/** Style 1 is money: two decimals and groups of thousands; in style 2 long texts go on below. */
const stylesXml = `<styleSheet xmlns="${schemas}/spreadsheetml/2006/main"><fonts count="1"><font><sz val="11"/><name val="宋体"/></font></fonts><fills count="1"><fill><patternFill patternType="none"/></fill></fills><borders count="1"><border/></borders><cellStyleXfs count="1"><xf/></cellStyleXfs><cellXfs count="3"><xf/><xf numFmtId="4" applyNumberFormat="1"/><xf applyAlignment="1"><alignment wrapText="1"/></xf></cellXfs></styleSheet>`;

function worksheetXml(sheet: Sheet): string {
  const { banners = [], headers = [], rows, spans = {} } = sheet;
  const start = firstRowOf(sheet);
  const merged: string[] = [];
  /** In letters; without them a column shows crosses for an amount that is longer than it is wide. */
  const widths: number[] = [];
  const rowOf = (cells: readonly SheetCell[], number: number, covered: readonly number[] = []) => {
    let column = 0;
    let lines = 1;
    const drawn = cells.map((cell, nth) => {
      const place = `${columnName(column)}${number}`;
      const joined = covered[nth] ?? 1;
      const text = textOf(cell);
      if (joined === 1) {
        const width = Math.min(longest, widthOf(text, 2) + 2);
        widths[column] = Math.max(widths[column] ?? 6, width);
      }
      const covers = joined > 1 ? widths.slice(column, column + joined) : [longest];
      const room = covers.reduce((sum, width) => sum + width, 0);
      lines = Math.max(lines, linesIn(text, room || longest));
      column += joined;
      const end = `${columnName(column - 1)}${number}`;
      if (end !== place) merged.push(`<mergeCell ref="${place}:${end}"/>`);
      return cellXml(cell, place, 2);
    });
    // Office programs do not find the height by themselves.
    const height =
      lines > 1 ? ` ht="${Math.min(highest, lines * lineHeight)}" customHeight="1"` : '';
    return `<row r="${number}"${height}>${drawn.join('')}</row>`;
  };
  const drawn = [
    ...banners.map((line, nth) => `<row r="${nth + 1}">${cellXml(line, `A${nth + 1}`)}</row>`),
    ...(headers.length > 0 ? [rowOf(headers, start - 1)] : []),
    ...rows.map((cells, nth) => rowOf(cells, start + nth, spans[nth])),
  ];
  const merges = merged.length > 0 ? `<mergeCells>${merged.join('')}</mergeCells>` : '';
  const columns = Array.from(
    widths,
    (width = 6, nth) => `<col min="${nth + 1}" max="${nth + 1}" width="${width}" customWidth="1"/>`,
  );
  const cols = columns.length > 0 ? `<cols>${columns.join('')}</cols>` : '';
  return `<worksheet xmlns="${schemas}/spreadsheetml/2006/main"><sheetPr><pageSetUpPr fitToPage="1"/></sheetPr>${cols}<sheetData>${drawn.join('')}</sheetData>${merges}${onePageWide}</worksheet>`;
}

const linesIn = (text: string, room: number): number =>
  text.split('\n').reduce((lines, line) => lines + Math.ceil((widthOf(line, 2) + 2) / room), 0);

function cellXml(cell: SheetCell, place: string, style = 0): string {
  if (typeof cell === 'string') {
    return `<c r="${place}" s="${style}" t="inlineStr"><is><t xml:space="preserve">${escapedXml(cell)}</t></is></c>`;
  }
  const formula = cell.formula ? `<f>${escapedXml(cell.formula)}</f>` : '';
  return `<c r="${place}"${cell.money ? ' s="1"' : ''}>${formula}<v>${cell.value}</v></c>`;
}

const columnName = (index: number): string =>
  (index >= 26 ? columnName(Math.floor(index / 26) - 1) : '') +
  String.fromCharCode(65 + (index % 26));

function textOf(cell: SheetCell): string {
  if (typeof cell === 'string') return cell;
  return cell.money ? groupedAmount(cell.value) : cell.value;
}

/** The same sheet as the client draws it. */
export function sheetPreviewOf({ banners, headers, name, rows, spans = {} }: Sheet): SheetPreview {
  return {
    bannerLines: [...(banners ?? [])],
    formulas: rows.flat().flatMap((cell) => (typeof cell === 'string' ? [] : (cell.formula ?? []))),
    headers: [...(headers ?? [])],
    rowColSpans: rows.map((cells, nth) => [...(spans[nth] ?? cells.map(() => 1))]),
    rows: rows.map((cells) => cells.map(textOf)),
    sheetName: name,
  };
}
