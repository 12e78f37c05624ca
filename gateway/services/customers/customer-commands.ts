/*
 * Carries out one customer command. changeBy switches on the action, has the customer book find
 * the customer under the right which that action needs, checks the member and the reason, and then
 * lets the book make the change. The version of the source is not compared here, so a caller that
 * cares about it has to do so first. mergeConflicts holds the merge rules in one place, so that a
 * preview and the merge itself cannot disagree.
 */
import type { CustomerActionCommand } from '../../../src/api/sales/customer-records';
import { conflict, expectVersion, invalid } from '../../core/error';
import type { Gateway, GatewayUser } from '../../core/types';
import type { StoredCustomer } from './customer-book';
import { customerBook, stayOf } from './customer-book';
import { customerKeeper } from './customer-rights';

type Command = Omit<CustomerActionCommand, 'expectedUpdatedAt' | 'requestId'> & {
  requestId?: string;
};

/** The one way to change ownership, shares and pool stay, whichever resource was called. */
export function changeBy(
  gateway: Gateway,
  customerId: string,
  user: GatewayUser,
  command: Command,
): void {
  const book = gateway.part(customerBook);
  const requestId = command.requestId ?? '';

  // A function and not a value, because a claim or a merge names no member and must not fail in
  // customerKeeper.
  const member = () => customerKeeper(gateway, user, command.userId, 'userId').id;

  switch (command.action) {
    case 'ASSIGN': {
      const customer = book.allowed(customerId, user, 'assign');
      // An assignment may come without a reason: the text is trimmed but does not pass
      // checkedReason.
      const reason = command.reason?.trim() ?? '';
      book.changeOwner(customer, user, {
        action: 'ASSIGNED',
        ownerUserId: member(),
        reason,
        requestId,
      });
      return;
    }
    case 'TRANSFER': {
      const customer = book.allowed(customerId, user, 'transfer');
      const ownerUserId = member();
      if (ownerUserId === customer.ownerUserId) throw conflict('该成员已是客户的负责人。');
      const reason = checkedReason(command.reason);
      book.transfer(customer, user, { ownerUserId, reason, requestId });
      return;
    }
    case 'SHARE': {
      const customer = book.allowed(customerId, user, 'manage');
      const userId = member();
      if (userId === customer.ownerUserId) throw conflict('负责人无需共享。');
      book.setShare(customer, user, userId, command.access === 'EDIT' ? 'EDIT' : 'READ');
      return;
    }
    case 'REVOKE': {
      const customer = book.allowed(customerId, user, 'manage');
      // The id does not go through member(), so a share can also end for somebody who could no
      // longer be given one.
      book.setShare(customer, user, command.userId ?? '', null);
      return;
    }
    case 'RELEASE':
    case 'RECYCLE': {
      const recycling = command.action === 'RECYCLE';
      const readable = book.readable(customerId, user);
      // customerActions gives neither flag for a customer without an owner, so a repeated request
      // for one already in the pool goes straight on to enterPool.
      const customer = stayOf(readable)
        ? readable
        : book.allowed(customerId, user, recycling ? 'recycle' : 'release');
      const reason = checkedReason(command.reason);
      book.enterPool(customer, user, recycling ? 'RECYCLED' : 'RELEASED', reason, requestId);
      return;
    }
    case 'CLAIM': {
      book.claim(book.inTenant(customerId, user), user, requestId);
      return;
    }
    case 'MERGE': {
      const source = book.allowed(customerId, user, 'merge');
      const target = book.allowed(command.targetCustomerId, user, 'merge');
      // The target is compared only if the caller sent the version it was shown, for instance by
      // the merge preview.
      if (command.targetUpdatedAt) expectVersion(target.updatedAt, command.targetUpdatedAt);
      const [refusal] = mergeConflicts(source, target);
      if (refusal) throw conflict(refusal);
      book.merge(source, target, user, { reason: checkedReason(command.reason), requestId });
    }
  }
}

/** Why one customer cannot go into another, for the preview and for the merge itself. */
export function mergeConflicts(source: StoredCustomer, target: StoredCustomer): string[] {
  return [
    ...(target.id === source.id ? ['来源客户与目标客户相同。'] : []),
    ...(stayOf(target) ? ['目标客户在公海中，不能合并。'] : []),
    ...(target.status === 'INACTIVE' ? ['目标客户已停用，不能合并。'] : []),
  ];
}

function checkedReason(reason: string | undefined): string {
  const text = reason?.trim() ?? '';
  // Counted after trimming: one character between spaces has length 1 and is refused, while 2 and
  // 500 both pass.
  if (text.length < 2 || text.length > 500) throw invalid({ reason: '原因需填写2至500个字。' });
  return text;
}
