/*
 * Hands one customer from a salesperson to a colleague and follows the effect through five
 * windows: both people on desk and phone, and a manager's report. Figures are noted before the
 * transfer and compared with exact differences after it. The steps build on each other: the
 * transfer changes the figures and sends the notification, which leads the new owner to the
 * customer, and the last step closes one of the opportunities that came along.
 */
import { customerBook } from '../gateway/services/customers/customer-book';
import { isOpen, opportunityBook } from '../gateway/services/opportunities/opportunity-book';
import { expect, phone, staff, test, type Who } from './fixtures';
import { homesOf } from './homes';
import { act, button, countIn, dialog, field, row, tab } from './questions';

const company = '深圳南岭智能装备股份有限公司';

test('a customer is handed over with its business; the next owner is told and goes on', async ({
  browser,
  gateway,
  page,
  server,
  signIn,
}) => {
  test.slow();
  const { customers } = gateway.part(customerBook);
  // What others share counts on the desk only.
  for (const { shares } of customers.values()) shares.delete(staff.colleague.id);
  // Each window gets a browser context of its own, so that several people can be signed in side by
  // side. The clock is installed before signing in, so the page starts at the gateway's time and
  // not at that of the machine.
  const open = async (who: Who, face = {}) => {
    const context = await browser.newContext({ ...face, baseURL: server.origin });
    const opened = await context.newPage();
    await opened.clock.install({ time: gateway.clock.now() });
    await signIn(who, opened);
    return opened;
  };
  const [ownPhone, nextDesk, nextPhone, cockpit] = await Promise.all([
    open('sales', phone),
    open('colleague'),
    open('colleague', phone),
    open('manager'),
  ]);
  await signIn('sales');
  const own = homesOf(page, ownPhone);
  const next = homesOf(nextDesk, nextPhone);
  // Notes the starting figures of both homes. The later calls of show add their changes to these,
  // so begin has to run before the transfer.
  await own.begin();
  await next.begin();

  // Gives the two counts in the order of the names, the giver first, and reads them anew at each
  // call so that it can be polled.
  const stock = () =>
    Promise.all(['林若溪', '陈思远'].map((name) => countIn(row(cockpit, name).first())));
  await cockpit.goto('/#/bi/reports');
  await tab(cockpit, '数据汇总').click();
  await expect(row(cockpit, '林若溪')).toBeVisible();
  const [had = 0, has = 0] = await stock();

  const customer = [...customers.values()].find(({ name }) => name === company);
  // Picked before the transfer, while the customer still belongs to the first owner; its id serves
  // in the last step, when the colleague opens it.
  const [deal] = gateway
    .part(opportunityBook)
    .of(customer?.id ?? '')
    .filter(isOpen);
  await test.step('the dialog tells what stays hidden', async () => {
    // A follow-up only its owner may see gives the dialog something to count among what the next
    // owner will not see.
    await gateway.actFor(staff.sales)('POST', '/crm-api/v1/follow-ups', {
      activityType: 'CALL',
      content: '对方希望月底前给方案',
      nextContactAt: null,
      occurredAt: gateway.clock.iso(),
      ownerUserId: staff.sales.id,
      requestId: crypto.randomUUID(),
      subjectId: customer?.id,
      subjectType: 'CUSTOMER',
      visibility: 'OWNER_ONLY',
    });
    await page.goto('/#/sales/customers');
    // Branches are called alike.
    await act(page, new RegExp(`${company}(?!（)`), '移交');
    const transfer = dialog(page, '移交');
    await transfer.getByRole('combobox', { name: '目标用户' }).fill('思远');
    await page.getByRole('option', { name: '陈思远' }).click();
    await expect(
      transfer.getByText(/^有 \d+ 条跟进记录、\d+ 条沟通录音或原文未向团队公开，新负责人看不到。$/),
    ).toBeVisible();
    await transfer.getByLabel('变更原因').fill('片区调整');
    await transfer.getByRole('button', { name: '确认' }).click();
    await expect(page.getByText('客户操作已完成。').last()).toBeVisible();
  });

  await test.step('every figure follows', async () => {
    // Figures that are not named must stay as they were. With 5 customers and 4 open opportunities
    // known, the homes must come to show 4 and 2, while leads and won ones keep their numbers.
    await own.show({ customers: -1, open: -2 });
    await next.show({ customers: 1, open: 2 });
    await button(cockpit, '刷新').click();
    // Polled because the report is read again after the click. Counts of 6 and 3 would have to
    // become 5 and 4.
    await expect.poll(stock).toEqual([had - 1, has + 1]);
  });

  await test.step('the next owner opens the customer from the notification', async () => {
    await button(nextDesk, /^通知中心，\d+条未读$/).click();
    await nextDesk
      .getByRole('listitem')
      .filter({ hasText: `林若溪将客户“${company}”移交给您` })
      .getByRole('button', { name: '前往处理' })
      .click();
    await expect(nextDesk.getByText(/^已定位关联记录；/)).toBeVisible();
    await act(nextDesk, company, '管理历史');
    // The history must tell the same as the figures: two opportunities went along with the
    // customer.
    const history = dialog(nextDesk, '管理历史');
    await expect(history.getByText('林若溪 → 陈思远；片区调整')).toBeVisible();
    await expect(history.getByText(/^随客户转给新负责人：.*商机 2/)).toBeVisible();
  });

  await test.step('and advances its opportunity on the phone', async () => {
    // Opened by its id on the colleague's phone, which shows that the new owner may not only see
    // the opportunity but also end it.
    await nextPhone.goto(`/#/sales/opportunities?entityId=${deal?.id}`);
    await button(nextPhone, '推进阶段').click();
    await nextPhone.getByRole('radio', { name: /^失单/ }).click();
    await field(nextPhone, '变更说明').fill('客户推迟到明年');
    await button(nextPhone, '确认推进').click();
    await expect(nextPhone.getByText(/^商机已结束/)).toBeVisible();
  });
});
