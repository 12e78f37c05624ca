import type { DocumentPreview, DocumentSection } from '@/api/document-preview';

const NUMBER_LABEL = '合同编号：';

/** What a contract must say of its buyer, and the field that it is typed into. */
export const BUYER_FACTS = [
  { field: 'buyerTaxNo', label: '纳税人识别号' },
  { field: 'buyerAddress', label: '注册地址' },
  { field: 'buyerBankName', label: '开户银行' },
  { field: 'buyerBankAccount', label: '对公账号' },
] as const;

const trimmed = (text: null | string | undefined) => text?.trim() ?? '';

const isNumberLine = ({ kind, text }: DocumentSection) =>
  kind === 'PARAGRAPH' && trimmed(text).startsWith(NUMBER_LABEL);

export function numberLineOf({ contractNo = '', sections = [] }: DocumentPreview): string {
  return trimmed(sections.find(isNumberLine)?.text) || `${NUMBER_LABEL}${contractNo}`;
}

/** The body: without what the head of the page tells already, and with each header row once. */
export function bodySectionsOf({ sections = [], title }: DocumentPreview): DocumentSection[] {
  return sections
    .filter((section, index) => {
      const heading = section.kind === 'HEADING' && trimmed(section.heading ?? section.text);
      if (index === 0 && heading !== false && heading === trimmed(title)) return false;
      return index > 2 || !isNumberLine(section);
    })
    .map((section) =>
      section.kind === 'TABLE' ? { ...section, rows: bodyRowsOf(section) } : section,
    );
}

function bodyRowsOf({ headers = [], rows = [] }: DocumentSection) {
  const [first] = rows;
  const repeated =
    headers.length > 0 &&
    first?.length === headers.length &&
    headers.every((header, index) => trimmed(header) === trimmed(first[index]));
  return repeated ? rows.slice(1) : rows;
}

/** What the first table says of the buyer; a placeholder counts as nothing. */
export function labelledValue(preview: DocumentPreview | undefined, label: string): string {
  const facts = preview?.sections?.find(({ kind }) => kind === 'TABLE');
  const row = facts?.rows?.find(([name]) => trimmed(name) === label);
  const value = trimmed(row?.[1]);
  return ['-', '—', '待补充'].includes(value) ? '' : value;
}

export function missingFactsOf(preview: DocumentPreview | undefined): string[] {
  if (!preview) return [];
  return BUYER_FACTS.map(({ label }) => label).filter((label) => !labelledValue(preview, label));
}
