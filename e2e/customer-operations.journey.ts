/*
 * These journeys work on the page where customers are claimed, released, shared, handed over and
 * merged. Two pages, lost answers and direct changes to the customer book create the conflicts,
 * and the tests check that the page reports them and that the book ends up right. Choosing a
 * customer starts several reads, so most steps call settled before they go on. Some steps use only
 * the keyboard, which makes the position of the focus part of what is tested.
 */
import type { Page } from '@playwright/test';

import { customerBook } from '../gateway/services/customers/customer-book';
import { expect, staff, test } from './fixtures';
import { tabTo } from './keyboard';
import { act, button, tab } from './questions';

const address = '/?layout=desktop#/sales/customer-operations';
const accounts = '/crm-api/v1/accounts';
const waiting = '青岛远洲冷链物流有限公司';
const busy = '杭州云杉精密仪器有限公司';
const quiet = '长沙岳麓生物科技有限公司';

const title = (page: Page, name: string) => page.getByRole('heading', { exact: true, name });
const item = (page: Page, name: string) =>
  page.getByRole('region', { name: '选择对象' }).getByRole('button', { name }).first();

/** The histories are read last; until they are there nothing can be chosen or written. */
const settled = (page: Page) => expect(page.locator('[aria-busy="true"]')).toHaveCount(0);

/** Opens the row of a command. */
const unfold = (page: Page, name: string) => title(page, name).click();

/** Types into a field of choices and takes the first match. */
async function pick(page: Page, label: string, text: string) {
  await page.getByLabel(label, { exact: true }).focus();
  await page.keyboard.type(text);
  // The choices may arrive after the typing. Pressing Enter before the match is visible could
  // choose nothing or something else.
  await expect(page.getByTitle(text).last()).toBeVisible();
  await page.keyboard.press('Enter');
}

test('of two who claim a customer the first one gets it', async ({ context, page, signIn }) => {
  const other = await context.newPage();
  await other.setViewportSize({ height: 900, width: 960 });
  await signIn('sales');
  await signIn('colleague', other);

  // The colleague opens the customer before the other page claims it, so this page goes on
  // offering a claim that can no longer succeed.
  await other.goto(address);
  await button(other, '切换公海客户').click();
  await item(other, waiting).click();
  await expect(other.getByText('当前公海客户')).toBeVisible();

  await page.goto(address);
  await tab(page, /^可领取公海客户/).click();
  await tabTo(page.getByLabel('搜索公海客户名称'));
  await page.keyboard.type('青岛');
  await tabTo(item(page, waiting));
  await page.keyboard.press('Enter');
  await tabTo(button(page, '领取客户'));
  await page.keyboard.press('Enter');
  await expect(page.getByText('操作已成功。')).toBeVisible();
  await expect(title(page, waiting)).toBeVisible();
  await expect(page.getByText('未分配 → 林若溪；从客户公海领取')).toBeVisible();

  await button(other, '领取客户').click();
  await expect(other.getByText(/^未能领取：客户已被其他同事领取。/)).toBeVisible();
  // The refused customer stays in view with the reason; only the refresh clears it and lets the
  // colleague choose another.
  await expect(title(other, `公海客户 · ${waiting}`)).toBeVisible();
  await button(other, '刷新').click();
  await expect(other.getByText('选择客户处理协作事项，或从公海清单领取客户。')).toBeVisible();
  await button(other, '选择客户').click();
  await item(other, busy).click();
  await expect(other.getByText('负责人：林若溪 · 访问方式：共享编辑')).toBeVisible();
});

test('a merge runs once, though its answer was lost, and goes on with the target', async ({
  gateway,
  page,
  signIn,
}) => {
  await page.setViewportSize({ height: 900, width: 767 });
  await signIn('tenantAdmin');
  // Set between signing in and opening the page, so that the first read of the customers fails and
  // the page offers a retry in place of its lists.
  gateway.fail({ kind: 'status', method: 'GET', path: accounts, status: 500 });
  await page.goto(address);
  await expect(button(page, '重试')).toBeVisible();
  await expect(page.getByText('选择客户')).toBeHidden();
  await button(page, '重试').click();
  await tabTo(item(page, busy));
  await page.keyboard.press('Enter');
  await expect(title(page, busy)).toBeVisible();
  await expect(button(page, '选择客户')).toBeFocused();
  await settled(page);

  await unfold(page, '合并客户');
  await tabTo(page.getByLabel('保留的目标客户'));
  await pick(page, '保留的目标客户', '苏州澄观光电科技有限公司');
  await tabTo(page.getByLabel('合并原因'));
  await page.keyboard.type('同一家公司，重复建档');
  await tabTo(button(page, '预览合并'));
  await page.keyboard.press('Enter');
  await expect(page.getByText('共享授权：1')).toBeVisible();
  // The preview alone is not enough: the merge stays locked until the checkbox below it is ticked.
  await expect(button(page, '确认合并')).toBeDisabled();
  await tabTo(page.getByRole('checkbox', { name: '已核对源、目标及迁移内容' }));
  await page.keyboard.press('Space');
  await tabTo(button(page, '确认合并'));

  // Long enough for the page to turn grey.
  gateway.fail({ delay: 500, kind: 'lose-answer', method: 'POST', path: `${accounts}/merge` });
  await page.keyboard.press('Enter');
  await expect(page.getByText(/如结果未知，请保留原输入重试；请求编号会复用。$/)).toBeVisible();
  // The button must have the focus back after the wait, because the next Enter goes to whatever is
  // focused.
  await expect(button(page, '确认合并')).toBeFocused();
  await page.keyboard.press('Enter');
  await expect(page.getByText('操作已成功。')).toBeVisible();
  await expect(title(page, '苏州澄观光电科技有限公司')).toBeVisible();
  // The merge was sent twice, but the history may show it only once. Two entries would mean that
  // the retry had run as a new merge.
  await expect(page.getByText(`${busy} → 苏州澄观光电科技有限公司`)).toHaveCount(1);
});

test('open business keeps a customer out of the pool; any other can go there and be claimed again', async ({
  gateway,
  page,
  signIn,
}) => {
  // This is the book's own record, not a copy on the page, so its owner can be checked at the end
  // after all the releases and claims.
  const customer = gateway
    .part(customerBook)
    .ofTenant(staff.sales.tenantId)
    .find(({ name }) => name === quiet);
  await signIn('sales');
  await page.goto(address);
  // Releasing needs a reason, hence the disabled button before one is typed. The helper does not
  // check the outcome, since one of the two customers is refused.
  const release = async (name: string) => {
    await tab(page, /^选择客户/).click();
    await item(page, name).click();
    await expect(title(page, name)).toBeVisible();
    await settled(page);
    await expect(button(page, '释放到公海')).toBeDisabled();
    await page.getByLabel('变更原因').fill('三个月没有采购计划');
    await button(page, '释放到公海').click();
  };
  await release(busy);
  await expect(page.getByText(/^客户暂不能进入公海：存在活跃商机/)).toBeVisible();

  // Once released, the customer can no longer be read by this account, so the reload after a
  // successful release fails. This message is therefore the expected one.
  const gone = page.getByText('操作已成功，但最新数据加载失败，请刷新。');
  await release(quiet);
  await expect(gone).toBeVisible();
  await expect(page.getByText('当前账号不能查看该客户，请选择其他客户。')).toBeVisible();

  // The claim arrives, but its answer does not; a later stay in the pool is claimed anew.
  const pool = tab(page, /^可领取公海客户/);
  gateway.fail({
    kind: 'lose-answer',
    method: 'POST',
    path: `${accounts}/${customer?.id}/pool/claim`,
  });
  await pool.click();
  await item(page, quiet).click();
  await button(page, '领取客户').click();
  await expect(page.getByText(/^网络连接未完成，操作结果暂未确认/)).toBeVisible();
  // The refresh reveals that the lost claim did take effect, so the customer can be released
  // again. The next claim must count as a new one and not be taken for a repeat of the first.
  await button(page, '刷新').click();
  await release(quiet);
  await expect(gone).toBeVisible();
  await pool.click();
  await item(page, quiet).click();
  await button(page, '领取客户').click();
  await expect(page.getByText('操作已成功。')).toBeVisible();
  expect(customer?.ownerUserId).toBe(staff.sales.id);
});

test('the owner shares and hands over; typed changes are not dropped unasked', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('sales');
  await page.goto(address);
  await item(page, quiet).click();
  await page.getByRole('textbox', { exact: true, name: '客户名称' }).fill('长沙岳麓生物集团');
  const question = page.getByRole('dialog').filter({ hasText: '放弃尚未保存的客户修改？' });
  await tab(page, /^可领取公海客户/).click();
  await settled(page);
  await item(page, waiting).click();
  // Declining here, and again when the page is about to be closed, has to keep both the chosen
  // customer and the typed name. The save that follows proves it by showing the new name.
  await question.getByRole('button', { name: '取消' }).click();
  await button(page, '关闭客户协作与公海').click();
  const closing = page.getByRole('dialog', { name: /并关闭“客户协作与公海”？$/ });
  await closing.getByRole('button', { name: '取消' }).click();
  await button(page, '保存客户').click();
  await expect(title(page, '长沙岳麓生物集团')).toBeVisible();
  await settled(page);

  await unfold(page, '共享权限');
  await pick(page, '共享给', '陈思远');
  await button(page, '保存共享').click();
  await expect(page.getByText('陈思远 · 只读').last()).toBeVisible();
  await settled(page);
  // One refresh uses up both failures, as the next one finds the sharing again. Until then the
  // page must say that it could not be read, and not that there is none.
  gateway.fail({ kind: 'status', path: /\/shares$/, times: 2 });
  await button(page, '刷新').click();
  await expect(page.getByText('共享授权未能读取，请刷新重试。')).toBeVisible();
  await settled(page);
  await button(page, '刷新').click();
  await settled(page);
  await button(page, '撤销共享').click();
  await expect(page.getByText('暂无共享授权')).toBeVisible();
  await expect(page.getByText('陈思远；只读 → 已撤销')).toBeVisible();
  await settled(page);

  await pick(page, '目标负责人', '何静怡');
  // One character between two spaces is still too short a reason, so padding does not help; the
  // four characters of “区域调整” are enough.
  await page.getByLabel('变更原因').fill(' 调 ');
  await expect(button(page, '确认移交')).toBeDisabled();
  await page.getByLabel('变更原因').fill('区域调整');
  await button(page, '确认移交').click();
  await expect(page.getByText(/^操作已成功/)).toBeVisible();
  await tab(page, /^选择客户/).click();
  await expect(item(page, '长沙岳麓生物集团')).toBeHidden();
});

test('a typed name outlasts other saves and a look elsewhere, and never writes over a colleague’s', async ({
  gateway,
  page,
  signIn,
}) => {
  const book = gateway.part(customerBook);
  const customer = book.ofTenant(staff.sales.tenantId).find(({ name }) => name === quiet);
  if (!customer) throw new Error('The customer to work with is missing');
  await signIn('sales');
  await page.goto(address);
  await item(page, quiet).click();
  const name = page.getByRole('textbox', { exact: true, name: '客户名称' });
  await name.fill('岳麓集团');
  await settled(page);
  await unfold(page, '共享权限');
  await pick(page, '共享给', '陈思远');
  await button(page, '保存共享').click();
  await expect(page.getByText('陈思远 · 只读').last()).toBeVisible();
  const menu = (name: string) => page.getByRole('link', { exact: true, name });
  await menu('线索').click();
  await expect(button(page, '新增')).toBeVisible();
  // Plays the colleague by changing the live record and then telling the book that it was touched,
  // without the page learning of it.
  const rename = (next: string) => {
    customer.name = next;
    book.touch(customer);
  };
  rename('长沙岳麓生物工程');
  await menu('客户协作与公海').click();
  await expect(page.getByText(/^他人已改：客户名称“长沙岳麓生物工程”/)).toBeVisible();
  await expect(name).toHaveValue('岳麓集团');

  // The page knows of the first change but not of this second one. Its save is therefore refused
  // and the colleague's name stays; only after a refresh has shown the new name does the same save
  // go through.
  rename('长沙岳麓生物工程集团');
  await settled(page);
  await button(page, '保存客户').click();
  await expect(page.getByText(/^记录资料或业务状态不满足当前操作条件/)).toBeVisible();
  expect(customer.name).toBe('长沙岳麓生物工程集团');
  await button(page, '刷新').click();
  await expect(page.getByText(/^他人已改：客户名称“长沙岳麓生物工程集团”/)).toBeVisible();
  await settled(page);
  await button(page, '保存客户').click();
  await expect(title(page, '岳麓集团')).toBeVisible();
  expect(customer.name).toBe('岳麓集团');
});

test('“协作” from two customers in turn: what is confirmed holds for the one it names', async ({
  gateway,
  page,
  signIn,
}) => {
  // A function, so that the owners are read after the release and not at the start of the test.
  const owners = () =>
    [busy, quiet].map(
      (wanted) =>
        gateway
          .part(customerBook)
          .ofTenant(staff.sales.tenantId)
          .find(({ name }) => name === wanted)?.ownerUserId,
    );
  await signIn('sales');
  await page.goto('/?layout=desktop#/sales/customers');
  // The turns run from 0 to 3. After the first three the journey goes back to the list; the last
  // stays on the second customer with the reason filled in, ready for the release.
  for (const [turn, name] of [busy, quiet, busy, quiet].entries()) {
    await act(page, name, '协作');
    await expect(title(page, name)).toBeVisible();
    await settled(page);
    // Both customers come round twice, and the reason typed on an earlier turn must not reappear,
    // neither for the other customer nor for the same one.
    await expect(page.getByLabel('变更原因')).toHaveValue('');
    await page.getByLabel('变更原因').fill('三个月没有采购计划');
    if (turn < 3) await tab(page, '客户').click();
  }
  await button(page, '释放到公海').click();
  await expect(page.getByText('操作已成功，但最新数据加载失败，请刷新。')).toBeVisible();
  // The first customer keeps its owner and the second has none, so the release struck the customer
  // named on the page and not the one opened before it.
  expect(owners()).toEqual([staff.sales.id, null]);

  await tab(page, '客户').click();
  // Without an owner the customer has to be looked for among those that can be claimed. “协作” then
  // opens it as a pool customer.
  await page.getByLabel('客户范围').click();
  await page.getByRole('option', { name: '可领取公海' }).click();
  await button(page, '查询').click();
  await act(page, quiet, '协作');
  await expect(title(page, `公海客户 · ${quiet}`)).toBeVisible();
});
