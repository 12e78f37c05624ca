/*
 * Checks how reminders reach a user, lead to the matter behind them and become read or ignored,
 * first on the computer and then on the phone. Matters such as events, tasks and shared projects
 * are mostly put straight into the gateway's books, after which the pages are used as the
 * recipient would use them. The state of a reminder is checked after returning to it, since
 * opening the matter is what marks it as read. Failed and lost answers are set up just before the
 * step they concern.
 */
import { eventBook } from '../gateway/services/calendar/event-book';
import { taskBook } from '../gateway/services/office-tasks/task-book';
import { projectBook } from '../gateway/services/projects/project-book';
import { projectTasks } from '../gateway/services/projects/project-tasks';
import { expect, phone, staff, test } from './fixtures';
import { button, dialog, field, row } from './questions';

test('a page sent from the phone is opened from the reminders of the computer', async ({
  browser,
  page,
  server,
  signIn,
}) => {
  // A separate context has its own storage, so the same user is signed in twice, as on two
  // devices.
  const pocket = await browser.newContext({ ...phone, baseURL: server.origin });
  const small = await pocket.newPage();
  await signIn('tenantAdmin', small);
  await small.goto('/#/settings/business');
  await small.getByRole('button', { name: '发送到电脑' }).click();
  await small.getByRole('button', { name: '发到我的电脑端提醒' }).click();
  await expect(small.getByText('已发到你的电脑端提醒', { exact: false })).toBeVisible();
  // Closed before the computer signs in, so the page can only have come by way of the service.
  await pocket.close();

  await signIn('tenantAdmin');
  await page.goto('/#/sales/reminders');
  const link = row(page, '电脑端页面');
  await expect(link).toContainText('未读');
  await link.getByRole('button', { name: '去处理' }).click();
  await expect(page).toHaveURL(/settings\/business$/);
  await page.goBack();
  // Nobody pressed 已读; opening the page was enough. The exact match keeps longer labels that
  // contain the word from counting.
  await expect(link.getByText('已读', { exact: true })).toBeVisible();
});

test('an event that is no longer shared cannot be looked at', async ({ gateway, page, signIn }) => {
  await signIn('sales');
  await page.goto('/#/office/event-reminders');
  const meeting = row(page, '本周销售例会');
  await meeting.getByRole('button', { name: '查看日程' }).click();
  await expect(page.getByText('三楼会议室')).toBeVisible();
  await button(page, '关闭详情').click();
  // Closing the details gives the focus back to the button that opened them, so the keyboard goes
  // on from there.
  await expect(meeting.getByRole('button', { name: '查看日程' })).toBeFocused();

  const book = gateway.part(eventBook);
  const shared = book.agendaOf(staff.sales).find(({ title }) => title === '本周销售例会');
  // Withdrawn behind the page's back: the row is still listed, and only looking at the event
  // reveals that it is gone.
  book.withdraw(shared?.id ?? '', staff.sales.id);
  await meeting.getByRole('button', { name: '查看日程' }).click();
  await expect(page.getByText('当前日程不可访问，请刷新提醒。')).toBeVisible();
  await button(page, '刷新提醒').click();
  await expect(meeting).toHaveCount(0);
});

test('reminders are read and ignored, one at a time', async ({ page, signIn }) => {
  await signIn('sales');
  await page.goto('/#/sales/reminders');
  // Row 0 holds the headings, so 1 is the first reminder.
  const first = page.getByRole('row').nth(1);
  await first.getByRole('button', { name: '已读' }).click();
  await expect(page.getByText('提醒已标记为已读')).toBeVisible();
  // The step is over only when the button has gone; ignoring comes after that, on the same row.
  await expect(first.getByRole('button', { name: '已读' })).toHaveCount(0);
  await first.getByRole('button', { name: '忽略' }).click();
  const question = page.getByRole('dialog').filter({ hasText: '忽略此提醒？业务事项仍会保留。' });
  await question.getByRole('button', { name: '确认' }).click();
  await expect(first.getByText('已忽略')).toBeVisible();
});

test('the bell leads to the very record, which counts as read then', async ({
  gateway,
  page,
  signIn,
}) => {
  const { manager, sales } = staff;
  // Both functions are taken out of the book and called without it, so they must not depend on
  // this.
  const { add, share } = gateway.part(eventBook);
  const times = { endAt: '2026-12-28T03:00:00Z', startAt: '2026-12-28T02:00:00Z' };
  share(add(manager, { ...times, title: '新品评审' }), manager, [sales.id]);
  // Needs an active project of the manager that has the recipient as a member, since the task is
  // assigned to that user.
  const project = gateway
    .part(projectBook)
    .of(manager)
    .find(
      ({ members, status }) =>
        status === 'ACTIVE' && members.some(({ userId }) => userId === sales.id),
    );
  if (!project) throw new Error('No project together');
  // Without as const the priority would widen to string and lose its literal type.
  const task = { assigneeUserId: sales.id, priority: 'NORMAL', title: '拍摄展台' } as const;
  gateway.part(projectTasks).add(project, manager, task);

  await signIn('sales');
  await page.goto('/#/sales/customers');
  const bell = page.getByRole('button', { name: /^通知中心/ });

  // Whoever stays with what is being typed has not seen it.
  const name = field(page, '客户名称');
  await button(page, '新增').click();
  await name.fill('只写了一半');
  await bell.click();
  const unread = page.getByRole('listitem').filter({ hasText: '拍摄展台' });
  await unread.getByRole('button', { name: '前往处理' }).click();
  const question = page.getByRole('dialog').filter({ hasText: '放弃尚未完成的' });
  // Cancelling keeps the form open and the matter unseen, so the notice must not have been marked
  // when it was clicked.
  await question.getByRole('button', { name: '取消' }).click();
  await bell.click();
  await expect(unread.getByText('未读', { exact: true })).toBeVisible();
  await page.keyboard.press('Escape');
  // Empties the form again; otherwise the first click in the loop below would meet the question
  // about unfinished work.
  await name.fill('');

  // The locators are made before anything is open, which works because they are looked up only
  // when expected. Each title is paired with the place where its matter must appear.
  for (const [title, shown] of [
    ['新品评审', page.getByRole('region', { name: '日程详情' }).getByText('待确认')],
    ['拍摄展台', dialog(page, /任务/).getByText('拍摄展台').first()],
  ] as const) {
    await bell.click();
    const notice = page.getByRole('listitem').filter({ hasText: title });
    await notice.getByRole('button', { name: '前往处理' }).click();
    await expect(shown).toBeVisible();
    await bell.click();
    // Takes the first match, as more than one text in the notice may read exactly 已读.
    await expect(notice.getByText('已读', { exact: true }).first()).toBeVisible();
    await page.keyboard.press('Escape');
  }
});

test.describe('on the phone', () => {
  test.use(phone);

  test('what could not be marked as read is tried again by itself', async ({
    gateway,
    page,
    signIn,
  }) => {
    await signIn('sales');
    await page.goto('/#/sales/reminders');
    // Waits until the events are loaded, so that marking everything includes this inbox.
    await expect(page.getByRole('region', { name: '日程提醒' }).getByRole('article')).toHaveCount(
      2,
    );
    const sent: string[] = [];
    page.on('request', (request) => {
      // From .../v1/office-event-reminders/read-all this takes office-event-reminders. Other
      // requests do not match, leave inbox undefined and are skipped.
      const [, inbox] = /v1\/([\w-]+)\/read-all$/.exec(request.url()) ?? [];
      if (inbox) sent.push(inbox);
    });
    gateway.fail({ kind: 'status', path: /office-event-reminders\/read-all$/, status: 500 });
    await button(page, '全部已读').click();
    await expect(page.getByText('日程提醒未能标为已读')).toBeVisible();
    // One failing inbox does not hold up the others: they are marked and named separately.
    await expect(page.getByText('我的提醒、任务提醒已标为已读；', { exact: false })).toBeVisible();
    // Empties the same array that the listener fills, so that only requests of the retry are
    // counted.
    sent.length = 0;
    await button(page, '重试').click();
    await expect(page.getByText('没有未读通知')).toBeVisible();
    // Only the inbox that failed is sent again, not those already marked.
    expect(sent).toEqual(['office-event-reminders']);
  });

  test('whoever is told of something opens it from there, and has read of it', async ({
    gateway,
    page,
    signIn,
  }) => {
    const task = gateway
      .part(taskBook)
      .add({ ownerUserId: staff.manager.id, title: '整理展会名片' });
    // Handed over before the sign-in, so the notice is already waiting when the reminders are
    // opened.
    gateway.part(taskBook).handOver(task, staff.manager, staff.sales.id);
    await signIn('sales');
    await page.goto('/#/sales/reminders');
    const notice = page.getByRole('article').filter({ hasText: '整理展会名片' });
    await notice.getByRole('button', { name: '去处理' }).click();
    await expect(page.getByRole('heading', { name: '整理展会名片' }).last()).toBeVisible();
    await page.goto('/#/sales/reminders');
    // Waits for the loaded region first; while it is still empty, the notice would be hidden
    // without having been read.
    await expect(page.getByRole('region', { name: '站内通知' })).toContainText('条未读');
    await expect(notice).toBeHidden();
  });

  test('a reminder is ignored in the full list, and its matter stays', async ({
    gateway,
    page,
    signIn,
  }) => {
    await signIn('sales');
    await page.goto('/#/sales/reminders');
    const inbox = page.getByRole('region', { name: '我的提醒' });
    const subject = await inbox
      .getByRole('article')
      .first()
      .getByRole('paragraph')
      .first()
      .innerText();
    await button(page, '查看全部：我的提醒').click();
    // Only visible articles count, because the page beneath the full list may still hold one with
    // the same subject.
    const reminder = page.getByRole('article').filter({ hasText: subject, visible: true }).first();
    await reminder.getByRole('button', { name: /^更多操作/ }).click();
    await button(page, '忽略').click();
    await dialog(page, '忽略此提醒？').getByRole('button', { name: '忽略' }).click();
    await expect(page.getByText('提醒已忽略')).toBeVisible();
    await expect(reminder.getByText('已忽略')).toBeVisible();
    await page.getByRole('banner').getByRole('button', { name: /^返回/ }).click();
    await expect(inbox.getByText(subject)).toHaveCount(0);

    const next = inbox.getByRole('article').first();
    const words = await next.innerText();
    // The service does mark the reminder, but the page never hears of it and has to show a change
    // all the same.
    gateway.fail({ kind: 'lose-answer', path: /workbench-notifications\/.*\/read$/ });
    await next.getByRole('button', { name: /^标为已读/ }).click();
    // The locator means whichever reminder is first, so the text changes both when this one is
    // shown as read and when the next moves up. Inner text is compared because words was read that
    // way.
    await expect(next).not.toHaveText(words, { useInnerText: true });
  });
});
