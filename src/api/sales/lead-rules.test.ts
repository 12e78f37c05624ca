/*
 * Checks the rules for leads without a server: the validation of forms and conversions, the
 * wording of failures, the menu of a lead and the key for stored request ids. Most cases are rows
 * of a table that pair an input with the exact text expected, and the empty text means a pass. The
 * menu test reduces entries to labels so that one comparison covers choice, order and danger.
 */
import { describe, expect, it } from 'vitest';

import { HttpFailure } from '../client/http-failure';
import { leadOperationScope, validateLeadConversion } from './lead-operation-rules';
import { describeLeadFailure, leadRowActions, validateLeadFields } from './lead-rules';
import type { LeadActionFlags, LeadControl, LeadFields, LeadRecord, LeadStatus } from './leads';

/**
 * Valid as it stands, since only the name is required. A message therefore comes from the one
 * change that a row makes.
 */
const fields: LeadFields = {
  companyName: '',
  contactName: '',
  intention: '',
  name: '产线改造咨询',
  sourceNote: '',
};

describe('what is typed', () => {
  const nameText = '线索名称需填写1至160个字符。';
  // The name is trimmed before it is counted, so 160 characters between spaces pass. The company
  // name is counted as typed, so 160 characters and one space make 161 and fail.
  it.each<[Partial<LeadFields>, string]>([
    [{}, ''],
    [{ name: '  ' }, nameText],
    [{ name: ` ${'名'.repeat(160)} ` }, ''],
    [{ name: '名'.repeat(161) }, nameText],
    [{ companyName: `${'企'.repeat(160)} ` }, '企业或联系人名称不能超过160个字符。'],
    [{ intention: '需'.repeat(1000) }, ''],
    [{ sourceNote: '源'.repeat(501) }, '需求摘要最多1000字，来源说明最多500字。'],
  ])('passes or is told what is wrong (%#)', (change, text) => {
    expect(validateLeadFields({ ...fields, ...change })).toBe(text);
  });

  // The third row has a contact of one space, which trims to nothing and leaves the role without a
  // person.
  it.each([
    ['', '', '', '客户名称需填写1至160个字符。'],
    ['云杉', '名'.repeat(161), '采购', '联系人姓名或业务角色超过长度限制。'],
    ['云杉', ' ', '采购', '填写业务角色时，请同时填写联系人姓名。'],
    ['云杉', '钱文博', '采购', ''],
  ])('does so for a conversion too (%#)', (customer, contact, role, text) => {
    expect(validateLeadConversion(customer, contact, role)).toBe(text);
  });
});

// A 409 joins all three parts, a 404 without data shows only the refusal, and the message of a 500
// is not shown.
it.each([
  [
    { data: { message: '线索已被转化', traceId: 'lead-trace-1' }, status: 409 },
    '线索或任务状态已变化，请刷新后重新确认。原因：线索已被转化。（诊断编号：lead-trace-1）',
  ],
  [{ data: {}, status: 404 }, '当前对象或权限已变化，请刷新范围后继续。'],
  [
    { data: { message: 'Internal error' }, status: 500 },
    '操作未完成，请核对网络、权限及最新状态。',
  ],
  [undefined, '操作未完成，请核对网络、权限及最新状态。'],
])('a failure names state, reason and diagnosis (%#)', (response, text) => {
  // A row without a response becomes a plain `Error`, which has no status to read.
  const failure = response
    ? new HttpFailure('ERR_BAD_RESPONSE', { ...response, headers: new Headers() })
    : new Error('Another lead was answered');
  expect(describeLeadFailure(failure)).toBe(text);
});

it('offers what state and flags of the lead allow', () => {
  // Marks a dangerous entry with "!", so the lists below check the red ones too.
  const labelsOf = (
    status: LeadStatus,
    control: Partial<LeadControl>,
    actions: LeadActionFlags,
    convertedCustomerId?: string,
  ) =>
    leadRowActions({
      actions,
      control: { deleted: false, enabled: true, ...control },
      lead: { convertedCustomerId, status } as LeadRecord['lead'],
    }).map(({ danger, label }) => (danger ? `${label}!` : label));

  // `edit` is on but adds no entry, because the menu's table of mutations has none for it.
  expect(
    labelsOf('NEW', {}, { delete: true, disqualify: true, edit: true, qualify: true }),
  ).toEqual(['查看来源', '线索跟进', '确认有效', '淘汰!', '删除!']);
  // Being deleted hides the follow-up entry even though the status is still open.
  expect(labelsOf('NEW', { deleted: true }, { restore: true })).toEqual(['查看来源', '恢复']);
  expect(labelsOf('CONVERTED', { enabled: false }, {}, 'c1')).toEqual(['查看来源', '查看客户']);
});

it('keeps request ids by tenant and user', () => {
  expect(leadOperationScope('1001', '2001')).toBe('corvane-crm.lead-operation:1001:2001');
  // A missing tenant gives null rather than a key containing "undefined", which users of different
  // tenants could share.
  expect(leadOperationScope(undefined, '2001')).toBeNull();
});
