/*
 * Drives the desktop task list in a browser against a gateway whose stored tasks the tests can
 * read and change directly. Each journey signs in, works through the page by its visible labels,
 * and checks how the page copes when a record changes behind its back or an answer fails to
 * arrive. A failure has to be set before the press that sends the matching request, and a task has
 * to be in the book before it can be looked up by title.
 */
import type { Gateway } from '../gateway/core/types';
import { taskBook } from '../gateway/services/office-tasks/task-book';
import { expect, staff, test } from './fixtures';
import { button, dialog, field, row } from './questions';

const path = '/#/office/tasks';
const quotation = '核对华东区报价单';

/**
 * Searches the sales user's own tasks by exact title and hands back the book as well, so a test
 * can change the record it found. It throws when there is no match, so a wrong title fails here
 * and not later as a puzzling page error.
 */
function taskCalled(gateway: Gateway, wanted: string) {
  const book = gateway.part(taskBook);
  const task = book.of(staff.sales.id).find(({ title }) => title === wanted);
  if (!task) throw new Error(`No task ${wanted}`);
  return { book, task };
}

test('what a colleague or another window changed meanwhile takes no typed text', async ({
  gateway,
  page,
  signIn,
}) => {
  const { book, task } = taskCalled(gateway, quotation);
  await signIn('sales');
  await page.goto(path);
  await row(page, quotation).getByRole('button', { name: '编辑' }).click();
  const form = dialog(page, '编辑任务');
  await field(page, '任务说明').fill('按新价目表逐项核对');
  // Both fields change in the book although just the description was typed: the untouched title
  // must take the new value, while the typed description must win over the stored empty one.
  const { description: _, ...rest } = task;
  book.change(task, { ...rest, description: '', title: '核对华东区新报价单' });
  await button(page, '保存').click();
  await expect(form.getByText(/^已载入最新任务，您填写的内容仍在/)).toBeVisible();
  await expect(field(page, '任务标题')).toHaveValue('核对华东区新报价单');
  await expect(field(page, '任务说明')).toHaveValue('按新价目表逐项核对');

  // A completed task can no longer be edited, so this save is refused instead of merged, and the
  // typed text must survive that too.
  book.complete(task, staff.sales);
  await button(page, '保存').click();
  await expect(form.getByText(/^任务已变更或进入终态。/)).toBeVisible();
  await expect(field(page, '任务说明')).toHaveValue('按新价目表逐项核对');
  await form.getByRole('button', { name: '取消' }).click();
  await dialog(page, '放弃尚未保存的任务内容？').getByRole('button', { name: '确认' }).click();
  await expect(form).toBeHidden();
});

test('a task due today goes to a colleague, with its reminder', async ({
  browser,
  gateway,
  page,
  server,
  signIn,
}) => {
  const { task } = taskCalled(gateway, quotation);
  await signIn('sales');
  await page.goto(path);
  await row(page, quotation).getByRole('button', { name: '委派' }).click();
  await page.getByRole('combobox', { name: '任务接收人' }).click();
  await page.getByRole('option', { name: staff.colleague.name }).click();
  // The handover takes effect and just its answer is lost, so the second press on confirm repeats
  // a request already carried out and must still end in success.
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: /delegate$/ });
  await button(page, '确认').click();
  await expect(page.getByText(/^结果未确认，填写的内容仍在。/)).toBeVisible();
  await button(page, '确认').click();
  await expect(page.getByText('任务已交接，可由接收人在“我的任务”处理')).toBeVisible();
  await expect(row(page, quotation)).toHaveCount(0);
  await page.goto(`${path}?taskId=${task.id}`);
  await expect(page.getByText(/^任务不存在或已无权访问，请刷新列表。/)).toBeVisible();

  // A context of its own keeps the colleague's session apart from the sales one, which stays open
  // in the first page.
  const context = await browser.newContext({ baseURL: server.origin });
  const other = await context.newPage();
  await other.clock.install({ time: gateway.clock.now() });
  await signIn('colleague', other);
  await other.goto('/#/office/reminders');
  const reminders = row(other, quotation);
  await expect(reminders).toHaveCount(2);
  await reminders.last().getByRole('button', { name: '查看任务' }).click();
  const drawer = dialog(other, '任务详情');
  await expect(drawer.getByText(quotation).first()).toBeVisible();
  await drawer.getByRole('button', { exact: true, name: '完成' }).click();
  await button(other, '确认').click();
  await expect(other.getByText('任务状态已更新')).toBeVisible();
  await other.goBack();
  await expect(reminders).toHaveCount(1);
  await context.close();
});

test('a lost answer makes one task, and a link opens it as often as it is followed', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('sales');
  await page.goto(path);
  // The list is narrowed to completed tasks first, so finding the new open task in it after saving
  // shows that the filter did not hide it.
  await page.getByRole('combobox', { name: '任务状态' }).click();
  await page.getByRole('option', { name: '已完成' }).click();
  await button(page, '新建任务').click();
  await button(page, '保存').click();
  await expect(field(page, '任务标题')).toBeFocused();
  await page.keyboard.type('预订客户晚餐');
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: /office-tasks$/ });
  await button(page, '保存').click();
  await expect(field(page, '任务标题')).toBeDisabled();
  await button(page, '核对结果').click();
  await expect(page.getByText('任务已保存')).toBeVisible();
  await expect(row(page, '预订客户晚餐')).toHaveCount(1);

  const { task } = taskCalled(gateway, '预订客户晚餐');
  const drawer = dialog(page, '任务详情');
  // Closing the drawer also takes the task id out of the address. Without that, the second visit
  // would go to the address already open and the drawer might stay shut.
  for (const time of ['first', 'second']) {
    await test.step(`${time} time`, async () => {
      await page.goto(`${path}?taskId=${task.id}`);
      await drawer.getByRole('button', { name: '关闭' }).click();
      await expect(drawer).toBeHidden();
      await expect(page).toHaveURL(/tasks$/);
    });
  }

  await row(page, '预订客户晚餐').getByRole('button', { name: /^查看/ }).click();
  await button(page, '新建子任务').click();
  await field(page, '任务标题').fill('确认忌口');
  // Unlike the lost answer above, this 503 leaves nothing stored, so the lookup reports that and
  // the form can be edited and sent again.
  gateway.fail({ kind: 'status', method: 'POST', path: /subtasks$/, status: 503 });
  await button(page, '保存').click();
  await button(page, '核对结果').click();
  await expect(page.getByText(/^已核对：没有保存。/)).toBeVisible();
  await field(page, '任务标题').fill('确认忌口与人数');
  await button(page, '保存').click();
  await expect(drawer.getByText('共 1 项，进行中 1 项')).toBeVisible();
  await row(page, '确认忌口与人数').getByRole('button', { name: '完成子任务' }).click();
  await expect(dialog(page, '完成任务')).toBeVisible();
  await page.keyboard.press('Escape');
  await row(page, '确认忌口与人数').getByRole('button', { name: '完成子任务' }).click();
  await button(page, '确认').click();
  await expect(drawer.getByText('共 1 项，进行中 0 项')).toBeVisible();
});
