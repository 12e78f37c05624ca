/*
 * Checks access to paths and buttons against the shared `navigationSnapshot`, which is cleared
 * before each test so that no grant carries over.
 */
import { beforeEach, expect, it, vi } from 'vitest';

import { canAccessPath, hasButtonGrant } from './crm-visibility';
import { clearNavigation, navigationSnapshot } from './navigation-grant';

// Vitest hoists this above the imports, so the real request client is never loaded.
vi.mock('@/api/request', () => ({ requestClient: {} }));

const grant = {
  applicationCode: 'CORVANE_CRM',
  buttons: [],
  buttonsByPath: { '/sales/leads': ['WRITE'], '/sales/marketing': ['MANAGE'] },
  menus: [],
  paths: ['/sales/leads', '/sales/customers', '/sales/marketing'],
};

beforeEach(clearNavigation);

it('grants nothing before the grant is read, nor for another application', () => {
  expect(canAccessPath('/profile')).toBe(false);
  navigationSnapshot.value = { ...grant, applicationCode: 'OTHER' };
  expect(canAccessPath('/profile')).toBe(false);
  expect(canAccessPath('/sales/leads')).toBe(false);
});

it('compares paths exactly and takes companion pages for the page that grants them', () => {
  navigationSnapshot.value = grant;
  // `/profile` passes without being listed, but only once a grant for this application exists. The
  // submissions page passes through `/sales/marketing`, while a trailing slash or a parent path
  // does not match.
  expect(
    ['/profile', '/sales/leads', '/sales/marketing-submissions', '/sales/leads/', '/sales'].map(
      canAccessPath,
    ),
  ).toEqual([true, true, true, false, false]);
  expect(hasButtonGrant('/sales/leads', 'WRITE')).toBe(true);
  expect(hasButtonGrant('/sales/marketing-submissions', 'MANAGE')).toBe(true);
  expect(hasButtonGrant('/sales/leads/', 'WRITE')).toBe(false);
  // A granted path without button entries allows no button.
  expect(hasButtonGrant('/sales/customers', 'WRITE')).toBe(false);
  expect(hasButtonGrant('/profile', 'WRITE')).toBe(false);
});
