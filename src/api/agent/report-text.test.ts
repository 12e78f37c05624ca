/*
 * Pins down how report codes become words: which lines are rewritten, and what happens to codes
 * without a label.
 */
import { expect, it } from 'vitest';

import { describeEvidence, localizeReportText } from './report-text';

it.each([
  ['范围：SELF\n范围：SELF（本周）', '范围：本人\n范围：SELF（本周）'],
  ['- FOLLOW_UP_COUNT：3\n- NO_SUCH_CODE：3', '- 跟进次数：3\n- NO_SUCH_CODE：3'],
  [
    '- CONTRACT_APPROVAL：0\n- CONTRACT_APPROVAL_PENDING：1',
    '- 待我审批的合同：0\n- 我提交的待审批合同：1',
  ],
  ['说明 - FOLLOW_UP_COUNT：3', '说明 - FOLLOW_UP_COUNT：3'],
  ['目标 5，完成率 ，暂估\n目标 5，完成率 ', '目标 5，完成率 —，暂估\n目标 5，完成率 —'],
  ['目标 5，完成率 60%', '目标 5，完成率 60%'],
])('puts the codes of a report into words: %j', (text, shown) => {
  expect(localizeReportText(text)).toBe(shown);
});

it('names where a fact comes from; an unknown code stands for itself', () => {
  expect(describeEvidence('TODO_SNAPSHOT', 'POOL_RISK')).toBe('十类待办快照 · 公海滞留风险');
  // Every plain object inherits `toString`, so a lookup without the own-key check would find a
  // function instead of falling back to the code.
  expect(describeEvidence('SALES_METRIC', 'toString')).toBe('销售指标 · toString');
});
