/*
 * Checks the labels, times, lanes and prerequisites of projects on small literal inputs. The time
 * cases go from typed text to an instant and back, so they hold in whatever zone the tests run.
 */
import { expect, it } from 'vitest';

import {
  filterDependencyCandidates,
  formatProjectDateTime,
  fromProjectDateTimeInput,
  groupTasksByStatus,
  projectLabel,
  toProjectDateTimeInput,
} from './project-rules';
import type { ProjectTaskRow, ProjectTaskStatus } from './project-tasks';

it('names codes of every kind, and leaves unknown ones alone', () => {
  // Every object inherits a `constructor`, so a lookup without the own-key check would find a
  // function.
  expect(['ACTIVE', 'DOING', 'TRASH', 'TRASHED', 'constructor'].map(projectLabel)).toEqual([
    '进行中',
    '进行中',
    '移入回收站',
    '回收站',
    'constructor',
  ]);
});

it('shows and reads times on the clock of the device', () => {
  expect(['', 'soon'].map(formatProjectDateTime)).toEqual(['无', '无']);
  const instant = fromProjectDateTimeInput('2026-12-22T18:05') ?? '';
  // The last digit of the day stays open: 18:05 on the 22nd is already the 23rd in UTC for zones
  // far enough west.
  expect(instant).toMatch(/^2026-12-2\dT.*\.000Z$/);
  expect(toProjectDateTimeInput(instant)).toBe('2026-12-22T18:05');
  expect(formatProjectDateTime(instant)).toBe('2026年12月22日 18:05');
  expect([toProjectDateTimeInput('soon'), fromProjectDateTimeInput('')]).toEqual(['', null]);
  // A day that February lacks must be refused, not rolled over into March.
  expect(() => fromProjectDateTimeInput('2026-02-30T10:00')).toThrow('请核对起止时刻。');
});

it('has a lane for the recycle bin only while something lies in it', () => {
  const row = (status: ProjectTaskStatus) => ({ task: { status } }) as ProjectTaskRow;
  expect(groupTasksByStatus([]).map(({ status }) => status)).toEqual([
    'TODO',
    'DOING',
    'DONE',
    'CANCELLED',
  ]);
  const lanes = groupTasksByStatus([row('TRASHED'), row('DOING')]);
  expect(lanes.map(({ rows }) => rows.length)).toEqual([0, 1, 0, 0, 1]);
});

it('offers no task as a prerequisite that waits for the edited one already', () => {
  const task = (id: string, ...dependencies: string[]) =>
    ({ dependencies, id, status: 'TODO', title: id }) as const;
  // Here a waits for b and b for c, x and y wait for each other, and y also names a task that is
  // not in the list.
  const tasks = [task('a', 'b'), task('b', 'c'), task('c'), task('x', 'y'), task('y', 'x', 'gone')];
  const offered = (taskId?: string) =>
    filterDependencyCandidates(tasks, taskId)
      .map(({ id }) => id)
      .join('');
  // For c, both a and b drop out because they lead to it; the loop of x and y must still come to
  // an end.
  expect([offered(), offered('a'), offered('c')]).toEqual(['abcxy', 'bcxy', 'xy']);
});
