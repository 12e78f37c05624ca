/*
 * Fetches ranked owner suggestions for a lead or customer, submits the chosen owner and reads the
 * owner history. All three calls build their path from the same entity path and use the CRM base
 * URL. `isValidAssignmentSuggestions` is a separate check that the caller must run on the answer,
 * since the fetch itself returns it unchecked.
 */
import { encodePathSegment } from '../path-segment';
import { mergeRequestConfig, requestClient } from '../request';
import type { CrmRequestConfig } from '../request';
import type { OwnerHistoryEntry } from './customer-operations';

export type AssignmentEntityType = 'CUSTOMER' | 'LEAD';

export interface AssignmentCandidate {
  activeCustomers: number;
  activeLeads: number;
  displayName: string;
  userId: string;
  /**
   * Must equal `activeLeads` plus `activeCustomers`, or the whole answer is refused.
   */
  workload: number;
}

/** Ranked by the service; a person picks the owner and gives the reason. */
export interface AssignmentSuggestions {
  candidates: AssignmentCandidate[];
  entityId: string;
  entityType: AssignmentEntityType;
  expectedUpdatedAt: string;
  ruleVersion: string;
}

/**
 * The caller supplies the `requestId`, and the receipt's `duplicate` tells whether that request
 * had already taken effect.
 */
export interface AssignCommand {
  expectedUpdatedAt: string;
  ownerUserId: string;
  reason: string;
  requestId: string;
}

export interface AssignmentReceipt {
  /** The same request had already taken effect earlier. */
  duplicate: boolean;
  requestId: string;
}

const crmApi = { baseURL: '/crm-api' };
const maxCandidates = 1000;

/**
 * A customer is called an account in the path: 'CUSTOMER' with the id 'c1' gives /v1/accounts/c1,
 * and a lead goes under /v1/leads.
 */
const entityPath = (entityType: AssignmentEntityType, id: string) =>
  `/v1/${entityType === 'LEAD' ? 'leads' : 'accounts'}/${encodePathSegment(id)}`;

export function getAssignmentSuggestionsApi(
  entityType: AssignmentEntityType,
  entityId: string,
  config?: CrmRequestConfig,
): Promise<AssignmentSuggestions> {
  const path = `${entityPath(entityType, entityId)}/assignment-suggestions`;
  // The caller's config is merged with the CRM base settings, so it can add options without
  // repeating the base URL.
  return requestClient.get(path, mergeRequestConfig(crmApi, config));
}

export function submitAssignmentApi(
  entityType: AssignmentEntityType,
  entityId: string,
  body: AssignCommand,
): Promise<AssignmentReceipt> {
  const path = `${entityPath(entityType, entityId)}/assign`;
  return requestClient.post(path, body, crmApi);
}

export function getAssignmentOwnerHistoryApi(
  entityType: AssignmentEntityType,
  entityId: string,
): Promise<OwnerHistoryEntry[]> {
  const path = `${entityPath(entityType, entityId)}/owner-history`;
  return requestClient.get(path, crmApi);
}

/** Suggestions are shown as a whole or not at all. */
export function isValidAssignmentSuggestions(
  suggestions: AssignmentSuggestions,
  entityType: AssignmentEntityType,
  entityId: string,
): boolean {
  const { candidates } = suggestions;
  // The order matters: `Array.isArray` has to come before the length and the `map`, which would
  // throw on a missing list. Comparing type and id refuses an answer that belongs to another
  // record. An empty list passes, as nobody to suggest is a valid answer.
  return (
    suggestions.entityType === entityType &&
    suggestions.entityId === entityId &&
    !Number.isNaN(Date.parse(suggestions.expectedUpdatedAt)) &&
    suggestions.ruleVersion === 'assignment-workload-v1' &&
    Array.isArray(candidates) &&
    candidates.length <= maxCandidates &&
    new Set(candidates.map((candidate) => candidate.userId)).size === candidates.length &&
    candidates.every(isValidCandidate)
  );
}

function isValidCandidate(candidate: AssignmentCandidate): boolean {
  const { activeCustomers, activeLeads, displayName, userId, workload } = candidate;
  // The counts are checked before the sum. Without that, text values could slip through, since '2'
  // + '3' is '23' and would equal a workload of '23'.
  return (
    Boolean(userId && displayName) &&
    [activeLeads, activeCustomers].every((count) => Number.isSafeInteger(count) && count >= 0) &&
    workload === activeLeads + activeCustomers
  );
}
