/*
 * These tests hold the rules for an opportunity's fields, for moving it to another stage and for
 * the evidence that a stage asks for. The field and stage rules come from one module and the gate
 * rules from another, and both are called directly without mocks. Valid data serves as the base
 * and a case changes a little of it, so a failure points to one rule.
 */
import { expect, test } from 'vitest';

import type { OpportunityStage } from './opportunity-records';
import { findOpportunityFault, validateStageChange } from './opportunity-rules';
import {
  emptyStageEvidence,
  stageFileSlots,
  stageRequirementSummary,
  validateStageEvidence,
} from './stage-gate-rules';

/**
 * Each value sits at an edge that must still pass: small letters, blanks around the amount, and a
 * name of exactly 160 characters.
 */
const valid = {
  currency: 'usd',
  expectedAmount: ' 12.5 ',
  expectedCloseDate: '2026-12-20',
  name: 'x'.repeat(160),
};

// With two faults the name is reported, as it is checked first. 2026-12-01 passes because it is
// the stored date, while 2026-12-02, just as overdue, does not. Eighteen digits are one too many.
test.each<[Partial<typeof valid>, string | undefined]>([
  [{}, undefined],
  [{ expectedAmount: '007' }, undefined],
  [{ expectedCloseDate: '2026-12-01' }, undefined],
  [{ name: 'x'.repeat(161) }, 'name'],
  [{ expectedAmount: '', name: '  ' }, 'name'],
  ...['0.00', '12.', '1.234', '-1', '1,000', '1'.repeat(18)].map(
    (expectedAmount): [object, string] => [{ expectedAmount }, 'expectedAmount'],
  ),
  ...['US', 'US1', '人民币'].map((currency): [object, string] => [{ currency }, 'currency']),
  ...['2026-12-02', '2027-02-30', ''].map((expectedCloseDate): [object, string] => [
    { expectedCloseDate },
    'expectedCloseDate',
  ]),
])('the fields %o are at fault in %s', (changed, field) => {
  // Today is passed in as 2026-12-18, so the results do not depend on the clock.
  const fault = findOpportunityFault({ ...valid, ...changed }, '2026-12-01', '2026-12-18');
  expect(fault?.field).toBe(field);
});

test('only an offered stage is taken, an end only with its reason', () => {
  const record = { availableStages: ['PROPOSAL', 'LOST'] as OpportunityStage[], canEdit: true };
  expect(validateStageChange(record, 'PROPOSAL', '')).toBe('');
  expect(validateStageChange(record, 'PROPOSAL', 'x'.repeat(501))).toMatch(/500/);
  expect(validateStageChange(record, 'LOST', '  ')).toMatch(/必须填写原因/);
  // The reason is fine here; WON fails because the record does not offer it.
  expect(validateStageChange(record, 'WON', '签约')).toMatch(/当前允许/);
  expect(validateStageChange({ ...record, canEdit: false }, 'LOST', '预算')).toMatch(/当前允许/);
});

const gates = {
  requireApprovedContract: false,
  requireDemandAttachment: false,
  requireDemandDetails: false,
  requireNegotiationDetails: false,
  requireQuotationAttachment: false,
  requireRevisedQuotation: false,
  requireSolutionAttachment: false,
};

// A setting that is undefined counts as required, and so do missing settings as a whole; only
// false lifts a requirement. The file slot is still offered then, as the first case shows.
test.each([
  ['QUALIFICATION', gates, ['demandFileId'], '可直接推进'],
  [
    'QUALIFICATION',
    { ...gates, requireDemandAttachment: undefined },
    ['demandFileId'],
    '需关联需求确认单',
  ],
  ['PROPOSAL', undefined, ['solutionFileId', 'quotationFileId'], '需关联方案附件与报价单附件'],
  ['NEGOTIATION', undefined, ['revisedQuotationFileId'], '需关联变更后的报价单，需填写谈判内容'],
  ['WON', gates, [], '需填写原因'],
  ['LOST', undefined, [], '需填写失单原因；结束后资料只读'],
] as const)('%s under %o shows %o and says %s', (stage, settings, slots, summary) => {
  expect(stageFileSlots(stage, settings)).toEqual(slots);
  expect(stageRequirementSummary(stage, settings)).toBe(summary);
});

test('evidence: blanks do not count as text, length counts for every stage', () => {
  const evidence = emptyStageEvidence();
  const faults = (stage: OpportunityStage, changed: Partial<typeof evidence>) =>
    Object.keys(validateStageEvidence(stage, { ...evidence, ...changed }, undefined));
  // Nine characters with a blank and two line breaks after them are 12 long and yet too short. The
  // six below, with five blanks between them, are 11 long and enough: blanks inside count, those
  // at the end do not.
  expect(faults('QUALIFICATION', { demandDetails: '一二三四五六七八九 \n\n' })).toEqual([
    'demandDetails',
    'demandFileId',
  ]);
  expect(
    faults('QUALIFICATION', { demandDetails: '一 二 三 四 五 六', demandFileId: '1' }),
  ).toEqual([]);
  // LOST asks for no demand details, but a text over the limit is still a fault.
  expect(faults('LOST', { demandDetails: 'x'.repeat(4001) })).toEqual(['demandDetails']);
  expect(faults('WON', {})).toEqual(['approvedContractId']);
});
