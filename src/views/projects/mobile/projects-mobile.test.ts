/*
 * Checks which conditions the task list offers to different roles, and which texts pass as the id
 * of a project.
 */
import { expect, it } from 'vitest';

import type { ProjectMember, ProjectRole } from '@/api/projects/projects';

import { isProjectId, taskConditions } from './projects-mobile';

const member = (userId: string, role: ProjectRole): ProjectMember => ({
  department: '',
  name: userId,
  role,
  userId,
});

/**
 * Reduces each condition to its labels in one string, so a condition that is left out shortens the
 * array.
 */
function offered(role: ProjectRole, members: ProjectMember[], assignee = '') {
  return taskConditions({ members, role }, assignee).map((condition) =>
    'options' in condition ? condition.options.map(({ label }) => label).join(' ') : '',
  );
}

it('asks for tasks by what the reader may see of the project', () => {
  const statuses = '待开始 进行中 已完成 已取消';
  const team = [member('林若溪', 'OWNER'), member('赵一帆', 'VIEWER')];
  expect(offered('OWNER', team)).toEqual([`${statuses} 回收站`, '林若溪']);
  // With only a viewer there is nobody to assign, so the second condition is missing, not empty.
  expect(offered('VIEWER', [member('赵一帆', 'VIEWER')])).toEqual([statuses]);
  // Asked for before the project is known, or after leaving it
  expect(offered('MEMBER', team, '2009')[1]).toBe('林若溪 姓名暂不可用');
});

it('takes nothing else in an address for a project', () => {
  expect(isProjectId('9f79df58-DAFB-4a6a-8c27-8a2c5949a8db')).toBe(true);
  // The last text has the right 36 characters and fails on its slash alone.
  expect(['', '9f79df58', '9f79df58-dafb-4a6a-8c27-8a2c5949a8d/'].some(isProjectId)).toBe(false);
});
