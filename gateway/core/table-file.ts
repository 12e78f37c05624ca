import { strFromU8, unzipSync } from 'fflate';

import { unmarkedText } from './marked-text';
import { plainXml } from './xml';

/** Why a file of rows is not taken, in the words of the service. */
export class TableRefused extends Error {
  constructor(
    message: string,
    /** Where it was found, if it stands in one row */
    readonly line?: number,
  ) {
    super(message);
  }
}

const largestFile = 5 * 1024 * 1024;
const largestPart = 64 * 1024 * 1024;

export interface TableRow {
  cells: string[];
  /** As a spreadsheet program counts: empty rows, too */
  line: number;
}

/**
 * The rows of a CSV file or of the first sheet of a workbook, without empty ones, and without the
 * empty columns that spreadsheets leave behind the last one.
 */
export async function readTable(file: File, format: string): Promise<TableRow[]> {
  if (file.size < 1 || file.size > largestFile) {
    throw new TableRefused('File must contain 1 byte to 5 MiB');
  }
  const bytes = new Uint8Array(await file.arrayBuffer());
  const rows = format === 'csv' ? csvRows(bytes) : sheetRows(bytes);
  const filled = rows.filter(({ cells }) => cells.some((cell) => cell.trim()));
  const columns = filled.reduce((most, { cells }) => Math.max(most, widthOf(cells)), 0);
  return filled.map(({ cells, line }) => ({ cells: cells.slice(0, columns), line }));
}

const widthOf = (cells: readonly string[]) =>
  cells.map((cell) => cell.trim() !== '').lastIndexOf(true) + 1;

function csvRows(bytes: Uint8Array): TableRow[] {
  const rows: TableRow[] = [];
  let row: string[] = [];
  // A field, quoted as a whole or plain, and what ends it. An inch mark quotes nothing.
  for (const [, quoted, plain = '', end] of utf8(bytes).matchAll(
    /(?:[ \t]*"([^"]*(?:""[^"]*)*)"[ \t]*|([^,\r\n]*))(,|\r\n?|\n|$)/g,
  )) {
    const cell = quoted?.replaceAll('""', '"') ?? plain;
    if (cell.startsWith('=')) throw new TableRefused('Formula cells rejected', rows.length + 1);
    row.push(unmarkedText(cell));
    if (end === ',') continue;
    rows.push({ cells: row, line: rows.length + 1 });
    row = [];
  }
  return rows;
}

function utf8(bytes: Uint8Array): string {
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes);
  } catch {
    throw new TableRefused('CSV must be UTF-8');
  }
}

function sheetRows(bytes: Uint8Array): TableRow[] {
  const parts = partsOf(bytes);
  const names = [...parts.keys()];
  if (names.some((name) => name.startsWith('xl/externalLinks/'))) {
    throw new TableRefused('External workbook relationships rejected');
  }
  if (names.some((name) => /vbaProject|\/embeddings\//.test(name))) {
    throw new TableRefused('Unsupported workbook package');
  }
  if (!parts.has('xl/workbook.xml')) throw new TableRefused('Invalid data-only XLSX workbook');
  const sheet = firstSheetOf(parts);
  if (!sheet) throw new TableRefused('First worksheet missing');
  const shared = (parts.get('xl/sharedStrings.xml') ?? '').split('</si>').map(textOf);
  let line = 0;
  return sheet.split('</row>').map((row) => {
    // Rows without a cell may be left out of the file.
    line = Number(/<row [^>]*\br="(\d+)"/.exec(row)?.[1] ?? line + 1);
    if (/<f[ />]/.test(row)) throw new TableRefused('Formula cells rejected', line);
    const cells: string[] = [];
    for (const [, attributes = '', content = ''] of row.matchAll(
      /<c ([^>]*?)(?:\/>|>(.*?)<\/c>)/gs,
    )) {
      const [, letters = 'A'] = /\br="([A-Z]+)/.exec(attributes) ?? [];
      const [, value = ''] = /<v>([^<]*)<\/v>/.exec(content) ?? [];
      const text = /\bt="s"/.test(attributes) ? shared[Number(value)] : textOf(content) || value;
      cells[columnOf(letters)] = plainXml(text ?? '');
    }
    return { cells: Array.from(cells, (cell) => cell ?? ''), line };
  });
}

/** The one that the workbook names first, wherever it lies in the file. */
function firstSheetOf(parts: ReadonlyMap<string, string>): string | undefined {
  const [, id = ''] = /<sheet [^>]*\br:id="([^"]+)"/.exec(parts.get('xl/workbook.xml') ?? '') ?? [];
  const relations = (parts.get('xl/_rels/workbook.xml.rels') ?? '').split('<Relationship ');
  const relation = relations.find((entry) => entry.includes(`Id="${id}"`)) ?? '';
  const [, target = ''] = /\bTarget="([^"]+)"/.exec(relation) ?? [];
  return parts.get(target.startsWith('/') ? target.slice(1) : `xl/${target}`);
}

function partsOf(bytes: Uint8Array): Map<string, string> {
  let expanded = 0;
  try {
    const files = unzipSync(bytes, {
      filter({ originalSize }) {
        expanded += originalSize;
        if (expanded > largestPart) throw new TableRefused('Workbook expansion limit exceeded');
        return true;
      },
    });
    return new Map(Object.entries(files).map(([name, content]) => [name, strFromU8(content)]));
  } catch (error) {
    if (error instanceof TableRefused) throw error;
    throw new TableRefused('Invalid data-only XLSX workbook');
  }
}

const textOf = (xml: string) =>
  [...xml.matchAll(/<t(?: [^>]*)?>([^<]*)<\/t>/g)].map(([, text = '']) => text).join('');

const columnOf = (letters: string) =>
  [...letters].reduce((place, letter) => place * 26 + letter.charCodeAt(0) - 64, 0) - 1;
