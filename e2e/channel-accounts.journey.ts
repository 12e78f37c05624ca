/*
 * Manages channel accounts as an administrator does: register an application, verify its
 * credentials, enable it, set up its callbacks and hand the reception over to another. Each
 * journey starts on the accounts page, signed in with full rights. Several disturb a command on
 * its way, either by a failure set in the gateway or by a colleague's change made while a dialog
 * is open. They then check that the page tells what happened, keeps what was typed and does not
 * carry out a command twice. The last one follows the authorisation out to the platform.
 */
import type { Page } from '@playwright/test';

import { channelBook } from '../gateway/services/channels/channel-book';
import { channelPlatforms } from '../gateway/services/channels/channel-platforms';
import { channelSamples } from '../gateway/services/channels/channel-seed';
import type { GatewayInstance } from '../gateway/core/types';
import { expect, staff, test } from './fixtures';
import { act, button, dialog, field, row } from './questions';

/**
 * Shared by the failures, the colleague's request and the pattern for the authorisation, so that
 * they meet the same routes.
 */
const security = '/crm-channel/v1/channel-security';
const customerService = '华东客户服务';

/**
 * Hands out the stored object itself. A journey that raises its revision changes what the service
 * compares with. Throwing here stops a journey whose sample is missing before it touches the page.
 */
const servingOf = (gateway: GatewayInstance, accountId: string) => {
  const [stored] = gateway.part(channelBook).servingOf(accountId);
  if (!stored) throw new Error('no application');
  return stored;
};

/** The only field of most commands. */
async function confirm(page: Page, title: string, reason = '例行维护') {
  await dialog(page, title).getByLabel('操作理由').fill(reason);
  await dialog(page, title).getByRole('button', { name: '确认' }).click();
}

/**
 * Fills in the whole form and sends it, but does not wait for the outcome, because some callers
 * have arranged for it to fail. Saving has to be locked while the form is still empty.
 */
async function register(page: Page) {
  await button(page, '新增账号与应用').click();
  await expect(button(page, '保存账号与应用')).toBeDisabled();
  await field(page, '账号显示名称').fill(customerService);
  await field(page, '企业ID（CorpID）').fill('ww11aa22bb33cc44dd');
  await field(page, '外部账号标识').fill('ww11aa22bb33cc44dd');
  await field(page, 'AgentId').fill('0001000017');
  await page.getByLabel('应用Secret（仅写入，不回显）').fill('secret-of-the-application');
  await page.getByLabel('操作理由').fill('华东区独立接待');
  await button(page, '保存账号与应用').click();
}

// Runs before the body of each journey, so a failure set there cannot strike the sign-in or the
// first loading of the page.
test.beforeEach(async ({ page, signIn }) => {
  await signIn('everything');
  await page.goto('/#/channels/accounts');
});

test('a new WeCom application is verified, enabled, set up and receives messages', async ({
  gateway,
  page,
}) => {
  await register(page);
  // A locator looks the row up anew at each use, so this one follows the account through its
  // states.
  const created = row(page, customerService);
  await expect(created).toContainText('停用/待核验');
  // Verification comes first: an application whose credentials were not checked cannot be enabled.
  await expect(created.getByRole('button', { name: '启用账号' })).toBeDisabled();

  // Exact, as a name is otherwise also found inside a longer one.
  await created.getByRole('button', { exact: true, name: '核验' }).click();
  await confirm(page, '核验应用凭据');
  await expect(page.getByText('应用凭据核验成功，账号尚未启用。')).toBeVisible();
  await created.getByRole('button', { name: '启用账号' }).click();
  await confirm(page, '启用账号');
  await expect(created).toContainText('已启用');

  await created.getByRole('button', { name: '查看' }).click();
  await button(page, '配置回调材料').click();
  await page.getByLabel('回调 Token').fill('callback-token');
  await page.getByLabel('EncodingAESKey').fill('a'.repeat(43));
  await confirm(page, '配置企业微信回调材料');
  await expect(page.getByText('配置已保存。')).toBeVisible();
  await expect(page.getByText('待官方后台保存并校验 URL')).toBeVisible();
  await expect(button(page, '启用接收')).toBeDisabled();

  // Found by its display name, as the page does not hand the journey the new id.
  const stored = [...gateway.part(channelBook).bindings.values()].find(
    ({ binding }) => binding.displayName === customerService,
  );
  if (!stored) throw new Error('not registered');
  // Plays the platform's part in checking the callback address. Until that has happened, reception
  // cannot be switched on.
  gateway.part(channelPlatforms).checkAddress(stored, stored.callbacks.WECHAT_KF);
  // The check took place outside the page, which has to read again to learn of it.
  await button(page, '刷新').last().click();
  await expect(page.getByText('URL 已校验，消息接收待启用')).toBeVisible();
  await button(page, '启用接收').click();
  await confirm(page, '启用微信客服接收');
  await expect(page.getByText('消息接收已启用')).toBeVisible();
  await expect(page.getByText('CRM 接收已启用。')).toBeVisible();
  await expect(row(page, '启用消息接收')).toBeVisible();

  // Whoever wants to pause what a colleague has just paused does not start it again.
  await button(page, '暂停接收').click();
  const reception = stored.callbacks.WECHAT_KF;
  // The colleague pauses after the dialog was opened and before it is confirmed. The raised
  // revision marks what the dialog knows as out of date.
  Object.assign(reception, { receiving: false, revision: reception.revision + 1 });
  await confirm(page, '暂停微信客服接收');
  await expect(page.getByText('CRM 接收已由他人暂停，无需再次提交。')).toBeVisible();
  expect(reception.receiving).toBe(false);
});

test('a refused credential is told, and the account stays switched off', async ({
  gateway,
  page,
}) => {
  // Set before the verification is asked for, as that is when the platform's answer counts.
  gateway.part(channelPlatforms).answerCredentials('REFUSED');
  await register(page);
  const created = row(page, customerService);
  await created.getByRole('button', { exact: true, name: '核验' }).click();
  await confirm(page, '核验应用凭据');
  await expect(
    page.getByText(
      '应用凭据核验未通过（平台拒绝了应用凭据），请核对凭据与平台配置；账号未自动启用。',
    ),
  ).toBeVisible();
  await expect(created.getByRole('button', { name: '启用账号' })).toBeDisabled();
});

test('a registration whose answer is lost is settled by its receipt, and stands once', async ({
  gateway,
  page,
}) => {
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: `${security}/bindings` });
  await register(page);
  await expect(page.getByRole('alert')).toContainText('操作结果未确认');
  // What was sent must stay as it was while its outcome is unknown, so the form is locked.
  await expect(field(page, '账号显示名称')).toBeDisabled();
  // Closing is answered with a notice. The button for the look-up is still there to be clicked
  // afterwards.
  await button(page, '关闭').click();
  await expect(page.getByText('结果未确认，请先核对原请求。')).toBeVisible();

  await button(page, '核对原请求').click();
  await expect(page.getByText('原请求已有完成回执，请核对最新状态。')).toBeVisible();
  // The lost answer hid a registration that had worked. A second row would mean it had been sent
  // again.
  await expect(row(page, customerService)).toHaveCount(1);
});

test('a registration that never arrived goes out again as it was, or is dropped', async ({
  gateway,
  page,
}) => {
  // Two times: once for the first sending and once for the manual retry. Neither reaches the
  // service.
  gateway.fail({ kind: 'drop-before', method: 'POST', path: `${security}/bindings`, times: 2 });
  const sent: unknown[] = [];
  // Attached after the sign-in, so its requests are not collected.
  page.on('request', (request) => {
    if (request.method() === 'POST') sent.push(request.postDataJSON());
  });
  await register(page);
  // A retry is offered after a look-up has found no receipt, and is locked again as soon as the
  // retry itself has an unknown outcome.
  await expect(button(page, '手动重试原请求')).toBeDisabled();
  await button(page, '核对原请求').click();
  await expect(page.getByText('未发现原请求回执，核对后可手动重试原请求。')).toBeVisible();
  await button(page, '手动重试原请求').click();
  await expect(button(page, '手动重试原请求')).toBeDisabled();
  expect(sent).toHaveLength(2);
  // The whole body has to be equal. A retry that differed from the first sending could not be
  // recognised as the same request.
  expect(sent[1]).toEqual(sent[0]);

  await button(page, '核对原请求').click();
  await button(page, '放弃未提交草稿').click();
  await expect(page.getByText('已清除本机草稿，未撤销服务器操作')).toBeVisible();
  await button(page, '新增账号与应用').click();
  // Dropping the draft must also forget the secret that was typed into it.
  await expect(page.getByLabel('应用Secret（仅写入，不回显）')).toHaveValue('');
  await page.getByRole('combobox', { name: '已有账号（可选）' }).click();
  await page.getByRole('option', { name: '澄海智能装备抖音号' }).click();
  // Choosing an existing account settles which kinds of application fit: for a Douyin account the
  // form moves to a Douyin one.
  await expect(page.getByRole('combobox', { name: '应用类型' }).last()).toContainText(
    '抖音移动应用',
  );
});

test('after a colleague’s change a command is refused with its reason, and then goes through', async ({
  gateway,
  page,
}) => {
  const { binding } = servingOf(gateway, channelSamples.wecom);
  await act(page, binding.applicationKey, '停用账号');
  const stopping = dialog(page, '停用账号');
  await expect(stopping).toContainText('停止此账号接待并失效缓存');
  // Sent as a real request of a colleague, with the revision that is current. The dialog was
  // opened before it and still holds the older one.
  await gateway.actFor(staff.tenantAdmin)('POST', `${security}/bindings/${binding.id}/access`, {
    expectedRevision: binding.revision,
    managerIds: binding.managerIds,
    reason: '增加查看人员',
    requestId: 'colleague',
    viewerIds: [staff.sales.id],
  });
  await confirm(page, '停用账号', '夜间停止接待');
  await expect(stopping.getByRole('alert')).toContainText('资料已被他人修改');
  await expect(stopping.getByLabel('操作理由')).toHaveValue('夜间停止接待');
  // Clicked directly and not through `confirm`, which would type the reason again and so hide that
  // it had been lost.
  await stopping.getByRole('button', { name: '确认' }).click();
  await expect(row(page, binding.applicationKey)).toContainText('已核验，待启用');
});

test('a webhook is set up on the newest version, and a lost answer is looked up', async ({
  gateway,
  page,
}) => {
  const stored = servingOf(gateway, channelSamples.douyin);
  await row(page, '抖音网站应用').getByRole('button', { name: '查看' }).click();
  await button(page, '配置 Webhook').click();
  // Raised behind the open dialog, so the first confirmation comes with an old revision and is
  // turned down.
  stored.binding.revision += 1;
  await confirm(page, '配置抖音 Webhook', '更换登记地址');
  const setUp = dialog(page, '配置抖音 Webhook');
  await expect(setUp.getByRole('alert')).toContainText('您填写的内容仍在');

  // Set after that refusal, or the failure would hit the wrong attempt.
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: /douyin-webhook$/ });
  await setUp.getByRole('button', { name: '确认' }).click();
  await expect(setUp.getByRole('alert')).toContainText('操作结果未确认');
  await expect(setUp.getByLabel('操作理由')).toBeDisabled();
  // With the outcome open, reason, retry and cancel are all locked. The look-up is the way out.
  await expect(button(page, '重试原请求')).toBeDisabled();
  await expect(setUp.getByRole('button', { name: '取消' })).toBeDisabled();
  await button(page, '核对原请求').click();
  await expect(page.getByText('原请求已完成，已重新读取当前配置。')).toBeVisible();
  await expect(page.getByText('尚未通过官方URL校验')).toBeVisible();
  // Read from the stored webhook, since the answer that would have told the page was lost.
  expect(stored.webhook.revision).toBe(2);
});

test('after a new secret nothing is received: row and desk say so, and lead to what mends it', async ({
  page,
}) => {
  const binding = 'ww6f3a90c1d27b48e5';
  await act(page, binding, '更换Secret');
  const change = dialog(page, '更换Secret');
  await expect(change).toContainText('此账号不再接收和发送消息');
  // Has to be filled in before `confirm`, which adds nothing but the reason and submits.
  await change.getByLabel('完整新Secret').fill('a-new-secret');
  await confirm(page, '更换Secret');
  await expect(row(page, binding)).toContainText('已启用，未收发消息');

  await button(page, '渠道沟通台').click();
  await button(page, '企业微信').click();
  await expect(page.getByText(/^此账号的消息接收未启用/)).toBeVisible();
  // The notice on the desk leads back to the accounts page with this application's details already
  // open.
  await button(page, '前往启用接收').click();
  await expect(dialog(page, '查看渠道账号与应用')).toContainText('应用授权已变化');
  await expect(page).toHaveURL(/accounts$/);
});

test('another account takes over the reception', async ({ page }) => {
  await register(page);
  const created = row(page, customerService);
  await created.getByRole('button', { exact: true, name: '核验' }).click();
  await confirm(page, '核验应用凭据');
  // The new account is verified but deliberately not enabled; the switch itself has to do that.
  await expect(created).toContainText('已核验，待启用');

  await act(page, 'ww6f3a90c1d27b48e5', '切换接待账号');
  const switching = dialog(page, '切换接待账号');
  await switching.getByRole('combobox', { name: '新接待账号' }).click();
  await page.getByRole('option', { name: `${customerService} · 企业微信自建应用` }).click();
  await confirm(page, '切换接待账号');
  await expect(created).toContainText('已启用');
  // The two trade places: the former account falls back to verified and waiting, so they do not
  // both serve.
  await expect(row(page, 'ww6f3a90c1d27b48e5')).toContainText('已核验，待启用');

  await button(page, '渠道沟通台').click();
  await expect(page).toHaveURL(/#\/channels\/conversations$/);
});

test('the authorisation of a website leaves for the platform, but not for any other address', async ({
  page,
}) => {
  const launch = 'https://connect.corvane.example/crm-channel-public/v1/channel-oauth/launch';
  const platform = 'https://platform.example/consent';
  // Collects the bodies sent to the launch address. An empty list proves that nothing left for it.
  const posted: (string | undefined)[] = [];
  // What `page.route` answers with a redirect is no longer asked about.
  const browser = await page.context().newCDPSession(page);
  // Answers every https request that is held back, as one left unanswered would hang. The exact
  // launch address gets a redirect to the platform; others get a small page, whose body the
  // protocol wants in base64.
  browser.on('Fetch.requestPaused', ({ request, requestId }) => {
    const launches = request.url === launch;
    if (launches) posted.push(request.postData);
    void browser.send('Fetch.fulfillRequest', {
      body: Buffer.from('<p>Consent</p>').toString('base64'),
      requestId,
      responseCode: launches ? 302 : 200,
      responseHeaders: launches ? [{ name: 'Location', value: platform }] : [],
    });
  });
  await browser.send('Fetch.enable', { patterns: [{ urlPattern: 'https://*' }] });
  const authorize = new RegExp(`${security}/bindings/.*/authorize$`);
  // Alters the first answer alone: its address gets a query added and no longer equals the
  // expected one. The second click receives the service's own answer.
  await page.route(
    authorize,
    async (route) => {
      const response = await route.fetch();
      const answer = (await response.json()) as object;
      await route.fulfill({ json: { ...answer, authorizationUrl: `${launch}?next=1` }, response });
    },
    { times: 1 },
  );

  await row(page, '抖音网站应用').getByRole('button', { name: '查看' }).click();
  await button(page, '前往抖音授权').click();
  await expect(page.getByRole('alert')).toContainText('授权地址无效');
  // The page has to refuse before it posts. A warning after the fact would come too late for the
  // ticket.
  expect(posted).toEqual([]);

  await button(page, '前往抖音授权').click();
  await expect(page.getByText('Consent')).toBeVisible();
  expect(page.url()).toBe(platform);
  // Ticket and proof travel in the body of the request, each with 43 letters, digits, underscores
  // or hyphens. The address reached at the end carries neither.
  expect(posted).toEqual([expect.stringMatching(/^ticket=[\w-]{43}&proof=[\w-]{43}$/)]);
  await browser.detach();
});
