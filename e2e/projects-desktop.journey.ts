/*
 * Leads projects and their tasks through the desktop pages and compares the tables, boards and
 * dialogs with the project book. The recurring case is a write whose answer is lost: the page does
 * not send it again by itself but offers a check, and the book must hold one record in the end.
 * Other tests change the book while a dialog is open, to see that a refusal keeps what the user
 * typed.
 */
import type { Locator, Page } from '@playwright/test';

import { seedId } from '../gateway/core/seed';
import { projectBook } from '../gateway/services/projects/project-book';
import { expect, staff, test } from './fixtures';
import { act, button, dialog, field, row } from './questions';

const warehouse = seedId('project', 0);
const fair = seedId('project', 1);

const openTasks = (page: Page, projectId = warehouse) =>
  page.goto(`/#/projects/tasks?projectId=${projectId}`);

/** Chooses one entry of a field that is not a plain list of the browser. */
async function choose(within: Locator, label: string, entry: string) {
  await within.getByRole('combobox', { name: label }).click();
  // The options are looked up on the whole page because the open list need not lie inside the
  // dialog. Names match in part, so `first` settles a case with several hits.
  await within.page().getByRole('option', { name: entry }).first().click();
}

test('a project is created once, gets its members, and is led through its life', async ({
  gateway,
  page,
  signIn,
}) => {
  // Reads all projects, also one in the recycle bin, so the record can still be found after its
  // row has gone.
  const projects = () =>
    gateway
      .part(projectBook)
      .all()
      .filter(({ name }) => name === '展厅布置');
  await signIn('sales');
  await page.goto('/#/projects/list');
  await button(page, '新增').click();
  const drawer = dialog(page, '新增项目');
  await drawer.getByRole('button', { name: '保存' }).click();
  await expect(drawer).toContainText('请填写项目名称，并核对日期先后。');
  await drawer.getByRole('textbox', { name: '项目名称' }).fill('展厅布置');

  // Set after the attempt without a name, right before the save it is meant for. The project is
  // stored and just the answer is missing, so a blind second save could create it twice.
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: '/crm-project/v1/projects' });
  await drawer.getByRole('button', { name: '保存' }).click();
  await expect(drawer).toContainText('操作结果未确认，请刷新核对版本和最新状态；不会自动重发。');
  // The check finds the stored project and closes the drawer as a normal save would.
  await drawer.getByRole('button', { name: '刷新核对' }).click();
  await expect(drawer).toBeHidden();
  await expect(row(page, '展厅布置')).toContainText('筹备中');
  expect(projects()).toHaveLength(1);

  await act(page, '展厅布置', '成员');
  const members = dialog(page, '成员');
  await choose(members, '成员', staff.colleague.name);
  await members.getByRole('button', { name: '保存成员' }).click();
  await expect(members).toContainText('成员已保存，名单与角色已更新。');
  await expect(members.getByRole('row').filter({ hasText: staff.colleague.name })).toContainText(
    '华东销售一部',
  );
  await page.keyboard.press('Escape');

  await act(page, '展厅布置', '移入回收站');
  const step = dialog(page, '移入回收站');
  await step.getByRole('button', { name: '确认移入回收站' }).click();
  await expect(step).toContainText('请填写本次操作原因。');
  await step.getByRole('textbox', { name: '操作说明' }).fill('并入年会');
  // The typed reason makes Escape ask first. Cancelling that question returns to the form with the
  // reason still in it, so the next press can confirm without typing again.
  await page.keyboard.press('Escape');
  const question = dialog(page, '资料尚未保存，确定放弃修改？');
  await question.getByRole('button', { name: '取消' }).click();
  await step.getByRole('button', { name: '确认移入回收站' }).click();
  await expect(row(page, '展厅布置')).toBeHidden();
  // Moved to the bin, not deleted: the row is hidden but the book keeps the project with its new
  // status.
  expect(projects()[0]).toMatchObject({ status: 'TRASHED' });
});

test('a task waits for the one before it, on the table and on the board', async ({
  page,
  signIn,
}) => {
  await signIn('manager');
  await openTasks(page, fair);
  const waiting = row(page, '确定样机与运输方案');
  await expect(waiting).toContainText('前置未完成（1项）');
  // The earlier task has to be started before it can be finished. The word serves as menu entry,
  // dialog title and end of the button's name: 开始 gives 确认开始.
  for (const step of ['开始', '完成']) {
    await act(page, '收集各展会的展位报价', step);
    await dialog(page, step)
      .getByRole('button', { name: `确认${step}` })
      .click();
    // The dialog must be gone before the next round reaches for the row beneath it.
    await expect(dialog(page, step)).toBeHidden();
  }
  // The count stays at one, since it counts the tasks before this one; what changes is that none
  // of them is open any more.
  await expect(waiting).toContainText('可推进（1项）');

  await button(page, '切换看板').click();
  const lane = page.getByRole('region', { name: '待开始' });
  // A click needs exactly one match, so this also requires that the lane offers a single task to
  // start.
  await lane.getByRole('button', { name: '开始' }).click();
  await dialog(page, '开始').getByRole('button', { name: '确认开始' }).click();
  await expect(page.getByRole('region', { name: '进行中' }).getByRole('article')).toContainText(
    '确定样机与运输方案',
  );

  await button(page, '选择项目').click();
  const picker = dialog(page, '选择项目');
  await picker.getByRole('row').filter({ hasText: '南沙港' }).getByText('选择').click();
  await expect(page.getByText('当前项目：南沙港智能仓储改造；')).toBeVisible();
  // The lanes are still there after the change of project, so the board stays chosen and shows the
  // tasks of the new one.
  await expect(page.getByRole('region', { name: '进行中' }).getByRole('article')).toHaveCount(3);
});

test('a new task survives a lost answer and a colleague who has just left the project', async ({
  gateway,
  page,
  signIn,
}) => {
  const book = gateway.part(projectBook);
  // The book hands out its live project, so `project.tasks` at the end includes what the page has
  // saved since.
  const { project } = book.own(warehouse, staff.everything);
  // Joined before the page is opened, so that the drawer offers this colleague as someone to take
  // the task.
  book.setMember(project, staff.everything, { role: 'MEMBER', userId: staff.newcomer.id });
  await signIn('manager');
  await openTasks(page);
  await button(page, '新增').click();
  const drawer = dialog(page, '新增项目任务');
  await drawer.getByRole('textbox', { name: '任务名称' }).fill('补订托盘');
  await choose(drawer, '负责人', staff.newcomer.name);

  // Taken out after being chosen. The open drawer does not know it yet, so the gateway is the one
  // to object when the task is saved.
  book.removeMember(project, staff.everything, staff.newcomer.id);
  await drawer.getByRole('button', { name: '保存' }).click();
  await expect(drawer).toContainText('原负责人已不能承担任务，请重新选择。');
  // The refusal concerns the person alone; the name of the task must not have to be typed again.
  await expect(drawer.getByRole('textbox', { name: '任务名称' })).toHaveValue('补订托盘');
  await choose(drawer, '负责人', staff.colleague.name);

  // Set after the refused save, so that it is the valid one which loses its answer.
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: /\/tasks$/ });
  await drawer.getByRole('button', { name: '保存' }).click();
  await expect(drawer).toContainText('操作结果未确认，请刷新核对最新状态；不会自动重发。');
  await drawer.getByRole('button', { name: '刷新核对' }).click();
  await expect(drawer).toBeHidden();
  await expect(row(page, '补订托盘')).toContainText(staff.colleague.name);
  expect(project.tasks.filter(({ title }) => title === '补订托盘')).toHaveLength(1);
});

test('a task keeps its comments and files, also those that were not sent', async ({
  gateway,
  page,
  signIn,
}) => {
  const task = '四向穿梭车首批 12 台到货验收';
  await signIn('sales');
  await openTasks(page);
  await act(page, task, '评论');
  const comments = dialog(page, '评论');
  const text = comments.getByRole('textbox', { name: '评论内容' });
  await text.fill('装箱单已核对');
  // Unlike the form for the recycle bin, this dialog closes without a question, because the unsent
  // comment is kept and is there when it opens again.
  await page.keyboard.press('Escape');
  await expect(comments).toBeHidden();
  await act(page, task, '评论');
  await expect(text).toHaveValue('装箱单已核对');
  await comments.getByRole('button', { name: '发送评论' }).click();
  await expect(comments.getByRole('listitem').last()).toContainText('装箱单已核对');
  // Once sent, the kept text has to go, or the next opening would offer the same comment again.
  await expect(text).toHaveValue('');
  await page.keyboard.press('Escape');

  await act(page, task, '附件');
  const files = dialog(page, '附件');
  const file = { buffer: Buffer.from('编号,数量\n'), mimeType: 'text/csv', name: '验收单.csv' };
  // The same content and media type under another ending, so the refusal must go by the file's
  // name.
  await files.getByLabel('选择文件').setInputFiles({ ...file, name: '验收单.numbers' });
  await expect(files).toContainText('不支持这种文件类型');
  await files.getByLabel('选择文件').setInputFiles(file);
  // Here the upload itself fails, unlike a lost answer: the check finds nothing stored, and
  // sending the file again is right.
  gateway.fail({ kind: 'status', method: 'POST', path: /attachments/, status: 503 });
  await files.getByRole('button', { name: '上传附件' }).click();
  await files.getByRole('button', { name: '刷新核对' }).click();
  await expect(files).toContainText('已核对：没有保存。');
  await files.getByRole('button', { name: '上传附件' }).click();
  const uploaded = files.getByRole('row').filter({ hasText: '验收单.csv' });
  // The wait begins before the click; begun afterwards it could miss the download.
  const download = page.waitForEvent('download');
  await uploaded.getByRole('button', { name: '下载' }).click();
  expect((await download).suggestedFilename()).toBe('验收单.csv');
  await page.keyboard.press('Escape');

  await button(page, '我的项目提醒').click();
  const reminders = dialog(page, '我的项目提醒');
  await expect(reminders).toContainText(`任务：${task}；提醒：即将到期`);
  await reminders.getByRole('button', { name: '标为已读' }).click();
  // Marking the one reminder as read leaves the list empty.
  await expect(reminders).toContainText('暂无本人到期提醒');
  await page.keyboard.press('Escape');

  await act(page, task, '评论');
  await text.fill('外包装已拍照');
  // Archived behind the open dialog, which still lets the user write. The gateway refuses the
  // comment, and the text has to outlive that refusal.
  gateway.part(projectBook).own(warehouse, staff.everything).project.status = 'ARCHIVED';
  await comments.getByRole('button', { name: '发送评论' }).click();
  await expect(comments.getByRole('alert')).toContainText('项目状态');
  await expect(text).toHaveValue('外包装已拍照');
});

test('a project is started from a lead, once, and tells its follow-ups how far it is', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('manager');
  await page.goto('/#/sales/leads?status=QUALIFIED');
  const lead = row(page, '湖州安吉家具产线改造咨询');
  await lead.getByRole('button', { name: '查看' }).click();
  const drawer = dialog(page, '线索详情');
  await drawer.getByRole('button', { name: '启动跟进项目' }).click();
  const plan = dialog(page, '核对初始跟进任务');
  // A line is a task, so this asks for two; the second one is looked for among the follow-ups at
  // the end.
  await field(page, '初始任务（每行一项，最多五项）').fill('约技术交流\n寄送样册');

  // The project is created but the page does not learn of it, so starting again with a new request
  // could create another.
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: /sales-origin$/ });
  await plan.getByRole('button', { name: '确认建立项目与任务' }).click();
  await expect(plan).toContainText('结果暂未确认。请使用原请求核对，避免重复建项目。');
  // Both dialogs are closed on purpose: the pending request has to be remembered beyond them.
  await page.keyboard.press('Escape');
  await drawer.getByRole('button', { name: '关闭' }).click();
  await expect(drawer).toBeHidden();

  await lead.getByRole('button', { name: '查看' }).click();
  // Opening the lead again offers the check in place of a new start, and it uses the earlier
  // request, so the one project is found.
  await drawer.getByRole('button', { name: '按原请求核对' }).click();
  await expect(drawer).toContainText('已建立项目和初始跟进任务，可前往项目列表查看。');
  const started = gateway
    .part(projectBook)
    .all()
    .filter(({ name }) => name === '湖州安吉家具产线改造咨询跟进项目');
  expect(started).toHaveLength(1);

  // The project records the lead it came from; that id narrows the follow-ups to this lead.
  await page.goto(`/#/sales/follow-ups?subjectType=LEAD&subjectId=${started[0]?.origin?.id}`);
  await expect(page.getByRole('listitem').filter({ hasText: '寄送样册' })).toBeVisible();
  await expect(page.getByText('所属项目：湖州安吉家具产线改造咨询跟进项目')).toBeVisible();
});
