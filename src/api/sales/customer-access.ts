import type { CustomerStatus } from './customer-records';

export type ShareAccess = 'EDIT' | 'READ';

/** What the signed-in user may do with one customer, as the service worked it out. */
export interface CustomerAccess {
  administrator: boolean;
  canEdit: boolean;
  canRead: boolean;
  customerId: string;
  owner: boolean;
  sharedAccess?: ShareAccess;
  userId: string;
}

export interface CustomerRights {
  assign: boolean;
  edit: boolean;
  manage: boolean;
  merge: boolean;
  recycle: boolean;
  release: boolean;
  transfer: boolean;
}

export interface CustomerAccount {
  customerNumber?: string;
  id: string;
  name: string;
  ownerUserId?: null | string;
  status: CustomerStatus;
}

/** Rights that a screen offers; the service checks each write again. */
export function deriveCustomerRights(
  access: CustomerAccess | null | undefined,
  ownerUserId: null | string | undefined,
): CustomerRights {
  const manage = Boolean(access?.canRead && (access.owner || access.administrator));
  const administrator = Boolean(access?.administrator);
  const owned = Boolean(ownerUserId);
  return {
    assign: manage && administrator && !owned,
    edit: Boolean(access?.canEdit),
    manage,
    merge: manage && administrator,
    recycle: manage && administrator && owned,
    release: manage && owned,
    transfer: manage && owned,
  };
}
