/*
 * Pins down how task details follow their lines when these are moved, reworded or added, and which
 * plans are refused with which words.
 */
import { expect, it } from 'vitest';

import { carryDetails, emptyPlan, planFault } from './project-plan';

it('leaves the details of a task with its line', () => {
  const [survey, draft] = [
    { due: '2026-12-20T09:00', goal: '现场条件' },
    { due: '', goal: '技术参数' },
  ];
  const carried = (...lines: string[]) => carryDetails(lines, ['勘察', '方案'], [survey, draft]);
  expect(carried('方案', '勘察')).toEqual([draft, survey]);
  // Both lists have two lines, so the unknown 复勘 takes the details at its own index 0, while 方案 is
  // found by its text.
  expect(carried('复勘', '方案')).toEqual([survey, draft]);
  // Three lines against two leave a new line no place to inherit from, so it starts empty.
  expect(carried('勘察', '方案', '报价')).toEqual([survey, draft, { due: '', goal: '' }]);
});

it('takes one to five tasks that are not too long, without counting empty lines', () => {
  const fault = (tasks: string, name = '跟进项目') => planFault({ ...emptyPlan(), name, tasks });
  expect(fault('一\n\n 二 \r\n三\n四\n五\n')).toBe('');
  expect(fault('一\n二\n三\n四\n五\n六')).toBe('请填写一至五项初始任务。');
  // One character past the limit of 200.
  expect(fault('长'.repeat(201))).toBe('每项任务最多200字。');
  expect(fault('一', ' ')).toBe('请填写项目名称。');
});
