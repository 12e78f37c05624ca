/*
 * Reads a project's tasks on the phone, where the task page needs a project first: once by way of
 * the project list and once by a direct link to a single task.
 */
import { projectBook } from '../gateway/services/projects/project-book';
import { expect, phone, staff, test } from './fixtures';
import { button, title } from './questions';

test.use(phone);

test('the tasks of a project are read by way of the project, also after a lost network', async ({
  context,
  gateway,
  page,
  signIn,
}) => {
  await signIn('manager');
  await page.goto('/#/projects/tasks');
  await expect(page.getByText('请从项目进入，查看该项目的任务。')).toBeVisible();
  await button(page, '前往项目').click();
  await expect(title(page, '项目')).toBeVisible();
  const project = page.getByRole('article').filter({ hasText: '南沙港智能仓储改造' });
  await expect(project).toContainText('项目管理员');

  // Cut before the tasks are asked for, so that their first loading fails and the page has to
  // offer a retry.
  await context.setOffline(true);
  await project.getByRole('button', { name: /^查看任务/ }).click();
  await expect(button(page, '重试')).toBeVisible();
  await context.setOffline(false);
  // The retry has to load the chosen project's tasks without going back to the list.
  await button(page, '重试').click();
  await expect(page.getByText('项目：南沙港智能仓储改造')).toBeVisible();
  const waiting = page.getByRole('article').filter({ hasText: '港口堆场网络割接演练' });
  await expect(waiting).toContainText('前置未完成（1项）');

  // As its notification asks for it
  const found = gateway
    .part(projectBook)
    .of(staff.manager)
    .find(({ name }) => name === '南沙港智能仓储改造');
  const task = found?.tasks.find((one) => one.title === '港口堆场网络割接演练');
  await page.goto(`/#/projects/tasks?projectId=${found?.id}&taskId=${task?.id}`);
  // The task id in the address narrows the list to that one task and shows up as a condition that
  // can be removed.
  await expect(page.getByRole('article')).toHaveCount(1);
  await expect(waiting).toBeVisible();
  await button(page, '移除条件：指定记录').click();
  // With the condition gone the other tasks of the project return, which shows that the link had
  // not dropped the project.
  await expect(page.getByRole('article')).not.toHaveCount(1);
});
