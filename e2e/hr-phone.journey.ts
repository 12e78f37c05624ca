/*
 * Walks through the HR pages on a phone in two journeys. A clerk is refused the candidates but can
 * still read the positions, and a salesperson sees their own attendance without a way to write.
 * The second journey also reads the gateway's book directly to learn the id of a stored day, then
 * opens that day by its address.
 */
import { hrBook } from '../gateway/services/hr/hr-book';
import { expect, phone, staff, test } from './fixtures';
import { button } from './questions';

test.use(phone);

test('who may not read candidates still reads positions, and every list keeps its place', async ({
  page,
  signIn,
}) => {
  await signIn('hrClerk');
  await page.goto('/#/hr/recruitment');
  // That there is an interview, but not with whom
  await expect(page.getByText('杭州总部 3 层面谈室').first()).toBeVisible();
  await expect(page.getByText('苏晓岚')).toBeHidden();
  await button(page, '候选人').click();
  await expect(page.getByText('候选人资料单独授权，如需开通请联系租户管理员。')).toBeVisible();
  await button(page, '招聘职位').click();
  await expect(page.getByText('8 人')).toBeVisible();
});

test('employees see their own days and nothing to write', async ({ gateway, page, signIn }) => {
  // Set before signing in, so that the first read of the records fails and the page has a 重试 to
  // press; the days appear only if the second read succeeds.
  gateway.fail({ kind: 'status', path: '/crm-hr/v1/hr/records', status: 500 });
  await signIn('sales');
  await page.goto('/#/hr/attendance');
  await button(page, '重试').click();
  await expect(page.getByText('2026-12-17 星期四')).toBeVisible();
  await expect(page.getByText('共 10 条')).toBeVisible();
  await button(page, '请假申请').click();
  await expect(page.getByText('在电脑上提交的请假申请会出现在这里。')).toBeVisible();

  // A notification leads to one of them.
  const days = gateway.part(hrBook).ofKind(staff.sales.tenantId ?? '', 'ATTENDANCE');
  // The book is asked for the whole tenant, so the date alone could match a colleague's day.
  const day = days.find(
    ({ data, ownerUserId }) => ownerUserId === staff.sales.id && data.day === '2026-12-15',
  );
  await page.goto(`/#/hr/attendance?kind=ATTENDANCE&entityId=${day?.id}`);
  await expect(page.getByText('共 1 条')).toBeVisible();
  await expect(page.getByText('2026-12-15 星期二')).toBeVisible();
  // The ten entries come back, so the link had only narrowed the list.
  await button(page, '移除条件：指定记录').click();
  await expect(page.getByText('共 10 条')).toBeVisible();
  // What only a computer lists is not mistaken for what is listed here.
  await page.goto('/#/hr/employees?kind=EMPLOYMENT');
  await expect(page.getByText('任职变更请在电脑上查看。')).toBeVisible();
  await page.goto('/#/hr/payroll');
  await expect(page.getByText(/^工资、社保与公积金金额属于敏感资料/)).toBeVisible();
});
