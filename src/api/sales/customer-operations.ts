/*
 * Covers who holds a customer: its owner, its shares, its stays in the public pool and its merges.
 * Requests about one customer go under its account path, while a merge names both customers in the
 * body. The ownership, pool, share and merge writes resolve to an unknown value, so a caller
 * learns the new state by reading again. Request ids are made by the caller and passed on
 * unchanged.
 */
import { encodePathSegment } from '../path-segment';
import type { CrmRequestConfig } from '../request';
import { CRM_TAKEOVER_CONFIG, mergeRequestConfig, requestClient } from '../request';
import type { CustomerAccess, CustomerAccount, ShareAccess } from './customer-access';

/**
 * This and `PoolAction` go into the request path as they stand, so each member must equal the last
 * segment of its route.
 */
export type OwnerAction = 'assign' | 'transfer';
export type PoolAction = 'claim' | 'recycle' | 'release';

/** One stay of a customer in the public pool. */
export interface PoolEntry {
  /**
   * A stay that still waits has no claimer, so this and the next field may be missing or null.
   */
  claimedAt?: null | string;
  claimedByUserId?: null | string;
  customerId: string;
  customerName: string;
  enteredAt: string;
  enteredByUserId: string;
  id: string;
  previousOwnerUserId?: null | string;
  reason: string;
  source: 'RECYCLED' | 'RELEASED';
  /** `AVAILABLE` while it waits; any other value means the stay ended with a claim. */
  status: string;
}
/**
 * The same shape as a pool row, so a change to `PoolEntry` reaches the history as well.
 */
export type PoolHistoryEntry = PoolEntry;

export interface PoolEntryPage {
  items: PoolEntry[];
  page: number;
  size: number;
  total: number;
}

export interface OwnerHistoryEntry {
  action: string;
  changedAt: string;
  changedByUserId: string;
  /** What went on with the customer, by the kinds of `MERGE_COUNT_LABELS`. */
  handedOver?: Record<string, number>;
  newOwnerUserId?: null | string;
  previousOwnerUserId?: null | string;
  reason: string;
  /**
   * Repeats the id that the caller sent in `changeCustomerOwnerApi`, so an entry can be matched to
   * its request.
   */
  requestId: string;
}

export interface ShareHistoryEntry {
  action: 'GRANTED' | 'MERGED_IN' | 'REVOKED' | 'UPDATED';
  changedAt: string;
  changedByUserId: string;
  /**
   * A grant has no earlier level and a revocation no later one, hence the nullable pair.
   */
  fromAccess?: null | ShareAccess;
  id: string;
  toAccess?: null | ShareAccess;
  userId: string;
}

export interface MergeHistoryEntry {
  /**
   * Keyed by record kind, with `MERGE_COUNT_LABELS` for the wording. The key is any string, so a
   * reader must cope with a kind that has no label there.
   */
  counts: Record<string, number>;
  mergedAt: string;
  mergedByUserId: string;
  reason: string;
  requestId: string;
  sourceName: string;
  targetName: string;
}

export interface CustomerShare {
  access: ShareAccess;
  userId: string;
}

export interface CustomerMergePreview {
  conflicts: string[];
  counts: Record<string, number>;
  /**
   * Read this before offering the merge; `conflicts` holds what the service reports against it.
   */
  executable: boolean;
  sourceCustomerId: string;
  targetCustomerId: string;
}

/**
 * A missing `communications` means that the number is unknown, which is not the same as zero.
 */
export interface HiddenFollowUps {
  /** Recordings and texts of what was said, where the service can tell */
  communications?: number;
  count: number;
}

/**
 * `assignable` may be absent, and just an explicit false rules a member out, so compare with false
 * instead of testing for truth.
 */
export interface SalesAssignmentMember {
  /** False for who left, opens no sales page or is only named on a record: not offered. */
  assignable?: boolean;
  departmentName?: string;
  displayName: string;
  userId: string;
}

/** Record kinds that a merge moves, in the order shown. */
export const MERGE_COUNT_LABELS: Readonly<Record<string, string>> = Object.freeze({
  convertedLeads: '来源线索',
  contacts: '联系人',
  customerFollowUps: '客户跟进',
  opportunities: '商机',
  contracts: '合同',
  paymentPlans: '回款计划',
  paymentReceipts: '回款记录',
  invoiceProfiles: '发票抬头',
  invoiceApplications: '发票申请',
  customerVisits: '回访',
  shares: '共享授权',
  followUpProjects: '跟进项目',
  communications: '沟通记录',
  channelConversations: '渠道会话',
  intentProfile: '客户画像',
  attachments: '业务附件',
  customData: '自定义资料',
  campaignSubmissions: '活动留资',
  poolExemptions: '公海豁免',
});

const accountPath = (id: string) => `/v1/accounts/${encodePathSegment(id)}`;

export function listAccountsApi(config?: CrmRequestConfig): Promise<CustomerAccount[]> {
  return requestClient.get('/v1/accounts', config);
}

export function getAccountApi(id: string): Promise<CustomerAccount> {
  return requestClient.get(accountPath(id));
}

export function getCustomerAccessApi(id: string): Promise<CustomerAccess> {
  return requestClient.get(`${accountPath(id)}/access`);
}

export function listSalesAssignmentMembersApi(
  options: { includeDepartmentNames?: boolean } = {},
): Promise<{ members: SalesAssignmentMember[]; rootDepartmentId?: string }> {
  // The parameter is left out unless it is wanted, so false and a missing option send the same
  // request.
  const params = options.includeDepartmentNames ? { includeDepartmentNames: true } : {};
  return requestClient.get('/v1/sales-assignment-members', { params });
}

/**
 * The ids travel as one comma-separated parameter: `u1` and `u2` become `u1,u2`. An empty list
 * still sends a request, so callers should skip the call when they have no ids.
 */
export function listSalesAssignmentMemberDepartmentsApi(
  userIds: readonly string[],
  config?: CrmRequestConfig,
): Promise<{ members: { departmentName?: string; userId: string }[] }> {
  return requestClient.get(
    '/v1/sales-assignment-members/departments',
    mergeRequestConfig({ params: { userIds: userIds.join(',') } }, config),
  );
}

export function listCustomerPoolApi(): Promise<PoolEntry[]> {
  return requestClient.get('/v1/customer-pool');
}

/**
 * Pages count from 1, as the default shows. `customerId` and `keyword` can be combined, and each
 * is left out when it is not given.
 */
export function listCustomerPoolPageApi(
  filter: { customerId?: string; keyword?: string },
  page = 1,
  size = 20,
  config?: CrmRequestConfig,
): Promise<PoolEntryPage> {
  // A keyword of spaces trims to nothing and is not sent, so it does not filter; ` ab ` is sent as
  // `ab`.
  const keyword = filter.keyword?.trim();
  const params = {
    ...(keyword ? { keyword } : {}),
    ...(filter.customerId ? { customerId: filter.customerId } : {}),
    page,
    size,
  };
  return requestClient.get('/v1/customer-pool/page', mergeRequestConfig({ params }, config));
}

export function listCustomerSharesApi(
  id: string,
  config?: CrmRequestConfig,
): Promise<CustomerShare[]> {
  return requestClient.get(`${accountPath(id)}/shares`, config);
}

/** Notes of the customer that a colleague would not read as its next owner. */
export function countHiddenFollowUpsApi(id: string, userId: string): Promise<HiddenFollowUps> {
  // `userId` is the colleague who may take over, while the customer is named in the path.
  const query = { params: { userId } };
  return requestClient.get(
    `${accountPath(id)}/hidden-follow-ups`,
    mergeRequestConfig(query, CRM_TAKEOVER_CONFIG),
  );
}

export function listCustomerOwnerHistoryApi(
  id: string,
  config?: CrmRequestConfig,
): Promise<OwnerHistoryEntry[]> {
  return requestClient.get(`${accountPath(id)}/owner-history`, config);
}

export function listCustomerShareHistoryApi(
  id: string,
  config?: CrmRequestConfig,
): Promise<ShareHistoryEntry[]> {
  return requestClient.get(`${accountPath(id)}/share-history`, config);
}

export function listCustomerPoolHistoryApi(
  id: string,
  config?: CrmRequestConfig,
): Promise<PoolHistoryEntry[]> {
  return requestClient.get(`${accountPath(id)}/pool-history`, config);
}

export function listCustomerMergeHistoryApi(
  id: string,
  config?: CrmRequestConfig,
): Promise<MergeHistoryEntry[]> {
  return requestClient.get(`${accountPath(id)}/merge-history`, config);
}

/**
 * `deriveCustomerRights` offers `assign` for a customer without an owner and `transfer` for one
 * that has an owner. The action picks the route, and the body has the same form for both.
 */
export function changeCustomerOwnerApi(
  id: string,
  action: OwnerAction,
  body: { ownerUserId: string; reason: string; requestId: string },
): Promise<unknown> {
  return requestClient.post(`${accountPath(id)}/${action}`, body);
}

/** A claim carries no reason: its body is the request id alone. */
export function runCustomerPoolActionApi(
  id: string,
  action: PoolAction,
  body: { reason?: string; requestId: string },
): Promise<unknown> {
  // The body is posted as given; a `reason` on a claim is not stripped here, so the caller must
  // leave it out.
  return requestClient.post(`${accountPath(id)}/pool/${action}`, body);
}

export function grantCustomerShareApi(
  id: string,
  body: { access: ShareAccess; requestId?: string; userId: string },
): Promise<unknown> {
  return requestClient.post(`${accountPath(id)}/shares`, body);
}

/**
 * The request id goes into the query string, since this delete is sent without a body. The user id
 * is part of the path and is therefore encoded.
 */
export function revokeCustomerShareApi(
  id: string,
  userId: string,
  requestId?: string,
): Promise<unknown> {
  return requestClient.delete(`${accountPath(id)}/shares/${encodePathSegment(userId)}`, {
    params: requestId ? { requestId } : {},
  });
}

/**
 * Takes the same pair of ids as `mergeCustomersApi`. Keep source and target the same way round in
 * both calls, or the preview describes the opposite merge.
 */
export function previewCustomerMergeApi(body: {
  sourceCustomerId: string;
  targetCustomerId: string;
}): Promise<CustomerMergePreview> {
  return requestClient.post('/v1/accounts/merge-preview', body);
}

/**
 * Sends no `expectedUpdatedAt`, unlike the merge that runs through `runCustomerRecordActionApi`.
 */
export function mergeCustomersApi(body: {
  reason: string;
  requestId: string;
  sourceCustomerId: string;
  targetCustomerId: string;
}): Promise<unknown> {
  return requestClient.post('/v1/accounts/merge', body);
}
