/*
 * Tests the calendar on a desktop browser together with the pages that create events from
 * contracts, visits and shares. Each test acts on the page and compares the result with
 * `eventBook` or `tradeBook`, the gateway's own records, which it also alters directly to play a
 * colleague or a changed source. Times are typed on the device's clock, listed in Shanghai time
 * and stored in UTC, so most expected values are conversions. Reads of the books do not wait, so
 * they come after the page has shown its result.
 */
import { eventBook } from '../gateway/services/calendar/event-book';
import { tradeBook } from '../gateway/services/trade/trade-book';
import { expect, phone, staff, test } from './fixtures';
import { button, field, row, typeTime } from './questions';

test.describe('far from Shanghai', () => {
  // In December Berlin is at UTC+1 and Shanghai at UTC+8, seven hours apart. 09:00 typed here has
  // to appear as 16:00 in the list.
  test.use({ timezoneId: 'Europe/Berlin' });

  test('an event is entered on the clock of the device', async ({
    browser,
    gateway,
    page,
    server,
    signIn,
  }) => {
    await signIn('sales');
    await page.goto('/#/office/calendar');
    await expect(
      page.getByText(/^时区：Europe\/Berlin · 2026-12 · 共 \d+ 条.*列表时间为上海时间/),
    ).toBeVisible();
    await page.getByRole('button', { name: /^查询2026-12-29日程/ }).click();
    await button(page, '新建日程').click();
    await expect(field(page, '开始')).toHaveValue('2026-12-29 09:00');
    await expect(page.getByText('上海时间 2026-12-29 16:00')).toBeVisible();
    await field(page, '标题').fill('慕尼黑展会沟通');
    // Enter in the title sends the form, so the row below appears without a click on the save
    // button.
    await field(page, '标题').press('Enter');
    const saved = row(page, '慕尼黑展会沟通');
    await expect(saved).toContainText('2026年12月29日 16:00');

    const event = gateway
      .part(eventBook)
      .ownedBy(staff.sales)
      .find(({ title }) => title === '楚江新材料初访');
    // The two strings are taken out before the edit because `event` is the book's own object: the
    // check below finds the new title on it. Comparing its times with themselves later would prove
    // nothing.
    const { endAt, startAt } = event ?? {};
    // Choosing a day narrowed the list to it, and the next event has to be found in the whole
    // month.
    await button(page, '查看整月').click();
    await row(page, '楚江新材料初访').getByRole('button', { name: '编辑日程' }).click();
    await field(page, '标题').fill('楚江新材料二访');
    await button(page, '保存日程').click();
    await expect(row(page, '楚江新材料二访')).toBeVisible();
    // Changing just the title on a device in another zone must leave both instants as they were.
    expect(event).toMatchObject({ endAt, startAt, title: '楚江新材料二访' });

    // A new context has its own cookies and storage, so the phone signs in separately. The test
    // made it and closes it too.
    const pocket = await browser.newContext({
      ...phone,
      baseURL: server.origin,
      timezoneId: 'Europe/Berlin',
    });
    const small = await pocket.newPage();
    // The page is made by hand, so it is given the gateway's time before anything loads. Otherwise
    // it would open on the real month.
    await small.clock.install({ time: gateway.clock.now() });
    await signIn('sales', small);
    await small.goto('/#/office/calendar');
    await small.getByRole('button', { name: /^查询2026-12-29日程/ }).click();
    // On the phone, too, the saved event reads 16:00 to 17:00 in Shanghai time, although the
    // device is set to Berlin.
    await expect(button(small, /^16:00\s*17:00\s*慕尼黑展会沟通/)).toBeVisible();
    await pocket.close();
  });
});

test('typed text is asked about before it goes, and outlives a newer version', async ({
  gateway,
  page,
  signIn,
}) => {
  const book = gateway.part(eventBook);
  const event = book.ownedBy(staff.sales).find(({ title }) => title === '部门周会');
  if (!event) throw new Error('No event');
  await signIn('sales');
  await page.goto('/#/office/calendar');
  const open = row(page, '部门周会').getByRole('button', { name: '编辑日程' });
  await open.click();
  await field(page, '标题').fill('部门周会（提前）');
  await button(page, '关闭详情').click();
  const question = page.getByRole('dialog').filter({ hasText: '放弃尚未保存的日程内容？' });
  // Cancelling the question must leave the typed title in place, as the final row shows.
  await question.getByRole('button', { name: '取消' }).click();
  // Changes the event while the form is open, so the form now holds an older version and its first
  // save has to be refused.
  book.change(event, staff.sales, { ...event, location: '二楼会议室' });
  await button(page, '保存日程').click();
  await expect(page.getByText(/^时间与已有日程冲突，或日程版本已变化。/)).toBeVisible();
  // The user had not touched the place, so the newer value is taken over, while the typed title
  // stays. The second save then stores both.
  await expect(field(page, '地点')).toHaveValue('二楼会议室');
  await button(page, '保存日程').click();
  await expect(row(page, '部门周会（提前）')).toContainText('二楼会议室');
});

test('a contract that runs out gets one event, which follows it only when told to', async ({
  gateway,
  page,
  signIn,
}) => {
  const contract = gateway
    .part(tradeBook)
    .of('contracts')
    .find(({ ownerUserId, status }) => ownerUserId === staff.sales.id && status === 'APPROVED');
  if (!contract) throw new Error('No contract');
  // Set in the book before the page is opened, so the contract falls within the 30-day window
  // chosen below.
  contract.fields.endDate = '2026-12-29';
  const book = gateway.part(eventBook);
  // 01:00 to 02:00 UTC is 09:00 to 10:00 in Shanghai, exactly the slot that is tried for the
  // contract later.
  const times = { endAt: '2026-12-29T02:00:00Z', startAt: '2026-12-29T01:00:00Z' };
  const meeting = book.add(staff.sales, { ...times, title: '年末盘点' });
  // A function and not a list, so each call reads the book afresh. Events are tied to the contract
  // through the id of their origin.
  const made = () => book.ownedBy(staff.sales).filter(({ origin }) => origin?.id === contract.id);

  await signIn('sales');
  await page.goto('/#/office/business-nodes');
  await page.getByRole('combobox', { name: '提醒窗口' }).click();
  await page.getByTitle('30天', { exact: true }).click();
  await page.getByRole('combobox', { name: '节点类型' }).click();
  await page.getByTitle('合同即将到期', { exact: true }).click();
  await row(page, contract.fields.name).getByRole('button', { name: '安排业务日程' }).click();
  await expect(page.getByText('业务日期：2026-12-29；', { exact: false })).toBeVisible();
  await expect(page.getByText('该来源还没有关联日程。')).toBeHidden();

  // The 28th is one day before the contract ends, and an event for it has to lie on the business
  // date itself.
  await typeTime(page, '开始时间', '2026-12-28 09:00');
  await typeTime(page, '结束时间', '2026-12-28 10:00');
  await button(page, '确认创建日程').click();
  await expect(page.getByText('请明确选择业务日期当天的有效预约时刻。')).toBeVisible();
  await typeTime(page, '开始时间', '2026-12-29 09:00');
  await typeTime(page, '结束时间', '2026-12-29 10:00');
  await button(page, '确认创建日程').click();
  await expect(page.getByText('该时间已有其他日程。')).toBeVisible();
  // A cancelled meeting gives its hour back, so the same times can now be sent again.
  book.cancel(meeting, '改期');
  gateway.fail({ kind: 'lose-answer', path: /from-business$/ });
  await button(page, '确认创建日程').click();
  await expect(page.getByText(/^结果未确认，填写的内容仍在。/)).toBeVisible();
  // The first attempt did create the event and lost its answer. The second has to find that event
  // instead of adding another, hence exactly one in the book.
  await button(page, '确认创建日程').click();
  await expect(page.getByText('已有关联日程：合同到期安排')).toBeVisible();
  expect(made()).toHaveLength(1);

  contract.fields.endDate = '2026-12-31';
  await button(page, '复核业务来源').click();
  await expect(page.getByText(/^来源已变化，/)).toBeVisible();
  // Looking again reports the new date but moves nothing. The event still starts on the 29th until
  // the sync is confirmed.
  expect(made()).toMatchObject([{ startAt: '2026-12-29T01:00:00.000Z' }]);
  await button(page, '确认同步日程').click();
  await expect(page.getByText('2026年12月31日 09:00 —')).toBeVisible();
  // The date follows the contract to the 31st and the hour stays: 09:00 in Shanghai is 01:00 UTC.
  expect(made()).toMatchObject([{ startAt: '2026-12-31T01:00:00.000Z' }]);
});

test('a visit knows that its event was moved in the calendar', async ({
  gateway,
  page,
  signIn,
}) => {
  const visit = gateway
    .part(tradeBook)
    .of('visits')
    .find(({ ownerUserId, status }) => ownerUserId === staff.sales.id && status === 'PLANNED');
  if (!visit) throw new Error('No visit');
  // 02:00 UTC is 10:00 in Shanghai, the planned time the later move to 11:00 departs from.
  visit.fields.plannedAt = '2026-12-29T02:00:00.000Z';
  await signIn('sales');
  await page.goto(`/#/office/visit-schedule?visitId=${visit.id}`);
  await expect(field(page, '日程标题')).toHaveValue(/^客户拜访 · \S/);
  await button(page, '确认创建日程').click();
  await button(page, '前往我的日程').click();
  await row(page, '客户拜访').getByRole('button', { name: '编辑日程' }).click();
  // The end goes first. From a start at 10:00 the range becomes 10:00 to 11:30 and then 11:00 to
  // 11:30, so the end does not fall before the start on the way.
  await typeTime(page, '结束', '2026-12-29 11:30');
  await typeTime(page, '开始', '2026-12-29 11:00');
  await button(page, '保存日程').click();
  await expect(row(page, '客户拜访')).toContainText('2026年12月29日 11:00');

  await row(page, '客户拜访').getByRole('button', { name: '编辑日程' }).click();
  await button(page, '查看业务关联').click();
  await expect(page.getByText(/^未能读取业务关联；/)).toBeVisible();
  await button(page, '复核拜访关联').click();
  await button(page, '复核拜访来源').click();
  // The message keeps two things apart: the visit itself is unchanged, and just its event was
  // moved in the calendar.
  await expect(
    page.getByText(/^拜访来源未变化。日程开始时间已被单独调整。请确认下方时间后同步；/),
  ).toBeVisible();

  // A cancelled appointment bars no other one.
  const book = gateway.part(eventBook);
  const made = () => book.ownedBy(staff.sales).filter(({ origin }) => origin?.id === visit.id);
  // Sets the status on the stored event directly. If there were none, the fallback object would
  // take the change and the comparison of statuses below would fail.
  Object.assign(made()[0] ?? {}, { status: 'CANCELLED' });
  await button(page, '重新读取').click();
  await expect(page.getByText('已取消')).toBeVisible();
  await button(page, '确认创建日程').click();
  await expect(page.getByText('已安排')).toBeVisible();
  // Sorting makes the comparison independent of the order in the book. The cancelled event is kept
  // next to the new one.
  expect(
    made()
      .map(({ status }) => status)
      .sort(),
  ).toEqual(['CANCELLED', 'SCHEDULED']);

  // Moved or called off, the visit offers the same for its event.
  await page.goto(`/#/sales/visits?entityId=${visit.id}`);
  await row(page, visit.fields.number).getByRole('button', { name: '编辑' }).click();
  await typeTime(page, '计划时间', '2026-12-30 15:00');
  await button(page, '保存').click();
  await button(page, '移动日程').click();
  await expect(page.getByText('日程已移动。')).toBeVisible();
  // Skips the event cancelled earlier, which still carries the same origin.
  const last = () => made().find(({ status }) => status === 'SCHEDULED');
  // 15:00 in Shanghai is 07:00 UTC. This check does not retry, so the message above has to be
  // awaited first.
  expect(last()).toMatchObject({ startAt: '2026-12-30T07:00:00.000Z' });
  await row(page, visit.fields.number).getByRole('button', { name: '更多' }).click();
  await page.getByRole('menuitem', { exact: true, name: '取消回访' }).click();
  await page.getByLabel('原因').fill('客户出差');
  await page.getByLabel('已核对并确认本次操作').check();
  await page.getByRole('button', { exact: true, name: '确认' }).click();
  await expect(page.getByText(/^日程“客户拜访.*回访已取消。$/)).toBeVisible();
  await button(page, '取消日程').click();
  await expect(page.getByText('日程已取消。')).toBeVisible();
  // Both events of the visit are now cancelled, so no scheduled one is left to find.
  expect(last()).toBeUndefined();
});

test('a share that was taken back closes the event', async ({ gateway, page, signIn }) => {
  const book = gateway.part(eventBook);
  const title = '一季度重点客户分工';
  const shared = book.sharedWithUser(staff.sales).find((event) => event.title === title);
  await signIn('sales');
  await page.goto('/#/office/calendar-sharing');
  await page.getByRole('combobox', { name: '查看范围' }).click();
  await page.getByTitle('收到的日程', { exact: true }).click();
  await row(page, title).getByRole('button', { name: '查看日程' }).click();
  const details = page.getByRole('region', { name: '日程详情' });
  await expect(details.getByText('待确认')).toBeVisible();
  // Takes the share back while the details are open, so the page still offers to accept something
  // it may no longer reach.
  book.withdraw(shared?.id ?? '', staff.sales.id);
  await button(page, '接受日程').click();
  await expect(page.getByText('日程不存在或已无权访问，请刷新列表。')).toBeVisible();
  // The refusal also has to close the details, or the content of the withdrawn event would stay
  // readable.
  await expect(details).toBeHidden();
});

test('colleagues are invited, and the one who accepts has the event', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('manager');
  await page.goto('/#/office/calendar-sharing');
  await row(page, '云杉精密合同签约').getByRole('button', { name: '查看日程' }).click();
  await page.getByRole('checkbox', { name: '林若溪' }).check();
  await button(page, '保存共享名单').click();
  await expect(page.getByText('共享名单已保存。')).toBeVisible();
  await expect(page.getByText('待确认')).toBeVisible();
  // Reads the book from the invited person's side. Saving the list creates an invitation that
  // waits for an answer and does not accept it for them.
  const [invitation] = gateway
    .part(eventBook)
    .sharedWithUser(staff.sales)
    .filter(({ title }) => title === '云杉精密合同签约');
  expect(invitation?.participations).toMatchObject([{ responseStatus: 'PENDING' }]);
});

test('every day of a full month says what is on it, and none that it is free while nobody knows', async ({
  gateway,
  page,
  signIn,
}) => {
  const add = (title: string, startAt: string, endAt: string) =>
    gateway
      .part(eventBook)
      .add(staff.sales, { description: '', endAt, location: '', startAt, title });
  // Minutes 10 to 58 in steps of two give 25 events on one day. Starting at 10 keeps the minute at
  // two digits, as the timestamp needs.
  for (let minute = 10; minute < 60; minute += 2) {
    const at = `2026-12-02T03:${minute}:00.000Z`;
    // Turns the seconds from 00 to 30, so 03:10:00 ends at 03:10:30 and no call overlaps the next.
    add(`客户来电 ${minute}`, at, at.replace(':00.', ':30.'));
  }
  // Comes after the 25 calls in time, so a month view built from just the first few entries would
  // miss it.
  add('年终盘点', '2026-12-31T12:00:00.000Z', '2026-12-31T13:00:00.000Z');
  const last = page.getByRole('button', { name: /^查询2026-12-31日程/ });
  await signIn('sales');
  await page.goto('/#/office/calendar');
  await expect(last).toHaveText(/年终盘点/);
  await page.getByRole('button', { name: /^查询2026-12-01日程/ }).click();
  await expect(button(page, '查看整月')).toBeVisible();
  // Picking the 1st narrows the list, but the cells of the other days must keep their entries.
  await expect(last).toHaveText(/年终盘点/);

  // The failure holds for up to ten requests, so a repeated read by the page does not quietly
  // succeed.
  gateway.fail({ kind: 'status', path: /agenda$/, status: 500, times: 10 });
  await typeTime(page, '月份', '2027-01');
  const failure = page.getByRole('alert').filter({ hasText: '月历读取失败，请刷新日程。' });
  await expect(failure).toBeVisible();
  // Checked after the alert has appeared. A day whose events could not be read must not be called
  // free.
  await expect(page.getByText(/无日程$/)).toHaveCount(0);
});
