import { takeOver } from '../client/failure-marks';
import { notSent } from '../client/not-sent';
import { definiteFailureStatus } from '../failures/write-outcome';
import { getTradeRecordApi, tradeRecordActionApi } from '../sales/trade-records';
import type { BusinessRecord } from '../sales/trade-records';
import { toFieldText } from '../sales/trade-rules';
import { listApprovalsApi, startSalesApprovalApi } from './approvals';
import type { ApprovalBusinessType, ApprovalInstance, SalesApprovalKind } from './approvals';

const BUSINESS_TYPES: Readonly<Record<SalesApprovalKind, ApprovalBusinessType>> = {
  contracts: 'CONTRACT',
  invoices: 'INVOICE',
  payments: 'PAYMENT',
};

/** Whatever became of it: a record is approved once. */
export function findSalesApproval(
  instances: readonly ApprovalInstance[],
  kind: SalesApprovalKind,
  recordId: string,
): ApprovalInstance | undefined {
  return instances.find(
    ({ businessId, businessType }) =>
      businessType === BUSINESS_TYPES[kind] && businessId === recordId,
  );
}

/** Whether the user could have the record approved, as long as nothing is linked to it. */
export function awaitsApprovalStart(
  { data }: Pick<BusinessRecord, 'data'>,
  selfId: string,
): boolean {
  const owned = selfId !== '' && toFieldText(data.ownerUserId).trim() === selfId;
  return owned && ['DRAFT', 'PENDING_APPROVAL'].includes(toFieldText(data.status).trim());
}

/**
 * Submits a draft and has the record approved. One that was submitted before, perhaps by a try
 * that broke off here, only needs the second half.
 */
export async function startSalesApproval(start: {
  definitionCode: string;
  kind: SalesApprovalKind;
  recordId: string;
  /** Makes a repeated submission harmless. */
  requestId?: string;
  selfId: string;
}): Promise<void> {
  const { definitionCode, kind, recordId, requestId, selfId } = start;
  const record = await getTradeRecordApi(kind, recordId).catch((error: unknown) => {
    takeOver(error);
    // Nothing has gone out yet.
    throw definiteFailureStatus(error) === undefined ? notSent('NETWORK_UNREACHABLE') : error;
  });
  if (record.id !== recordId || !awaitsApprovalStart(record, selfId)) {
    throw Object.assign(new Error('业务记录已变化'), { code: 'CONFLICT', status: 409 });
  }
  const { status, updatedAt } = record.data;
  if (toFieldText(status).trim() === 'DRAFT') {
    const seen = toFieldText(updatedAt);
    await tradeRecordActionApi(kind, recordId, 'SUBMIT', {}, seen, requestId);
  }
  try {
    await startSalesApprovalApi(kind, recordId, definitionCode);
  } catch (error) {
    takeOver(error);
    if (definiteFailureStatus(error) !== 409) throw error;
    // Browsers repeat by themselves what a connection lost: what is in the way may be this very start.
    const found = findSalesApproval(await listApprovalsApi(), kind, recordId);
    const isOwn = found?.applicantUserId === selfId && found.definitionCode === definitionCode;
    if (!isOwn) throw error;
  }
}
