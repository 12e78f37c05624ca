/*
 * Checks with one short transcript that denied promises and denied budgets yield no finding, while
 * plain statements beside them still do.
 */
import { expect, test } from 'vitest';

import { findingsIn } from './findings';

test('nobody is told to have promised or to need what was never said so', () => {
  const { actions, facts } = findingsIn(
    [
      { role: 'SALES', text: '您好，我是小林。我们不能保证下周发给您。周五前把报价发给您。' },
      { role: 'CUSTOMER', text: '今年没有预算，需要一份报价。' },
    ],
    [],
  );
  expect(actions.map(({ title }) => title)).toEqual([
    '落实承诺：周五前把报价发给您',
    '就沟通结果书面回复客户并约定下次联系',
  ]);
  expect(facts.map(({ field, value }) => [field, value])).toEqual([['need', '需要一份报价']]);
});
