import { directory } from './directory';
import { invalid } from './error';
import type { Gateway, GatewayUser } from './types';

const administratorRoles = ['admin', 'role_admin', 'tenant_admin'];

export const isAdministrator = (user: GatewayUser): boolean =>
  user.roles.some(({ code }) => administratorRoles.includes(code.toLowerCase()));

/** Whether the button is granted to the user, on whichever page. */
export const holdsButton = (user: GatewayUser, code: string): boolean =>
  Object.values(user.pages).some((codes) => codes.includes(code));

/** Whether somebody with an account still works here. */
export const worksHere = (gateway: Gateway, { id }: Pick<GatewayUser, 'id'>): boolean =>
  gateway.part(directory).member(id)?.active !== false;

/** Who is asked where somebody has left */
export const administratorsOf = (gateway: Gateway, tenantId: null | string): string[] =>
  gateway.users
    .filter(
      (user) => user.tenantId === tenantId && isAdministrator(user) && worksHere(gateway, user),
    )
    .map(({ id }) => id);

/** Who hears of what comes for an owner */
export const answerableFor = (
  gateway: Gateway,
  ownerUserId: string,
  tenantId: null | string,
): string[] =>
  worksHere(gateway, { id: ownerUserId }) ? [ownerUserId] : administratorsOf(gateway, tenantId);

/**
 * The colleague of the caller whom a write names in one of its fields; anybody else is refused, and
 * so is who left.
 */
export function memberOf(
  gateway: Gateway,
  { tenantId }: GatewayUser,
  userId: unknown,
  field = 'ownerUserId',
): GatewayUser {
  const member = gateway.users.find((user) => user.id === userId && user.tenantId === tenantId);
  if (!member || !worksHere(gateway, member)) throw invalid({ [field]: '请选择有效的成员。' });
  return member;
}
