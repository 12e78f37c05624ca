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
