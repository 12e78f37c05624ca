import type { CustomerAccess } from '../../../src/api/sales/customer-access';
import type { CustomerActionFlags } from '../../../src/api/sales/customer-records';
import { keeperOn } from '../../core/page-rights';
import { holdsButton } from '../../core/rights';
import type { shelf } from '../../core/shelf';
import type { GatewayUser } from '../../core/types';
import type { StoredCustomer } from './customer-book';

export const stayOf = (customer: StoredCustomer) =>
  customer.poolHistory.find(({ status }) => status === 'AVAILABLE');

/** Another customer has taken its place. */
export const isMerged = ({ mergedInto }: StoredCustomer): boolean => mergedInto !== undefined;

/** Whose customer it is or, in the pool, was first */
export const keeperOf = ({ ownerHistory, ownerUserId }: StoredCustomer): string =>
  ownerUserId ?? ownerHistory.at(-1)?.newOwnerUserId ?? '';

export const customerPages = ['/sales/customers', '/sales/customer-operations'];

export const customerKeeper = keeperOn(customerPages, '客户');

/** In the pool a customer is anybody's to read and nobody's to edit. */
export function customerAccess(
  customer: StoredCustomer,
  user: GatewayUser,
  held: ReturnType<ReturnType<typeof shelf>['accessOf']>,
): CustomerAccess {
  const { administrator, canEdit, canRead, owner, sharedAccess } = held;
  const inPool = Boolean(stayOf(customer));
  // What is still typed there would be missing where everybody looks; only who merges may revive it.
  const merged = isMerged(customer) && !administrator;
  return {
    administrator,
    canEdit: canEdit && !inPool && !merged,
    canRead: canRead || inPool,
    customerId: customer.id,
    owner,
    userId: user.id,
    ...(sharedAccess ? { sharedAccess } : {}),
  };
}

export function customerActions(
  customer: StoredCustomer,
  user: GatewayUser,
  access: CustomerAccess,
): CustomerActionFlags {
  const writes = holdsButton(user, 'CRM_CUSTOMER_WRITE');
  const inPool = Boolean(stayOf(customer));
  const manage = writes && access.canRead && (access.owner || access.administrator);
  const owned = Boolean(customer.ownerUserId);
  // Nobody could claim, edit or assign one that is out of use.
  const pooled = owned && customer.status === 'ACTIVE';
  return {
    assign: manage && access.administrator && !owned && !inPool,
    claim: writes && inPool,
    edit: writes && access.canEdit,
    manage,
    merge: manage && access.administrator && !inPool,
    recycle: manage && access.administrator && pooled,
    release: manage && pooled,
    transfer: manage && owned,
    view: access.canRead,
  };
}
