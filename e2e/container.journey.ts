/*
 * Runs the built package in a page where a script plays the phone's native side, with the gateway
 * on a separate origin. The journeys cover the start with its consent, the network, updates, the
 * back button, photos and the sign-in through the system browser. They steer the application from
 * two sides, through native answers and events and through gateway faults and releases, and read
 * the log of native calls where the page alone cannot show the outcome. What the start is meant to
 * meet has to be set before `startAndAgree`.
 */
import { androidRelease } from '../gateway/services/android-release';
import { expect, startAndAgree, test } from './container-fixtures';
import { phone, samplePassword, staff } from './fixtures';

test.use(phone);

/**
 * Both states serve as the answer to `Network.getStatus` and as the data of the change event, so
 * the two sources agree.
 */
const offline = { connected: false, connectionType: 'none' };
const online = { connected: true, connectionType: 'wifi' };

test('nothing is asked of the gateway before the consent, and the next start asks no more', async ({
  baseURL,
  native,
  page,
}) => {
  const asked: string[] = [];
  // The listener is attached before the first load. The package has its own origin, so a request
  // to any other address, the gateway's included, lands in `asked`.
  page.on('request', (request) => {
    if (!request.url().startsWith(baseURL)) asked.push(request.url());
  });
  await page.goto('/');
  const consent = page.getByRole('dialog', { name: '欢迎使用CorvaneCRM' });
  await consent.getByRole('button', { name: '《隐私政策》' }).click();
  await expect(page.getByRole('heading', { name: '隐私政策' })).toBeVisible();
  // Back closes the policy, after which the consent dialog is in reach again.
  await native.back();
  await consent.getByRole('button', { name: '不同意' }).click();
  await expect(page.getByRole('dialog', { name: '需要您同意后才能使用' })).toBeVisible();
  await page.getByRole('button', { name: '返回查看' }).click();
  // Must stand before the consent is given, as requests are allowed from then on.
  expect(asked).toEqual([]);
  await consent.getByRole('button', { name: '同意并继续' }).click();
  // The application reaches the container that carries it.
  await page.getByRole('button', { name: '用户协议' }).click();
  await page
    .getByRole('dialog', { name: '用户协议' })
    .getByRole('button', { name: '返回' })
    .click();
  await page.getByRole('link', { name: '关于' }).click();
  await expect(page.getByRole('heading', { name: '关于CorvaneCRM' })).toBeVisible();
  await native.back();
  await expect(page.getByRole('button', { exact: true, name: '登录' })).toBeVisible();

  // The consent has to outlast the reload: the sign-in button is expected without agreeing again.
  await page.reload();
  const signIn = page.getByRole('button', { exact: true, name: '登录' });
  // The container brings the application's styles in an order of its own.
  await expect(signIn).toHaveCSS('color', 'rgb(255, 255, 255)');
  const phases = await native.calls('CorvaneShell.startupPhase');
  // Order and number both count here; a phase that is missing, repeated or out of turn fails the
  // comparison.
  expect(phases.map(({ phase }) => phase)).toEqual([
    'loading',
    'business-icons-ready',
    'business-entry-ready',
    'business-first-frame',
    'ready',
  ]);
});

test('started offline it waits for the network', async ({ native, page }) => {
  // Set before the page opens, so the very first question about the network is answered with
  // offline.
  await native.answer('Network.getStatus', offline);
  await startAndAgree(page);
  await expect(page.getByRole('heading', { name: '网络未连接' })).toBeVisible();
  // The answer changes before the event is sent; otherwise an application that asks again on the
  // event would still be told it is offline.
  await native.answer('Network.getStatus', online);
  await native.emit('Network.networkStatusChange', online);
  await expect(page.getByRole('button', { exact: true, name: '登录' })).toBeVisible();
});

test('an application that stalls is given up after twenty seconds', async ({ page, time }) => {
  // The handler neither answers nor aborts, so the request stays pending. This is a stall, not a
  // failed load.
  await page.route('**/assets/bootstrap-*.js', () => undefined);
  await startAndAgree(page);
  await time.pass(8000);
  await expect(page.getByText('网络较慢，仍在加载……')).toBeVisible();
  // 8 and 12 seconds add up to the 20 after which the start is given up; the notice at 8 seconds
  // is only a first stage.
  await time.pass(12_000);
  await expect(page.getByRole('heading', { name: '服务器响应超时' })).toBeVisible();
  await expect(page.getByText(/诊断编号：[\dA-F]{4}-[\dA-F]{4}/)).toBeVisible();
  // The route has to go before the retry, or the second load would hang like the first.
  await page.unrouteAll({ behavior: 'ignoreErrors' });
  await page.getByRole('button', { name: '重试' }).click();
  await expect(page.getByRole('button', { exact: true, name: '登录' })).toBeVisible();
});

test('a version that is no longer supported has to be updated', async ({
  gateway,
  native,
  page,
}) => {
  // `minVersionName` is what makes the update compulsory; the journey of the optional version
  // publishes a `versionName` alone.
  gateway.part(androidRelease).publish({ minVersionName: '2.1.0', versionName: '2.1.0' });
  await native.answer('CorvaneShell.downloadAndInstallApk', { status: 'failed' });
  await startAndAgree(page);
  await expect(page.getByRole('heading', { name: '需要更新后才能继续使用' })).toBeVisible();
  await page.getByRole('button', { name: '立即更新' }).click();
  await expect(page.getByRole('alert')).toHaveText('下载安装包失败，请重试或改用浏览器下载');
  await expect(page.getByRole('button', { name: '重试更新' })).toBeVisible();

  await native.answer('Browser.open', {});
  await page.getByRole('button', { name: '改用浏览器下载' }).click();
  // The click returns before the native call is necessarily logged, so the log is polled.
  await expect
    .poll(() => native.calls('Browser.open'))
    .toEqual([{ url: expect.stringMatching(/\/app\/android\/$/) }]);
  await page.getByRole('button', { name: '退出应用' }).click();
  await expect(page.getByRole('heading')).toBeHidden();
});

test('a forced update that comes later leaves nothing behind it in reach', async ({
  gateway,
  native,
  page,
  time,
}) => {
  await startAndAgree(page);
  const enter = page.getByRole('button', { exact: true, name: '登录' });
  await expect(enter).toBeVisible();
  // Published only after the start, so the application is already open when the requirement
  // arises. The check then comes with the resume a day later.
  gateway.part(androidRelease).publish({ minVersionName: '2.1.0', versionName: '2.1.0' });
  await time.pass(24 * 3_600_000);
  await native.emit('App.resume');
  await expect(page.getByRole('heading', { name: '需要更新后才能继续使用' })).toBeVisible();
  // Focusing by script ignores whatever covers the button, so the button stays unfocused only if
  // the page itself keeps it out of reach.
  await enter.evaluate((button) => button.focus());
  await expect(enter).not.toBeFocused();
});

test('back leaves the application while the user has to sign in again', async ({
  gateway,
  native,
  page,
  signIn,
}) => {
  await signIn('everything');
  await startAndAgree(page);
  await expect(page.getByRole('banner').getByRole('heading', { name: '今日经营' })).toBeVisible();
  // With the tokens expired and the refresh refused with 400, signing in again is the only way on.
  // Both are arranged after the overview has loaded, so the next page is the one that runs into
  // it.
  gateway.tokens.expire(staff.everything.id);
  gateway.fail({ kind: 'status', path: '/crm-session/oauth/refresh', status: 400 });
  await page.goto('/#/sales/customers');
  await expect(page.getByRole('dialog', { name: '重新登录' })).toBeVisible();
  // Back does not dismiss the sign-in dialog here; the first press warns and the second leaves.
  await native.back();
  await expect(page.getByText('再按一次退出CorvaneCRM')).toBeVisible();
  await native.back();
  expect(await native.calls('CorvaneShell.exitApp')).toHaveLength(1);
});

test('an optional version can wait for a day', async ({ gateway, native, page, time }) => {
  gateway.part(androidRelease).publish({ versionName: '2.1.0' });
  await startAndAgree(page);
  const offer = page.getByRole('dialog', { name: '发现新版本' });
  await offer.getByRole('button', { name: '稍后' }).click();
  await expect(offer).toBeHidden();

  const read = () => page.waitForResponse('**/app/android/version.json');
  await time.pass(3_600_000);
  // The wait for the response is set up together with the event, as it could otherwise miss a
  // quick answer.
  const [unchanged] = await Promise.all([read(), native.emit('App.resume')]);
  await unchanged.finished();
  // The answer has arrived in full and one more second passes, so an unwanted offer would have had
  // its chance to appear before its absence is checked.
  await time.pass(1000);
  await expect(offer).toBeHidden();
  // One hour, one second and 23 hours make just over a day since 稍后 was pressed, so the offer is
  // due again.
  await time.pass(23 * 3_600_000);
  await native.emit('App.resume');
  await expect(offer.getByText('2.1.0')).toBeVisible();
});

test('each back press closes one thing, and two on a root page leave', async ({
  native,
  page,
  signIn,
  time,
}) => {
  await signIn('everything');
  await startAndAgree(page);
  // Both bars have a button named 客户: the first leads to the section, the second to the page
  // within it.
  for (const bar of ['主导航', '客户入口内页面']) {
    const entry = page.getByRole('navigation', { name: bar }).getByRole('button', { name: '客户' });
    await entry.click();
  }
  const create = page.getByRole('button', { name: '新增客户' });
  const name = page.getByRole('textbox', { name: '客户名称' });
  await create.click();
  await name.fill('云杉精密');

  const owners = page.getByRole('dialog', { name: '负责人' });
  await page.getByRole('button', { name: /^负责人/ }).click();
  await expect(owners).toBeVisible();
  // With the list of owners open, back closes that list alone and leaves the form below it
  // standing.
  await native.back();
  await expect(owners).toBeHidden();

  const discard = page.getByRole('dialog', { name: '放弃未保存的修改？' });
  // Three presses in a row: the first raises the question, the second closes it with the input
  // intact, the third raises it again so that it can be confirmed.
  await native.back();
  await expect(discard).toBeVisible();
  await native.back();
  await expect(discard).toBeHidden();
  await expect(name).toHaveValue('云杉精密');
  await native.back();
  await discard.getByRole('button', { name: '放弃修改' }).click();
  await expect(create).toBeVisible();

  // Only the part after the hash changes, so the application stays loaded and back can return to
  // the customers.
  await page.goto('/#/settings/business');
  await expect(create).toBeHidden();
  await native.back();
  await expect(create).toBeVisible();

  const warning = page.getByText('再按一次退出CorvaneCRM');
  await native.back();
  await expect(warning).toBeVisible();
  // After two seconds the warning has lapsed, so the next press counts as a first one again. That
  // is why no exit has been logged until the press after it.
  await time.pass(2000);
  await expect(warning).toBeHidden();
  await native.back();
  await expect(warning).toBeVisible();
  expect(await native.calls('CorvaneShell.exitApp')).toHaveLength(0);
  await native.back();
  await expect(create).toBeHidden();
  expect(await native.calls('CorvaneShell.exitApp')).toHaveLength(1);
});

test('a photo is taken for a customer and saved on the phone again', async ({
  gateway,
  native,
  page,
  signIn,
}) => {
  await signIn('sales');
  await startAndAgree(page);
  await page.goto('/#/sales/customers');
  await page.getByRole('button', { name: '杭州云杉精密仪器有限公司' }).first().click();
  await page.getByRole('button', { name: '添加附件' }).click();
  await page.getByRole('button', { name: /^拍照/ }).click();
  await page
    .getByRole('dialog', { name: '需要使用相机' })
    .getByRole('button', { name: '继续' })
    .click();
  // Nothing else on the phone has the photo.
  gateway.fail({ kind: 'status', method: 'POST', path: /record-files/, status: 503 });
  await page.getByRole('button', { name: '上传 1 个文件' }).click();
  const retry = page.getByRole('button', { name: /^重试上传：照片-/ });
  await expect(retry).toBeVisible();
  // The photo that failed to upload counts as unsaved, so back asks first, and continuing must
  // leave the retry in place.
  await native.back();
  await page.getByRole('button', { name: '继续编辑' }).click();
  await retry.click();
  await page.getByRole('button', { name: /^下载 照片-/ }).click();
  await expect(page.getByText('已保存到手机的“下载”文件夹')).toBeVisible();
  const [saved] = await native.calls('CorvaneShell.beginDownload');
  expect(saved).toEqual({ mimeType: 'image/jpeg', name: expect.stringMatching(/^照片-.+\.jpg$/) });
  // A download is begun and finished by separate calls; exactly one finish shows that the photo
  // was handed over once.
  expect(await native.calls('CorvaneShell.finishDownload')).toHaveLength(1);
});

test('the sign-in in the system browser is handed back', async ({
  baseURL,
  context,
  native,
  page,
}) => {
  const enter = page.getByRole('button', { exact: true, name: '登录' });
  await startAndAgree(page);
  // The web view leaves foreign pages to the system browser.
  await page.route('**/auth/oauth2/authorize?*', (route) => route.abort('aborted'));
  await enter.click();
  await expect(page.getByText('即将打开统一认证页面，请稍候。')).toBeVisible();
  await native.emit('CorvaneShell.authHandoff', { outcome: 'cancelled' });
  await expect(page.getByText('已取消登录')).toBeVisible();

  // The state `foreign` was not issued by this application, so the callback has to be refused even
  // though it carries a code.
  const foreign = `${baseURL}/oauth/callback?code=c&state=foreign`;
  await native.emit('CorvaneShell.authHandoff', { outcome: 'callback', url: foreign });
  await expect(page.getByText('登录校验未通过')).toBeVisible();
  await native.back();

  // The route above aborts this request in `page`, but its address is still captured. The route
  // does not apply to the second page of the context, which can therefore open it as the system
  // browser would.
  const asked = page.waitForRequest('**/auth/oauth2/authorize?*');
  await enter.click();
  const browser = await context.newPage();
  await browser.goto((await asked).url());
  await browser.getByLabel('账号').fill(staff.sales.username);
  await browser.getByLabel('密码').fill(samplePassword());
  // The request to the callback address is caught in the browser page and its address passed on as
  // a native event, which is how the sign-in gets back to the application.
  const returned = browser.waitForRequest(`${baseURL}/oauth/callback?*`);
  await browser.getByRole('button', { name: '登录' }).click();
  const url = (await returned).url();
  await native.emit('CorvaneShell.authHandoff', { outcome: 'callback', url });
  await expect(page.getByRole('banner').getByRole('heading', { name: '今日经营' })).toBeVisible();
  await expect(page).toHaveURL(`${baseURL}/#/overview`);

  // Opened once more in the browser, the same answer takes nobody from what is open.
  await page.goto('/#/sales/customers');
  // Waiting for the version request gives the application time to react to the event; checked at
  // once, the address would be unchanged in any case.
  await Promise.all([
    page.waitForRequest('**/app/android/version.json'),
    native.emit('CorvaneShell.authHandoff', { outcome: 'callback', url }),
  ]);
  await expect(page).toHaveURL(`${baseURL}/#/sales/customers`);
});
