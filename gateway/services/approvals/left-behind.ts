import { directory } from '../../core/directory';
import type { Member } from '../../core/directory';
import { reaches } from '../../core/page-rights';
import { administratorsOf } from '../../core/rights';
import type { Gateway, GatewayUser } from '../../core/types';
import { sourceBook } from '../acquisition/source-book';
import { eventBook } from '../calendar/event-book';
import type { StoredEvent } from '../calendar/stored-event';
import { customerBook } from '../customers/customer-book';
import { isOpenLead, leadBook } from '../leads/lead-book';
import { notificationBook } from '../notifications';
import { contentBook } from '../office-content/content-book';
import { projectBook } from '../projects/project-book';
import { approvers } from './approvers';
import { pendingTasks } from './pending-tasks';
import { workflowBook } from './workflow-book';

/**
 * What somebody leaves behind. Business with customers of colleagues goes on with these, and meetings with
 * colleagues are called off. What waits in a project is named to those who manage it, a report that nobody
 * reviews any more to its author, and own customers, leads, intake sources and approvals to whoever lets
 * them go and to the administrators.
 */
export function leftBehind(gateway: Gateway) {
  const colleagues = gateway.part(directory);

  return (staffId: string, by: GatewayUser): string =>
    colleagues
      .accountsOf(by.tenantId ?? '')
      .filter((account) => account.staffId === staffId)
      .map((account) => settle(account, by))
      .filter(Boolean)
      .join('；');

  function settle(member: Member, by: GatewayUser): string {
    gateway.part(customerBook).takeBack(member.userId, by);
    // Nobody else could change or end what colleagues were invited to.
    const isShared = ({ participations }: StoredEvent) => participations.length > 0;
    gateway.part(eventBook).callOffAhead(member.userId, '组织者已离职。', isShared);
    gateway.part(projectBook).tellOfLeaver(member.userId, by);
    gateway.part(contentBook).tellOfLeaver(member.userId);
    return [tellOfCustomers(member, by), tellOfSources(member, by), tellOfApprovals(member, by)]
      .filter(Boolean)
      .join('；');
  }

  /** Only an administrator can give them to somebody else. */
  function tellOfCustomers({ displayName, userId }: Member, by: GatewayUser): string {
    const customers = gateway
      .part(customerBook)
      .ofTenant(by.tenantId)
      .filter(({ ownerUserId, status }) => ownerUserId === userId && status === 'ACTIVE').length;
    const leads = gateway
      .part(leadBook)
      .ofTenant(by.tenantId)
      .filter((stored) => stored.lead.ownerUserId === userId && isOpenLead(stored)).length;
    const left = [customers > 0 && `${customers}个客户`, leads > 0 && `${leads}条线索`];
    const text = left.filter(Boolean).join('、');
    if (!text) return '';
    const title = `${displayName}已离职，请移交其名下的${text}`;
    tellAdministrators(
      by,
      customers > 0 ? '/sales/customers' : '/sales/leads',
      title,
      '?scope=TENANT',
    );
    return `待移交：${text}`;
  }

  /** What arrives there goes to the next owner, with all that still waits. */
  function tellOfSources({ displayName, userId }: Member, by: GatewayUser): string {
    const page = '/sales/inbound-sources';
    const names = gateway
      .part(sourceBook)
      .ofTenant(by.tenantId)
      .filter(({ source }) => source.enabled && source.ownerUserId === userId)
      .map(({ source }) => `“${source.name}”`);
    if (names.length === 0) return '';
    const text = `留资接入${names.join('、')}`;
    tellAdministrators(by, page, `${displayName}已离职，请另行指定负责人：${text}`);
    return `待另行指定负责人：${text}`;
  }

  /** Those who can follow it */
  function tellAdministrators(by: GatewayUser, page: string, title: string, query = ''): void {
    const concerned = administratorsOf(gateway, by.tenantId).filter((id) =>
      reaches(gateway, id, page),
    );
    const targetPath = `${page}${query}`;
    gateway.part(notificationBook).tell(by.id, concerned, { category: 'TASK', targetPath, title });
  }

  function tellOfApprovals({ displayName, userId }: Member, by: GatewayUser): string {
    const tenantId = by.tenantId ?? '';
    const workflows = gateway
      .part(workflowBook)
      .ofTenant(tenantId)
      .filter(({ nodes, status }) => status === 'ACTIVE' && nodes.some(approvedBy(userId)))
      .map(({ name }) => `“${name}”`);
    const waiting = gateway.part(pendingTasks).of({ id: userId, tenantId }).length;
    const left = [
      workflows.length > 0 && `流程${workflows.join('、')}的审批节点`,
      waiting > 0 && `${waiting}项待审批`,
    ].filter(Boolean);
    if (left.length === 0) return '';
    const text = left.join('，');
    gateway.part(notificationBook).tell(by.id, gateway.part(approvers).administratorsOf(tenantId), {
      category: 'TASK',
      targetPath: waiting > 0 ? '/office/approvals?scope=tenant' : '/office/definitions',
      title: `${displayName}已离职，请另行指定审批人：${text}`,
    });
    return `待另行指定审批人：${text}`;
  }
}

const approvedBy = (userId: string) => (node: { approverUserId: string }) =>
  node.approverUserId === userId;
