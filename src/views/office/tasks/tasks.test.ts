/*
 * Checks the pure task rules of desktop and phone side by side: faults, payloads, due states,
 * blocked actions and ownership. The shared form and task are never changed; each case spreads
 * them into a copy with its own differences.
 */
import { expect, it } from 'vitest';

import type { OfficeTask } from '@/api/office/office-tasks';

import {
  buildShanghaiOfficeTaskPayload,
  subtaskProgressPercent,
  validateOfficeTaskFields,
} from './mobile/tasks-mobile';
import {
  buildOfficeTaskPayload,
  canMaintainOfficeTask,
  emptyTaskForm,
  officeTaskActionBlockers,
  officeTaskTone,
  taskCommands,
} from './task-rules';

/**
 * The spaces around the title let the payload test show that it is trimmed.
 */
const form = { ...emptyTaskForm(), title: ' 核对报价 ' };
/**
 * The 20 seconds in the due time cannot be shown in a minute input, which is what the test of
 * untouched times relies on.
 */
const task: OfficeTask = {
  dueAt: '2025-03-01T01:30:20.000Z',
  id: 'task-1',
  ownerUserId: '7',
  priority: 'NORMAL',
  revision: 1,
  status: 'OPEN',
  title: '核对报价',
  updatedAt: '2025-02-01T00:00:00.000Z',
};

// Each row breaks exactly one rule, since the phone's faults must equal a list of one text. The
// 4001 spaces are refused because a description, unlike a title, is measured without trimming.
it.each([
  [{ title: '  ' }, '任务标题须为 1–200 个字符'],
  [{ title: '长'.repeat(201) }, '任务标题须为 1–200 个字符'],
  [{ description: ' '.repeat(4001) }, '任务说明不能超过 4000 个字符'],
  [{ dueAt: '2025-02-30T09:00' }, '请选择有效截止时间'],
])('refuses %j on both faces', (wrong, text) => {
  const faulty = { ...form, ...wrong };
  expect(() => buildOfficeTaskPayload(faulty)).toThrow(text);
  expect(Object.values(validateOfficeTaskFields(faulty))).toEqual([text]);
});

it('takes seconds on the phone alone, and sends the instant of the clock that is shown', () => {
  const dueAt = '2025-03-01T09:30:00';
  expect(() => buildOfficeTaskPayload({ ...form, dueAt })).toThrow('请选择有效截止时间');
  expect(validateOfficeTaskFields({ ...form, dueAt })).toEqual({});
  // 09:30 in Shanghai is eight hours ahead of UTC, hence 01:30Z.
  const sent = buildShanghaiOfficeTaskPayload({ ...form, dueAt: '2025-03-01T09:30' });
  expect(sent).toMatchObject({ dueAt: '2025-03-01T01:30:00.000Z', title: '核对报价' });
});

it.each([buildOfficeTaskPayload, buildShanghaiOfficeTaskPayload])(
  'leaves a due time that nobody touched as it is stored: %o',
  (build) => {
    // The tests' device is in Shanghai as well.
    const untouched = { ...form, dueAt: '2025-03-01T09:30' };
    expect(build(untouched, task).dueAt).toBe(task.dueAt);
    // Clearing the input differs from leaving it untouched: the stored time is dropped and null is
    // sent.
    expect(build({ ...form, dueAt: '' }, task).dueAt).toBeNull();
  },
);

// The clock stands at 08:00 on 2 March in Shanghai. The first time is 00:05 that same day, yet
// overdue comes before due today; 15:00Z is 23:00 that evening, and 16:00Z is already midnight of
// 3 March. Text that is no date parses to NaN, which is never less than now, so the task merely
// counts as open.
it.each([
  ['2025-03-01T16:05:00Z', '已逾期'],
  ['2025-03-02T15:00:00Z', '今天到期'],
  ['2025-03-02T16:00:00Z', '进行中'],
  ['soon', '进行中'],
  [null, '进行中'],
])('due at %s the task is %s', (dueAt, label) => {
  const morning = Date.parse('2025-03-02T00:00:00Z');
  expect(officeTaskTone({ dueAt, status: 'OPEN' }, morning).label).toBe(label);
  expect(officeTaskTone({ dueAt, status: 'COMPLETED' }, morning).label).toBe('已完成');
});

it('keeps a task with open subtasks open, and one with any subtask where it is', () => {
  // Both subtasks are closed, so only delegating stays blocked: it depends on the total, the other
  // two on the open count.
  const closed = { openCount: 0, total: 2 };
  expect(officeTaskActionBlockers(task, closed)).toEqual({
    cancel: '',
    complete: '',
    delegate: '含子任务的任务暂不能委派',
  });
  expect(officeTaskActionBlockers(task, { openCount: 1, total: 2 }).complete).not.toBe('');
  // For a subtask the parent id alone decides, and just one command comes out disabled.
  const ofSubtask = taskCommands({ ...task, parentTaskId: 'task-0' });
  expect(ofSubtask.filter(({ disabled }) => disabled)).toMatchObject([
    { hint: '子任务不能单独委派', key: 'delegate' },
  ]);
  expect([subtaskProgressPercent(3, 1), subtaskProgressPercent(0, 0)]).toEqual([67, 0]);
});

it('lets only a known owner change an open task', () => {
  expect(canMaintainOfficeTask(task, '7')).toBe(true);
  // The two empty ids are equal, so only the check for an empty user id refuses this.
  expect(canMaintainOfficeTask({ ...task, ownerUserId: '' }, '')).toBe(false);
  expect(canMaintainOfficeTask({ ...task, status: 'COMPLETED' }, '7')).toBe(false);
});
