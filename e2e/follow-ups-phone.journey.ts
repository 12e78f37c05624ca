/*
 * Takes the phone page of follow-ups through a save that first meets a dead network, and through
 * links to customers that may or may not be read. The gateway's records show that trying again
 * wrote one follow-up, and clearing a customer's shares takes away access between two visits to
 * the same link.
 */
import { customerBook } from '../gateway/services/customers/customer-book';
import { followUpBook } from '../gateway/services/follow-ups';
import { expect, phone, staff, test } from './fixtures';
import { button, field, title } from './questions';

test.use(phone);

const name = '长沙岳麓生物科技有限公司';
const content = '电话确认到货时间';

test.describe('abroad', () => {
  // The gateway starts at 09:30 at +08:00 on 18 December, which is 20:30 on the 17th in New York.
  // A chosen time sent without regard to its zone would be 13 hours off and not read as just now.
  test.use({ timezoneId: 'America/New_York' });

  test('a follow-up waits for the network and then stands in the timeline once', async ({
    context,
    gateway,
    page,
    signIn,
  }) => {
    await signIn('sales');
    await page.goto('/#/sales/follow-ups');
    await page
      .getByRole('group', { name: '对象类型' })
      .getByRole('button', { name: '客户' })
      .click();
    await button(page, `跟进：${name}`).click();
    await page.getByRole('textbox', { name: '跟进内容' }).fill(content);
    await field(page, '发生时间').click();
    await button(page, '此刻').click();
    await button(page, '确定').click();
    await context.setOffline(true);
    await button(page, '提交').click();
    await expect(page.getByRole('textbox', { name: '跟进内容' })).toHaveValue(content);
    await context.setOffline(false);
    await button(page, '提交').click();
    await expect(page.getByText('已记录跟进')).toBeVisible();
    await expect(title(page, name)).toBeVisible();
    const row = page.getByRole('listitem').filter({ hasText: content });
    await expect(row).toContainText('刚刚');
    await expect(page.getByText('1 条').first()).toBeVisible();
    const { records } = gateway.part(followUpBook);
    expect([...records.values()].filter((record) => record.content === content)).toHaveLength(1);

    await button(page, '返回跟进动态').click();
    // Going back returns the focus to the button the form was opened from.
    await expect(button(page, `跟进：${name}`)).toBeFocused();
  });
});

test('links open what may be read; the rest says so', async ({ gateway, page, signIn }) => {
  const customers = gateway.part(customerBook).ofTenant(staff.colleague.tenantId);
  const shared = customers.find(({ shares }) => shares.has(staff.colleague.id));
  if (!shared) throw new Error('No shared customer');
  const link = `/#/sales/follow-ups?subjectType=CUSTOMER&subjectId=${shared.id}`;
  await signIn('colleague');
  await page.goto(link);
  await expect(title(page, shared.name)).toBeVisible();
  // The link's query is gone once it has been followed, so visiting the same link below is a fresh
  // change of address.
  await expect(page).toHaveURL(/\/sales\/follow-ups$/);
  await button(page, '返回跟进动态').click();

  // The colleague's access came from this share, so the same link must now be refused.
  shared.shares.clear();
  await page.goto(link);
  await expect(page.getByText('记录不存在或您没有权限。')).toBeVisible();
  await button(page, '返回跟进动态').click();
  await page.goto('/#/sales/follow-ups?subjectType=CUSTOMER&subjectId=abc');
  await expect(page).toHaveURL(/\/sales\/follow-ups$/);
  await expect(title(page, '跟进动态')).toBeVisible();
});
