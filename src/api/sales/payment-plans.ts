/*
 * These calls read, create, change and void the instalments by which a contract is paid. The paths
 * hang below the contract's record, except for reading one instalment by its own id. Writes go
 * through `versioned` with the version that the user has seen, and their answers are typed as
 * unknown, so the summary has to be read again afterwards.
 */
import { encodePathSegment } from '../path-segment';
import type { CrmRequestConfig } from '../request';
import { requestClient } from '../request';
import { recordPath, recordsPath, versioned } from './trade-records';
import type { SeenVersion } from './trade-records';

export type PaymentPlanStatus = 'OVERDUE' | 'PAID' | 'PARTIALLY_PAID' | 'PENDING' | 'VOIDED';

export interface PaymentPlanDraft {
  dueDate: string;
  paymentMethod: null | string;
  /**
   * Amounts are texts throughout this module; convert them with care, as a float can lose digits.
   */
  plannedAmount: string;
  reminderDays: number;
  remark: null | string;
}

export interface PaymentPlanInstalment extends PaymentPlanDraft {
  /** Only when the instalment is read alone */
  contractId?: string;
  id: string;
  outstandingAmount: string;
  sequenceNumber: number;
  status: PaymentPlanStatus;
  updatedAt: string;
}

export interface PaymentPlanSummary {
  /**
   * The instalments here come without `contractId`; the caller already knows the contract it asked
   * for.
   */
  plans: PaymentPlanInstalment[];
  summary: {
    activePlannedAmount: string;
    approvedReceivedAmount: string;
    contractAmount: string;
    currency: string;
    outstandingAmount: string;
    unplannedAmount: string;
  };
}

const plansPath = (contractId: string) => `${recordPath('contracts', contractId)}/payment-plans`;

export function tradePaymentPlansApi(
  contractId: string,
  config?: CrmRequestConfig,
): Promise<PaymentPlanSummary> {
  return requestClient.get(plansPath(contractId), config);
}

export function createTradePaymentPlansApi(
  contractId: string,
  fields: { plans: readonly PaymentPlanDraft[] },
  seen: SeenVersion,
): Promise<unknown> {
  // All new instalments go out in one request under one seen version, not one by one.
  return requestClient.post(plansPath(contractId), versioned(fields, seen));
}

export function updateTradePaymentPlanApi(
  contractId: string,
  planId: string,
  fields: PaymentPlanDraft,
  seen: SeenVersion,
): Promise<unknown> {
  const path = `${plansPath(contractId)}/${encodePathSegment(planId)}`;
  return requestClient.put(path, versioned({ ...fields }, seen));
}

export function voidTradePaymentPlanApi(
  contractId: string,
  planId: string,
  seen: SeenVersion,
): Promise<unknown> {
  const path = `${plansPath(contractId)}/${encodePathSegment(planId)}/void`;
  // There are no fields to send, so the body carries only what `versioned` makes of the seen
  // version.
  return requestClient.post(path, versioned({}, seen));
}

export function getTradePaymentPlanApi(
  id: string,
  config?: CrmRequestConfig,
): Promise<PaymentPlanInstalment> {
  // Needs no contract, so it suits a caller that holds only the instalment's id; `contractId` in
  // the answer then leads to the contract.
  const path = `${recordsPath}/payment-plans/${encodePathSegment(id)}`;
  return requestClient.get(path, config);
}
