import { directory } from '../../core/directory';
import type { Member } from '../../core/directory';
import type { Gateway, GatewayUser } from '../../core/types';
import { customerBook } from '../customers/customer-book';
import { notificationBook } from '../notifications';
import { contentBook } from '../office-content/content-book';
import { projectBook } from '../projects/project-book';
import { approvers } from './approvers';
import { pendingTasks } from './pending-tasks';
import { workflowBook } from './workflow-book';

/**
 * What somebody leaves behind. Business with customers of colleagues goes on with these. What waits in a
 * project is named to those who manage it, a report that nobody reviews any more to its author, and what
 * waits for an approval to whoever lets them go and to the administrators.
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

  function settle({ displayName, userId }: Member, by: GatewayUser): string {
    const tenantId = by.tenantId ?? '';
    gateway.part(customerBook).takeBack(userId, by);
    gateway.part(projectBook).tellOfLeaver(userId, by);
    gateway.part(contentBook).tellOfLeaver(userId);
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
