/*
 * Runs the tasks page in a browser against the gateway's seeded projects. The first two tests
 * drive it through the assistant's surface, once up to a save whose answer is lost and once
 * against input the user has typed. The last one walks the board by keyboard. The steps within a
 * test build on each other, so their order matters.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { Locator } from 'vitest/browser';

import { staff } from '@gateway/core/people';
import { seedId } from '@gateway/core/seed';
import { projectBook } from '@gateway/services/projects/project-book';

import { isAgentNavigating, pickAgentSurface } from '@/records/page-bridge';
import { openPage } from '@/testing/open-page';
import { button, dialog, field } from '@/testing/questions';

import ProjectTasksPage from './ProjectTasksPage.vue';

const path = '/projects/tasks';
const [warehouse, fair] = [seedId('project', 0), seedId('project', 1)];

test('the assistant chooses a project and drafts a task there, once', async () => {
  const { gateway, router } = await openPage(ProjectTasksPage, { path, user: staff.manager });
  const surface = pickAgentSurface(path, 'projects.tasks');
  if (!surface) throw new Error('The page lets no assistant in');
  const changes: boolean[] = [];
  // Notes for each navigation whether it counted as the assistant's own.
  router.afterEach(() => void changes.push(isAgentNavigating()));
  const settle = () => expect.poll(() => surface.isBusy?.()).toBe(false);

  // No project is chosen yet, so the drawer for a new task is refused.
  expect(await surface.triggerToolbar?.('OPEN_CREATE_DRAWER')).toMatchObject({ ok: false });
  const chosen = await surface.selectEntityRef?.('projectId', '南沙港');
  expect(chosen).toMatchObject({ selected: { id: warehouse }, status: 'SELECTED' });
  // As if the user had gone elsewhere, it would end the assistant's plan.
  expect(changes).toEqual([true]);
  // The change of project sets the list loading, so the test waits until the surface is idle
  // before the next command.
  await settle();

  expect(await surface.triggerToolbar?.('OPEN_CREATE_DRAWER')).toMatchObject({ ok: true });
  expect(await surface.selectEntityRef?.('assigneeUserId', '思远')).toMatchObject({
    selected: { id: staff.colleague.id },
  });
  // Due on 2 January but starting on the 3rd: the draft is refused, yet the values stay in the
  // form. That is why emptying `startAt` alone is enough to mend it below.
  const filled = { dueAt: '2030-01-02T09:00', startAt: '2030-01-03T09:00', title: '补货' };
  expect(await surface.fillFormDraft?.(filled)).toMatchObject({
    ok: false,
    validationErrors: { dueAt: '到期时刻不能早于计划开始时刻' },
  });
  await surface.fillFormDraft?.({ startAt: '' });
  // The task is written but the page never hears of it, so the save has to be reported as
  // unconfirmed.
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: /\/tasks$/ });
  expect(await surface.saveNewDraftRecord?.()).toEqual({
    error: '项目任务保存未确认，请刷新核对',
    ok: false,
  });
  // Neither a look at the list nor another try writes it a second time.
  await surface.triggerToolbar?.('REFRESH');
  expect(await surface.saveNewDraftRecord?.()).toMatchObject({ ok: false });
  await button('刷新核对').click();
  await expect.element(dialog('新增项目任务')).not.toBeInTheDocument();
  // The gateway's own book is counted, since the page could hide a duplicate.
  const { project } = gateway.part(projectBook).own(warehouse, staff.manager);
  expect(project.tasks.filter(({ title }) => title === '补货')).toHaveLength(1);
});

test('what the user typed keeps the assistant from another project', async () => {
  const { router } = await openPage(ProjectTasksPage, {
    path,
    query: { projectId: fair },
    user: staff.manager,
  });
  const surface = pickAgentSurface(path, 'projects.tasks');
  await button('新增').click();
  await field('任务名称').fill('我自己的安排');
  // Not awaited here: the choice stays pending until the question below is answered, so waiting
  // for it now would hang.
  const choosing = surface?.selectEntityRef?.('projectId', '南沙港');
  const question = dialog().filter({ hasText: '任务资料尚未保存，确定放弃修改？' });
  await question.getByRole('button', { name: '取消' }).click();
  // The project does exist; this status is also how the surface reports that the user kept their
  // input.
  expect(await choosing).toMatchObject({ status: 'NOT_FOUND' });
  expect(router.currentRoute.value.query.projectId).toBe(fair);
  await expect.element(field('任务名称')).toHaveValue('我自己的安排');
});

test('the board is one stop of the Tab key; arrows go through its tasks', async () => {
  await openPage(ProjectTasksPage, { path, query: { projectId: warehouse }, user: staff.manager });
  await button('切换看板').click();
  const lane = (name: string) => page.getByRole('region', { name }).getByRole('article');
  const step = (task: Locator, name: string) => task.getByRole('button', { exact: true, name });
  const [first, below] = [lane('待开始').first(), lane('待开始').nth(1)];
  await expect.element(first).toBeVisible();
  (step(first, '查看').element() as HTMLElement).focus();
  // Right leads from 查看 to 编辑 in the same task, and down keeps that position in the task below.
  await userEvent.keyboard('{ArrowRight}{ArrowDown}');
  await expect.element(step(below, '编辑')).toHaveFocus();
  // Nine presses are enough to run past the last button of the task and over the edge into another
  // lane.
  await userEvent.keyboard('{ArrowRight>9/}');
  expect(document.activeElement?.closest('section')?.ariaLabel).not.toBe('待开始');
  // One Tab from the middle of the board must leave it, not stop at the next button.
  await userEvent.keyboard('{Tab}');
  expect(document.activeElement?.closest('article')).toBeNull();
});
