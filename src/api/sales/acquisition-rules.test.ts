/*
 * Pins the rules of acquisition-rules: form and decision checks, labels, column mapping, row
 * actions and the wording of refused files. The validators return an empty text when nothing is
 * wrong, so an empty expected fault stands for valid input.
 */
import { expect, it } from 'vitest';

import type { InboundSource, LeadImportBatch } from './acquisition-records';
import {
  acquisitionLabel,
  acquisitionRowActions,
  autoMapImportColumns,
  describeLeadImportFileFailure,
  splitFormCodes,
  validateAcquisitionDecision,
  validateInboundSourceForm,
} from './acquisition-rules';

/**
 * A valid form that the cases below alter one field at a time. The daily limit sits on its upper
 * bound, and `forms` mixes a full-width comma, a line break and a trailing comma, which must still
 * yield three codes.
 */
const form = {
  code: 'web.expo',
  dailyLimit: 10_000,
  forms: 'booth，talk\ndemo,',
  name: '展会登记',
  ownerUserId: '1',
  principalUserId: '2',
};
const formCodes = '填写1至20个不重复的表单编号，以逗号分隔';
const people = '请填写名称并选择有效负责人和接入身份';

// Because each case breaks a single field, the expected text shows which check answered. The first
// case changes nothing and must pass.
it.each([
  [{}, ''],
  [{ code: 'Web' }, '接入编号仅限小写字母、数字及 _.:-'],
  [{ name: '  ' }, people],
  [{ principalUserId: '' }, people],
  [{ forms: 'booth,booth' }, formCodes],
  [{ forms: '展位' }, formCodes],
  [{ forms: Array.from({ length: 21 }, (_, index) => `f${index}`).join() }, formCodes],
  [{ dailyLimit: 10_001 }, '每日限额为1至10000的整数'],
  [{ dailyLimit: 1.5 }, '每日限额为1至10000的整数'],
])('checks the form of a source with %j', (change, fault) => {
  expect(validateInboundSourceForm({ ...form, ...change })).toBe(fault);
});

// The reasons of 500 and 501 characters sit on both sides of the limit, and the blank one shows
// that spaces do not count as a reason.
it.each([
  ['REJECT', '', '字'.repeat(500), ''],
  ['REJECT', '', '字'.repeat(501), '请填写500字以内的处理依据'],
  ['CREATE', '', '  ', '请填写500字以内的处理依据'],
  ['LINK_LEAD', '', '同一需求', '请选择当前具有维护权限的目标'],
  ['LINK_CUSTOMER', 'c1', '同一需求', ''],
])('checks a decision to %s', (action, target, reason, fault) => {
  expect(validateAcquisitionDecision(action, target, reason)).toBe(fault);
});

it('reads codes, columns and form codes', () => {
  expect([acquisitionLabel(''), acquisitionLabel('NEW_ONE'), acquisitionLabel('DONE')]).toEqual([
    '—',
    'NEW_ONE',
    '已完成',
  ]);
  expect(splitFormCodes(form.forms)).toEqual(['booth', 'talk', 'demo']);
  // Only 'name' maps: 'Mobile' differs from 'mobile' in case, and a Chinese heading is not matched
  // to its field.
  expect(
    autoMapImportColumns(['name', 'Mobile', '公司'], ['name', 'mobile', 'companyName']),
  ).toEqual({ name: 'name' });
});

it('offers what the service allows', () => {
  // The cast lets a case name only the flags it is about. Flags left out are undefined and hide
  // their action just as false does.
  const labels = (source: Partial<InboundSource>) =>
    acquisitionRowActions('sources', source as InboundSource).map(({ label }) => label);
  const guide = '接入说明（含API规范）';
  expect(labels({ enabled: true, manage: false })).toEqual([guide]);
  expect(labels({ enabled: false, manage: true })).toEqual([guide, '启用']);
  expect(labels({ enabled: true, manage: true })).toEqual([guide, '停用', '公开表单与入口']);
  const batch = { canExecute: true, state: 'RUNNING' } as LeadImportBatch;
  expect(acquisitionRowActions('imports', batch).map(({ label }) => label)).toEqual([
    '下载脱敏报告',
    '继续执行（最多100行）',
  ]);
});

// The failures come in two shapes, with the texts on the failure itself or in `response.data`,
// which may also be an empty text. 'Odd file' is not a known refusal, so the status 400 decides.
it.each([
  [{ code: 'VALIDATION_FAILED', detail: 'CSV must be UTF-8', status: 400 }, /^CSV编码不正确/],
  [{ response: { data: { message: 'Too many rows' }, status: 400 } }, /^文件超过5000行/],
  [{ response: { data: '', status: 413 } }, /^文件过大/],
  [
    { code: 'VALIDATION_FAILED', message: 'Odd file', status: 400 },
    /^文件内容或字段映射不符合要求/,
  ],
  [{ status: 503 }, /^操作未完成/],
])('tells why a file was not taken: %j', (failure, text) => {
  expect(describeLeadImportFileFailure(failure)).toMatch(text);
});
