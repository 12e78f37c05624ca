/*
 * Describes leads and sends the calls that read and change them. A read yields a `LeadRecord`,
 * which joins the lead with its control data and the flags for its actions. The lead's `updatedAt`
 * then goes back with an edit, a management or workflow action, or a change of shares. Bulk
 * deletion runs in steps tied by one id: create a preview, execute it, and read it again for its
 * progress. The functions keep no state and leave failures to their callers.
 */
import type { DataScope } from '@/framework/types';

import { encodePathSegment } from '../path-segment';
import type { CrmRequestConfig } from '../request';
import {
  CRM_CREATION_CONFIG,
  mergeRequestConfig,
  panelRequestClient,
  requestClient,
} from '../request';
import type { RequestReceipt } from '../failures/write-outcome';
import { sentOnce } from '../sent-once';
import type { ShareAccess } from './customer-access';
import type { OwnerHistoryEntry } from './customer-operations';

export type LeadStatus = 'CONVERTED' | 'DISQUALIFIED' | 'NEW' | 'QUALIFIED';
export type LeadSource =
  'CHANNEL_EVENT' | 'IMPORT' | 'INBOUND_SUBMISSION' | 'MANUAL' | 'MARKETING_CAMPAIGN';

export interface Lead {
  channelAccountId?: string;
  convertedCustomerId?: string;
  createdAt: string;
  id: string;
  name: string;
  ownerUserId: null | string;
  sourceEventId?: string;
  sourcePlatform?: string;
  sourceType: LeadSource;
  status: LeadStatus;
  /** Every write on the lead sends it back as `expectedUpdatedAt`. */
  updatedAt: string;
}

/** The fields that a person fills in. */
export interface LeadFields {
  companyName: string;
  contactName: string;
  intention: string;
  name: string;
  sourceNote: string;
}

/**
 * The name is left out because it lives on `Lead`. The other typed fields can be absent, and
 * `leadFieldsOf` turns those into empty texts for a form.
 */
export interface LeadControl extends Partial<Omit<LeadFields, 'name'>> {
  deleted: boolean;
  deletedAt?: string;
  deletedBy?: string;
  enabled: boolean;
  /** Until then a deleted lead can be restored. */
  retainUntil?: string;
}

export type LeadActionFlag =
  | 'assign'
  | 'convert'
  | 'delete'
  | 'disable'
  | 'disqualify'
  | 'edit'
  | 'enable'
  | 'qualify'
  | 'restore'
  | 'share'
  | 'transfer';
/**
 * A missing flag counts as not allowed, since the menu only tests whether it is true.
 */
export type LeadActionFlags = Partial<Record<LeadActionFlag, boolean>>;
/**
 * `LEAD_READ_ONLY_TEXTS` has no entry for `DELETED`, so whoever looks up a text must handle that
 * reason separately.
 */
export type LeadReadOnlyReason = 'DELETED' | 'DISABLED' | 'READ_ONLY' | 'TERMINAL';

export interface LeadRecord {
  actions: LeadActionFlags;
  control: LeadControl;
  lead: Lead;
  readOnlyReason?: LeadReadOnlyReason;
  restoreExpired?: boolean;
}

export interface LeadRecordQuery {
  /**
   * The list sends this with the other filters, while `createLeadExportApi` takes it out of the
   * query and sends it as a URL parameter.
   */
  dataScope?: DataScope;
  deleted?: boolean;
  enabled?: boolean;
  from?: string;
  keyword?: string;
  ownerUserId?: string;
  page?: number;
  size?: number;
  sourceType?: '' | LeadSource;
  status?: '' | LeadStatus;
  to?: string;
}

export interface LeadRecordPage {
  canBulkDelete: boolean;
  canCreate: boolean;
  items: LeadRecord[];
  page: number;
  size: number;
  total: number;
}

export interface LeadCreateRequest extends LeadFields {
  ownerUserId: null | string;
  /**
   * Optional, but without it there is nothing to ask `getLeadReceiptApi` for.
   */
  requestId?: string;
}

/**
 * Requires all five typed fields, not only the changed ones, so start from the current values of
 * the record.
 */
export interface LeadUpdateRequest extends LeadFields {
  expectedUpdatedAt: string;
}

export type LeadManagementAction = 'DELETE' | 'DISABLE' | 'ENABLE' | 'RESTORE';

export interface LeadJudgement {
  action: 'DISQUALIFY' | 'QUALIFY';
  expectedUpdatedAt: string;
}

/**
 * Unlike a judgement, a change of owner must carry both a reason and a request id.
 */
export interface LeadOwnerChange {
  action: 'ASSIGN' | 'TRANSFER';
  expectedUpdatedAt: string;
  ownerUserId: string;
  reason: string;
  requestId: string;
}

export interface LeadConversion {
  action: 'CONVERT';
  /**
   * `validateLeadConversion` refuses a role without a contact name, so this is only useful
   * together with `contactDisplayName`.
   */
  contactBusinessRole?: string;
  contactDisplayName?: string;
  customerName: string;
  expectedUpdatedAt: string;
  /**
   * For a conversion into an existing customer. A `LeadConversionTarget` supplies both this id and
   * the `targetUpdatedAt` that belongs to it.
   */
  targetCustomerId?: string;
  targetUpdatedAt?: string;
}

/**
 * `action` tells the members apart, so a check on it narrows the type to the fields of that
 * member.
 */
export type LeadWorkflowAction = LeadConversion | LeadJudgement | LeadOwnerChange;

export interface LeadConversionResult {
  contact?: { displayName: string };
  customer: { id: string; name: string; ownerUserId?: null | string };
  lead: Lead;
}

export interface LeadConversionTarget {
  id: string;
  name: string;
  updatedAt: string;
}

export interface LeadDuplicate {
  id: string;
  name: string;
  ownerUserId: null | string;
}

export interface LeadShare {
  access: ShareAccess;
  userId: string;
}

/** A fixed set of leads that may be deleted once. */
export interface LeadBulkPreview {
  blocked: number;
  eligible: number;
  expiresAt: string;
  id: string;
  matched: number;
  processed: number;
  results: Record<string, string>;
  state: string;
}

/**
 * Two paths lead to the same lead. This one serves reading a record and finding conversion
 * targets, while edits, actions, shares and owner history go through `leadPath`. Both take the
 * same id.
 */
const recordPath = (id: string) => `/v1/lead-records/${encodePathSegment(id)}`;
const leadPath = (id: string) => `/v1/leads/${encodePathSegment(id)}`;
const previewPath = (id: string) => `/v1/lead-bulk-previews/${encodePathSegment(id)}`;

export function listLeadRecordsApi(
  query: LeadRecordQuery,
  config?: CrmRequestConfig,
): Promise<LeadRecordPage> {
  // The query is passed on as it is. Unlike `pageFollowUpSubjectsApi`, nothing here trims the
  // keyword or drops an empty `status` or `sourceType`.
  return requestClient.get('/v1/lead-records', mergeRequestConfig({ params: query }, config));
}

/** All leads that the user may see, without the deleted ones. */
export function listLeadsApi(): Promise<Lead[]> {
  // Gives bare leads without flags or control data, so `leadRowActions` cannot work from this
  // result.
  return requestClient.get('/v1/leads');
}

/** `true` reads without the global failure notice. */
export function getLeadRecordApi(
  id: string,
  quietOrConfig?: boolean | CrmRequestConfig,
): Promise<LeadRecord> {
  // An omitted argument is not a boolean either and takes this branch, with an undefined config.
  // `false` ends up at the same client through the line below, and only `true` switches to the
  // panel client.
  if (typeof quietOrConfig !== 'boolean') {
    return requestClient.get(recordPath(id), quietOrConfig);
  }
  return (quietOrConfig ? panelRequestClient : requestClient).get(recordPath(id));
}

export function createLeadApi(body: LeadCreateRequest): Promise<LeadRecord> {
  return requestClient.post('/v1/lead-records', sentOnce(body), CRM_CREATION_CONFIG);
}

export function getLeadReceiptApi(requestId: string): Promise<RequestReceipt<LeadRecord>> {
  return requestClient.get(`/v1/lead-records/requests/${encodePathSegment(requestId)}`);
}

export function listLeadConversionTargetsApi(
  id: string,
  name: string,
): Promise<LeadConversionTarget[]> {
  // The panel client raises no global notice, so the caller has to show that the search failed.
  return panelRequestClient.get(`${recordPath(id)}/conversion-targets`, { params: { name } });
}

export function updateLeadApi(id: string, body: LeadUpdateRequest): Promise<LeadRecord> {
  return requestClient.put(leadPath(id), body);
}

export function submitLeadManagementActionApi(
  id: string,
  action: LeadManagementAction,
  expectedUpdatedAt: string,
): Promise<LeadRecord> {
  return requestClient.post(`${leadPath(id)}/management-action`, { action, expectedUpdatedAt });
}

/**
 * The overloads tie the result to the body: a conversion resolves to the customer and the lead,
 * and the other actions to the record. The signature with the body is not visible to callers, so a
 * value typed as the whole `LeadWorkflowAction` fits neither overload and must be narrowed first.
 */
export function submitLeadWorkflowActionApi(
  id: string,
  body: LeadConversion,
): Promise<LeadConversionResult>;
export function submitLeadWorkflowActionApi(
  id: string,
  body: LeadJudgement | LeadOwnerChange,
): Promise<LeadRecord>;
export function submitLeadWorkflowActionApi(
  id: string,
  body: LeadWorkflowAction,
): Promise<LeadConversionResult | LeadRecord> {
  return requestClient.post(`${leadPath(id)}/workflow-action`, body, CRM_CREATION_CONFIG);
}

export function listLeadSharesApi(id: string): Promise<LeadShare[]> {
  return requestClient.get(`${leadPath(id)}/shares`);
}

export function addLeadShareApi(
  id: string,
  userId: string,
  access: ShareAccess,
  expectedUpdatedAt: string,
): Promise<unknown> {
  // Here the user goes into the body, while revoking names the same user in the path.
  return requestClient.post(`${leadPath(id)}/shares`, { access, expectedUpdatedAt, userId });
}

export function revokeLeadShareApi(
  id: string,
  userId: string,
  expectedUpdatedAt: string,
): Promise<unknown> {
  // The expected time travels as a query parameter here, where the other writes put it into the
  // body.
  return requestClient.delete(`${leadPath(id)}/shares/${encodePathSegment(userId)}`, {
    params: { expectedUpdatedAt },
  });
}

export function findLeadDuplicatesApi(name: string): Promise<LeadDuplicate[]> {
  // The name is sent untrimmed, so a caller that wants surrounding spaces ignored has to remove
  // them first.
  return requestClient.get('/v1/leads/duplicates', { params: { name } });
}

export function getLeadOwnerHistoryApi(
  id: string,
  config?: CrmRequestConfig,
): Promise<OwnerHistoryEntry[]> {
  return requestClient.get(`${leadPath(id)}/owner-history`, config);
}

export function createLeadBulkPreviewApi(body: { ids: string[] }): Promise<LeadBulkPreview> {
  // The answer's `id` is what the two calls below need, and its `eligible` and `blocked` counts
  // can be shown before anything is executed.
  return requestClient.post('/v1/lead-bulk-previews', body, CRM_CREATION_CONFIG);
}

export function getLeadBulkPreviewApi(id: string): Promise<LeadBulkPreview> {
  return requestClient.get(previewPath(id));
}

export function executeLeadBulkPreviewApi(id: string): Promise<LeadBulkPreview> {
  // Execution names only the preview, not the leads, so a changed selection needs a new preview.
  // `undefined` fills the place of the body, which keeps the config in the third position.
  return requestClient.post(`${previewPath(id)}/execute`, undefined, CRM_CREATION_CONFIG);
}
