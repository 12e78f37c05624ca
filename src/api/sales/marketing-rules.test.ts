/*
 * These tests hold the texts and decisions that campaign screens take from the marketing rules:
 * the message for a failed call, whether a failed write may still have worked, form faults, the
 * payload, the row menu and the reason for a step. Nothing is mocked: plain objects go into the
 * real functions and the returned value is compared. The form cases change one valid campaign at a
 * time, so an expected text belongs to the changed field alone.
 */
import { expect, it } from 'vitest';

import type { CampaignRecord } from './marketing';
import type { CampaignForm } from './marketing-rules';
import {
  campaignRowMenu,
  describeMarketingFailure,
  emptyCampaignForm,
  isUnconfirmedWriteFailure,
  toCampaignPayload,
  validateCampaignForm,
  validateMarketingReason,
} from './marketing-rules';

const traceId = 'gw-0011223344556677';
const general = '填写资料未通过校验，请核对各项内容后重新保存。';
const fieldErrors = [
  { field: 'name', message: '名称已存在' },
  { field: 'code', message: '编号已存在' },
];

// The server's own words are shown for 400 or 422 only when they contain Chinese and no name of a
// service class; "Bad Request" and "ConstraintException" therefore end in the general text.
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

// A network error has no status and counts as 0, which is below 400, so the write stays open.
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

/**
 * The blanks around the code and the small letters of the currency are deliberate: validation
 * accepts both and the payload tidies them.
 */
const campaign: CampaignForm = {
  ...emptyCampaignForm(),
  budget: '12.34',
  code: ' HD-1 ',
  currency: 'cny',
  endAt: '2027-03-02T18:00',
  name: '春季展会',
  ownerUserId: '2001',
  startAt: '2027-03-01T09:00',
};

// An empty start parses to NaN, and no comparison with NaN holds, so it gets the same text as two
// equal times.
it.each<[Partial<CampaignForm>, string]>([
  [{}, ''],
  [{ code: ' ' }, '活动编号需填写1至80个字符。'],
  [{ name: '会'.repeat(161) }, '活动名称需填写1至160个字符。'],
  [{ ownerUserId: '' }, '请选择有效的活动类型、渠道和负责人。'],
  [{ endAt: '2027-03-01T09:00' }, '结束时间必须晚于开始时间。'],
  [{ startAt: '' }, '结束时间必须晚于开始时间。'],
  [{ budget: '12.345' }, '预算需为非负金额，最多两位小数。'],
  [{ currency: 'RM' }, '币种需填写三位字母。'],
  [{ summary: '展'.repeat(2001) }, '地址最多500字，简介最多2000字。'],
])('a campaign with %j: "%s"', (change, fault) => {
  expect(validateCampaignForm({ ...campaign, ...change }, true)).toBe(fault);
});

it('sends a campaign as the service takes it; its number is settled by then', () => {
  expect(validateCampaignForm({ ...campaign, code: '' }, false)).toBe('');
  // The expected instant is converted from local time just as the payload is, so the test holds in
  // any time zone.
  expect(toCampaignPayload(campaign)).toMatchObject({
    budget: 12.34,
    code: 'HD-1',
    currency: 'CNY',
    singleSubmission: true,
    startAt: new Date('2027-03-01T09:00').toISOString(),
  });
});

it('offers the steps that the service allows', () => {
  // Flags left out are undefined and hide their step just as false does.
  const record = { end: true, pause: true } as CampaignRecord;
  expect(campaignRowMenu(record).map(({ label }) => label)).toEqual([
    '查看留资',
    '查看指标',
    '暂停',
    '结束',
  ]);
});

it.each([
  ['核'.repeat(500), true],
  ['核'.repeat(501), false],
  ['  ', false],
  ['第一行\n第二行', false],
])('a reason is given once and in one line', (text, valid) => {
  expect(validateMarketingReason(text) === '').toBe(valid);
});
