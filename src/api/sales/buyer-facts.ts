import type { DocumentPreview } from '../document-preview';
import { listContractDocumentsApi, previewContractDocumentApi } from './contract-documents';

/** What a contract must say of its buyer, and the field that it is typed into. */
export const BUYER_FACTS = [
  { field: 'buyerTaxNo', label: '纳税人识别号' },
  { field: 'buyerAddress', label: '注册地址' },
  { field: 'buyerBankName', label: '开户银行' },
  { field: 'buyerBankAccount', label: '对公账号' },
] as const;

type BuyerFacts = Record<(typeof BUYER_FACTS)[number]['field'], string>;

const trimmed = (text: null | string | undefined) => text?.trim() ?? '';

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

/** What was typed of the buyer for the contract's newest paper */
export async function readBuyerFacts(contractId: string): Promise<BuyerFacts> {
  const text = (await listContractDocumentsApi(contractId)).find(
    ({ fileFormat }) => fileFormat === 'DOCX',
  );
  const { preview } = text ? await previewContractDocumentApi(contractId, text.id) : {};
  const facts = BUYER_FACTS.map(({ field, label }) => [
    field,
    labelledValue(preview ?? undefined, label),
  ]);
  return Object.fromEntries(facts) as BuyerFacts;
}
