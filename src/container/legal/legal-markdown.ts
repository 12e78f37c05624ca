/*
 * Turns a legal text into blocks to draw, a table of contents and the title, version and effective
 * date. One loop walks the lines with a shared position: it picks a block by the first line and
 * the helpers move the position past what they take. Inline marks are left to parseInlineSegments,
 * while titles, contents entries and labels are stored as plain text.
 */
import { parseInlineSegments, plainInlineText } from './inline-text';
import type { LegalSegment } from './inline-text';

interface LegalTocEntry {
  /**
   * The same id as that of the heading block, so an entry can lead to its heading.
   */
  id: string;
  level: 2 | 3;
  text: string;
}

export type LegalBlock =
  | { head: LegalSegment[][]; headText: string[]; kind: 'table'; rows: LegalSegment[][][] }
  | { id: string; inlines: LegalSegment[]; kind: 'heading'; level: 2 | 3 }
  | { inlines: LegalSegment[]; kind: 'draft' | 'paragraph' }
  | { items: LegalSegment[][]; kind: 'ordered' | 'unordered' };

export interface LegalText {
  blocks: LegalBlock[];
  effective: string;
  title: string;
  toc: LegalTocEntry[];
  version: string;
}

const TITLE = /^# (.+)$/;
const HEADING = /^(#{2,3}) (.+)$/;
const QUOTE = /^>\s?/;
const TABLE_ROW = /^\s*\|/;
const UNORDERED_ITEM = /^\s*- /;
const ORDERED_ITEM = /^\s*\d+\. /;
/**
 * Ends a running paragraph. A block kind added above has to be added here too, or its lines are
 * swallowed by the paragraph before it.
 */
const LEGAL_BLOCK_START = /^(?:#|>|\s*(?:\||- |\d+\. ))/;

/** Reads the small part of Markdown that the legal documents use; any text will do. */
export function parseLegalMarkdown(text: string): LegalText {
  const lines = text.replaceAll('\r\n', '\n').split('\n');
  const result: LegalText = { blocks: [], effective: '', title: '', toc: [], version: '' };
  let at = 0;

  /** Takes the lines from here on that match, without the part that matched. */
  function takeWhile(pattern: RegExp, strip = true): string[] {
    const taken: string[] = [];
    // Callers test the first line with the same pattern, so at least one line is taken and the
    // main loop moves on.
    for (let line = lines[at]; line !== undefined && pattern.test(line); line = lines[++at]) {
      taken.push(strip ? line.replace(pattern, '') : line);
    }
    return taken;
  }

  function takeParagraph(): string {
    // The first line is taken whatever it looks like, which keeps the main loop from standing
    // still on a line no other branch accepts.
    const taken = [(lines[at++] ?? '').trim()];
    // A line of hashes that makes no heading stands alone.
    if (taken[0]?.startsWith('#')) return taken[0];
    for (let line = lines[at]; line?.trim() && !LEGAL_BLOCK_START.test(line); line = lines[++at]) {
      taken.push(line.trim());
    }
    return taken.join(' ');
  }

  while (at < lines.length) {
    const line = lines[at] ?? '';
    const title = TITLE.exec(line)?.[1];
    const [, hashes, headingText] = HEADING.exec(line) ?? [];
    if (!line.trim()) {
      at += 1;
    } else if (title?.trim()) {
      // The title makes no block, and a later one replaces an earlier one.
      result.title = plainInlineText(title);
      at += 1;
    } else if (hashes && headingText?.trim()) {
      addHeading(result, hashes.length === 2 ? 2 : 3, headingText);
      at += 1;
    } else if (QUOTE.test(line)) {
      const inlines = parseInlineSegments(takeWhile(QUOTE).join(' ').trim());
      result.blocks.push({ inlines, kind: 'draft' });
    } else if (TABLE_ROW.test(line)) {
      // The leading pipes stay on, because splitTableRow removes one itself. Stripped twice, a row
      // such as '|| x |' would lose its empty first cell.
      result.blocks.push(readTable(takeWhile(TABLE_ROW, false)));
    } else if (UNORDERED_ITEM.test(line)) {
      const items = takeWhile(UNORDERED_ITEM);
      // Labels count in unordered lists only, not in paragraphs or numbered lists.
      readLabels(result, items);
      result.blocks.push({ items: items.map(parseInlineSegments), kind: 'unordered' });
    } else if (ORDERED_ITEM.test(line)) {
      const items = takeWhile(ORDERED_ITEM);
      result.blocks.push({ items: items.map(parseInlineSegments), kind: 'ordered' });
    } else {
      result.blocks.push({ inlines: parseInlineSegments(takeParagraph()), kind: 'paragraph' });
    }
  }
  return result;
}

function addHeading({ blocks, toc }: LegalText, level: 2 | 3, text: string): void {
  // Taken before the entry is added, so the first heading is legal-h0. The ids are unique within
  // one document only.
  const id = `legal-h${toc.length}`;
  toc.push({ id, level, text: plainInlineText(text) });
  blocks.push({ id, inlines: parseInlineSegments(text.trim()), kind: 'heading', level });
}

/** The first item of each kind in the whole document counts. */
function readLabels(result: LegalText, items: readonly string[]): void {
  for (const item of items) {
    // An item whose label has nothing behind it leaves the field empty, so a later item can still
    // fill it.
    result.version ||= labelled(item, '版本：');
    result.effective ||= labelled(item, '生效日期：');
  }
}

function labelled(item: string, label: string): string {
  return item.startsWith(label) ? plainInlineText(item.slice(label.length)) : '';
}

function readTable(lines: readonly string[]): LegalBlock {
  // The second line is skipped unread, as the place of the separator. Rows may have more or fewer
  // cells than the head.
  const [labels = [], , ...rows] = lines.map(splitTableRow);
  return {
    head: labels.map(parseInlineSegments),
    headText: labels.map(plainInlineText),
    kind: 'table',
    rows: rows.map((cells) => cells.map(parseInlineSegments)),
  };
}

function splitTableRow(line: string): string[] {
  // Only the outer pipes go, so '| 相机 | 拍摄 |' gives two cells. An empty cell inside the row is
  // kept.
  const inner = line.trim().replace(/^\|/, '').replace(/\|$/, '');
  return inner.split('|').map((cell) => cell.trim());
}
