/*
 * Runs the desktop tasks page against a gateway to check two flows: the assistant drafting and
 * saving a task through the page's surface, and browser history moving between task details. The
 * steps within each test build on one another, so their order matters.
 */
import { expect, test } from 'vitest';

import { staff } from '@gateway/core/people';
import { taskBook } from '@gateway/services/office-tasks/task-book';

import { pickAgentSurface } from '@/records/page-bridge';
import { openPage } from '@/testing/open-page';
import { button, dialog, field } from '@/testing/questions';

import TasksPage from './TasksPage.vue';

const path = '/office/tasks';

test('the assistant drafts a task, but not over what the user typed', async () => {
  const { gateway } = await openPage(TasksPage, { path });
  const surface = pickAgentSurface(path, 'office.tasks');
  if (!surface) throw new Error('The page lets no assistant in');
  // The surface is busy while the list loads, so the commands wait for that to end.
  await expect.poll(() => surface.isBusy?.()).toBe(false);

  // No form is open yet, so there is nothing to fill.
  expect(await surface.fillFormDraft?.({ title: '年会' })).toMatchObject({ ok: false });
  expect(await surface.triggerToolbar?.('OPEN_CREATE_DRAWER')).toMatchObject({ ok: true });
  // 30 February does not exist and TOP is no priority. The priority is dropped and missing from
  // the highlighted keys, while the faulty due time is kept in the form and reported.
  expect(
    await surface.fillFormDraft?.({ dueAt: '2035-02-30T09:00', priority: 'TOP', title: '年会' }),
  ).toMatchObject({
    highlightedKeys: ['dueAt', 'title'],
    ok: false,
    validationErrors: { form: '请选择有效截止时间' },
  });
  // An empty string is a value too: it clears the bad due time and leaves the title from the call
  // before.
  await surface.fillFormDraft?.({ dueAt: '' });
  const requestId = crypto.randomUUID();
  const saved = await surface.saveNewDraftRecord?.(requestId);
  expect(saved).toMatchObject({ ok: true, summary: '已新建个人待办任务：年会' });
  const book = gateway.part(taskBook);
  expect(book.of(staff.sales.id)[0]).toMatchObject({ id: saved?.recordId, title: '年会' });

  // Another browser of the user carries out the same plan.
  await surface.triggerToolbar?.('OPEN_CREATE_DRAWER');
  await surface.fillFormDraft?.({ title: '年会' });
  // The same request id yields the same result, record id included, rather than a second task.
  expect(await surface.saveNewDraftRecord?.(requestId)).toEqual(saved);

  await button('新建任务').click();
  await field('任务标题').fill('我自己的安排');
  expect(surface.getState()).toMatchObject({ dirtyDraft: true, formMode: 'create' });
  // Not awaited yet: the promise settles only after the question is answered, so awaiting it here
  // would hang the test.
  const opening = surface.triggerToolbar?.('OPEN_CREATE_DRAWER');
  const question = dialog().filter({ hasText: '放弃尚未保存的任务内容？' });
  await question.getByRole('button', { name: '取消' }).click();
  expect(await opening).toMatchObject({ ok: false });
  await expect.element(field('任务标题')).toHaveValue('我自己的安排');
});

test('back from a task that a link opened leads to the one before, and then to the list', async () => {
  const { gateway, router } = await openPage(TasksPage, { path });
  const [first, second] = gateway.part(taskBook).of(staff.sales.id);
  const opened = (task = first) =>
    dialog('任务详情')
      .getByText(task?.title ?? '')
      .first();

  await router.push({ path, query: { taskId: first?.id } });
  await expect.element(opened()).toBeVisible();
  await router.push({ path, query: { taskId: second?.id } });
  await expect.element(opened(second)).toBeVisible();
  expect(router.currentRoute.value.query).toEqual({ taskId: second?.id });

  // Each push made its own history entry, so the first step back shows the first task and the
  // second leaves the bare list.
  router.back();
  await expect.element(opened()).toBeVisible();
  router.back();
  await expect.element(dialog('任务详情')).not.toBeInTheDocument();
});
