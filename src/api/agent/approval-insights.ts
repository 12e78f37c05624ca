import type { CrmRequestConfig } from '../request';
import { mergeRequestConfig, requestClient } from '../request';
import type { AgentScope } from './sales-reports';

export type ApprovalInsightType = 'CONTRACT' | 'INVOICE' | 'OFFICE' | 'PAYMENT';

/** A record that waits for its approval */
export interface ApprovalInsightItem {
  /** None for applications of the office */
  amount: null | number;
  currency: string;
  entityId: string;
  /** Its number or title */
  reference: string;
  submittedAt: string;
  type: ApprovalInsightType;
  waitingSeconds: number;
}

export interface ApprovalInsightSnapshot {
  counts: Record<ApprovalInsightType, number>;
  /** The facts in one sentence */
  explanation: string;
  generatedAt: string;
  /** The longest waiting first */
  items: ApprovalInsightItem[];
  totalCount: number;
  /** There were more than the service lists. */
  truncated: boolean;
}

export function getApprovalInsightsApi(
  scope: AgentScope,
  config?: CrmRequestConfig,
): Promise<ApprovalInsightSnapshot> {
  const asked = { baseURL: '/crm-agent', params: { scope } };
  return requestClient.get('/v1/agent-insights/approvals', mergeRequestConfig(asked, config));
}
