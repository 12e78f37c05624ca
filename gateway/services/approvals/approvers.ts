import { directory } from '../../core/directory';
import { administratorsOf, holdsButton } from '../../core/rights';
import type { Gateway } from '../../core/types';

/** Who may decide about applications at all: whoever works here and was granted it. */
export function approvers(gateway: Gateway) {
  const colleagues = gateway.part(directory);

  return {
    /** Who decides where the named approver no longer can */
    administratorsOf: (tenantId: string) => administratorsOf(gateway, tenantId).filter(decides),
    decides,
    under,
  };

  /** Colleagues who never sign in here have no grant that could be looked at. */
  function decides(userId: string): boolean {
    const user = gateway.users.find(({ id }) => id === userId);
    const granted = !user || holdsButton(user, 'CRM_WORKFLOW_DECIDE');
    return granted && colleagues.member(userId)?.active === true;
  }

  /** Those of a department and of all below it */
  function under(rootDepartmentId: string) {
    return colleagues.membersUnder(rootDepartmentId).filter(({ userId }) => decides(userId));
  }
}
