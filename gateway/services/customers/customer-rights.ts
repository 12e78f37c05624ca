import type { CustomerAccess } from '../../../src/api/sales/customer-access';
import type { CustomerActionFlags } from '../../../src/api/sales/customer-records';
import { visibleOwners } from '../../core/scope';
import type { Gateway, GatewayUser } from '../../core/types';
import type { StoredCustomer } from './customer-book';

const administratorRoles = ['admin', 'role_admin', 'tenant_admin'];

export const isAdministrator = (user: GatewayUser) =>
  user.roles.some(({ code }) => administratorRoles.includes(code.toLowerCase()));

const holdsButton = (user: GatewayUser, code: string) =>
  Object.values(user.pages).some((codes) => codes.includes(code));

export const stayOf = (customer: StoredCustomer) =>
  customer.poolHistory.find(({ status }) => status === 'AVAILABLE');

/** What a user may see of a customer and do with it. */
export function customerRights(gateway: Gateway) {
  function accessOf(customer: StoredCustomer, user: GatewayUser): CustomerAccess {
    const administrator = isAdministrator(user);
    const owner = customer.ownerUserId === user.id;
    const sharedAccess = customer.shares.get(user.id);
    const inPool = Boolean(stayOf(customer));
    const seen = visibleOwners(user, gateway.users).has(customer.ownerUserId ?? '');
    return {
      administrator,
      canEdit: !inPool && (administrator || owner || sharedAccess === 'EDIT'),
      canRead: administrator || owner || Boolean(sharedAccess) || seen || inPool,
      customerId: customer.id,
      owner,
      userId: user.id,
      ...(sharedAccess ? { sharedAccess } : {}),
    };
  }

  function actionsOf(customer: StoredCustomer, user: GatewayUser): CustomerActionFlags {
    const access = accessOf(customer, user);
    const writes = holdsButton(user, 'CRM_CUSTOMER_WRITE');
    const inPool = Boolean(stayOf(customer));
    const manage = writes && access.canRead && (access.owner || access.administrator);
    const owned = Boolean(customer.ownerUserId);
    return {
      assign: manage && access.administrator && !owned && !inPool,
      claim: writes && inPool,
      edit: writes && access.canEdit,
      manage,
      merge: manage && access.administrator && !inPool,
      recycle: manage && access.administrator && owned,
      release: manage && owned,
      transfer: manage && owned,
      view: access.canRead,
    };
  }

  return { accessOf, actionsOf };
}
