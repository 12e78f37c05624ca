/*
 * Plays the work of personnel in the browser: leave, punches, changes of employment, payslips and
 * the import of a punch file. The tests act in the page and use the gateway's book to play other
 * people, to pick records or to check what was stored. Many steps ask what happens when an answer
 * is lost or a record changes while a dialog is open; the user must then learn the true state, and
 * nothing may be saved twice. Where a second person has to act in the browser, secondWindow opens
 * a separate session on the same clock.
 */
import type { Browser, Page } from '@playwright/test';

import type { Gateway } from '../gateway/core/types';
import { hrBook } from '../gateway/services/hr/hr-book';
import type { StoredHrRecord } from '../gateway/services/hr/stored-record';
import { notificationBook } from '../gateway/services/notifications';
import { expect, phone, staff, test } from './fixtures';
import { act, button, dialog, field, row, tab, typeTime } from './questions';

const day = 24 * 60 * 60 * 1000;
/**
 * Shown when the outcome of a saving is unknown. The page does not send again by itself, so the
 * tests go on with the button that checks.
 */
const openText = '操作结果未确认，请刷新最新状态后重新打开；不会自动重发。';

/**
 * Finds a record by the name of the person it concerns and takes the first match, so it suits
 * people whose first record of that kind is the wanted one. It throws when there is none, which
 * names the gap at once instead of failing later on undefined.
 */
function recordOf(gateway: Gateway, kind: StoredHrRecord['kind'], name: string): StoredHrRecord {
  const book = gateway.part(hrBook);
  const found = book
    .ofKind('1001', kind)
    .find(({ subjectUserId }) => book.nameOfSubject(subjectUserId) === name);
  if (!found) throw new Error(`No ${kind} of ${name}`);
  return found;
}

/**
 * The month alone would find several people's payslips and the name several months.
 */
const payslipRow = (page: Page, month: string, name: string) =>
  row(page, month).filter({ hasText: name });

test('a leave is asked for, decided by somebody else, and shows in the summary', async ({
  browser,
  gateway,
  page,
  server,
  signIn,
}) => {
  await signIn('sales');
  await page.goto('/#/hr/attendance');
  await button(page, '申请请假').click();
  const form = dialog(page, '新增请假申请');
  // Saving the empty form must name the missing start and keep the dialog open for filling in.
  await button(page, '保存').click();
  await expect(form.getByText('请填写请假开始。')).toBeVisible();
  // From 09:00 to 17:00 makes the 8 natural hours that the summary must show once the leave is
  // approved.
  await typeTime(page, '请假开始', '2026-12-18 09:00');
  await typeTime(page, '请假结束', '2026-12-18 17:00');
  await field(page, '申请原因').fill('家中有事');
  // Looked at and asked about, the text stays.
  await page.keyboard.press('Escape');
  await dialog(page, '资料尚未保存，确定放弃修改？').getByRole('button', { name: '取消' }).click();
  await button(page, '保存').click();
  await expect(form).toBeHidden();

  await act(page, '草稿', '提交审核');
  const submission = dialog(page, '提交审核');
  // The choice of approvers has to be loaded before the next line, whose zero would also hold for
  // an empty list. The applicant must not be among them, as nobody decides their own leave.
  await expect(row(page, '许文清').first()).toBeVisible();
  await expect(submission.getByRole('row').filter({ hasText: '林若溪' })).toHaveCount(0);
  await submission.getByRole('row').filter({ hasText: '许文清' }).getByRole('button').click();
  await button(page, '确认提交审核').click();
  await expect(row(page, '待审核')).toHaveCount(1);

  const other = await secondWindow(browser, server.origin, gateway);
  await signIn('hrManager', other);
  // Follows the reviewer's own notification, so its title and its target are both tested: the path
  // must open this very leave.
  const [told] = gateway.part(notificationBook).of(staff.hrManager.id);
  expect(told?.title).toBe('林若溪的请假申请待您审核');
  await other.goto(`/#${told?.targetPath}`);
  await expect(dialog(other, '查看请假申请')).toContainText('家中有事');
  // The dialog opened by the notification has to be closed before the list behind it can be used.
  await other.keyboard.press('Escape');
  await other.getByRole('combobox', { name: '范围' }).click();
  await other.getByRole('option', { name: '待我审核' }).click();
  await button(other, '查询').click();
  // Another leave waiting for the same reviewer shows that the filter has taken effect before a
  // row is acted on.
  await expect(row(other, '陈思远')).toBeVisible();
  await act(other, '林若溪', '通过');
  await button(other, '确认通过').click();
  // Once decided, the leave drops out of what waits for review; resetting the filter brings it
  // back as approved.
  await expect(row(other, '林若溪')).toHaveCount(0);
  await button(other, '重置').click();
  await expect(row(other, '林若溪')).toContainText('已通过');
  expect(gateway.part(notificationBook).of(staff.sales.id)[0]?.title).toBe(
    '林若溪的请假申请已通过',
  );
  // The test opened this context itself, so it closes it too.
  await other.context().close();

  // Back in the applicant's window, which was open all the while and took no part in the approval.
  await button(page, '考勤汇总').click();
  await button(page, '查询汇总').click();
  await expect(page.getByText('批准请假 8自然小时')).toBeVisible();
});

test('a request that was withdrawn meanwhile cannot be decided any more', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('hrManager');
  await page.goto('/#/hr/attendance');
  await tab(page, '请假申请').click();
  await act(page, '待审核', '通过');
  const approval = dialog(page, '通过');
  // The dialog must have read the pending state before the withdrawal below, otherwise there would
  // be no outdated view to test.
  await expect(approval.getByText('当前状态：待审核')).toBeVisible();
  const leave = recordOf(gateway, 'LEAVE', '陈思远');
  // The applicant withdraws directly in the book, so the open dialog does not hear of it.
  // Confirming must then be refused, show the new state and disable the button.
  gateway.part(hrBook).change(leave, staff.colleague, 'WITHDRAW', { status: 'WITHDRAWN' });
  await button(page, '确认通过').click();
  await expect(approval.getByText('当前状态：已撤回/退出')).toBeVisible();
  await expect(approval.getByText('事项或权限已变化，请核对最新状态。')).toBeVisible();
  await expect(button(page, '确认通过')).toBeDisabled();
});

test('a punch whose answer got lost counts once; after leaving there is nothing more to punch', async ({
  gateway,
  page,
  signIn,
  time,
}) => {
  await signIn('sales');
  await page.goto('/#/hr/attendance');
  await button(page, '上班打卡').click();
  const punch = dialog(page, '打卡');
  await expect(punch.getByRole('textbox', { name: '班次' })).toHaveValue('行政标准班');
  // Looking what became of it punches nobody in.
  gateway.fail({ kind: 'drop-before', path: '/crm-hr/v1/hr/punch' });
  await button(page, '确认上班打卡').click();
  // The punch never took effect, so the check must say that nothing was saved and the day must
  // still have no row. The user may then punch again.
  await button(page, '刷新核对').click();
  await expect(punch.getByText(/^已核对：没有保存。/)).toBeVisible();
  await expect(row(page, '2026-12-18 考勤')).toHaveCount(0);
  // This time the punch is stored and only its answer is lost. The dialog looks much the same, but
  // checking must find it done, with exactly one row for the day.
  gateway.fail({ kind: 'lose-answer', path: '/crm-hr/v1/hr/punch' });
  await button(page, '确认上班打卡').click();
  await expect(punch.getByText(openText)).toBeVisible();
  await button(page, '刷新核对').click();
  await expect(page.getByText('已核对：操作已完成。').first()).toBeVisible();
  await expect(row(page, '2026-12-18 考勤')).toHaveCount(1);

  await time.pass(60_000);
  await button(page, '下班打卡').click();
  await button(page, '确认下班打卡').click();
  // Leaving a minute after arriving counts as going early, which shows that the second punch was
  // set against the shift.
  await expect(row(page, '2026-12-18 考勤')).toContainText('早退');
  // With both punches made, the button must explain why there is nothing to do instead of opening
  // another punch.
  await button(page, '下班打卡').click();
  await expect(
    page.getByText('今天没有可办理的下班卡，请检查上班记录、班次或已打下班卡状态。').first(),
  ).toBeVisible();
});

test('an approved change of employment waits for its day', async ({
  browser,
  gateway,
  page,
  server,
  signIn,
  time,
}) => {
  await signIn('hrClerk');
  await page.goto('/#/hr/employees');
  await tab(page, '任职变更').click();
  await button(page, '新增').click();
  await button(page, '选择').first().click();
  const picker = dialog(page, '选择员工档案');
  await picker.getByLabel('关键词').fill('陈思远');
  await picker.getByLabel('关键词').press('Enter');
  // Two rows are the heading and the one employee found. Waiting for them keeps the next click
  // from choosing somebody from the unfiltered list.
  await expect(picker.getByRole('row')).toHaveCount(2);
  await picker.getByRole('button', { name: '选择' }).click();
  await page.getByRole('combobox', { name: '变更类型' }).click();
  await page.getByRole('option', { name: '正式在岗' }).click();
  await typeTime(page, '生效日期', '2026-12-19');
  await field(page, '变更原因').fill('试用期考核通过');
  await button(page, '保存').click();
  await expect(row(page, '陈思远')).toContainText('草稿');
  const change = recordOf(gateway, 'EMPLOYMENT', '陈思远');
  const book = gateway.part(hrBook);
  // The clerk who is signed in drafted the change; the manager's approval is given in the book to
  // spare a further window.
  book.change(change, staff.hrManager, 'APPROVE', { status: 'APPROVED' });

  await button(page, '刷新').click();
  await act(page, '陈思远', '执行生效');
  const step = dialog(page, '执行生效');
  // Approval alone is not enough: the change is for the 19th and today is the 18th, so carrying it
  // out stays barred.
  await expect(step.getByText('生效日期为2026-12-19，到期前不能执行生效。')).toBeVisible();
  await expect(button(page, '确认执行生效')).toBeDisabled();
  await page.keyboard.press('Escape');
  await time.pass(day);
  // What was read at midnight got no answer: a whole day passes in a moment here.
  await button(page, '刷新').click();
  await act(page, '陈思远', '执行生效');
  await button(page, '确认执行生效').click();
  await expect(row(page, '陈思远')).toContainText('已生效');

  // Opened after the day has passed, so its clock starts on the 19th. The employee concerned must
  // see the new standing on a phone.
  const other = await secondWindow(browser, server.origin, gateway, phone);
  await signIn('colleague', other);
  await other.goto('/#/hr/employees');
  await expect(other.getByText('正式在岗', { exact: true })).toBeVisible();
  await other.context().close();

  await page.goto('/#/hr/recruitment');
  // Handling employees does not include candidates, whose data needs a grant of its own.
  await tab(page, '候选人').click();
  await expect(page.getByText('候选人资料单独授权，如需开通请联系租户管理员。')).toBeVisible();
});

test('amounts are looked at for a reason and half a minute, as the payslip is now', async ({
  gateway,
  page,
  signIn,
  time,
}) => {
  await signIn('hrManager');
  await page.goto('/#/hr/payroll');
  await payslipRow(page, '2026-12', '林若溪').getByRole('button', { name: '更多' }).click();
  await page.getByRole('menuitem', { name: '查看敏感资料' }).click();
  await field(page, '查看原因').fill('核对本月工资');
  const payslip = recordOf(gateway, 'PAYROLL', '林若溪');
  // An edit without changes still touches the payslip while the dialog is open. The first request
  // therefore asks for an outdated state and gets no amounts; the second one gets them.
  gateway.part(hrBook).change(payslip, staff.everything, 'EDIT', {});
  await button(page, '确认查看（30秒）').click();
  await expect(
    page.getByText('敏感资料未返回，请核对独立权限、版本和保留期限。').first(),
  ).toBeVisible();
  await button(page, '确认查看（30秒）').click();
  await expect(page.getByText('30秒后自动隐藏')).toBeVisible();
  await expect(page.getByText('13529.60')).toBeVisible();
  // One second past the half minute, so the amount must be gone without anyone closing the dialog.
  await time.pass(31_000);
  await expect(page.getByText('13529.60')).toHaveCount(0);
  await page.keyboard.press('Escape');
  await payslipRow(page, '2026-12', '林若溪').getByRole('button', { name: '更多' }).click();
  await page.getByRole('menuitem', { name: '管理历史' }).click();
  // The reason was sent twice but amounts were shown once, and only that one look belongs in the
  // history.
  await expect(dialog(page, '管理历史').getByText('说明：核对本月工资')).toHaveCount(1);
});

test('changed amounts are found to be saved though they never come back', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('hrManager');
  await page.goto('/#/hr/payroll');
  await payslipRow(page, '2026-12', '林若溪').getByRole('button', { name: '编辑' }).click();
  const form = dialog(page, '编辑工资单');
  // Without the linked statement its amounts have to be typed as well, which makes nine fields to
  // fill.
  await button(page, '清空关联').click();
  const amounts = form.getByPlaceholder('填写完整新值', { exact: true });
  // The count is awaited first, because all() takes the fields present at that moment and does not
  // wait for later ones.
  await expect(amounts).toHaveCount(9);
  for (const amount of await amounts.all()) await amount.fill('100.50');
  // Limited to PUT, so that the saving loses its answer while reading the records still works for
  // the check that follows.
  gateway.fail({ kind: 'lose-answer', method: 'PUT', path: /hr\/records/ });
  await button(page, '保存').click();
  await expect(form.getByText(openText)).toBeInViewport();
  await button(page, '刷新核对').click();
  await expect(page.getByText('已核对：修改已保存。').first()).toBeVisible();
  await expect(form).toBeHidden();
  // Read from the book, since the page never gets the amounts back. The note was not typed anew
  // and must have survived the change.
  const { secret } = recordOf(gateway, 'PAYROLL', '林若溪');
  expect(secret).toMatchObject({ basic: '100.50', note: '按考勤核对无误。' });
});

test('of two statements of one person the right one is chosen, and named in the payslip', async ({
  page,
  signIn,
}) => {
  await signIn('hrManager');
  await page.goto('/#/hr/payroll');
  const payslip = payslipRow(page, '2026-12', '林若溪');
  await payslip.getByRole('button', { name: '编辑' }).click();
  const form = dialog(page, '编辑工资单');
  // A linked statement has to be chosen again when editing; until then the field for personal
  // insurance names its source instead of an amount.
  await expect(form.getByText('请重新选择社保明细，或清空关联后填写金额。')).toBeVisible();
  await expect(form.getByRole('textbox', { name: '个人社保' })).toHaveValue('由社保明细带入');
  await button(page, '选择').click();
  const picker = dialog(page, '选择引用已确认社保明细');
  // Those of others would be refused.
  await expect(picker.getByRole('row')).toHaveCount(3);
  const right = picker.getByRole('row').filter({ hasText: '2026-12' });
  await expect(right).toContainText('杭州2026年度社保公积金 · 个人扣款¥3,784.00');
  await right.getByRole('button', { name: '选择' }).click();
  await expect(form.getByText('请重新选择社保明细')).toBeHidden();
  // Fills only the fields still open for typing after the statement was chosen.
  for (const amount of await form.getByPlaceholder('填写完整新值', { exact: true }).all()) {
    await amount.fill('100.50');
  }
  await button(page, '保存').click();
  await expect(form).toBeHidden();
  await payslip.getByRole('button', { name: '查看' }).click();
  // The saved payslip must name the statement with its month, so that a reader can tell which of
  // the two it rests on.
  await expect(
    dialog(page, '查看工资单').getByText('杭州2026年度社保公积金 · 2026-12'),
  ).toBeVisible();
});

test('a file of punches is taken whole or not at all, and overwrites nothing', async ({
  gateway,
  page,
  signIn,
}) => {
  const shift = gateway.part(hrBook).ofKind('1001', 'SHIFT')[0]?.id;
  // Puts the number into the event id, the day and the minute: line(7, 'CH00001') is event e7 on
  // 2026-12-17 at 08:37, line(8, 'CH00001') is e8 on 2026-12-18 at 08:38.
  const line = (nth: number, employee: string) =>
    `e${nth},${employee},${shift},IN,2026-12-1${nth}T08:3${nth}:00+08:00`;
  const fileOf = (...lines: string[]) => ({
    buffer: Buffer.from(
      ['eventId,employeeIdentifier,shiftId,action,occurredAt', ...lines].join('\n'),
    ),
    mimeType: 'text/csv',
    name: 'punches.csv',
  });
  await signIn('hrManager');
  await page.goto('/#/hr/attendance');
  await button(page, '导入考勤').click();
  const input = dialog(page, '考勤文件预检 / 导入').locator('input[type="file"]');
  // One good line and one with an employee number that is not found. The good line must not be
  // imported alone, so confirming stays disabled.
  await input.setInputFiles(fileOf(line(7, 'CH00001'), line(8, 'CH99999')));
  await button(page, '预检').click();
  await expect(page.getByText('通过1，错误1；')).toBeVisible();
  await expect(button(page, '确认导入')).toBeDisabled();

  await input.setInputFiles(fileOf(line(7, 'CH00001'), line(8, 'CH00001')));
  // The result belonged to the former file. It must vanish with the new choice, or the user could
  // confirm a file that was not checked.
  await expect(page.getByText('通过1，错误1；')).toHaveCount(0);
  await button(page, '预检').click();
  await expect(page.getByText('通过2，错误0；')).toBeVisible();
  // A locator is looked up anew at each use, so this one serves both confirmations below.
  const agree = dialog(page, '请确认操作').getByRole('button', { name: '确认' });
  // Looking what became of it takes the file neither for the first nor for a second time.
  gateway.fail({ kind: 'drop-before', path: /import\/confirm$/ });
  await button(page, '确认导入').click();
  await agree.click();
  await button(page, '刷新核对').click();
  await expect(page.getByText(/^已核对：没有保存。/)).toBeVisible();
  // Now the import is carried out and its answer lost, so checking must report it as done instead
  // of inviting a second import.
  gateway.fail({ kind: 'lose-answer', path: /import\/confirm$/ });
  await button(page, '确认导入').click();
  await agree.click();
  await button(page, '刷新核对').click();
  await expect(page.getByText('已核对：操作已完成。').first()).toBeVisible();
  await expect(row(page, '2026-12-18 考勤')).toContainText('林若溪');
  // The import brought a punch at 08:37 for this day. That 08:40 is still listed among the punches
  // shows that the earlier record was kept.
  await row(page, '2026-12-17 考勤')
    .filter({ hasText: '林若溪' })
    .getByRole('button', { name: '查看' })
    .click();
  const punches = dialog(page, '查看打卡记录');
  await expect(punches.getByText('2026年12月17日 08:40').first()).toBeVisible();
  await punches.press('Escape');

  // Days of one employee never stand below the name of another.
  await button(page, '考勤汇总').click();
  await button(page, '查询汇总').click();
  await expect(page.getByText(/^有记录出勤/)).toBeVisible();
  // The summary in view was made before this employee was chosen, so choosing must clear it until
  // it is asked for again.
  await page.getByRole('combobox', { name: '员工' }).fill('林若溪');
  await page.getByRole('option', { name: /^林若溪/ }).click();
  await expect(page.getByText(/^有记录出勤/)).toHaveCount(0);
});

/** Somebody else at work at the same time. */
async function secondWindow(
  browser: Browser,
  baseURL: string,
  gateway: Gateway,
  device = {},
): Promise<Page> {
  // A context of its own keeps this session apart from the test's page. The caller signs in and
  // closes the context when done.
  const context = await browser.newContext({ baseURL, ...device });
  const other = await context.newPage();
  // Takes the gateway's present time, so a window opened after time has passed agrees with the
  // server about today.
  await other.clock.install({ time: gateway.clock.now() });
  return other;
}
