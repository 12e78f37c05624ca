/*
 * Decides which draft receipts stand for documents that can be shown, reads the ids needed to open
 * them, and places them below the agent's answers. The ids come from the query of the receipt's
 * target route, with the target id as a fallback where it can stand in. Placement first narrows
 * the receipts to standing documents and then looks for their marks in the reply text.
 */
import type { CommanderEvent, DraftReceipt } from '@/api/agent/commander';

export type DocumentKind = 'contract' | 'quotation' | 'requirements' | 'stage';

/**
 * Several entity types lead to one kind, so callers need to tell only four kinds apart.
 */
const KINDS: Readonly<Record<string, DocumentKind>> = {
  contract_document: 'contract',
  customer_requirement_checklist: 'requirements',
  opportunity_stage_document: 'stage',
  quotation_snapshot: 'quotation',
  quotation_snapshots: 'quotation',
  requirement_checklist: 'requirements',
  stage_document: 'stage',
};

/** The document behind a receipt, if there is one that can be shown. */
export function documentKindOf(receipt: DraftReceipt): DocumentKind | undefined {
  const { entityType, targetId } = receipt;
  if (!targetId) return undefined;
  if (Object.hasOwn(KINDS, entityType)) return KINDS[entityType];
  // Reached by types outside the table. The presence of the parameter counts, even with an empty
  // value, because requirementIds can then use the target id.
  return queryOf(receipt).has('customerDocId') ? 'requirements' : undefined;
}

export function requirementIds(receipt: DraftReceipt): { customer: string; document: string } {
  return {
    customer: idOf(receipt, ['subjectId', 'customerId']),
    document: idOf(receipt, ['customerDocId'], receipt.targetId),
  };
}

export function stageIds(receipt: DraftReceipt) {
  const { targetId } = receipt;
  return {
    /** None: to be looked for among those of the same version */
    excel: idOf(receipt, ['stageXlsxId']),
    opportunity: idOf(receipt, ['opportunityId', 'entityId']),
    preview: idOf(receipt, ['stageXlsxId', 'stageDocId'], targetId),
    word: idOf(receipt, ['stageDocId'], targetId),
  };
}

export function quotationIds(receipt: DraftReceipt): { opportunity: string; snapshot: string } {
  return {
    opportunity: idOf(receipt, ['opportunityId', 'entityId']),
    snapshot: idOf(receipt, ['snapshotId'], receipt.targetId),
  };
}

/** The documents that stand below an answer: those that it names, else the last one below the newest. */
export function receiptsForAnswer(
  receipts: readonly DraftReceipt[],
  answer: CommanderEvent,
  isNewest: boolean,
): DraftReceipt[] {
  const reply = String(answer.payload?.reply ?? '');
  const documents = standingDocuments(receipts);
  const named = documents.filter(({ receiptId, targetId, targetRoute }) =>
    [receiptId, targetId, targetRoute].some((mark) => mark && reply.includes(mark)),
  );
  if (named.length > 0) return named;
  // Keeps the order of the receipts, so the last one is the last in the given list. With no
  // documents the slice is empty too.
  return isNewest ? documents.slice(-1) : [];
}

/** Those that were not withdrawn. */
export function standingDocuments(receipts: readonly DraftReceipt[]): DraftReceipt[] {
  return receipts.filter((receipt) => receipt.state !== 'WITHDRAWN' && documentKindOf(receipt));
}

function idOf(receipt: DraftReceipt, keys: readonly string[], otherwise = ''): string {
  const query = queryOf(receipt);
  // Takes the first key with a non-empty value, in the order given. An absent parameter (null) and
  // an empty one are both passed over.
  return keys.map((key) => query.get(key)).find(Boolean) ?? otherwise;
}

function queryOf({ targetRoute = '' }: DraftReceipt): URLSearchParams {
  const start = targetRoute.indexOf('?');
  // Without a question mark there are no parameters, so the lookups end in their fallbacks.
  return new URLSearchParams(start < 0 ? '' : targetRoute.slice(start + 1));
}
