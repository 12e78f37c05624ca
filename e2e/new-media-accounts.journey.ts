/*
 * Drives the media account ledger in a browser while the test holds the gateway behind it. A
 * journey signs in, opens the ledger through openLedger, works in dialogs and reads the notices;
 * several then compare the screen with what the gateway has stored. Browser and test share that
 * one gateway, so a test can drop an answer, remove a record or end a right between two clicks.
 * The order of such a change and the click after it is what a journey is about, so keep it.
 */
import type { Page } from '@playwright/test';

import type { GatewayInstance } from '../gateway/core/types';
import { mediaBook } from '../gateway/services/new-media/media-book';
import { expect, staff, test } from './fixtures';
import { button, dialog, row } from './questions';

/**
 * Serves both as hash route and as the key under which a user's rights to the page are kept, so
 * the two uses must stay the same string.
 */
const address = '/agent/new-media-growth';
// A copy of the account, whose rights a journey may change.
test.use({ granted: { sales: [address] } });

/**
 * Hands out the gateway's own array, not a copy: the deletion journey splices it to change what
 * the server knows. Call it again after an action to see the present state.
 */
const accountsOf = (gateway: GatewayInstance) =>
  gateway.part(mediaBook).deskOf(staff.sales.tenantId ?? '').accounts;

/**
 * Waiting for a known row matters to the journeys that follow: a later check that a row is hidden
 * would also pass on a list that has not loaded yet.
 */
async function openLedger(page: Page) {
  await page.goto(`/#${address}`);
  await expect(row(page, '老周讲检测')).toBeVisible();
}

/**
 * Without exact, Playwright matches part of a name, so a short label could also hit a longer one
 * in the same row.
 */
const act = (page: Page, account: string, action: string) =>
  row(page, account).getByRole('button', { exact: true, name: action }).click();

test('an account is recorded once with its number, which the next one reuses', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('sales');
  await openLedger(page);
  // The ledger is narrowed to a platform without the known account, so that the new account has a
  // filter to get past when it is saved.
  await page.getByRole('combobox', { name: '所属平台' }).click();
  await page.getByTitle('知乎', { exact: true }).click();
  await expect(row(page, '老周讲检测')).toBeHidden();
  await button(page, '+ 新增媒体账号').click();
  const drawer = dialog(page, /^新增媒体账号/);
  const save = drawer.getByRole('button', { name: '加密保存并加入台账' });
  // Saved empty at first, then with a number of seven digits, so that both refusals are seen in
  // the same open drawer before valid input goes through.
  await save.click();
  await expect(drawer.getByText('请填写媒体账号名称').first()).toBeVisible();
  await drawer.getByLabel('媒体账号名称').fill('澄海检测笔记');
  await drawer.getByLabel(/^直接输入绑定手机号/).fill('1391234');
  await drawer.getByLabel('登录密码或扫码保管说明').fill('Xhs-2026');
  await save.click();
  await expect(drawer.getByText(/^手机号应为 11 位数字/).first()).toBeVisible();
  // Eleven digits pass. The ledger shows the first three and the last four, so 13912340987 becomes
  // 139****0987, which is also how the number is offered for reuse below.
  await drawer.getByLabel(/^直接输入绑定手机号/).fill('13912340987');
  await save.click();
  await expect(
    page.getByText('媒体账号已录入台账，手机、邮箱与登录凭据均已通过 AES-256-GCM 加密保存。'),
  ).toBeVisible();
  // In view, though another platform was filtered.
  await expect(row(page, '澄海检测笔记')).toContainText('139****0987');

  // The locators drawer and save are looked up afresh at each use, so they serve the second dialog
  // too. Its phone field must not keep the number typed into the first.
  await button(page, '+ 新增媒体账号').click();
  await expect(drawer.getByLabel(/^直接输入绑定手机号/)).toHaveValue('');
  await drawer.getByLabel('媒体账号名称').fill('澄海实验室');
  await drawer.getByRole('combobox', { name: /已加密存档手机号/ }).click();
  await page.getByTitle('139****0987（已绑 1 个账号）').click();
  // The request takes effect but its answer is dropped, so the drawer cannot tell whether the
  // account exists.
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: /new-media\/accounts$/ });
  await save.click();
  await expect(
    drawer.getByText('保存媒体账号台账的结果未确认，请先核对最新内容再试。').first(),
  ).toBeVisible();
  // The name is locked after an unconfirmed result, so the next click repeats the same request
  // instead of sending a different account.
  await expect(drawer.getByLabel('媒体账号名称')).toBeDisabled();
  await save.click();
  await expect(drawer).toBeHidden();
  await expect(row(page, '澄海实验室').first()).toContainText(
    '绑定手机与同平台账号【澄海检测笔记】重复',
  );
  // Two clicks on save reached for one account. A repeat taken as a new request would leave two
  // records here.
  const recorded = accountsOf(gateway).filter(({ accountName }) => accountName === '澄海实验室');
  expect(recorded).toHaveLength(1);
});

// Deletion is refused because of one plan, and the dialog itself leads on to the merge, which
// moves that plan. The same count of 1 returns in the final notice.
test('an account with plans is not deleted but merged', async ({ gateway, page, signIn }) => {
  await signIn('sales');
  await openLedger(page);
  await act(page, '老周讲检测', '删除');
  const deletion = dialog(page, '删除媒体账号确认 · 老周讲检测');
  await deletion.getByRole('button', { name: '确认永久删除' }).click();
  await expect(deletion.getByText(/^账号【老周讲检测】已有 1 条分发计划等业务记录/)).toBeVisible();
  await deletion.getByRole('button', { name: '改为合并至同平台主号' }).click();

  const merge = dialog(page, '合并同平台重复账号 · 抖音 / 老周讲检测');
  await expect(merge.getByRole('combobox')).toContainText('请选择同一平台下的目标主账号');
  await merge.getByRole('combobox').click();
  await page.getByTitle(/^澄海智能装备官方/).click();
  await merge.getByRole('button', { name: '确认合并并清理重复号' }).click();
  const question = dialog(page, '确认操作');
  await expect(question).toContainText(/【老周讲检测】.*并入【澄海智能装备官方】.*不能撤销/);
  await question.getByRole('button', { name: '确认合并' }).click();
  await expect(
    page
      .getByRole('main')
      .getByText(
        /^已将【老周讲检测】单事务合并至同平台主号【澄海智能装备官方】（迁移分发计划 1 条/,
      ),
  ).toBeVisible();
  await expect(row(page, '老周讲检测')).toBeHidden();
  // The hidden row could also come from a filter or a stale list, so the gateway is asked as well.
  expect(accountsOf(gateway).some(({ accountName }) => accountName === '老周讲检测')).toBe(false);

  // The list shows that it took effect, though nobody answered.
  gateway.fail({ kind: 'lose-answer', path: /\/delete$/ });
  await act(page, '质检笔记（旧）', '删除');
  await dialog(page, /^删除媒体账号确认/)
    .getByRole('button', { name: '确认永久删除' })
    .click();
  await expect(
    page.getByRole('main').getByText('已从台账删除冗余媒体账号【小红书 · 质检笔记（旧）】。'),
  ).toBeVisible();

  // A colleague was faster.
  await act(page, '澄海直播间', '删除');
  // The account goes after the dialog has opened. Removed earlier, it might no longer have a row
  // whose button could be pressed.
  const accounts = accountsOf(gateway);
  const first = accounts.findIndex(({ accountName }) => accountName === '澄海直播间');
  accounts.splice(first, 1);
  await dialog(page, /^删除媒体账号确认/)
    .getByRole('button', { name: '确认永久删除' })
    .click();
  await expect(
    page.getByRole('main').getByText('【澄海直播间】已由他人删除或合并，请核对最新台账。'),
  ).toBeVisible();
});

test('what was typed stays when the right to save it has ended', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('sales');
  await openLedger(page);
  await act(page, '澄海直播间', '编辑');
  const drawer = dialog(page, /^编辑媒体账号/);
  await drawer.getByLabel('运营备注').fill('每周五晚直播');
  // Empties the user's rights on the gateway while the drawer is open. The page still offers the
  // save button, so the refusal has to come from the server.
  const user = gateway.users.find(({ id }) => id === staff.sales.id);
  if (user) user.pages[address] = [];
  await drawer.getByRole('button', { name: '保存台账修改' }).click();
  await expect(drawer.getByText('您没有执行该操作的权限。').first()).toBeVisible();
  await expect(drawer.getByLabel('运营备注')).toHaveValue('每周五晚直播');
  // The page beside the drawer stays in use.
  await button(page, '刷新数据').click();
  await expect(button(page, '+ 新增媒体账号')).toBeHidden();
  await expect(drawer.getByLabel('运营备注')).toHaveValue('每周五晚直播');
  // Closing with unsaved text asks first, hence the second click. The row then has no buttons
  // left, as the refreshed page knows the right is gone.
  await drawer.getByRole('button', { name: '取消' }).click();
  await page.getByRole('button', { name: '确认' }).click();
  await expect(row(page, '澄海直播间').getByRole('button')).toHaveCount(0);
});

test('credentials are shown for a reason, and only once', async ({ gateway, page, signIn }) => {
  await signIn('sales');
  await openLedger(page);
  await act(page, '老周讲检测', '查看凭据');
  const reveal = dialog(page, '审计解密查看凭据 · 老周讲检测');
  const show = reveal.getByRole('button', { name: '核验权限并解密显示' });
  await show.click();
  await expect(reveal.getByText(/^请填写查看加密手机/)).toBeVisible();
  await reveal.getByLabel(/^查看原因/).fill('交接抖音账号');
  await show.click();
  await expect(reveal.getByText('13956788870')).toBeVisible();
  await expect(reveal.getByText('Ch-zhou-2026')).toBeVisible();
  // Closing must drop both the reason and the decrypted number; the second opening starts from an
  // empty form.
  await reveal.getByRole('button', { name: '关闭' }).click();
  await act(page, '老周讲检测', '查看凭据');
  await expect(reveal.getByLabel(/^查看原因/)).toHaveValue('');
  await expect(page.getByText('13956788870')).toBeHidden();
  const { reveals } = gateway.part(mediaBook).deskOf(staff.sales.tenantId ?? '');
  // An array pattern also fixes the length: the attempt without a reason and the second opening
  // left no entry.
  expect(reveals).toMatchObject([{ reason: '交接抖音账号', userId: staff.sales.id }]);
});

test('a platform authorises by its own page, whose code is pasted', async ({
  context,
  gateway,
  page,
  signIn,
}) => {
  await signIn('sales');
  await openLedger(page);
  await act(page, '工厂质量那些事', '接口配置');
  const drawer = dialog(page, '接口配置');
  await drawer.getByLabel('开放平台 AppKey').fill('bili-7731');
  // Listening starts before the click, since a tab that opens at once would otherwise be missed.
  const opened = context.waitForEvent('page');
  await drawer.getByRole('button', { name: '打开官方扫码授权页' }).click();
  await expect(drawer.getByText(/^已打开官方扫码授权窗口/)).toBeVisible();
  await expect(drawer.getByRole('link', { name: /点此前往授权页/ })).toBeVisible();
  const platform = await opened;
  // This tab was opened by the page, not by the fixture, so it gets the gateway's time and a
  // sign-in of its own here.
  await platform.clock.install({ time: gateway.clock.now() });
  await signIn('sales', platform);
  await platform.getByRole('button', { name: '同意授权' }).click();
  // Back on the workbench, in whose address the user finds the code.
  await expect(row(platform, '工厂质量那些事')).toBeVisible();
  // Takes what follows the question mark, which also works for a query behind the hash, where
  // URL.searchParams finds nothing.
  const code = new URLSearchParams(platform.url().split('?')[1]).get('code') ?? '';

  // A wrong code comes first to show that a failed exchange leaves the drawer usable for the right
  // one.
  await drawer.getByLabel('回调 code').fill('wrong');
  await drawer.getByRole('button', { name: '换取令牌' }).click();
  await expect(drawer.getByText(/^授权码已失效/)).toBeVisible();
  await drawer.getByLabel('回调 code').fill(code);
  await drawer.getByRole('button', { name: '换取令牌' }).click();
  await expect(drawer.getByText('已完成官方授权码换取令牌并加密入库。')).toBeVisible();
  await expect(drawer.getByLabel('回调 code')).toHaveValue('');
  const account = accountsOf(gateway).find(({ accountName }) => accountName === '工厂质量那些事');
  expect(account?.oauthGrant).toMatchObject({ openAppKey: 'bili-7731' });
});
