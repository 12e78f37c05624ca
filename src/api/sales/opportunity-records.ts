import type { DataScope } from '@/framework/types';

import type { CrmRequestConfig } from '../request';
import { mergeRequestConfig, requestClient } from '../request';

export type OpportunityStage =
  'LOST' | 'NEGOTIATION' | 'PROPOSAL' | 'PROSPECTING' | 'QUALIFICATION' | 'WON';

export type OpportunityReadOnlyReason =
  'CUSTOMER_INACTIVE' | 'NOT_OWNER' | 'READ_ONLY_SHARE' | 'TERMINAL';

export interface Opportunity {
  closedAt?: null | string;
  closeReason?: null | string;
  createdAt: string;
  currency: string;
  customerId: string;
  /** A calendar day in Shanghai */
  expectedCloseDate: string;
  id: string;
  name: string;
  ownerUserId: string;
  primaryContactId?: null | string;
  stage: OpportunityStage;
  /** Every write on the opportunity sends it back as `expectedUpdatedAt`. */
  updatedAt: string;
}

export interface OpportunityRecord {
  /** The stages to which this user may move the opportunity now, in the order to offer them. */
  availableStages: OpportunityStage[];
  canEdit: boolean;
  customerName: string;
  /** Decimal text, never a float */
  expectedAmountText: string;
  opportunity: Opportunity;
  readOnlyReason?: OpportunityReadOnlyReason;
}

export interface OpportunityRecordQuery {
  customerId?: string;
  dataScope?: DataScope;
  id?: string;
  keyword?: string;
  ownerUserId?: string;
  /** Only opportunities that are neither won nor lost */
  pipeline?: boolean;
  status?: '' | OpportunityStage;
}

export interface OpportunityRecordPage {
  items: OpportunityRecord[];
  page: number;
  size: number;
  total: number;
}

export function queryOpportunityRecordsApi(
  filters: OpportunityRecordQuery,
  page = 1,
  size = 20,
  config?: CrmRequestConfig,
): Promise<OpportunityRecordPage> {
  return requestClient.get(
    '/v1/opportunity-records/page',
    mergeRequestConfig({ params: { ...filters, page, size } }, config),
  );
}
