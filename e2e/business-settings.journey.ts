/*
 * Walks through the business settings page as a tenant administrator, one test for each way its
 * publishing can go. The tests type into the page and read back its texts. They also reach behind
 * it, where `gateway.fail` stages a broken request and `gateway.actFor` writes as a colleague. A
 * failure has to be staged before the click that sends the request, and a colleague has to write
 * after the page has loaded its own copy. Most steps build on what the steps before them left in
 * the draft or on screen, so their order matters.
 */
import type { Page } from '@playwright/test';

import type { GovernanceRecord } from '../src/api/configuration/governance';
import type { PoolPolicyRecord } from '../src/api/configuration/pool-policy';
import type {
  ConfigurationWrite,
  TenantConfiguration,
} from '../src/api/configuration/tenant-configuration';
import { governanceAudit } from '../gateway/services/configuration/governance-audit';
import { expect, staff, test } from './fixtures';
import { button, dialog, row, tab } from './questions';

/**
 * Playwright matches accessible names as case-insensitive substrings by default. `exact` keeps a
 * short label such as 名称 from also hitting longer ones that contain it.
 */
const input = (page: Page, name: string) => page.getByRole('textbox', { exact: true, name });
/**
 * Editing drawers have the role dialog too, so the question's text picks out the right one before
 * 确认 is clicked. The local `dialog` hides the imported helper of the same name inside this
 * function.
 */
const confirm = async (page: Page, question: string) => {
  const dialog = page.getByRole('dialog').filter({ hasText: question });
  await dialog.getByRole('button', { name: '确认' }).click();
};

test.beforeEach(async ({ page, signIn }) => {
  // Signing in comes before the visit, because the settings page is opened as this user.
  await signIn('tenantAdmin');
  await page.goto('/#/settings/business');
});

test('a new customer field waits in the draft until it is published; an old version comes back as a new one', async ({
  page,
}) => {
  await button(page, '新增').click();
  // The capital G breaks the rule that a key starts with a lowercase letter, so the save is
  // refused and the alert quotes the rule. The second round enters the same field with `grade` and
  // passes.
  await input(page, '键').fill('Grade');
  await input(page, '名称').fill('客户分级');
  await page.getByLabel('修改理由').fill('按分级安排回访');
  await button(page, '保存草稿').click();
  await expect(page.getByRole('alert')).toContainText('字段键须为小写字母开头');
  await button(page, '关闭').click();
  // Closing with unsaved text asks first. Confirming must take the alert away with the drawer, or
  // it would still stand there in the second round.
  await dialog(page, /^放弃/).getByRole('button', { name: '确认' }).click();
  await expect(page.getByRole('alert')).toBeHidden();

  await button(page, '新增').click();
  await input(page, '键').fill('grade');
  await input(page, '名称').fill('客户分级');
  await page.getByLabel('修改理由').fill('按分级安排回访');
  await button(page, '保存草稿').click();
  await expect(page.getByText('草稿已保存，发布后才影响业务录入。')).toBeVisible();
  // The search goes by key while the row is found by its name, so this also shows that both were
  // stored together in the draft.
  await page.getByLabel('关键词').fill('grade');
  await button(page, '查询').click();
  await expect(row(page, '客户分级')).toContainText('待发布启用');
  await row(page, '客户分级').getByRole('button', { name: '编辑' }).click();
  // The key stays open to change while the field exists just in the draft. After the publish
  // below, the same input is disabled.
  await expect(input(page, '键')).toBeEnabled();
  await button(page, '关闭').click();

  await button(page, '发布').click();
  await confirm(page, '发布当前草稿？');
  await expect(page.getByText('配置已发布为新版本，业务编号不会重新计数。')).toBeVisible();
  await expect(row(page, '客户分级')).toContainText('已启用');
  await row(page, '客户分级').getByRole('button', { name: '编辑' }).click();
  await expect(input(page, '键')).toBeDisabled();
  await button(page, '关闭').click();

  await tab(page, '版本').click();
  // Each row of this tab is found by the reason given for its version. This one has to belong to
  // version 1, since the next question names that number.
  await row(page, '首次启用客户自定义资料').getByRole('button', { name: '恢复为新版本' }).click();
  await confirm(page, '恢复版本 1 的规格并发布新版本？');
  // Restoring publishes at once. The old specification comes back as a further version with a
  // reason of its own, and no visit to the draft is needed.
  await expect(row(page, '恢复历史规格 1')).toBeVisible();
  await row(page, '恢复历史规格 1').getByRole('button', { name: '查看规格' }).click();
  const version = page.getByRole('dialog', { name: '查看发布版本 4' });
  // The count takes in every element with the role row, header rows included, so a change to the
  // table's layout alters it as much as a change to the specification.
  await expect(version.getByRole('row')).toHaveCount(4);
});

test('a publish whose answer is lost locks everything until it is checked', async ({
  gateway,
  page,
}) => {
  // Here the publish is carried out and just its reply goes missing, which is why the check
  // further down finds the request saved. The page cannot tell this from a request that failed.
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: /tenant-configuration\/publish$/ });
  await button(page, '发布').click();
  await confirm(page, '发布当前草稿？');
  await expect(page.getByRole('alert')).toContainText('操作结果未确认，请先核对上次请求');
  // While the outcome is open, a second write could double or contradict the first, so adding,
  // publishing and restoring are all barred, across tabs.
  await expect(button(page, '新增')).toBeDisabled();
  await expect(button(page, '发布')).toBeDisabled();
  await tab(page, '版本').click();
  await expect(button(page, '恢复为新版本').first()).toBeDisabled();

  await button(page, '前往核对').click();
  // The link has to move the keyboard focus as well as the view. The Enter that follows goes to
  // whatever has the focus, so the check would not start without it.
  await expect(button(page, '核对上次请求')).toBeFocused();
  await page.keyboard.press('Enter');
  await expect(page.getByText('上次请求已保存，版本 5。请刷新查看最新配置。')).toBeInViewport();
  await expect(page.getByRole('alert')).toBeHidden();
  // Checking settles the request but leaves the table as it was. The new version shows up after
  // 刷新.
  await expect(row(page, '确认发布业务配置')).toBeHidden();
  await button(page, '刷新').click();
  await expect(row(page, '确认发布业务配置')).toBeVisible();
});

test('a draft that never arrived is sent again as it was', async ({ gateway, page }) => {
  // Collects the body of every PUT the page sends, including the one that gets lost. The listener
  // has to be attached before the first save.
  const sent: ConfigurationWrite[] = [];
  page.on('request', (request) => {
    if (request.method() === 'PUT') sent.push(request.postDataJSON() as ConfigurationWrite);
  });
  // In contrast to `lose-answer`, the request is lost before it takes effect, so the check finds
  // nothing saved and a retry is in order.
  gateway.fail({ kind: 'drop-before', method: 'PUT', path: /tenant-configuration\/draft$/ });
  await row(page, '主营产品').getByRole('button', { name: '编辑' }).click();
  await input(page, '名称').fill('主要产品');
  await page.getByLabel('修改理由').fill('统一叫法');
  await button(page, '保存草稿').click();

  const drawer = page.getByRole('dialog', { name: '编辑字段' });
  await expect(button(page, '保存草稿')).toBeDisabled();
  // The retry opens up after the check. Sending again blindly could repeat a write that did
  // arrive.
  await expect(drawer.getByRole('button', { name: '手动重试已核对请求' })).toBeDisabled();
  await drawer.getByRole('button', { name: '核对上次请求' }).click();
  await drawer.getByRole('button', { name: '手动重试已核对请求' }).click();
  await expect(drawer).toBeHidden();
  await expect(row(page, '主要产品')).toContainText('待发布修改（当前已启用）');
  expect(sent).toHaveLength(2);
  // The whole body is compared, so a retry that drew up a new request instead of repeating the old
  // one would fail here.
  expect(sent[1]).toEqual(sent[0]);

  // An old version would take the place of what waits in the draft.
  await tab(page, '版本').click();
  await button(page, '恢复为新版本').first().click();
  const question = dialog(page, /^恢复版本 \d+ 的规格并发布新版本？$/);
  await expect(question).toContainText('草稿中尚未发布的修改会丢失。');
  // Cancelling leaves the draft as it is and lets the test go on to the numbering rules.
  await question.getByRole('button', { name: '取消' }).click();

  // Which numbers are allowed is for the service to say.
  await tab(page, '编号').click();
  await button(page, '编辑').first().click();
  await input(page, '前缀').fill('客户');
  await expect(input(page, '前缀')).toHaveAccessibleDescription(/^编号前缀须为/);
  await page.getByLabel('修改理由').fill('统一前缀');
  await button(page, '保存草稿').click();
  await expect(page.getByRole('alert')).toContainText('编号前缀须为');
  // The three are the lost save, its retry and the refused prefix. The third proves that the page
  // sent the bad prefix instead of stopping it, so the alert holds the service's answer.
  expect(sent).toHaveLength(3);
});

test('the pool policy is published with an exemption; without an answer it stays locked', async ({
  gateway,
  page,
}) => {
  await tab(page, '自动公海').click();
  await tab(page, '运行记录').click();
  // Opening the tab reads nothing by itself. The run records are fetched by the button.
  await expect(page.getByText('尚未读取运行记录')).toBeVisible();
  await button(page, '刷新运行记录').click();
  await expect(row(page, 'TIME_BUDGET_EXCEEDED')).toBeVisible();
  await button(page, '编辑策略').click();
  await button(page, '新增豁免').click();
  await button(page, '选择客户').click();
  const picker = page.getByRole('dialog', { name: '选择豁免客户' });
  await picker.getByLabel('查询客户名称').fill('港联');
  await picker.getByRole('button', { name: '查询' }).click();
  await expect(picker.getByRole('row')).toHaveCount(4);
  await picker.getByRole('button', { exact: true, name: '选择' }).first().click();

  const exemption = page.getByRole('dialog', { name: '客户豁免' });
  await exemption.getByLabel('豁免原因').fill('年度框架协议谈判中');
  await exemption.getByRole('button', { name: '确认' }).click();
  // The first confirmation comes without a deadline and has to be refused with the dialog still
  // open, so that the reason already typed can be used again.
  await expect(exemption.getByRole('alert')).toContainText('请填写包含时区的截止时间');
  await exemption.getByLabel('豁免截止时间').click();
  await exemption.getByLabel('豁免截止时间').fill('2027-03-31 18:00:00');
  // Enter takes over the typed time from the date field before the dialog is confirmed a second
  // time.
  await page.keyboard.press('Enter');
  await exemption.getByRole('button', { name: '确认' }).click();
  await expect(row(page, '年度框架协议谈判中')).toContainText('宁波港联供应链管理有限公司');
  await expect(exemption).toBeHidden();
  await button(page, '关闭').click();
  // Answering 取消 keeps the editor open with the new exemption in it, which the publish below has
  // to carry.
  await dialog(page, /^放弃/).getByRole('button', { name: '取消' }).click();

  gateway.fail({ kind: 'lose-answer', method: 'PUT', path: /customer-pool\/publish$/ });
  await page.getByLabel('开启客户自动公海').check();
  await page.getByLabel('发布理由').fill('正式启用');
  await button(page, '发布策略').click();
  // The effect of the policy is shown before the confirmation. The pattern accepts any number of
  // customers, so the sample data may grow.
  await expect(page.getByText(/^按此策略，\d+ 个客户已达到回收阈值，/)).toBeVisible();
  await confirm(page, '发布策略？');
  await expect(button(page, '发布策略')).toBeDisabled();
  await button(page, '关闭').click();
  // The lock belongs to the page and not to the editor: closing the editor must not open a way
  // round the unsettled publish.
  await expect(button(page, '编辑策略')).toBeDisabled();
  await button(page, '前往核对').click();
  await page.getByRole('tabpanel', { name: '上次请求' }).getByText('核对上次发布').click();
  await expect(page.getByText('上次发布已保存，版本 3；请刷新核对。')).toBeVisible();
  await button(page, '刷新').click();
  await expect(row(page, '客户自动公海')).toContainText('已开启');
  await button(page, '只读预览').click();
  // The exemption went out in the same request as the switch, so finding it here shows that the
  // lost answer cost no part of the policy.
  await expect(row(page, '有效豁免')).toContainText('宁波港联供应链管理有限公司');
});

test('what a colleague published meanwhile costs nothing that was typed', async ({
  gateway,
  page,
}) => {
  const root = '/crm-api/v1/tenant-configuration';
  // Writes straight to the gateway, past the browser, so the open page learns nothing of it until
  // its own next request.
  const colleague = gateway.actFor(staff.tenantAdmin);
  // A locator is looked up anew whenever it is used, so this one serves all three parts of the
  // test.
  const renewed = page.getByText('已载入最新资料，您填写的内容仍在，请核对后再提交。');

  const held = (await colleague('GET', root)) as TenantConfiguration;
  await row(page, '主营产品').getByRole('button', { name: '编辑' }).click();
  await input(page, '名称').fill('主要产品');
  await page.getByLabel('修改理由').fill('统一叫法');
  // Now the entry stands at another place.
  const [first, ...rest] = held.draft.fields;
  // Moves the first field to the end: [a, b, c] becomes [b, c, a]. Every entry now has another
  // position, so a page that wrote its change back by position would rename the wrong field.
  const spec = { ...held.draft, fields: [...rest, first] };
  const write = { expectedRevision: held.revision, reason: '排序', restoreVersion: null };
  await colleague('PUT', `${root}/draft`, { ...write, requestId: 'colleague-1', spec });
  // This save still carries the old revision and is refused. The page loads the newer state, keeps
  // the typed text and leaves the second click to the user.
  await button(page, '保存草稿').click();
  await expect(renewed).toBeVisible();
  await button(page, '保存草稿').click();
  await expect(row(page, '主要产品')).toContainText('待发布修改（当前已启用）');
  await expect(row(page, '主营产品')).toBeHidden();

  await tab(page, '自动公海').click();
  await button(page, '编辑策略').click();
  await page.getByLabel('无有效跟进期限（天）').fill('75');
  await page.getByLabel('发布理由').fill('缩短期限');
  const pool = (await colleague('GET', `${root}/customer-pool`)) as PoolPolicyRecord;
  // The colleague changes two values, of which the user has typed over one. The typed 75 stays
  // with a note that the other side chose 50, while the untouched reminder field takes over the 5.
  await colleague('PUT', `${root}/customer-pool/publish`, {
    expectedVersion: pool.version,
    policy: { ...pool.policy, inactiveDays: 50, warningDays: 5 },
    reason: '试行',
    requestId: 'colleague-2',
  });
  await button(page, '发布策略').click();
  await expect(renewed).toBeVisible();
  await expect(page.getByText('他人已改：无有效跟进期限“50”。')).toBeVisible();
  await expect(page.getByLabel('提前提醒（天）')).toHaveValue('5');
  await button(page, '发布策略').click();
  await expect(page.getByText(/^策略版本 \d+ 已发布/)).toBeVisible();

  await tab(page, '文件与数据治理').click();
  await button(page, '编辑保留规则').click();
  const drawer = page.getByRole('dialog', { name: '编辑文件保留规则' });
  await drawer.getByLabel('软删除附件保留期').fill('180');
  await drawer.getByLabel('修改理由').fill('合规要求');
  const rules = (await colleague('GET', `${root}/governance`)) as GovernanceRecord;
  await colleague('PUT', `${root}/governance/publish`, {
    expectedVersion: rules.version,
    policy: { ...rules.policy, auditRetentionDays: 900 },
    reason: '审计要求',
    requestId: 'colleague-3',
  });
  // The same steps run twice with different ends. The first pass meets the colleague's newer
  // version and ends with the notice, the second publishes and ends with the new row.
  for (const text of [renewed, row(page, '180')]) {
    await button(page, '确认并发布').click();
    await confirm(page, '发布本租户保留规则？');
    await expect(text).toBeVisible();
  }
  // The 900 days are the colleague's. They have to survive a publish by someone who changed just
  // the attachment rule.
  await expect(row(page, '180')).toContainText('900');
});

test('retention rules are checked, published and settled; the own audit is saved in batches', async ({
  gateway,
  page,
}) => {
  await tab(page, '文件与数据治理').click();
  await expect(row(page, '系统初始规则')).toBeVisible();
  await button(page, '编辑保留规则').click();
  const drawer = page.getByRole('dialog', { name: '编辑文件保留规则' });
  // 29 is refused inside the drawer, before any question is asked. The 180 entered later passes.
  await drawer.getByLabel('软删除附件保留期').fill('29');
  await drawer.getByLabel('修改理由').fill('合规要求');
  await button(page, '确认并发布').click();
  await expect(drawer.getByRole('alert')).toContainText('请填写合法保留期和修改理由。');

  gateway.fail({ kind: 'lose-answer', method: 'PUT', path: /governance\/publish$/ });
  await drawer.getByLabel('软删除附件保留期').fill('180');
  await button(page, '确认并发布').click();
  await confirm(page, '发布本租户保留规则？');
  await expect(drawer.getByText('请求编号：')).toBeVisible();
  // Whoever cannot wait for the answer leaves; the page keeps the request.
  await drawer.getByRole('button', { name: '关闭' }).click();
  await expect(drawer).toBeHidden();
  await expect(button(page, '编辑保留规则')).toBeDisabled();
  await button(page, '核对原请求').click();
  // Unlike the configuration check, this one brings the table up to date without a separate
  // refresh.
  await expect(row(page, '180')).toBeVisible();

  const audit = gateway.part(governanceAudit);
  const entry = { action_type: 'UPLOAD', entity_kind: '客户', reason: '补充资料' };
  // The clock goes back 1000 days so that the entries are old enough to have expired, and then
  // forward by the same amount. Without the second step the rest of the test would run in the
  // past.
  gateway.clock.advance(-1000 * 24 * 60 * 60 * 1000);
  // A thousand entries need more than one batch, and the two downloads below rely on that.
  for (let count = 0; count < 1000; count += 1) audit.note(staff.tenantAdmin, entry);
  gateway.clock.advance(1000 * 24 * 60 * 60 * 1000);
  await tab(page, '我的下载与导出审计').click();
  await button(page, '归档本人到期审计').click();
  const archive = page.getByRole('dialog', { name: '归档本人到期审计' });
  await archive.getByLabel('归档理由').fill('年度归档');
  for (const last of [false, true]) {
    // Waiting starts before the click, or a quick download could be missed. It is not awaited
    // here, since that would block the click that sets it off.
    const download = page.waitForEvent('download');
    await archive.getByRole('button', { name: '下载本批JSON' }).click();
    expect((await download).suggestedFilename()).toBe('crm-own-expired-audit.json');
    // The dialog stays open after the first batch because more is left, and closes after the
    // second.
    await expect(archive).toBeVisible({ visible: !last });
  }
  // Each batch leaves an audit entry of its own, hence two rows.
  await expect(row(page, '本人到期审计归档响应生成')).toHaveCount(2);
});
