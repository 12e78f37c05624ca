/*
 * Checks the faults of the mobile customer form and the reading of a refused repeat, as plain
 * functions without a page.
 */
import { expect, test } from 'vitest';

import { customerFormFaults, customerFormModel, provesNothingCreated } from './customer-form';

const model = (change: object) => ({ ...customerFormModel(undefined, 'u1'), ...change });
const members = [{ displayName: '林若溪', userId: 'u1' }];

// The first number has 66 characters, but 64 once trimmed, and passes; 65 without spaces fail.
test.each([
  [{ customerNumber: ` ${'9'.repeat(64)} ` }, ''],
  [{ customerNumber: '9'.repeat(65) }, '客户编号不能超过64个字符。'],
])('a number like %j', (change, fault) => {
  expect(customerFormFaults.customerNumber(model(change))).toBe(fault);
});

test('an owner is one of the directory, as far as that is known', () => {
  const { ownerUserId } = customerFormFaults;
  const known = { loading: false, members, unavailable: false };
  expect(ownerUserId(model({}), known)).toBe('');
  expect(ownerUserId(model({ ownerUserId: 'u2' }), known)).toBe('请选择有权目录中的负责人。');
  // The owner u1 is listed in members, yet an unavailable directory comes first and gives its own
  // text.
  expect(ownerUserId(model({}), { ...known, unavailable: true })).toMatch(/^负责人目录未加载/);
});

test('only a refusal for its content proves that a repeated create made nothing', () => {
  // The three refusals with 409 or 403 and content errors show that the status alone is not
  // enough: two of them share 409 and differ in message.
  const refusals = [
    { message: '提交的内容不符合要求。', status: 400 },
    { message: '提交的内容不符合要求。', status: 422 },
    { message: '客户编号已使用，请更换编号后重新保存。', status: 409 },
    { message: '该请求已用于其他内容。', status: 409 },
    { message: '没有权限。', status: 403 },
    { code: 'ERR_NETWORK' },
  ];
  expect(refusals.map(provesNothingCreated)).toEqual([true, true, true, false, false, false]);
});
