/** A worksheet as a preview draws it; the client never opens the file itself. */
export interface SheetPreview {
  /** Titles and notes above the table */
  bannerLines?: string[];
  /** Only their number is shown. */
  formulas?: unknown[];
  headers?: string[];
  /** Of each row, how many columns each of its cells covers */
  rowColSpans?: number[][];
  rows?: (null | string)[][];
  sheetName?: string;
}

export interface DocumentSection {
  headers?: string[];
  heading?: string;
  kind: 'HEADING' | 'PARAGRAPH' | 'TABLE';
  rows?: (null | string)[][];
  /** Line breaks and runs of blanks count. */
  text?: string;
}

/** A generated document as far as it can be drawn: a text has sections, a workbook has sheets. */
export interface DocumentPreview {
  buyerName?: string;
  contractNo?: string;
  /** Of the total; CNY unless given */
  currency?: string;
  sections?: DocumentSection[];
  sellerName?: string;
  sheets?: SheetPreview[];
  title?: string;
  totalAmountPlain?: string;
  totalAmountUppercase?: string;
}

/** What the service's own checks of a generated document found. */
interface DocumentCompliance {
  /** The record says something else by now: the document has to be written anew. */
  outdated?: boolean;
  passed: boolean;
}

export interface DocumentPreviewResult {
  compliance?: DocumentCompliance | null;
  document?: null | { filename?: string };
  preview?: DocumentPreview | null;
}

/** Below eight headers a row of two cells is the total: its words, then its amount. */
export function columnsCovered(
  row: readonly unknown[],
  headers: readonly unknown[] = [],
): readonly number[] {
  return headers.length === 8 && row.length === 2 ? [5, 3] : row.map(() => 1);
}
