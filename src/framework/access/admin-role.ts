/**
 * Recognises administrators by role code, ignoring case; missing roles give false.
 */
const adminRoles = new Set(['admin', 'role_admin', 'tenant_admin']);

export function hasAdminRole(roles: readonly unknown[] | undefined): boolean {
  return (roles ?? []).some((role) => adminRoles.has(String(role).toLowerCase()));
}
