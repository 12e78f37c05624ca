import { invalid } from './error';
import type { Gateway, GatewayUser } from './types';

const administratorRoles = ['admin', 'role_admin', 'tenant_admin'];

export const isAdministrator = (user: GatewayUser): boolean =>
  user.roles.some(({ code }) => administratorRoles.includes(code.toLowerCase()));

/** Whether the button is granted to the user, on whichever page. */
export const holdsButton = (user: GatewayUser, code: string): boolean =>
  Object.values(user.pages).some((codes) => codes.includes(code));

/** The colleague of the caller whom a write names in one of its fields; anybody else is refused. */
export function memberOf(
  { users }: Gateway,
  { tenantId }: GatewayUser,
  userId: unknown,
  field = 'ownerUserId',
): GatewayUser {
  const member = users.find((user) => user.id === userId && user.tenantId === tenantId);
  if (!member) throw invalid({ [field]: '请选择有效的成员。' });
  return member;
}
