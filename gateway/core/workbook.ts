/*
 * Writes sheets as a spreadsheet file and, from the same data, as a preview for the client.
 * `workbookFileOf` gives each sheet a numbered part, ties the parts together by relationship ids
 * and packs them with `zipOf`. `worksheetXml` draws the rows first, because drawing also collects
 * the column widths and merged ranges that the rest of the sheet's markup needs. `textOf` gives
 * the shown form of a cell to both the measuring and the preview, so amounts are grouped alike in
 * the two.
 */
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
  /**
   * Missing and empty mean the same: no header row, and the table starts one row higher.
   */
  headers?: readonly string[];
  name: string;
  /**
   * A cell that covers several columns is listed once; the covered places have no entries of their
   * own, so a row may be shorter than the table is wide.
   */
  rows: readonly (readonly SheetCell[])[];
  /** By row, how many columns each of its cells covers; one column each unless given */
  spans?: Readonly<Record<number, readonly number[]>>;
}

const schemas = 'http://schemas.openxmlformats.org';
/**
 * The common stem: parts add their own ending to it, the whole file adds `.sheet`.
 */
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
  // Ids follow the order of the entries, from `r1` on.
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
  // Sheets come before the styles in the workbook's relationships, so that the nth sheet has the
  // id `rn` that its `<sheet>` element names. With two sheets the styles get `r3`; putting them
  // first would shift every sheet to a wrong part.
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

/** The looks of cells, by their place in `stylesXml` */
const looks = { header: 4, money: 1, note: 0, number: 5, text: 2, title: 3 };
const middle = '<alignment vertical="center"/>';
const middleWrapped = '<alignment vertical="center" wrapText="1"/>';
const edges = ['left', 'right', 'top', 'bottom']
  .map((edge) => `<${edge} style="thin"><color rgb="FFBFBFBF"/></${edge}>`)
  .join('');
/**
 * Cell formats name a font by its place in `stylesXml`: 0 is plain 11, 1 is bold 11 for headers, 2
 * is bold 14 for the title.
 */
const fontOf = (size: number, bold = '') =>
  `<font>${bold}<sz val="${size}"/><name val="宋体"/></font>`;

/** Money has two decimals and groups of thousands; long texts go on below. */
const stylesXml = `<styleSheet xmlns="${schemas}/spreadsheetml/2006/main"><fonts count="3">${fontOf(11)}${fontOf(11, '<b/>')}${fontOf(14, '<b/>')}</fonts><fills count="3"><fill><patternFill patternType="none"/></fill><fill><patternFill patternType="gray125"/></fill><fill><patternFill patternType="solid"><fgColor rgb="FFF2F2F2"/></patternFill></fill></fills><borders count="2"><border/><border>${edges}</border></borders><cellStyleXfs count="1"><xf/></cellStyleXfs><cellXfs count="6"><xf/><xf numFmtId="4" borderId="1" applyNumberFormat="1" applyAlignment="1">${middle}</xf><xf borderId="1" applyAlignment="1">${middleWrapped}</xf><xf fontId="2"/><xf fontId="1" fillId="2" borderId="1" applyAlignment="1">${middleWrapped}</xf><xf borderId="1" applyAlignment="1">${middle}</xf></cellXfs></styleSheet>`;

function worksheetXml(sheet: Sheet): string {
  const { banners = [], headers = [], rows, spans = {} } = sheet;
  // Two banners and a header row give 2 + 2 = 4: banners in rows 1 and 2, headers in 3, the table
  // from 4.
  const start = firstRowOf(sheet);
  const merged: string[] = [];
  /** In letters; without them a column shows crosses for an amount that is longer than it is wide. */
  const widths: number[] = [];
  // Besides giving the markup of a row, this adds to `widths` and `merged`, so it has to run once
  // for each row and before either of them is read.
  const rowOf = (
    cells: readonly SheetCell[],
    number: number,
    covered: readonly number[] = [],
    look = looks.text,
  ) => {
    let column = 0;
    let lines = 1;
    const drawn = cells.map((cell, nth) => {
      const place = `${columnName(column)}${number}`;
      const joined = covered[nth] ?? 1;
      const text = textOf(cell);
      // Only a cell in a single column widens it. A measured width of 10 makes the column 12, one
      // of 60 stops at 50, and none gets below 6.
      if (joined === 1) {
        const width = Math.min(longest, widthOf(text, 2) + 2);
        widths[column] = Math.max(widths[column] ?? 6, width);
      }
      // A single column may still grow with later rows, so its text is counted against the widest
      // one allowed. Merged cells use the widths known so far, from the headers and the rows
      // above.
      const covers = joined > 1 ? widths.slice(column, column + joined) : [longest];
      const room = covers.reduce((sum, width) => sum + width, 0);
      // The cell with the most lines sets the height of the row. When no covered column has been
      // measured yet, the room is 0 and `longest` takes its place, which avoids dividing by zero.
      lines = Math.max(lines, linesIn(text, room || longest));
      const places = Array.from(
        { length: joined },
        (_, further) => `${columnName(column + further)}${number}`,
      );
      column += joined;
      if (joined > 1) merged.push(`<mergeCell ref="${place}:${places.at(-1)}"/>`);
      // Each has a part of the frame around them.
      const others = places.slice(1).map((other) => `<c r="${other}" s="${look}"/>`);
      return cellXml(cell, place, look) + others.join('');
    });
    // Office programs do not find the height by themselves.
    const height =
      lines > 1 ? ` ht="${Math.min(highest, lines * lineHeight + 5)}" customHeight="1"` : '';
    return `<row r="${number}"${height}>${drawn.join('')}</row>`;
  };
  // The order counts: headers are measured before the rows whose merged cells rely on those
  // widths. Banners do not go through `rowOf`, so a long title leaves the first column as it is.
  const drawn = [
    ...banners.map((line, nth) => {
      const cell = cellXml(line, `A${nth + 1}`, nth === 0 ? looks.title : looks.note);
      return `<row r="${nth + 1}">${cell}</row>`;
    }),
    ...(headers.length > 0 ? [rowOf(headers, start - 1, [], looks.header)] : []),
    ...rows.map((cells, nth) => rowOf(cells, start + nth, spans[nth])),
  ];
  // The element may not be empty, so it is left out when nothing is merged; the same goes for
  // `cols`.
  const merges = merged.length > 0 ? `<mergeCells>${merged.join('')}</mergeCells>` : '';
  // `Array.from` also visits the gaps that merged cells leave in `widths`, where `map` would skip
  // them: a gap followed by 20 gives columns of 6 and 20.
  const columns = Array.from(
    widths,
    (width = 6, nth) => `<col min="${nth + 1}" max="${nth + 1}" width="${width}" customWidth="1"/>`,
  );
  const cols = columns.length > 0 ? `<cols>${columns.join('')}</cols>` : '';
  // The format fixes the order of these elements, so the merged ranges come after the rows and the
  // page setup after both. Fitting to the page with a height of 0 means one page wide and as many
  // high as needed.
  return `<worksheet xmlns="${schemas}/spreadsheetml/2006/main"><sheetPr><pageSetUpPr fitToPage="1"/></sheetPr><sheetFormatPr defaultRowHeight="${lineHeight + 5}" customHeight="1"/>${cols}<sheetData>${drawn.join('')}</sheetData>${merges}${onePageWide}</worksheet>`;
}

/**
 * Each line counts by itself, with the same 2 extra as in the column width: a measured 98 in a
 * room of 50 takes 100 / 50 = 2 lines, 99 takes 3.
 */
const linesIn = (text: string, room: number): number =>
  text.split('\n').reduce((lines, line) => lines + Math.ceil((widthOf(line, 2) + 2) / room), 0);

/**
 * `look` matters for texts only; numbers choose between the money and the plain look themselves.
 * Their value is written as it stands, so it must be a number in digits, and beside a formula it
 * is the stored result.
 */
function cellXml(cell: SheetCell, place: string, look: number): string {
  if (typeof cell === 'string') {
    return `<c r="${place}" s="${look}" t="inlineStr"><is><t xml:space="preserve">${escapedXml(cell)}</t></is></c>`;
  }
  const formula = cell.formula ? `<f>${escapedXml(cell.formula)}</f>` : '';
  return `<c r="${place}" s="${cell.money ? looks.money : looks.number}">${formula}<v>${cell.value}</v></c>`;
}

/**
 * Counts from 0 and has no digit for zero, hence the `- 1`: 25 is Z, 26 is AA, 701 is ZZ and 702
 * is AAA.
 */
const columnName = (index: number): string =>
  (index >= 26 ? columnName(Math.floor(index / 26) - 1) : '') +
  String.fromCharCode(65 + (index % 26));

function textOf(cell: SheetCell): string {
  if (typeof cell === 'string') return cell;
  return cell.money ? groupedAmount(cell.value) : cell.value;
}

/** The same sheet as the client draws it. */
export function sheetPreviewOf({ banners, headers, name, rows, spans = {} }: Sheet): SheetPreview {
  // Rows without spans get a 1 for each cell. Formulas are one flat list, row by row, without a
  // hint of the cell they belong to.
  return {
    bannerLines: [...(banners ?? [])],
    formulas: rows.flat().flatMap((cell) => (typeof cell === 'string' ? [] : (cell.formula ?? []))),
    headers: [...(headers ?? [])],
    rowColSpans: rows.map((cells, nth) => [...(spans[nth] ?? cells.map(() => 1))]),
    rows: rows.map((cells) => cells.map(textOf)),
    sheetName: name,
  };
}
