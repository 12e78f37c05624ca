/*
 * Tests the calendar at phone size: taken hours, lost and outdated changes, very full months,
 * invitations, and what going back does. The tests fill the form through `pickHour` and use
 * `eventBook` to prepare events or to change them behind the open page. Several of them try to
 * leave with unsaved input, and what was typed has to survive until the user gives it up.
 */
import type { Page } from '@playwright/test';

import { eventBook } from '../gateway/services/calendar/event-book';
import { expect, phone, staff, test } from './fixtures';
import { button, dialog, field } from './questions';

// Stands outside the tests and so gives every page in them the phone's settings.
test.use(phone);

/**
 * The name is matched as a substring, so text that follows it on the day's button does no harm.
 */
const onDay = (page: Page, day: string) => page.getByRole('button', { name: `查询${day}日程` });

/**
 * Changes just the hour and keeps the minutes: an end of 09:30 with hour 11 would become 11:30. 确定
 * is needed to take the choice over.
 */
async function pickHour(page: Page, label: string, hour: string) {
  await field(page, label).click();
  await page.getByLabel('小时').selectOption(hour);
  await button(page, '确定').click();
}

test('an hour that is taken is refused, and free again once its event is cancelled', async ({
  page,
  signIn,
}) => {
  await signIn('sales');
  await page.goto('/#/office/calendar');
  await onDay(page, '2026-12-22').click();
  await button(page, '新增日程（12月22日）').click();
  await field(page, '标题').fill('与财务核对回款');
  // The overlap is announced while typing but does not block the button. The refusal comes with
  // the save.
  await expect(page.getByText(/^与日程“南岭装备备件交付验收”.*重叠/)).toBeVisible();
  await button(page, '保存日程').click();
  await expect(page.getByText(/^时间与已有日程冲突，/)).toBeVisible();
  await pickHour(page, '开始', '14');
  // It keeps its length.
  await expect(field(page, '结束')).toHaveValue(/15:00$/);
  await button(page, '保存日程').click();
  await expect(page.getByText('日程已保存')).toBeVisible();

  await button(page, /^09:00.*南岭装备备件交付验收/).click();
  const reminds = page.getByText(/^开始前会.*提醒您。$/);
  await expect(reminds).toBeVisible();
  await button(page, '取消日程').click();
  const reason = page.getByRole('dialog', { name: '取消日程' });
  // The first attempt has no reason and is refused. Searching inside `reason` tells this button
  // from the one of the same name on the page.
  await reason.getByRole('button', { name: '取消日程' }).click();
  await expect(reason.getByText('请填写 1–1000 字取消原因')).toBeVisible();
  await reason.getByLabel('取消原因').fill('客户改到下月验收');
  await reason.getByRole('button', { name: '取消日程' }).click();
  await expect(page.getByText('日程已取消', { exact: true })).toBeVisible();
  await expect(page.getByText('客户改到下月验收')).toBeVisible();
  await expect(reminds).toBeHidden();

  await page.getByRole('banner').getByRole('button', { name: /^返回/ }).click();
  await button(page, '新增日程（12月22日）').click();
  // The new event keeps the suggested 09:00, the hour refused before. It can be saved now that its
  // former holder is cancelled.
  await field(page, '标题').fill('拜访港联供应链');
  await button(page, '保存日程').click();
  await expect(button(page, /^09:00.*拜访港联供应链/)).toBeVisible();
});

test('a lost change is not taken for the one that somebody else made', async ({
  gateway,
  page,
  signIn,
}) => {
  const book = gateway.part(eventBook);
  const event = book.ownedBy(staff.sales).find(({ title }) => title === '部门周会');
  if (!event) throw new Error('No event');
  await signIn('sales');
  await page.goto(`/#/office/calendar?eventId=${event.id}`);
  await button(page, '编辑日程').click();
  await pickHour(page, '结束', '12');
  // The change is lost on its way, so the book still has the old end when the page goes to check.
  gateway.fail({ kind: 'drop-before', method: 'PUT', path: /office-events/ });
  await button(page, '保存日程').click();
  await expect(button(page, '刷新核对')).toBeVisible();
  // A version newer than the one the form started from now exists, though not through this user.
  // The page must compare contents, or it would report its own lost change as saved.
  book.change(event, staff.sales, { ...event, location: '二楼会议室' });
  await button(page, '刷新核对').click();
  await expect(page.getByText(/^已核对：修改没有保存。/)).toBeVisible();
  // The repeated request still builds on the old version, so it meets the conflict, which then
  // brings in the new place.
  await button(page, '重新提交').click();
  await expect(page.getByText(/^时间与已有日程冲突，或日程版本已变化。/)).toBeVisible();
  await expect(field(page, '地点')).toHaveValue('二楼会议室');

  await page.getByRole('banner').getByRole('button', { name: /^返回/ }).click();
  await page.getByRole('button', { name: '放弃' }).click();
  await expect(page.getByText('二楼会议室')).toBeVisible();
  await button(page, '编辑日程').click();
  await pickHour(page, '结束', '11');
  await button(page, '保存日程').click();
  await expect(page.getByText('日程已保存')).toBeVisible();
  // The end came from hour 11 with the minutes left at 30, which makes 11:30.
  await expect(page.getByText('2026-12-21 09:30 至 11:30')).toBeVisible();

  await button(page, '编辑日程').click();
  await field(page, '标题').fill('部门周会（改期）');
  book.cancel(event, '并入月会');
  await button(page, '保存日程').click();
  await expect(page.getByText(/^日程已取消，不能再修改；/)).toBeVisible();
  // A cancelled event can no longer be saved, but the typed title stays in the form for use
  // elsewhere.
  await expect(field(page, '标题')).toHaveValue('部门周会（改期）');
});

test('a month of more events than can be shown says so', async ({ gateway, page, signIn }) => {
  const book = gateway.part(eventBook);
  // Ten more than the 500 that are shown. They start ten minutes apart and last five, so none
  // overlap, and the last begins about 85 hours after the first, well inside January.
  for (let nth = 0; nth < 510; nth += 1) {
    const start = Date.parse('2027-01-04T00:00:00Z') + nth * 10 * 60_000;
    book.add(staff.sales, {
      endAt: new Date(start + 5 * 60_000).toISOString(),
      startAt: new Date(start).toISOString(),
      title: `排期 ${nth + 1}`,
    });
  }
  await signIn('sales');
  await page.goto('/#/office/calendar');
  await button(page, '下一月').click();
  await expect(page.getByText('本月日程较多，只显示前 500 条。')).toBeVisible();
  await button(page, '列表').click();
  await page.getByRole('button', { name: /^加载更多/ }).click();
  await expect(page.getByText('已显示 40 条', { exact: false })).toBeVisible();
});

test('colleagues are invited by phone, and leaving asks about those who were only ticked', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('manager');
  await page.goto('/#/office/calendar-sharing');
  await page.getByRole('button', { name: /云杉精密合同签约/ }).click();
  await page.getByRole('checkbox', { name: '林若溪' }).check();
  await page.getByRole('banner').getByRole('button', { name: /^返回/ }).click();
  // A tick alone counts as unsaved input. Cancelling keeps it, and the save that follows sends it.
  await dialog(page, '放弃尚未保存的共享名单？').getByRole('button', { name: '取消' }).click();
  await button(page, '保存共享名单').click();
  await expect(page.getByText('待确认')).toBeVisible();
  const invited = gateway.part(eventBook).sharedWithUser(staff.sales);
  expect(invited.map(({ title }) => title)).toContain('云杉精密合同签约');
  // With the list saved, going back leads straight to the overview and asks nothing.
  await page.getByRole('banner').getByRole('button', { name: /^返回/ }).click();
  await expect(button(page, '收到的日程')).toBeVisible();
});

test('back closes the calendar of a field, and only then asks about the event', async ({
  page,
  signIn,
}) => {
  await signIn('sales');
  await page.goto('/#/office/business-nodes');
  await page.getByText('安排日程', { exact: true }).first().click();
  await pickHour(page, '结束时间', '23');
  await field(page, '结束时间').click();
  await expect(page.getByLabel('小时')).toBeVisible();
  // The first step back closes just the open picker. The form stays, along with the 23 chosen
  // before.
  await page.goBack();
  await expect(page.getByLabel('小时')).toBeHidden();
  await expect(field(page, '结束时间')).toHaveValue(/ 23:\d\d$/);
  await page.goBack();
  await dialog(page, '放弃尚未提交的日程内容并离开？')
    .getByRole('button', { name: '取消' })
    .click();
  // The second step back reaches the form and asks. Cancelling has to leave both the page and its
  // values in place.
  await expect(field(page, '结束时间')).toHaveValue(/ 23:\d\d$/);
});
