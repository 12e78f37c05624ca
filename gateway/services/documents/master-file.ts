/*
 * Turns an uploaded Word or Excel master into plain lines of text and later fills their
 * placeholders. readMaster unpacks the file through partsOf, has the reader of its category make
 * the lines, refuses a master without the required places and cuts the lines at the anchor of the
 * products. fillMaster needs only that text, so the upload is not opened again for each document.
 */
import { strFromU8, unzipSync } from 'fflate';

import type { DocumentCategory } from '../../../src/api/sales/contract-documents';
import { plainXml } from '../../core/xml';
import { refusal } from './office-files';

/** The text of a master, line by line, around the place of the products. */
export interface MasterText {
  after: readonly string[];
  before: readonly string[];
}

const anchor = '{{quotation_lines_anchor}}';
/**
 * Bound on the unpacked size of a single entry, 32 MiB. A larger entry is skipped, not refused; if
 * it held the text, its placeholders are then reported as missing.
 */
const largest = 32 * 1024 * 1024;

/**
 * The anchor is required like the others but gets no value: it marks where the product table goes.
 */
export const requiredSlots: Readonly<Record<DocumentCategory, readonly string[]>> = {
  PURCHASE_CONTRACT: [
    'contract_no',
    'buyer_name',
    'seller_name',
    'total_amount',
    'total_amount_uppercase',
  ],
  QUOTATION: [
    'quotation_no',
    'buyer_name',
    'seller_name',
    'total_amount',
    'total_amount_uppercase',
    'quotation_lines_anchor',
  ],
};

const readers = { PURCHASE_CONTRACT: paragraphsOf, QUOTATION: rowsOf };
const folders = { PURCHASE_CONTRACT: 'word/', QUOTATION: 'xl/' };
const names = { PURCHASE_CONTRACT: 'Word (.docx)', QUOTATION: 'Excel (.xlsx)' };

/** Reads a master, which must have all the places that its documents need. */
export async function readMaster(file: File, category: DocumentCategory) {
  // Blank lines go first, so the place found below counts only lines with text.
  const lines = readers[category](await partsOf(file, category)).filter((line) => line.trim());
  const found = lines.join('\n').matchAll(/\{\{\s*(\w+)\s*\}\}/g);
  const slots = [...new Set([...found].map(([, key = '']) => key))];
  const missing = requiredSlots[category].filter((key) => !slots.includes(key));
  if (missing.length > 0) {
    throw refusal(`母版缺少必需占位符：${missing.map((key) => `{{${key}}}`).join('、')}。`);
  }
  // The anchor's own line lands in neither half: title, anchor, footer gives before [title] and
  // after [footer]. A master without an anchor, as for contracts, goes into before as a whole.
  const place = lines.findIndex((line) => line.includes(anchor));
  const text: MasterText = {
    after: place < 0 ? [] : lines.slice(place + 1),
    before: place < 0 ? lines : lines.slice(0, place),
  };
  return { slots, text };
}

/** The same text with its places filled; what nobody knows stays open for the pen. */
export function fillMaster(
  { after, before }: MasterText,
  values: Readonly<Record<string, string>>,
): MasterText {
  // A key that is given with an empty text leaves nothing; only a key that is not given becomes a
  // line to write on. Object.hasOwn keeps names that every object inherits, such as constructor,
  // from counting as given.
  const fill = (line: string) =>
    line.replace(/\{\{\s*(\w+)\s*\}\}/g, (_, key: string) =>
      Object.hasOwn(values, key) ? (values[key] ?? '') : '________',
    );
  return { after: after.map(fill), before: before.map(fill) };
}

async function partsOf(file: File, category: DocumentCategory): Promise<Map<string, string>> {
  try {
    const parts = unzipSync(new Uint8Array(await file.arrayBuffer()), {
      filter: ({ name, originalSize }) => name.endsWith('.xml') && originalSize < largest,
    });
    // Any zip would get this far, a workbook sent as a contract too; the folder tells them apart.
    // The error is caught just below and becomes the same refusal as a broken file.
    if (!Object.keys(parts).some((path) => path.startsWith(folders[category]))) {
      throw new Error('Another kind of document');
    }
    return new Map(Object.entries(parts).map(([path, bytes]) => [path, strFromU8(bytes)]));
  } catch {
    throw refusal(`无法读取该文件，请上传有效的 ${names[category]} 母版。`);
  }
}

/** Word spreads one word over several runs: only the whole paragraph tells a placeholder. */
function paragraphsOf(parts: ReadonlyMap<string, string>): string[] {
  return (parts.get('word/document.xml') ?? '').split('</w:p>').map((paragraph) => {
    // Runs are joined with nothing between them, so {{buyer and _name}} in two runs read as one
    // placeholder. Breaks and tabs are matched as well, to keep their place among the words.
    const marks = paragraph.matchAll(/<w:t(?: [^>]*)?>([^<]*)<\/w:t>|<w:(br|tab)\b/g);
    return [...marks]
      .map(([, text = '', mark]) => (mark ? { br: '\n', tab: '\t' }[mark] : plainXml(text)))
      .join('');
  });
}

function rowsOf(parts: ReadonlyMap<string, string>): string[] {
  const textOf = (xml: string) =>
    [...xml.matchAll(/<t(?: [^>]*)?>([^<]*)<\/t>/g)]
      .map(([, text = '']) => plainXml(text))
      .join('');
  // Cells refer to these texts by position, so empty ones must stay in the list.
  const shared = (parts.get('xl/sharedStrings.xml') ?? '').split('</si>').map(textOf);
  // Only the first worksheet among the parts is read.
  const sheet = [...parts].find(([, xml]) => /<(\w+:)?worksheet\b/.test(xml))?.[1] ?? '';
  return sheet.split('</row>').map((row) =>
    row
      .split('</c>')
      .map((cell) => {
        // A cell of type s holds an index into the shared texts; others are searched for text of
        // their own. A plain number has none and is dropped with the empty cells.
        const [, place] = /<c [^>]*\bt="s"[^>]*>.*<v>(\d+)<\/v>/s.exec(cell) ?? [];
        return place ? (shared[Number(place)] ?? '') : textOf(cell);
      })
      .filter(Boolean)
      .join('\u3000'),
  );
}
