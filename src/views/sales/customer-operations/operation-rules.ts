import { deriveCustomerRights } from '@/api/sales/customer-access';
import type { CustomerAccess, CustomerAccount, CustomerRights } from '@/api/sales/customer-access';
import type { OwnerHistoryEntry, PoolEntry } from '@/api/sales/customer-operations';

export type CustomerOperationKind =
  'assign' | 'claim' | 'edit' | 'merge' | 'recycle' | 'release' | 'revoke' | 'share' | 'transfer';

const noRights = deriveCustomerRights(undefined, undefined);

/** What the page offers on a customer; one that waits in the pool is claimed, not assigned. */
export function operationRights(facts: {
  access: CustomerAccess | undefined;
  customer: CustomerAccount | undefined;
  maintains: boolean;
  pool: readonly PoolEntry[];
}): CustomerRights {
  const { access, customer, maintains, pool } = facts;
  if (!maintains || !customer) return noRights;
  const rights = deriveCustomerRights(access, customer.ownerUserId);
  const waiting = pool.some((entry) => entry.customerId === customer.id && isClaimable(entry));
  return { ...rights, assign: rights.assign && !waiting };
}

export function isClaimable({ status }: Pick<PoolEntry, 'status'>): boolean {
  return status === 'AVAILABLE';
}

export function accessText({ administrator, owner, sharedAccess }: CustomerAccess): string {
  if (administrator) return '管理员';
  if (owner) return '负责人';
  return sharedAccess === 'EDIT' ? '共享编辑' : '共享只读';
}

/** Who reads its shares and histories; that asks for no right to change anything. */
export function readsManagement({
  administrator,
  owner,
}: Pick<CustomerAccess, 'administrator' | 'owner'>): boolean {
  return administrator || owner;
}

/** What a change of owner still waits for, for the words beside its grey button. */
export function missingText(missing: { owner?: boolean; reason?: boolean }): string {
  const parts = [missing.owner && '选择目标负责人', missing.reason && '填写变更原因'].filter(
    Boolean,
  );
  return parts.length > 0 ? `还需${parts.join('并')}。` : '';
}

export function isReasonGiven(reason: string): boolean {
  return reason.trim().length >= 2;
}

/**
 * Names the state of ownership that a change starts from. Once the owner changed, the same words
 * mean another change and need another request id.
 */
export function ownershipMark(owners: readonly OwnerHistoryEntry[]): string {
  return owners.reduce((latest, { changedAt }) => (changedAt > latest ? changedAt : latest), '');
}
