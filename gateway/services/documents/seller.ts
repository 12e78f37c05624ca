import { tenants } from '../../core/people';

/** Who sells unless the user names somebody else: the enterprise itself, as the forms say. */
export const sellerOf = (tenantId: null | string): string =>
  tenants.find(({ id }) => id === tenantId)?.name ?? '';
