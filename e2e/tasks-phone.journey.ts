/*
 * Plays the same kind of task journeys on a phone screen: making a task with a subtask, ticking
 * both off, handing one on, and leaving a half-filled sheet. The page is worked by button labels
 * that carry the task title, while the task book is read beside it to count what was really
 * stored. Counts are taken before an action and compared afterwards, so the tests do not depend on
 * how many tasks the gateway starts with.
 */
import { taskBook } from '../gateway/services/office-tasks/task-book';
import { expect, phone, staff, test } from './fixtures';
import { button, dialog, field } from './questions';

test.use(phone);

const path = '/#/office/tasks';

test('a task waits for its subtask, and both are ticked off', async ({ page, signIn }) => {
  await signIn('sales');
  await page.goto(path);
  // The list of other tasks makes room for the new one.
  await button(page, '已完成').click();
  await button(page, '新增任务').click();
  // The title is still empty here, which is below the lower limit of 1 character, so the form must
  // complain instead of saving.
  await button(page, '保存').click();
  await expect(page.getByText('任务标题须为 1–200 个字符').first()).toBeVisible();
  await field(page, '任务标题').fill('准备年会抽奖礼品');
  await button(page, '高').click();
  // A task may also have no due time again.
  await field(page, '截止时间').fill('2027-01-08 18:00');
  await button(page, '清除').click();
  await expect(field(page, '截止时间')).toHaveValue('');
  await button(page, '保存').click();
  await expect(page.getByText('任务已保存')).toBeVisible();

  await button(page, '查看：准备年会抽奖礼品').click();
  await button(page, '新增子任务').click();
  await field(page, '任务标题').fill('统计参加人数');
  await button(page, '保存').click();
  await expect(page.getByText('共 1 项，进行中 1 项').first()).toBeVisible();
  // The parent cannot be completed while a subtask is open. The detail page disables the button,
  // whereas the list lets it be pressed and answers with the reason, so both places are tried.
  await expect(button(page, '完成任务')).toBeDisabled();
  await page.getByRole('banner').getByRole('button', { name: /^返回/ }).click();

  await button(page, '完成任务：准备年会抽奖礼品').click();
  await expect(page.getByText('请先完成或取消全部子任务')).toBeVisible();
  await button(page, '完成子任务：统计参加人数').click();
  await expect(page.getByText('共 1 项，进行中 0 项').first()).toBeVisible();
  await page.getByRole('banner').getByRole('button', { name: /^返回/ }).click();
  await button(page, '完成任务：准备年会抽奖礼品').click();
  await expect(page.getByText('任务状态已更新').last()).toBeVisible();
  await expect(button(page, '查看：准备年会抽奖礼品')).toHaveCount(0);
  await button(page, '已完成').click();
  await expect(button(page, '查看：准备年会抽奖礼品')).toBeVisible();
});

test('lost answers: one task is made, completed and handed on once', async ({
  gateway,
  page,
  signIn,
}) => {
  const book = gateway.part(taskBook);
  // A function and not a value, because the book must be read afresh after each step.
  const titles = () => book.of(staff.sales.id).map(({ title }) => title);
  const lose = (method: string, path: RegExp) =>
    gateway.fail({ kind: 'lose-answer', method, path });
  await signIn('sales');
  await page.goto(path);
  const before = titles().length;

  await button(page, '新增任务').click();
  await field(page, '任务标题').fill('整理样机清单');
  lose('POST', /office-tasks$/);
  await button(page, '保存').click();
  await button(page, '刷新核对').click();
  await expect(page.getByText('任务已保存')).toBeVisible();
  // Exactly one more than before: the request whose answer was lost did store the task, and
  // looking it up must not store another.
  expect(titles()).toHaveLength(before + 1);

  lose('POST', /complete$/);
  await button(page, '完成任务：整理样机清单').click();
  await expect(page.getByText('任务状态已更新')).toBeVisible();

  const [task] = book.of(staff.sales.id).filter(({ title }) => title === '核对华东区报价单');
  await page.goto(`${path}?taskId=${task?.id}`);
  await button(page, '更多记录操作').click();
  await button(page, '委派').click();
  const sheet = dialog(page, '委派任务');
  await sheet.getByRole('button', { name: '确认委派' }).click();
  await expect(sheet.getByText('请选择已验证的部门成员')).toBeVisible();
  await sheet.getByRole('radio', { name: staff.colleague.name }).click();
  lose('POST', /delegate$/);
  await sheet.getByRole('button', { name: '确认委派' }).click();
  await sheet.getByRole('button', { name: '刷新核对' }).click();
  await expect(page.getByText('已核对：任务已委派')).toBeVisible();
  await expect(button(page, '新增任务')).toBeVisible();
  await expect(button(page, '查看：核对华东区报价单')).toHaveCount(0);
  // The task was taken from the book before the handover and is read again here, so this check
  // relies on the book updating that same object.
  expect(task?.ownerUserId).toBe(staff.colleague.id);
});

test('hasty taps complete one task, not the next one that takes its place', async ({
  gateway,
  page,
  signIn,
}) => {
  const book = gateway.part(taskBook);
  // Open subtasks would keep their parents from being completed, so they are closed first. They
  // count as completed from then on, which is why the starting count is taken later.
  for (const task of book.of(staff.sales.id)) {
    if (task.parentTaskId && task.status === 'OPEN') book.complete(task, staff.sales);
  }
  const done = () => book.of(staff.sales.id).filter(({ status }) => status === 'COMPLETED').length;
  await signIn('sales');
  await page.goto(path);
  const first = page.getByRole('button', { name: /^完成任务：/ }).first();
  // It stands still by now, and however slow the taps are, no time passes between them.
  await first.click({ trial: true });
  await page.clock.pauseAt(gateway.clock.now() + 60_000);
  // The locator finds whichever task is first at the moment of use, so the name is kept now to
  // check later that this very task has gone.
  const name = String(await first.getAttribute('aria-label'));
  const box = await first.boundingBox();
  // Taps a fixed point on the screen, 10 pixels inside the corner of the button, and not the
  // button itself. After the first task leaves, the same point may lie on the next task, which is
  // the mishap under test.
  const tap = () => page.touchscreen.tap((box?.x ?? 0) + 10, (box?.y ?? 0) + 10);
  const before = done();
  await tap();
  await tap();
  await expect(page.getByText('任务状态已更新')).toBeVisible();
  await expect(button(page, name)).toHaveCount(0);
  // This third tap comes after the task has left the list but with the clock still paused, so to
  // the page it follows the first two at once.
  await tap();
  await page.clock.resume();
  await button(page, '已完成').click();
  await expect(page.getByText(`共 ${before + 1} 条`, { exact: false })).toBeVisible();
  expect(done()).toBe(before + 1);
});

test('words typed into a sheet are not lost by Escape, a button or going back', async ({
  page,
  signIn,
}) => {
  await signIn('sales');
  await page.goto('/#/overview');
  await expect(page.getByRole('heading', { name: '先做什么' })).toBeVisible();
  await page.goto(path);
  await button(page, '查看：核对华东区报价单').click();
  await button(page, '更多记录操作').click();
  await button(page, '取消任务').click();
  const sheet = dialog(page, '取消任务');
  const reason = sheet.getByRole('textbox');
  await reason.fill('客户改了方案');
  const ways = [
    () => page.keyboard.press('Escape'),
    () => sheet.getByRole('button', { name: '取消' }).first().click(),
    () => page.goBack(),
  ];
  // Each way out must first ask, and staying must keep the words. The sheet has to be open again
  // for the next round, so the order of the ways does not matter.
  for (const leave of ways) {
    await leave();
    await button(page, '继续编辑').click();
    await expect(reason).toHaveValue('客户改了方案');
  }
  await page.keyboard.press('Escape');
  await button(page, '放弃修改').click();
  await expect(sheet).toBeHidden();
  await expect(button(page, '更多记录操作')).toBeFocused();
});
