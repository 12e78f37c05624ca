/*
 * Divides a contract preview into the number line of the page head and the sections of its body.
 * Texts are compared after trimming, so stray spaces do not matter.
 */
import type { DocumentPreview, DocumentSection } from '@/api/document-preview';

const NUMBER_LABEL = '合同编号：';

const trimmed = (text: null | string | undefined) => text?.trim() ?? '';

const isNumberLine = ({ kind, text }: DocumentSection) =>
  kind === 'PARAGRAPH' && trimmed(text).startsWith(NUMBER_LABEL);

export function numberLineOf({ contractNo = '', sections = [] }: DocumentPreview): string {
  // An absent or blank line falls back to the label followed by contractNo, as in 合同编号：HT-2.
  return trimmed(sections.find(isNumberLine)?.text) || `${NUMBER_LABEL}${contractNo}`;
}

/** The body: without what the head of the page tells already, and with each header row once. */
export function bodySectionsOf({ sections = [], title }: DocumentPreview): DocumentSection[] {
  return sections
    .filter((section, index) => {
      // This is false for other kinds, which keeps a first section without text apart from a
      // heading that equals an empty title.
      const heading = section.kind === 'HEADING' && trimmed(section.heading ?? section.text);
      if (index === 0 && heading !== false && heading === trimmed(title)) return false;
      // A number line is dropped at index 0 to 2 only; from index 3 on it is part of the body.
      return index > 2 || !isNumberLine(section);
    })
    .map((section) =>
      section.kind === 'TABLE' ? { ...section, rows: bodyRowsOf(section) } : section,
    );
}

function bodyRowsOf({ headers = [], rows = [] }: DocumentSection) {
  const [first] = rows;
  // The length test comes first because every is true for an empty list, and a table without
  // headers would lose its first row.
  const repeated =
    headers.length > 0 &&
    first?.length === headers.length &&
    headers.every((header, index) => trimmed(header) === trimmed(first[index]));
  return repeated ? rows.slice(1) : rows;
}
