/*
 * Follows publishing plans from scheduling through budget, release and receipt to bookings and
 * retrospectives. Journeys act on the page and then read the gateway's desk or task book, whose
 * objects they may also change to set a scene. Several hold back, drop or cut off a request to
 * show that a repeated click counts once. Whatever has to be in place before the page loads, such
 * as the played extension or a changed release stage, is set up before signIn.
 */
import type { Page } from '@playwright/test';

import type { GatewayInstance } from '../gateway/core/types';
import { mediaBook } from '../gateway/services/new-media/media-book';
import { taskBook } from '../gateway/services/office-tasks/task-book';
import { expect, staff, test } from './fixtures';
import { act, button, dialog, row, tab } from './questions';

const address = '/agent/new-media-growth';

const deskOf = (gateway: GatewayInstance) =>
  gateway.part(mediaBook).deskOf(staff.sales.tenantId ?? '');
/**
 * Finds the first plan of an account in the given stage and throws if there is none, so a changed
 * seed shows up here and not in a later check. An unknown account gives an undefined id and ends
 * in the same error. The plan is the stored object itself, so assigning to it changes the gateway.
 */
const planOf = (gateway: GatewayInstance, account: string, state = 'PENDING_PUBLISH') => {
  const desk = deskOf(gateway);
  const { id } = desk.accounts.find(({ accountName }) => accountName === account) ?? {};
  const plan = desk.plans.find(
    ({ accountId, releaseStage }) => accountId === id && releaseStage === state,
  );
  if (!plan) throw new Error(`No plan on ${account}`);
  return plan;
};

/**
 * The tab opens on the list of plans; view is the heading of another section, clicked when a
 * journey needs it.
 */
async function openCampaigns(page: Page, view?: RegExp) {
  await page.goto(`/#${address}`);
  await tab(page, '③ 发布回执与线索复盘').click();
  if (view) await page.getByText(view).click();
}

/** Plays the companion extension: it is there from the start and answers every dispatch. */
async function installExtension(page: Page, ok: boolean) {
  // The function is sent to the browser as text and cannot see variables of the test, so ok is
  // passed as an argument and arrives as opens. It runs on later navigations, not on a page
  // already loaded, so call installExtension before signIn.
  await page.addInitScript((opens) => {
    // Before the page's own scripts run
    document.addEventListener('readystatechange', () => {
      // The event fires again as loading goes on; setting the same value twice changes nothing.
      document.documentElement.dataset.corvaneCrmSyncExt = '1.3.72';
    });
    window.addEventListener('message', ({ data }: MessageEvent<Record<string, unknown>>) => {
      // The answer below is posted to the same window and comes back to this listener. Checking
      // source and type keeps it from being taken for another dispatch.
      if (data.source !== 'CORVANE_CRM_WEB' || data.type !== 'CORVANE_CRM_SYNC_PUBLISH') return;
      const tickets = data.tickets as unknown[];
      // openedTabs counts the tickets even when opens is false, so ok alone tells the page whether
      // the creator pages were opened.
      const answer = { ok: opens, openedTabs: tickets.length, source: 'CORVANE_CRM_SYNC_EXT' };
      window.postMessage({ ...answer, type: 'CORVANE_CRM_SYNC_DISPATCHED' }, location.origin);
    });
  }, ok);
}

test('an approved package goes onto two platforms under one code, with a draft campaign', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('sales');
  await page.goto(`/#${address}`);
  await tab(page, '② 问题选题与内容成品').click();
  const asset = row(page, '换型停线四十分钟');
  await asset.getByRole('button', { name: '排期发布' }).click();
  const plan = dialog(page, /^新建发布计划/);
  await expect(plan.getByRole('combobox', { name: /^选择已通过审核/ })).toContainText(
    '[v2] 换型停线四十分钟',
  );
  // Those of the package's own platforms were chosen; two others take their place.
  const accounts = plan.getByRole('combobox', { name: /^选择目标媒体账号/ });
  await accounts.click();
  const chosen = page.getByRole('option', { selected: true });
  // count() does not wait. Without this check the loop could read 0 before the options are drawn
  // and leave the preselected accounts in place.
  await expect(chosen).not.toHaveCount(0);
  // Each click takes an option out of the selected ones, so first() is the next one on the
  // following round until none is left.
  while ((await chosen.count()) > 0) await chosen.first().click();
  await page.getByRole('option', { name: /^抖音 · 厂长今天也在救火/ }).click();
  await page.getByRole('option', { name: /^小红书 · 质检笔记（合规/ }).click();
  // Closes the list of options, which would otherwise lie over the dialog's button.
  await page.keyboard.press('Escape');
  await plan.getByRole('button', { name: '生成发布计划与小写UTM' }).click();
  await expect(
    page.getByText(/^已为【抖音、小红书】共 2 个账号批量建好发布计划（共用活动码 mkt_/),
  ).toBeVisible();
  // New plans stand at the head of the list, so the first two are the ones just made. Were both
  // missing, the equal codes would pass as undefined, but the check for different queries would
  // fail.
  const [one, two] = deskOf(gateway).plans;
  expect(one?.campaignCode).toBe(two?.campaignCode);
  expect(one?.attributionUtmQuery).not.toBe(two?.attributionUtmQuery);
  expect(one?.attributionUtmQuery).toBe(one?.attributionUtmQuery.toLowerCase());

  await page.goto('/#/sales/marketing');
  await expect(row(page, '新媒体获客：换型停线四十分钟')).toContainText('草稿');
});

test('a paid plan waits for its budget, which is approved once', async ({ page, signIn }) => {
  await signIn('manager');
  await openCampaigns(page);
  const plan = row(page, '待批准推广预算');
  await expect(plan.getByRole('button', { name: '批准预算' })).toBeVisible();
  await expect(plan.getByRole('button', { name: '一键同步发布' })).toBeHidden();
  // The first approval is held in the route until the double click is over. Let through at once,
  // it could finish between the two clicks, and the test would no longer show that a second click
  // is ignored while a request is under way.
  let calls = 0;
  let goOn = () => {};
  // A promise runs its executor at once, so goOn is already the real resolver when it is called
  // below.
  const isPressedTwice = new Promise<void>((resolve) => (goOn = resolve));
  await page.route(/approve$/, async (route) => {
    calls += 1;
    await isPressedTwice;
    await route.continue();
  });
  await plan.getByRole('button', { name: '批准预算' }).dblclick();
  goOn();
  await expect(page.getByText('已批准推广预算，现在可执行发布或更新发布回执。')).toBeVisible();
  expect(calls).toBe(1);
  // The row is found by the text of its stage, so it vanishes as soon as the plan is no longer
  // waiting for its budget.
  await expect(plan).toBeHidden();
});

test('the browser extension gets all waiting plans at once', async ({ page, signIn }) => {
  await installExtension(page, true);
  await signIn('sales');
  await openCampaigns(page);
  // The 2 in the label is the number of waiting plans. It travels as two tickets, comes back as
  // openedTabs and must reappear in the notice and as two articles.
  await button(page, '批量一键同步 (2)').click();
  const handoff = dialog(page, '一键同步发布');
  await expect(
    handoff.getByText(/^浏览器一键同步扩展已自动新开 2 个创作者后台标签页/),
  ).toBeVisible();
  await expect(handoff.getByRole('article')).toHaveCount(2);
});

test('without the extension, video, text and the creator page are at hand', async ({
  context,
  page,
  signIn,
}) => {
  await context.grantPermissions(['clipboard-read', 'clipboard-write']);
  // The extension is present but answers with ok false, so the page has to fall back to publishing
  // by hand and must not claim a dispatch.
  await installExtension(page, false);
  await signIn('sales');
  await openCampaigns(page);
  const plan = row(page, '抖音 · 老周讲检测');
  await plan.getByRole('button', { name: '一键同步发布' }).click();
  const handoff = dialog(page, '一键同步发布');
  await expect(handoff.getByText(/^扩展没有打开创作者后台/)).toBeVisible();
  await expect(handoff.getByText(/^已向浏览器一键同步扩展派发/)).toBeHidden();

  // One click starts a download and opens a tab. Both waits are set up before it, because either
  // event may come before the click has returned.
  const [download, studio] = await Promise.all([
    page.waitForEvent('download'),
    context.waitForEvent('page'),
    handoff.getByRole('button', { name: /^手动发布/ }).click(),
  ]);
  expect(download.suggestedFilename()).toBe('换型停线四十分钟，小订单怎么赚钱.mp4');
  await expect(studio.getByRole('heading', { name: '发布作品' })).toBeVisible();
  await expect(handoff.getByText(/^已复制标题与正文、触发下载成片 换型/)).toBeVisible();
  expect(await page.evaluate(() => navigator.clipboard.readText())).toMatch(/^换型停线四十分钟/);

  const phone = await handoff.getByRole('link', { name: '打开手机发布页' }).getAttribute('href');
  // The phone page is opened in the studio tab, which is free by now, so the handoff dialog stays
  // as it is.
  await studio.goto(phone ?? '');
  await expect(studio.getByRole('link', { name: '保存视频到手机' })).toBeVisible();
  // The s flag lets the dots cross line breaks, as link and closing label may stand on different
  // lines of the text.
  await expect(studio.getByText(/了解详情：https:.+utm_source=douyin.+人工智能/s)).toBeVisible();
});

test('visits of a receipt count once, though its answer was lost', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('sales');
  await openCampaigns(page);
  const plan = row(page, '抖音 · 老周讲检测');
  await expect(plan).toContainText('有效访问 692');
  await act(page, '抖音 · 老周讲检测', '回填作品链接');
  const receipt = dialog(page, '更新四态发布回执与漏斗指标');
  await receipt.getByLabel('新增有效落地页访问数').fill('5');
  // The first save is carried out without an answer. The field holds an increment, so 692 + 5 must
  // give 697; a repeat that counted again would show 702.
  gateway.fail({ kind: 'lose-answer', path: /release-stage$/ });
  const save = receipt.getByRole('button', { name: '保存真实回执' });
  await save.click();
  await expect(
    receipt.getByText('更新发布回执状态的结果未确认，请先核对最新内容再试。'),
  ).toBeVisible();
  await save.click();
  await expect(page.getByText('发布四态回执与有效访问/到场指标已更新。')).toBeVisible();
  await expect(plan).toContainText('有效访问 697');
  await page.getByText(/^14·30·60天获客复盘/).click();
  await expect(page.getByText('有效落地页访问 825 次')).toBeVisible();
});

test('a booking finds the customer, and makes one task for whoever looks after it', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('sales');
  await openCampaigns(page, /^咨询与预约线索/);
  const capture = dialog(page, '登记咨询互动 / 最短三要素预约');
  // A function, not a value: it is called in both rounds and after them and reads the task book
  // anew.
  const tasks = () =>
    gateway
      .part(taskBook)
      .of(staff.colleague.id)
      .filter(({ title }) => title.includes('新媒体预约客户'));
  // Both rounds use the same name and phone number and differ in the question. Each must leave a
  // row of its own, while the notice names the first task's id both times.
  for (const question of ['周四能演示吗', '改到周五上午']) {
    await button(page, '+ 登记咨询/预约').click();
    await expect(capture.getByLabel(/联系手机号/)).toHaveValue('');
    await capture.getByRole('combobox', { name: '来源发布计划 *' }).click();
    await page
      .getByRole('option', { name: /^抖音 · 老周讲检测/ })
      .first()
      .click();
    await capture.getByLabel('访客称呼 *').fill('吴立群');
    await capture.getByLabel(/联系手机号/).fill('13820000411');
    await capture.getByRole('checkbox', { name: /^预约要素 ③/ }).check();
    await capture.getByLabel('咨询或痛点备注').fill(question);
    await capture.getByRole('button', { name: '加密登记并分流' }).click();
    await expect(capture).toBeHidden();
    await expect(
      page.getByText(/^已加密登记预约线索，并自动创建\/复用唯一协同跟进任务（/),
    ).toContainText(tasks()[0]?.id ?? '?');
    await expect(row(page, question)).toBeVisible();
  }
  expect(tasks()).toHaveLength(1);
  await expect(row(page, '改到周五上午')).toContainText('唯一协同任务已绑定 · 陈思远');
  await signIn('colleague');
  await page.goto('/#/office/tasks');
  // A goto that changes just the hash does not load the document again, so the reload makes the
  // colleague's list come fresh from the gateway.
  await page.reload();
  await expect(row(page, '联系新媒体预约客户：吴立群')).toHaveCount(1);
});

test('a retrospective typed without a network is archived once there is one', async ({
  context,
  gateway,
  page,
  signIn,
}) => {
  await signIn('sales');
  await openCampaigns(page, /^14·30·60天获客复盘/);
  await page.getByText('近 30 天窗口').click();
  // The number is read from the page before archiving, so the archived row is compared with what
  // the user saw and not with a fixed figure.
  const visits = (await page.getByText(/^有效落地页访问 \d+ 次$/).innerText()).match(/\d+/)?.[0];
  await button(page, '+ 归档批次复盘').click();
  const retrospective = dialog(page, '归档获客批次复盘');
  await expect(retrospective.getByLabel('复盘批次名称')).toHaveValue('30天观察窗口获客复盘');
  await retrospective.getByLabel(/^下一轮唯一调整的变量/).fill('只换封面');
  // Offline, the request does not reach the gateway. The dialog must keep the typed text, so that
  // the same click works once the network is back.
  await context.setOffline(true);
  const archive = retrospective.getByRole('button', { name: '归档复盘' });
  await archive.click();
  await expect(retrospective.getByText('无法连接服务器，请检查网络后重试。')).toBeVisible();
  await expect(retrospective.getByLabel(/^下一轮唯一调整的变量/)).toHaveValue('只换封面');
  await context.setOffline(false);
  await archive.click();
  await expect(page.getByText('已归档 30 天观察窗口获客批次复盘。')).toBeVisible();
  await expect(row(page, '只换封面')).toContainText(`访问 ${visits}`);
  // One retrospective was there before; a second entry from the failed attempt would make it
  // three.
  expect(deskOf(gateway).retrospectives).toHaveLength(2);
});

test('a work is not published by interface once its authorisation was withdrawn', async ({
  gateway,
  page,
  signIn,
}) => {
  const account = deskOf(gateway).accounts.find(({ accountName }) => accountName === '老周讲检测');
  // Turns a published plan back into a waiting one before the page loads, so that the row offers
  // publishing by interface.
  planOf(gateway, '老周讲检测', 'PUBLIC_VISIBLE').releaseStage = 'PENDING_PUBLISH';
  await signIn('sales');
  await openCampaigns(page);
  const plan = row(page, '抖音 · 老周讲检测');
  await expect(plan).toBeVisible();
  // The grant is withdrawn after the row is in view. The page still offers the command, so the
  // click shows how a refusal is reported and that the stage stays as it was.
  if (account) account.oauthGrant = null;
  await act(page, '抖音 · 老周讲检测', '官方API直投');
  await expect(page.getByText(/^账号【老周讲检测】的官方授权已失效/)).toBeVisible();
  await expect(plan).toContainText('待发布');
});

test('a work that does well gets a budget, and a plan of its own', async ({ page, signIn }) => {
  await signIn('manager');
  await openCampaigns(page);
  await button(page, '更多命令').click();
  await page.getByRole('menuitem', { name: '扫描高互动追投' }).click();
  await expect(page.getByText('已完成高互动自然作品追投扫描。')).toBeVisible();
  // The proposal leaves the list once approved, and the same title then turns up as a plan with an
  // advertising account.
  const proposal = page.getByRole('listitem').filter({ hasText: '来料只抽三件' });
  await proposal.getByRole('button', { name: '批准追投' }).click();
  await expect(page.getByText('已批准自然作品追投并生成投放计划。')).toBeVisible();
  await expect(proposal).toBeHidden();
  await expect(row(page, '来料只抽三件').first()).toContainText('巨量引擎 · 澄海推广户');
});
