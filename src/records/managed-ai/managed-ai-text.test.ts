/*
 * Pins down the wording of analysis texts by example: which codes, instants and notes are replaced
 * and which are left alone, how a draft falls into sections, and to whom an analysis is offered.
 * The tables give the input first and the expected result last.
 */
import { expect, it } from 'vitest';

import { isManagedAiPurposeAvailable } from '@/api/agent/managed-ai';
import type { ManagedAiPurpose, ManagedAiReferenceType } from '@/api/agent/managed-ai';

import { findingsOf, formatBasisText, formatManagedAiText } from './managed-ai-text';

// Near misses stand beside the matches. CALL_BACK and /CALL are no codes because of the character
// next to them, and a quoted “CALL” stays as it is. 02:03 in UTC becomes 10:03 in Shanghai, while
// an instant in month 13 is left as written.
it.each<[ManagedAiPurpose, string, string]>([
  ['CUSTOMER_SUMMARY', '状态：ACTIVE（活跃）', '状态：合作中'],
  ['CUSTOMER_SUMMARY', '客户状态为INACTIVE', '客户状态为已停用'],
  ['OPPORTUNITY_REVIEW', '已从QUALIFICATION进入PROPOSAL', '已从需求确认进入方案报价'],
  ['APPROVAL_EXPLANATION', 'TENANT：CONTRACT 3项', '本租户：合同 3项'],
  [
    'CUSTOMER_FOLLOWUP_ANALYSIS',
    'CALL、CALL_BACK、/CALL、“CALL”',
    '电话、CALL_BACK、/CALL、“CALL”',
  ],
  ['HELP', '见https://crm.example/CALL，或CALL', '见https://crm.example/CALL，或电话'],
  [
    'LEAD_FOLLOWUP_ANALYSIS',
    '2024-05-01T02:03:04Z联系，2024-13-01T02:03:04Z不是时间',
    '2024-05-01 10:03（北京时间）联系，2024-13-01T02:03:04Z不是时间',
  ],
  ['HELP', '未选定附件，附件正文未纳入本次分析。', '无附件'],
])('%s: %s', (purpose, text, shown) => {
  expect(formatManagedAiText(text, purpose)).toBe(shown);
});

it('names a follow-up in the basis without its id', () => {
  const text = '来源客户跟进 0f8fad5b-d9cb-469f-a165-70867728950e CALL：同意报价';
  expect(formatBasisText(text, 'CUSTOMER_SUMMARY')).toBe('来源客户跟进：电话：同意报价');
});

it('divides a draft by its headings, in the order of its purpose', () => {
  // Mixes the forms a draft may take: text before any heading, three styles of heading, one
  // unknown heading, two headings with nothing below, and one with its text on the same line.
  const draft = `先看这里
【下一步】
- 周五前回访
2. 1.5米的样品
【其他】
# 风险
[结论]
【客户画像】 制造企业`;
  // The unknown heading stays as an item of the section before it, and the empty sections 风险 and
  // 结论 vanish. 分析内容 has no place in the order of this purpose, so it comes last although it was
  // written first.
  expect(findingsOf(draft, 'CUSTOMER_FOLLOWUP_ANALYSIS')).toEqual([
    { items: ['制造企业'], title: '客户画像' },
    { items: ['周五前回访', '1.5米的样品', '【其他】'], title: '下一步' },
    { items: ['先看这里'], title: '分析内容' },
  ]);
  // 下一步 is dropped from a summary, and what remains is joined in the order of the draft.
  expect(findingsOf(draft, 'CUSTOMER_SUMMARY')).toEqual([
    { items: ['先看这里 制造企业'], title: '客户画像' },
  ]);
});

// A button counts only under a path that suits the reference. The confirmation of requirements
// also needs the path of follow-ups, though no button there.
it.each<[ManagedAiPurpose, ManagedAiReferenceType, Record<string, string[]>, boolean]>([
  ['CUSTOMER_SUMMARY', 'customer', { '/sales/customers': ['CRM_AI_CUSTOMER_SUMMARY'] }, true],
  ['CUSTOMER_SUMMARY', 'customer', { '/sales/leads': ['CRM_AI_CUSTOMER_SUMMARY'] }, false],
  [
    'REQUIREMENTS_CONFIRMATION',
    'customer',
    { '/sales/customers': ['CRM_AI_CUSTOMER_SUMMARY'] },
    false,
  ],
  [
    'REQUIREMENTS_CONFIRMATION',
    'customer',
    { '/sales/customers': ['CRM_AI_CUSTOMER_SUMMARY'], '/sales/follow-ups': [] },
    true,
  ],
  ['FOLLOWUP_DRAFT', 'lead', { '/sales/customers': ['CRM_AI_FOLLOWUP_DRAFT'] }, false],
  ['LEAD_FOLLOWUP_ANALYSIS', 'lead', { '/sales/leads': ['CRM_AI_FOLLOWUP_DRAFT'] }, true],
  [
    'LEAD_INTAKE_ANALYSIS',
    'lead-intake',
    { '/sales/inbound-sources': ['CRM_AI_LEAD_INTAKE_ANALYSIS'] },
    true,
  ],
  ['LEAD_INTAKE_ANALYSIS', 'lead', { '/sales/inbound': ['CRM_AI_LEAD_INTAKE_ANALYSIS'] }, false],
])('offers %s of a %s to who holds %o: %s', (purpose, referenceType, buttonsByPath, offered) => {
  const grant = {
    applicationCode: 'CORVANE_CRM',
    buttons: [],
    buttonsByPath,
    menus: [],
    paths: Object.keys(buttonsByPath),
  };
  expect(isManagedAiPurposeAvailable(grant, purpose, referenceType)).toBe(offered);
  // The same rights under another application's code must offer nothing, whatever the row expects.
  const foreign = { ...grant, applicationCode: 'OTHER' };
  expect(isManagedAiPurposeAvailable(foreign, purpose, referenceType)).toBe(false);
});
