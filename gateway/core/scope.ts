import { userDataScopes, widestDataScope } from '../../src/framework/auth/data-scope-tiers';
import { normalizeDataScope } from '../../src/framework/auth/data-scopes';
import type { GatewayUser } from './types';

/** Whose records a user may see: the widest of the data scopes decides. */
export function visibleOwners(user: GatewayUser, users: readonly GatewayUser[]) {
  const sees = (owner: GatewayUser) => {
    if (owner.tenantId !== user.tenantId) return false;
    if (owner.id === user.id || user.dataScopes.includes('TENANT')) return true;
    return user.dataScopes.includes('DEPT') && owner.department === user.department;
  };
  return new Set(users.filter(sees).map(({ id }) => id));
}

/** Whether a record falls into the tier that a list asks for; no tier means all that the user may see. */
export function inDataScope(
  tier: null | string,
  ownerUserId: null | string | undefined,
  user: GatewayUser,
  users: readonly GatewayUser[],
): boolean {
  if (tier === 'SELF') return ownerUserId === user.id;
  if (tier !== 'DEPT' && tier !== 'DEPARTMENT') return true;
  const owner = users.find(({ id }) => id === ownerUserId);
  return owner?.tenantId === user.tenantId && owner.department === user.department;
}

/**
 * The same for a list of what the user may read: the widest tier that the user has leaves nothing
 * out, not even what colleagues of other departments shared.
 */
export function inListScope(
  tier: null | string,
  ownerUserId: null | string | undefined,
  user: GatewayUser,
  users: readonly GatewayUser[],
): boolean {
  const widest = widestDataScope(userDataScopes(user));
  return normalizeDataScope(tier) === widest || inDataScope(tier, ownerUserId, user, users);
}
