import { expect, it } from 'vitest';

import { describeMarketingFailure, isUnconfirmedWriteFailure } from './marketing-rules';

const traceId = 'gw-0011223344556677';
const general = '填写资料未通过校验，请核对各项内容后重新保存。';
const fieldErrors = [
  { field: 'name', message: '名称已存在' },
  { field: 'code', message: '编号已存在' },
];

it.each([
  [{ fieldErrors, status: 409 }, '记录已变化，请刷新并重新确认。原因：名称已存在；编号已存在。'],
  [{ status: 404 }, '当前资料不可访问或权限已变化，请刷新范围。'],
  [{ message: '名额已满。', status: 400 }, '名额已满。'],
  [
    { message: ' 字段 utmSource 过长 ', status: 400, traceId },
    `字段 utmSource 过长（诊断编号：${traceId}）`,
  ],
  [{ response: { data: { msg: '字段 code 重复' }, status: 422 } }, '字段 code 重复'],
  [{ message: '校验失败 ConstraintException', status: 400 }, general],
  [{ message: 'Bad Request', status: 400 }, general],
  [{ status: 503, traceId }, `操作未完成，请核对网络、权限和最新状态。（诊断编号：${traceId}）`],
])('tells %j in words for users', (failure, text) => {
  expect(describeMarketingFailure(failure)).toBe(text);
});

it.each([
  [{ status: 400 }, false],
  [{ status: 403 }, false],
  [{ status: 408 }, true],
  [{ status: 409 }, true],
  [{ response: { data: {}, status: 429 } }, true],
  [{ status: 503 }, true],
  [new TypeError('Failed to fetch'), true],
])('knows whether %j leaves a write open', (failure, open) => {
  expect(isUnconfirmedWriteFailure(failure)).toBe(open);
});
