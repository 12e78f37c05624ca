/*
 * Reads an uploaded table and lays its cells under the lead fields chosen for them. readImportFile
 * checks headers, counts and cell lengths, and mapRows then checks the mapping against those
 * headers before it builds the rows. Refusals from either leave as a 400 with the code
 * VALIDATION_FAILED. Whether a value makes sense for its field is not judged here.
 */
import { GatewayError } from '../../core/error';
import { readTable, TableRefused } from '../../core/table-file';
import type { TableRow } from '../../core/table-file';

const mostRows = 5000;
const mostColumns = 30;
const longestCell = 2000;

/** Fields that a file can fill, in the order of the template. */
export const importColumns = [
  'name',
  'companyName',
  'contactName',
  'mobile',
  'email',
  'intention',
  'sourceNote',
  'consentBasis',
  'consentReference',
  'consentVersion',
  'sourceCode',
  'formCode',
  'externalSubmissionId',
  'occurredAt',
  'consentAt',
];

export interface ImportRow {
  /** Line of the file */
  rowNumber: number;
  /**
   * Holds only the mapped fields, so a reader must expect the others to be absent.
   */
  values: Record<string, string>;
}

/** Headers and rows of a file; one that does not fit is refused in the words of the service. */
export async function readImportFile(file: File | undefined, format: unknown) {
  try {
    if (!file) throw new TableRefused('File must contain 1 byte to 5 MiB');
    const [head, ...rows] = await readTable(file, String(format));
    const names = (head?.cells ?? []).map((header) => header.replace(/^\uFEFF/, '').trim());
    // Columns are later found by their header, so each needs a name of its own; "name" and " name
    // " are the same after trimming.
    if (names.some((name) => !name) || new Set(names).size !== names.length) {
      throw new TableRefused('Empty or duplicate headers');
    }
    if (rows.length === 0) throw new TableRefused('No data rows');
    if (rows.length > mostRows) throw new TableRefused('Too many rows');
    if (names.length > mostColumns) throw new TableRefused('Invalid row or column count');
    if (rows.flatMap(({ cells }) => cells).some((cell) => cell.length > longestCell)) {
      throw new TableRefused('Cell too long');
    }
    return { headers: names, rows };
  } catch (error) {
    // Other errors pass through unchanged and are not presented as a fault of the file.
    if (error instanceof TableRefused) throw refused(error.message);
    throw error;
  }
}

/** The rows with their cells under the fields that they were mapped to. */
export function mapRows(
  { headers, rows }: { headers: readonly string[]; rows: readonly TableRow[] },
  mappingText: unknown,
): ImportRow[] {
  // A JSON object from field to header. The name must be mapped, and no header may fill two
  // fields.
  const mapping = Object.entries(JSON.parse(String(mappingText)) as Record<string, string>);
  const used = mapping.map(([, header]) => header);
  const fits =
    mapping.some(([field]) => field === 'name') &&
    new Set(used).size === used.length &&
    mapping.every(([field, header]) => importColumns.includes(field) && headers.includes(header));
  if (!fits) throw refused('Invalid field mapping');
  // With headers A, B and the mapping name to B, name takes the second cell. A row that ends
  // before that column gives an empty text.
  return rows.map(({ cells, line }) => ({
    rowNumber: line,
    values: Object.fromEntries(
      mapping.map(([field, header]) => [field, (cells[headers.indexOf(header)] ?? '').trim()]),
    ),
  }));
}

const refused = (message: string) => new GatewayError(400, { code: 'VALIDATION_FAILED', message });
