/*
 * Pairs failures of different shapes with the exact sentence each must produce. The rows also fix
 * precedence: a 401 beats a business reason in the same failure, and status 507 beats a validation
 * code.
 */
import { expect, it } from 'vitest';

import { describeCustomerOperationFailure } from './customer-operation-failure';

/**
 * Must match the blocker pattern of the tested module word for word.
 */
const blocked = (codes: string) => `Customer cannot enter the pool because of: [${codes}]`;
/**
 * Expected when a single blocker is unknown, as `OTHER` is.
 */
const general = '记录资料或业务状态不满足当前操作条件，请刷新核对后再操作。';

it.each([
  [
    { code: 'CONFLICT', message: blocked('ACTIVE_OPPORTUNITY, IN_PROGRESS_INVOICE'), status: 409 },
    '客户暂不能进入公海：存在活跃商机、存在进行中的发票业务。请先核对相关业务。',
  ],
  [{ message: blocked('ACTIVE_OPPORTUNITY, OTHER'), status: 409 }, general],
  [{ reason: 'POOL_CLAIMED_BY_OTHER', status: 409 }, '未能领取：客户已被其他同事领取。'],
  [{ reason: 'POOL_CLAIMED_BY_OTHER', status: 401 }, '登录已失效，请重新登录后核对当前状态。'],
  [{ status: 429 }, '操作过于频繁，请稍后再试。'],
  [{ code: 'ERR_NETWORK' }, '网络连接未完成，操作结果暂未确认，请先核对当前状态。'],
  [
    { response: { data: { code: 'VALIDATION_FAILED' }, status: 507 } },
    '服务暂时无法完成操作，请稍后核对当前状态；如问题持续，请联系管理员。',
  ],
  [
    { fieldErrors: [{ field: 'occurredAt', message: '发生时间不能晚于现在' }], status: 400 },
    '提交的内容不符合要求，请核对输入与当前状态。原因：发生时间不能晚于现在。',
  ],
  [new Error('x'), '操作结果暂未确认，请先核对当前对象状态。'],
])('%#', (error, text) => {
  expect(describeCustomerOperationFailure(error)).toBe(text);
});
