/*
 * Feeds hand-written answers of the user service to the functions that turn them into a user, and
 * checks the plain values that come back. None of the cases calls a function that sends a request.
 * Some pass one result on as the app can: the roles from describeUser go to isPlatformSystemAdmin,
 * and its known names go to isNameOf.
 */
import { describe, expect, it } from 'vitest';

import { normalizeDataScopes, normalizeScopeDepartments } from './data-scopes';
import { describeUserIdentity, isNameOf, summarizeRoleNames } from './user-identity';
import { describeUser, isPlatformSystemAdmin, mapUserRoles } from './user-info';

const uuid = '0af5e3b2-91c4-4d6a-8b5e-3f2a1c9d7e60';

it('names people by what others call them, never by an id', () => {
  const named = (answer: object) => {
    const { displayName, realName } = describeUser(answer, '');
    return [displayName, realName];
  };
  // Only the part after "@/" counts as the name.
  expect(named({ staff: { name: 'acme@/销售一组' } })).toEqual(['销售一组', '销售一组']);
  // One answer gives two names because displayName tries name before nickname, while realName
  // tries nickname first.
  expect(named({ name: '王芳', nickname: '小王' })).toEqual(['王芳', '小王']);
  // An id is skipped as a name, so displayName stays empty and realName ends at its fixed text.
  expect(named({ name: uuid })).toEqual(['', 'CRM 用户']);
  expect(named({ name: uuid, username: 'wangfang' })).toEqual(['', 'wangfang']);
});

it('knows whom a record means that was written before a new nickname', () => {
  const user = describeUser({ name: '王芳', staff: { name: ' 小王 ' } }, '');
  // The new nickname stands only in realName; knownNames still holds 王芳 and the trimmed 小王.
  const renamed = { ...user, realName: '芳芳' };
  const names = ['王芳', '小王', '芳芳', '李雷', ''];
  // The empty name matches nobody, since blank names never get into knownNames.
  expect(names.filter((name) => isNameOf(renamed, name))).toEqual(['王芳', '小王', '芳芳']);
});

it('reads a user who has almost nothing', () => {
  expect(describeUser({ username: 'lin' }, '/a.svg')).toMatchObject({
    dataScopes: ['SELF'],
    desc: '未关联企业',
    homePath: '/overview',
    permissions: [],
    roles: [],
    tenantName: '',
    userId: 'lin',
  });
});

it('collects role keys from both lists', () => {
  // The second sales_manager merges with the trimmed, lower-cased role code, and the id 7 stays a
  // number.
  expect(
    mapUserRoles({
      authorities: [{ authority: 'ROLE_ADMIN' }, { authority: 'sales_manager' }, {}],
      roleList: [{ roleCode: ' Sales_Manager ', roleId: 7 }, { roleCode: '' }],
    }),
  ).toEqual(['sales_manager', 7, 'admin']);
});

it('knows administrators of the platform, who have no tenant', () => {
  // The code arrives in upper case and is matched in lower case, as mapUserRoles returns it.
  const { roles } = describeUser({ roleList: [{ roleCode: 'CORVANE_SYSTEM_ADMIN' }] }, '');
  expect(isPlatformSystemAdmin(roles, undefined)).toBe(true);
  expect(isPlatformSystemAdmin(roles, '7')).toBe(false);
  expect(isPlatformSystemAdmin(['admin'], undefined)).toBe(false);
});

describe('data scopes', () => {
  it('come in one order and always hold the own records', () => {
    expect(normalizeDataScopes(['tenant', ' department ', 'SELF', 'x', 7])).toEqual([
      'SELF',
      'DEPT',
      'TENANT',
    ]);
    expect(normalizeDataScopes('TENANT')).toEqual(['SELF']);
  });

  it('name at most 50 departments, each once and short', () => {
    const given = Array.from({ length: 60 }, (_, index) => ({ name: `部门${index}` }));
    // There are 61 different names here: the long one, cut from 45 to 40 characters, and 60
    // departments, the first of which is given twice.
    const names = normalizeScopeDepartments([null, { name: '长'.repeat(45) }, given[0], ...given]);
    expect(names).toHaveLength(50);
    expect(names.slice(0, 2)).toEqual(['长'.repeat(40), '部门0']);
  });
});

it('describes an identity in texts that mean something', () => {
  expect(describeUserIdentity(null)).toEqual({
    account: '暂不可用',
    description: '账号：暂不可用 · 租户：暂不可用',
    name: '暂不可用',
    roles: [],
    tenant: '暂不可用',
  });
  // Trimming makes the first two equal; the uuid and the 24 hex digits both turn into empty texts
  // and drop out.
  const roleNames = ['销售', '销售 ', uuid, 'a'.repeat(24)];
  expect(describeUserIdentity({ roleNames, username: 'lin' })).toMatchObject({
    account: 'lin',
    roles: ['销售'],
  });
  expect(summarizeRoleNames(['一', '二', '三'])).toHaveLength(3);
  expect(summarizeRoleNames(['一', '二', '三', '四', '五'])).toEqual(['一', '二', '另有 3 个角色']);
});
