/*
 * Turns the approvals of a tenant that still wait into a snapshot for the agent's page. The route
 * reduces the scope to TENANT or SELF, snapshotOf asks waiting for the sorted list, and waiting
 * builds each entry with itemOf. Counts, total and the explanation are taken from the full list,
 * and the list is cut after that. Nothing is stored here, so two snapshots differ as soon as the
 * clock or the approvals do.
 */
import type {
  ApprovalInsightItem,
  ApprovalInsightSnapshot,
  ApprovalInsightType,
} from '../../../src/api/agent/approval-insights';
import type { AgentScope } from '../../../src/api/agent/sales-reports';
import { forbidden } from '../../core/error';
import { isAdministrator } from '../../core/rights';
import type { Gateway, GatewayUser } from '../../core/types';
import { approvalBook } from './approval-book';
import type { StoredApproval } from './stored-approval';

/**
 * In seconds, because it divides waitingSeconds and not the clock's milliseconds.
 */
const hour = 60 * 60;
/**
 * Limits the listed items but not the figures: with 230 waiting, 200 are listed, totalCount stays
 * 230 and truncated is true.
 */
const mostItems = 200;

/** What waits for its approval: the user's own applications, or all of the tenant. */
export function approvalInsights(gateway: Gateway) {
  const approvals = gateway.part(approvalBook);

  return { snapshotOf, waiting };

  /** The longest waiting first */
  function waiting(user: GatewayUser, scope: AgentScope): ApprovalInsightItem[] {
    if (scope === 'TENANT' && !isAdministrator(user)) throw forbidden();
    // Sorting compares the timestamps as text, which matches their order in time as long as they
    // share one ISO format and zone.
    return approvals
      .ofTenant(user.tenantId)
      .filter(({ status }) => status === 'PENDING')
      .filter(({ applicantUserId }) => scope === 'TENANT' || applicantUserId === user.id)
      .map(itemOf)
      .sort((one, other) => one.submittedAt.localeCompare(other.submittedAt));
  }

  function itemOf(approval: StoredApproval): ApprovalInsightItem {
    const { businessType, id, submittedAt, title } = approval;
    // Without a business record the amount is null, the currency is empty and the approval's own
    // id stands in as entityId.
    const record = approvals.recordOf(approval);
    const waited = gateway.clock.now() - Date.parse(submittedAt);
    return {
      amount: record ? Number(record.amountText) : null,
      currency: record?.fields.currency ?? '',
      entityId: record?.id ?? id,
      reference: title,
      submittedAt,
      type: businessType === 'OFFICE_REQUEST' ? 'OFFICE' : businessType,
      waitingSeconds: Math.floor(waited / 1000),
    };
  }

  function snapshotOf(user: GatewayUser, scope: AgentScope): ApprovalInsightSnapshot {
    const items = waiting(user, scope);
    const count = (type: ApprovalInsightType) => items.filter((item) => item.type === type).length;
    // Relies on the order given by waiting, where the first item has waited longest; an empty list
    // gives 0 hours.
    const hours = Math.floor((items[0]?.waitingSeconds ?? 0) / hour);
    // Days start at 48 hours and are rounded down: 47 hours stay "47 小时", while 71 hours become "2
    // 天".
    const longest = hours < 48 ? `${hours} 小时` : `${Math.floor(hours / 24)} 天`;
    const whose = scope === 'TENANT' ? '本租户' : '本人提交的申请';
    return {
      counts: {
        CONTRACT: count('CONTRACT'),
        INVOICE: count('INVOICE'),
        OFFICE: count('OFFICE'),
        PAYMENT: count('PAYMENT'),
      },
      explanation:
        items.length > 0
          ? `${whose}共有 ${items.length} 项待审批，等待最久的已有 ${longest}。`
          : `${whose}没有待审批事项。`,
      generatedAt: gateway.clock.iso(),
      items: items.slice(0, mostItems),
      totalCount: items.length,
      truncated: items.length > mostItems,
    };
  }
}

export function registerApprovalInsights(gateway: Gateway): void {
  gateway.get<never, ApprovalInsightSnapshot>(
    '/crm-agent/v1/agent-insights/approvals',
    ({ query, user }) =>
      gateway
        .part(approvalInsights)
        .snapshotOf(user, query.get('scope') === 'TENANT' ? 'TENANT' : 'SELF'),
    { pages: ['/agent/approvals'] },
  );
}
