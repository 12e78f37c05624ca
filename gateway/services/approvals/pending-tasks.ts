import type { PendingApproval } from '../../../src/api/unread-counts';
import { seedId } from '../../core/seed';
import type { Gateway, GatewayUser } from '../../core/types';
import { tradeMatters } from '../todos/trade-matters';
import type { TradeMatter } from '../todos/trade-matters';

export interface PendingTask extends PendingApproval {
  /** The contract, payment or invoice to decide about. */
  businessId: string;
  createdAt: string;
  id: string;
  tenantId: string;
}

/** The decisions that submitted trade records wait for, each from one of the managers. */
export function pendingTasks(gateway: Gateway) {
  const { submitted } = gateway.part(tradeMatters);

  return { all, of };

  function all(): PendingTask[] {
    return submitted().map((matter, nth) => ({
      approverUserId: approverOf(matter, nth),
      businessId: matter.entityId,
      createdAt: matter.at,
      id: seedId(`approval-task ${matter.entityId}`, 0),
      status: 'PENDING',
      tenantId: matter.tenantId,
    }));
  }

  function of({ id }: GatewayUser): PendingTask[] {
    return all().filter(({ approverUserId }) => approverUserId === id);
  }

  /** Nobody decides about a record of their own. */
  function approverOf({ ownerUserId, tenantId }: TradeMatter, nth: number): string {
    const managers = gateway.users.filter(
      ({ id, roles, tenantId: own }) =>
        own === tenantId && id !== ownerUserId && roles.some(({ code }) => code !== 'sales'),
    );
    return managers[nth % managers.length]?.id ?? '';
  }
}
