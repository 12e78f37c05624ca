/*
 * Checks that trying to view a project the user no longer belongs to takes its row off the list.
 */
import { expect, test } from 'vitest';

import { staff } from '@gateway/core/people';
import { seedId } from '@gateway/core/seed';
import { projectBook } from '@gateway/services/projects/project-book';

import { openPage } from '@/testing/open-page';
import { row } from '@/testing/questions';

import ProjectsPage from './ProjectsPage.vue';

test('a project that the user was taken out of leaves the list', async () => {
  const { gateway } = await openPage(ProjectsPage, { path: '/projects/list', user: staff.manager });
  const { project } = gateway.part(projectBook).own(seedId('project', 0), staff.manager);
  await expect.element(row(project.name)).toBeVisible();
  // Done after the row was seen, so its absence later cannot come from a list that lacked it from
  // the start. Nothing tells the page; the click does.
  project.members = project.members.filter(({ userId }) => userId !== staff.manager.id);
  await row(project.name).getByRole('button', { name: '查看' }).click();
  await expect.element(row(project.name)).not.toBeInTheDocument();
});
