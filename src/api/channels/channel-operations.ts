import { mergeRequestConfig, requestClient, type CrmRequestConfig } from '../request';
import type { ChannelPlatform } from './channel-management';

export type OperationsView = 'ALL' | 'FAILED' | 'UNASSIGNED' | 'UNKNOWN' | 'WAITING';

export interface ChannelOperationsQuery {
  accountId: string;
  assignment: 'ALL' | 'MINE' | 'UNASSIGNED';
  /** Of the customer's name. */
  keyword: string;
  limit: number;
  offset: number;
  platform: ChannelPlatform;
  view: OperationsView;
}

/** A conversation as it waits for somebody. */
export interface ChannelOperationRow {
  accountId: string;
  /** Whether the account still receives anything. */
  active: boolean;
  agentId?: null | string;
  agentName?: null | string;
  displayName: string;
  failedCount: number;
  id: string;
  lastInboundAt?: null | string;
  /** When the last reply that went out was sent. */
  lastReplyAt?: null | string;
  platform: ChannelPlatform;
  tenantId: string;
  unassigned: boolean;
  unknownCount: number;
  waiting: boolean;
}

export interface ChannelOperationsPage {
  items: ChannelOperationRow[];
  /** As the service understood it. */
  query: ChannelOperationsQuery;
  /** Whatever the view; one conversation can count several times. */
  summary: Record<'failed' | 'total' | 'unassigned' | 'unknown' | 'waiting', number>;
  tenantId: string;
  total: number;
}

const service: CrmRequestConfig = { baseURL: '/crm-channel' };

export const listChannelOperationsApi = (query: ChannelOperationsQuery) =>
  requestClient.get<ChannelOperationsPage>(
    '/v1/channel-operations',
    mergeRequestConfig(service, { params: query }),
  );
