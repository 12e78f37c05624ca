/*
 * Checks what the directory calls people and their departments while reads are pending, answered,
 * failed or overtaken. The API module is mocked, and each test opens its own directory for user 1,
 * which starts reading the members at once. A test looks at the names before the answers arrive,
 * after them, or both.
 */
import { createPinia } from 'pinia';
import { beforeEach, expect, it, vi } from 'vitest';
import { createApp } from 'vue';

import {
  listSalesAssignmentMemberDepartmentsApi,
  listSalesAssignmentMembersApi,
} from '@/api/sales/customer-operations';
import { useUserStore } from '@/framework/stores';
import type { CrmUserInfo } from '@/framework/types';

import { createSalesDirectory } from './sales-directory';

vi.mock('@/api/sales/customer-operations');
const readMembers = vi.mocked(listSalesAssignmentMembersApi);
const readDepartments = vi.mocked(listSalesAssignmentMemberDepartmentsApi);

const members = [{ departmentName: '华东一部', displayName: '陈思远', userId: '2' }];
/**
 * A timer fires after the promise callbacks already queued, so awaiting it lets the mocked answers
 * reach the directory.
 */
const settled = () => new Promise((resolve) => setTimeout(resolve));

function openDirectory() {
  // The directory finds its store by injection, so it is created inside an app that has a fresh
  // Pinia.
  const app = createApp({}).use(createPinia());
  return app.runWithContext(() => {
    const user: Partial<CrmUserInfo> = {
      realName: '林若溪',
      roles: [],
      userId: '1',
      username: 'lin',
    };
    useUserStore().userInfo = user as CrmUserInfo;
    return createSalesDirectory();
  });
}

beforeEach(() => {
  vi.resetAllMocks();
  vi.stubGlobal('sessionStorage', { getItem: () => null });
  readMembers.mockResolvedValue({ members });
});

it('names colleagues, and oneself before they are known, but never by an id', async () => {
  const directory = openDirectory();
  expect(['1', '2', null].map((id) => directory.name(id))).toEqual([
    '林若溪',
    '姓名加载中…',
    '未分配',
  ]);
  await settled();
  expect(['2', '9'].map((id) => directory.name(id))).toEqual(['陈思远', '姓名暂不可用']);
  expect(directory.knownName('9')).toBe('');
  expect(directory.department('2')).toBe('华东一部');
});

it('asks for the departments of former colleagues once, fifty at a time', async () => {
  const directory = openDirectory();
  await settled();
  const ids = Array.from({ length: 120 }, (_, index) => `former-${index}`);
  readDepartments.mockImplementation(async (asked) => {
    if (asked.includes('former-119')) throw new Error('unreachable');
    return { members: [{ departmentName: '渠道部', userId: 'former-0' }] };
  });
  // Of these 123 entries 120 are asked for: '2' is a member, the second 'former-0' a duplicate,
  // and null is dropped.
  const asking = directory.describeDepartments([...ids, '2', 'former-0', null]);
  expect(directory.department('former-0')).toBe('');
  await asking;
  expect(readDepartments.mock.calls.map(([asked]) => asked.length)).toEqual([50, 50, 20]);
  expect(directory.department('former-0')).toBe('渠道部');
  expect(directory.department('former-1')).toBe('部门暂不可用');
  await directory.describeDepartments(ids);
  // The first hundred ids were answered, with or without a name, so only the twenty of the failed
  // batch go out again.
  expect(readDepartments.mock.calls[3]?.[0]).toEqual(ids.slice(100));
});

it('drops what arrives after it was asked again', async () => {
  let answer: (value: { members: typeof members }) => void = () => undefined;
  // Creating the directory takes this open promise and reload() takes the rejection, so the first
  // answer arrives when it is already outdated.
  readMembers.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)));
  readMembers.mockRejectedValueOnce(new Error('unreachable'));
  const directory = openDirectory();
  void directory.reload();
  answer({ members });
  await settled();
  expect(directory).toMatchObject({ loading: false, members: [], unavailable: true });
  expect(directory.name('2')).toBe('姓名暂不可用');
});
