/*
 * Checks the rules of the two public forms, the address test they share, the campaign time range
 * and the cards for failed reads, all as plain function calls without a page.
 */
import { expect, it } from 'vitest';

import { formatCampaignTimeRange, validateCampaignSignUp } from './campaign-form';
import { validateInboundForm } from './inbound-form';
import { describePublicReadFailure } from './public-cards';
import { isEmailAddress } from './public-fields';

// In a@.cn and a@b. the only dot is the first or last character of the domain, where slice(1, -1)
// cuts it off.
it.each([
  ['a@b.cn', true],
  ['a@b', false],
  ['a@.cn', false],
  ['a@b.', false],
  ['a@b@c.cn', false],
  ['a b@c.cn', false],
  ['@c.cn', false],
])('%s is an address: %s', (text, valid) => {
  expect(isEmailAddress(text)).toBe(valid);
});

it('asks a visitor only for what is needed', () => {
  const fields = { companyName: '', contactName: '', intention: '' };
  // A mobile of one space is trimmed to nothing, so both ways to reach the visitor are missing
  // although a subject is given.
  expect(
    validateInboundForm({ ...fields, consentGranted: true, email: '', mobile: ' ', name: '询价' }),
  ).toEqual({ mobile: '请填写手机号或邮箱' });
  expect(
    validateCampaignSignUp({
      company: '',
      consentGranted: false,
      email: '',
      fullName: '顾文彬',
      mobile: '13861204477',
      remark: '',
    }),
  ).toEqual({ consentGranted: '请勾选同意后再提交' });
});

// Shanghai is eight hours ahead of UTC, so 01:00Z is shown as 09:00; the second day is written
// only when it differs.
it.each([
  ['2026-03-01T01:00:00Z', '2026-03-01T03:30:00Z', '2026-03-01 09:00–11:30'],
  ['2026-03-01T01:00:00Z', '2026-03-02T03:30:00Z', '2026-03-01 09:00 – 2026-03-02 11:30'],
  ['2026-03-01T01:00:00Z', null, ''],
])('a campaign from %s to %s', (start, end, text) => {
  expect(formatCampaignTimeRange(start, end)).toBe(text);
});

it.each([
  [{ code: 'F', reason: 'MARKETING_CAMPAIGN_ENDED', status: 403 }, '活动报名已结束', 'closed'],
  [{ code: 'F', reason: 'MARKETING_CAMPAIGN_NOT_OPEN', status: 403 }, '活动暂未开放报名', 'closed'],
  [{ status: 404 }, '页面不存在', 'link'],
  [{ code: 'ERR_NETWORK' }, '无法连接服务器', 'offline'],
  [{ status: 500 }, '服务暂时不可用', 'error'],
])('a page that fails with %j', (failure, title, icon) => {
  expect(describePublicReadFailure(failure)).toMatchObject({ icon, title });
});
