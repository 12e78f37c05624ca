/*
 * Supplies the empty values of the contract form and turns a filled form into the generation
 * request. Texts are trimmed and blank ones left out, while buyer facts and bank details go into
 * custom slots.
 */
import type { ContractDocumentGeneration } from '@/api/sales/contract-documents';

/** What belongs to one contract alone */
export const emptyClauses = () => ({
  deliveryTerms: '',
  generationNote: '',
  specialClauses: '',
  templateId: '',
  warrantyTerms: '',
});

/**
 * The clauses are a part of the terms, so assigning emptyClauses over them resets the contract's
 * own texts and leaves the seller's.
 */
export const emptyTerms = () => ({
  ...emptyClauses(),
  sellerBank: '',
  sellerBankAccount: '',
  sellerName: '',
});

export const emptyBuyerFacts = () => ({
  buyerAddress: '',
  buyerBankAccount: '',
  buyerBankName: '',
  buyerTaxNo: '',
});

type GenerationTerms = ReturnType<typeof emptyTerms>;
type BuyerFacts = ReturnType<typeof emptyBuyerFacts>;

/** Without what was left empty. */
function filled(texts: Readonly<Record<string, string>>): Record<string, string> {
  const trimmed = Object.entries(texts).map(([key, text]) => [key, text.trim()]);
  // The filter runs after trimming, so a text of spaces alone is left out as well.
  return Object.fromEntries(trimmed.filter(([, text]) => text));
}

export function generationOf(
  { sellerBank, templateId, ...terms }: GenerationTerms,
  buyer: BuyerFacts,
  parentDocumentId: null | string,
): Omit<ContractDocumentGeneration, 'requestId'> {
  const customSlots = filled({
    buyer_address: buyer.buyerAddress,
    buyer_bank: buyer.buyerBankName,
    buyer_bank_account_no: buyer.buyerBankAccount,
    buyer_tax_no: buyer.buyerTaxNo,
    seller_bank: sellerBank,
    seller_bank_account_no: terms.sellerBankAccount,
  });
  // The seller's account goes out both as a term and as a slot, the seller's bank as a slot only.
  // With no slot filled, customSlots is absent, whereas a missing template is sent as null.
  return {
    ...filled(terms),
    ...(Object.keys(customSlots).length > 0 && { customSlots }),
    parentDocumentId,
    templateId: templateId || null,
  };
}
