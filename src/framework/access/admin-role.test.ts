/*
 * Checks that role codes match in any letter case and other roles do not.
 */
import { expect, it } from 'vitest';

import { hasAdminRole } from './admin-role';

it('knows administrators by their role codes', () => {
  const known = ['ROLE_ADMIN', 'Tenant_Admin', 'sales'].map((role) => hasAdminRole([role]));
  expect(known).toEqual([true, true, false]);
});
