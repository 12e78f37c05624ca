import type { PageResponse } from '@/shared/paging';
import type { PoolPolicy } from '@/shared/pool-policy';

import { encodePathSegment } from '../path-segment';
import { CRM_CREATION_CONFIG, requestClient } from '../request';

export interface PoolPolicyRecord {
  history: PoolPolicyHistoryEntry[];
  policy: PoolPolicy;
  version: number;
}

export interface PoolPolicyHistoryEntry {
  /** Who published. */
  actor: string;
  publishedAt: string;
  reason: string;
  version: number;
}

export interface PoolPolicyPublish {
  expectedVersion: number;
  policy: PoolPolicy;
  reason: string;
  requestId: string;
}

export interface PoolPolicyReceipt {
  found: boolean;
  /** That the publish produced. */
  version: number;
}

export type PoolPreviewOutcome =
  'BLOCKED' | 'CURRENT' | 'DISABLED' | 'ELIGIBLE' | 'EXCLUDED' | 'EXEMPT' | 'PROTECTED' | 'WARNING';

/** What the policy would do with a customer now. */
export interface PoolPreviewRow {
  customerId: string;
  customerName: string;
  /** When it is due, or its protection ends. */
  dueAt?: null | string;
  outcome: PoolPreviewOutcome;
  reason: string;
}

/** Of the customers that the user may see. */
export interface PoolPreviewPage extends PageResponse<PoolPreviewRow> {
  asOf: string;
  policyVersion: number;
}

/** One run of the scheduled scan. */
export interface PoolRecycleRun {
  evaluated_count: number;
  failure_code?: null | string;
  recycled_count: number;
  run_key: string;
  /** `COMPLETED`, or anything else while it waits to go on. */
  run_status: string;
  started_at: string;
  warning_count: number;
}

const PATH = '/v1/tenant-configuration/customer-pool';

export const getPoolPolicyApi = () => requestClient.get<PoolPolicyRecord>(PATH);

export const publishPoolPolicyApi = (write: PoolPolicyPublish) =>
  requestClient.put<PoolPolicyRecord>(`${PATH}/publish`, write, CRM_CREATION_CONFIG);

export const getPoolPolicyReceiptApi = (requestId: string) =>
  requestClient.get<PoolPolicyReceipt>(`${PATH}/requests/${encodePathSegment(requestId)}`);

export const previewCustomerPoolApi = (keyword: string, page = 1, size = 20) =>
  requestClient.get<PoolPreviewPage>('/v1/customer-pool-preview', {
    params: { keyword, page, size },
  });

/** How many customers the next scan would take if this became the policy */
export const countPoolDueApi = (policy: PoolPolicy) =>
  requestClient.post<{ count: number }>('/v1/customer-pool-preview/due', { policy });

export const listPoolRecycleRunsApi = () =>
  requestClient.get<PoolRecycleRun[]>('/v1/customer-pool-preview/runs');
