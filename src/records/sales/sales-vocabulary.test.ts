import { expect, it } from 'vitest';

import {
  amountLabel,
  currencyName,
  formatMoney,
  formatSalesDateTime,
  formatShanghaiDate,
  formatShanghaiDateTime,
  hasSalesAdminRole,
  opportunityStageCells,
  opportunityStageStatus,
  opportunityStageSteps,
  sortFollowUps,
  validateContactValues,
} from '.';

it.each([
  [formatShanghaiDateTime('2024-03-01'), '2024-03-01'],
  [formatShanghaiDateTime('2024-03-01T16:30:00Z'), '2024-03-02 00:30'],
  [formatShanghaiDateTime('bald'), '—'],
  [formatShanghaiDate('2024-03-01T16:30:00Z'), '2024-03-02'],
  [formatShanghaiDate(null), '—'],
  [formatSalesDateTime('2024-03-01T16:30:00Z'), '2024年3月2日 00:30'],
  [formatSalesDateTime('bald'), 'bald'],
  [currencyName(' usd '), '美元'],
  [currencyName('CHF'), '外币 CHF'],
  [amountLabel(''), '预计金额（元）'],
  [formatMoney('12345678901234567.895'), '¥12,345,678,901,234,567.90'],
  [formatMoney('-0.5', 'USD'), '-US$0.50'],
  [formatMoney(1234.5, 'JPY'), 'JP¥1,235'],
  [formatMoney('9'), '¥9.00'],
  [formatMoney(null), '—'],
  [formatMoney('约 3.1415'), '约 3.1415'],
])('format %#: %s', (text, expected) => {
  expect(text).toBe(expected);
});

it('walks the stage path of won and lost opportunities', () => {
  const spoken = (stage: string, lostAt?: string) =>
    opportunityStageSteps(stage, lostAt).map(({ label, note }) => label + note);
  expect(spoken('WON').slice(3)).toEqual(['商务谈判，已完成', '赢单，已赢单']);
  expect(opportunityStageSteps('WON').every(({ done }) => done)).toBe(true);
  expect(spoken('LOST', 'PROPOSAL')).toEqual([
    '初步接洽，已完成',
    '需求确认，已完成',
    '失单，在方案报价阶段失单',
    '商务谈判',
    '赢单',
  ]);
  expect(opportunityStageSteps('LOST', 'PROPOSAL')[2]).toMatchObject({
    current: true,
    done: false,
    lost: true,
  });
  expect(
    opportunityStageSteps('LOST').some(({ current, done, lost }) => current || done || lost),
  ).toBe(false);
  const cells = ['WON', 'QUALIFICATION', 'LOST', 'FROZEN'].map((stage) =>
    opportunityStageCells(stage),
  );
  expect(cells).toEqual([5, 2, 0, 0]);
  expect(opportunityStageStatus('FROZEN')).toMatchObject({ known: false, label: '未知阶段' });
});

it('checks contact values only when there are any', () => {
  const check = (mobile: string, email: string, reason: string) =>
    validateContactValues(mobile, email, reason).slice(0, 4);
  expect(check('', ' ', '')).toBe('');
  expect(check('138', '', '登记')).toBe('手机号需');
  expect(check('', 'a@b', '登记')).toBe('请填写有');
  expect(check('13800138000', '', ' ')).toBe('填写联系');
  expect(check('13800138000', 'a@b.cn', '因'.repeat(501))).toBe('使用目的');
  expect(check('13800138000', 'a@b.cn', '登记')).toBe('');
});

it('sorts follow-ups by occurrence, then by creation, newest first', () => {
  const at = (occurredAt: string, createdAt: string) => ({ createdAt, occurredAt });
  const rows = [at('1', '1'), at('2', '1'), at('2', '3')];
  expect(sortFollowUps(rows)).toEqual([rows[2], rows[1], rows[0]]);
});

it('knows administrators by their role codes', () => {
  expect(['ROLE_ADMIN', 'Tenant_Admin', 'sales'].map((role) => hasSalesAdminRole([role]))).toEqual([
    true,
    true,
    false,
  ]);
});
