/*
 * Drives the campaigns tab of the new media page in a browser, against a gateway that can be told
 * to fail and whose records can be changed directly. The tests act through buttons and fields and
 * check what the page shows and, in places, what the gateway holds. Two situations recur: a
 * request that is stored although its answer goes missing, and a colleague's change that lands
 * between opening a form and saving it.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';

import { staff } from '@gateway/core/people';
import { mediaBook } from '@gateway/services/new-media/media-book';

import { openPage } from '@/testing/open-page';
import { act, button, choose, dialog, field, row, text } from '@/testing/questions';

import NewMediaGrowth from '../NewMediaGrowth.vue';

const path = '/agent/new-media-growth';

async function openCampaigns() {
  const opened = await openPage(NewMediaGrowth, { path, user: staff.manager });
  await page.getByRole('tab', { name: '③ 发布回执与线索复盘' }).click();
  // The row appears only once the workspace has been read, so the tests that follow do not reach
  // for rows that are not drawn yet.
  await expect.element(row('抖音 · 老周讲检测')).toBeVisible();
  return opened;
}

test('nobody but the extension speaks for it', async () => {
  await openCampaigns();
  await act('抖音 · 老周讲检测', '手机扫码发布');
  const told = (message: object) => window.postMessage(message, location.origin);
  // Neither of these two messages bears the extension's source, although their types are those the
  // extension uses, so the page must still say that none was found.
  told({ source: 'SOMEBODY_ELSE', type: 'CORVANE_CRM_PONG' });
  told({ ok: true, source: 'CORVANE_CRM_WEB', type: 'CORVANE_CRM_SYNC_DISPATCHED' });
  await expect.element(text(/^未检测到扩展/)).toBeVisible();
  told({ source: 'CORVANE_CRM_SYNC_EXT', type: 'CORVANE_CRM_PONG' });
  await expect.element(text(/^扩展已就绪/)).toBeVisible();
  told({ ok: true, source: 'CORVANE_CRM_SYNC_EXT', type: 'CORVANE_CRM_SYNC_DISPATCHED' });
  await expect.element(text(/^浏览器一键同步扩展已自动新开 1 个/).first()).toBeVisible();
});

test('a decision whose answer was lost is told once the page shows it', async () => {
  const { gateway } = await openCampaigns();
  // The decision reaches the gateway but its answer does not come back, so success can be told
  // only from a later read that shows the plan as returned.
  gateway.fail({ kind: 'lose-answer', path: /\/approve$/ });
  await act('待批准推广预算', '退回预算');
  await expect.element(text('已退回该推广预算计划。')).toBeVisible();
  await expect.element(row('推广预算已退回')).toBeVisible();
  expect(row('推广预算已退回').getByRole('button', { name: '一键同步发布' }).elements()).toEqual(
    [],
  );
});

test('a refused booking keeps what was typed, a stored one leaves nothing behind', async () => {
  const { gateway } = await openCampaigns();
  // The locator is resolved anew at each use, so it can be made before the dialog opens and still
  // serves when the dialog is opened a second time.
  const mobile = field(/联系手机号/);
  await text(/^咨询与预约线索/).click();
  await button('+ 登记咨询/预约').click();
  await choose('来源发布计划 *', '抖音 · 老周讲检测 — 《换型停线四十分钟，小订单怎么赚钱》');
  await field('访客称呼 *').fill('吴工');
  // Seven digits instead of eleven, to be refused while the text stays in the field.
  await mobile.fill('1370000');
  await button('加密登记并分流').click();
  await expect.element(dialog(/^登记咨询/).getByText(/^手机号应为 11 位数字/)).toBeVisible();
  await expect.element(mobile).toHaveValue('1370000');
  await mobile.fill('13700001111');
  // Nobody has asked the visitor yet.
  await button('加密登记并分流').click();
  const consent = page.getByRole('checkbox', { name: /^预约要素 ③/ });
  await expect.element(consent).toHaveAccessibleDescription('请先向客户确认。');
  await consent.click();
  await expect.element(consent).not.toHaveAccessibleDescription();
  // Stored, but half of the answer says nothing about that.
  gateway.fail({ kind: 'empty', path: /comment-leads$/ });
  await button('加密登记并分流').click();
  await expect.element(dialog(/^登记咨询/).getByText(/结果未确认/)).toBeVisible();
  // Sends the booking again after an unconfirmed result. The single row expected below shows that
  // the repeat did not book the visitor twice.
  await button('加密登记并分流').click();
  await expect.element(row('吴工')).toHaveTextContent('137****1111');
  expect(row('吴工').elements()).toHaveLength(1);
  await button('+ 登记咨询/预约').click();
  await expect.element(mobile).toHaveValue('');
});

test('what a colleague has written of a work or a visitor meanwhile stands', async () => {
  const { gateway } = await openCampaigns();
  const { leads, plans } = gateway.part(mediaBook).deskOf(staff.manager.tenantId ?? '');
  const waiting = plans.find(({ status }) => status === 'PENDING_BUDGET_APPROVAL');
  // Changes the gateway's record behind the page, which still offers the plan for approval. The
  // late approval must then leave the colleague's decision as it is.
  Object.assign(waiting ?? {}, { status: 'BUDGET_RETURNED' });
  await act('待批准推广预算', '批准预算');
  await expect.element(text('该推广预算已由他人处理，请核对最新状态。')).toBeVisible();
  await expect.element(row('推广预算已退回')).toBeVisible();
  expect(waiting?.status).toBe('BUDGET_RETURNED');

  const plan = plans.find(({ externalPostUrl }) => externalPostUrl);
  await act('抖音 · 老周讲检测', '回填作品链接');
  await field('新增有效落地页访问数').fill('5');
  const corrected = 'https://www.douyin.com/video/8841';
  // Corrected by a colleague while the receipt is open. The first save brings the new link into
  // the form, and the second stores the 5 visits on top of 692, which makes 697.
  Object.assign(plan ?? {}, { externalPostUrl: corrected });
  await button('保存真实回执').click();
  await expect.element(field(/^公开可见作品链接/)).toHaveValue(corrected);
  await button('保存真实回执').click();
  await expect.element(row('抖音 · 老周讲检测')).toHaveTextContent(/有效访问 697/);
  expect(plan?.externalPostUrl).toBe(corrected);

  const [lead] = leads;
  await text(/^咨询与预约线索/).click();
  await button('回填跟进结果').first().click();
  // Whoever passes a visitor on has not called.
  const outcome = page.getByRole('combobox', { name: '跟进结果分类' });
  // Another person's name proposes that the visitor was passed on, while the lead's own assignee
  // proposes that contact was made.
  for (const [assignee, proposed] of [
    ['陈思远', '已转交对应顾问'],
    [lead?.assigneeName ?? '', '已电话/微信联系'],
  ] as const) {
    await field('跟进负责人').fill(assignee);
    await expect.element(outcome).toHaveTextContent(proposed);
  }
  const note = field('沟通纪要');
  await note.fill('周五来看样机');
  Object.assign(lead ?? {}, { followupNote: '同事已约周四' });
  await button('保存跟进结果').click();
  const alert = dialog(/^回填真人/).getByRole('alert');
  await expect.element(alert).toHaveTextContent(/他人已改：沟通纪要“同事已约周四”。/);
  await expect.element(note).toHaveValue('周五来看样机');
  expect(lead?.followupNote).toBe('同事已约周四');
  // The first save was stopped by the colleague's note and kept the typed one. Saving again, now
  // that the other note has been shown, replaces it.
  await button('保存跟进结果').click();
  await expect.element(note).not.toBeInTheDocument();
  expect(lead?.followupNote).toBe('周五来看样机');
});

test('a landing path that was typed stays until another action is chosen', async () => {
  await openCampaigns();
  await button('+ 新建发布计划').click();
  const landing = field('承接落地页路径');
  await choose(/^选择已通过审核/, '[v2] 换型停线四十分钟，小订单怎么赚钱');
  await expect.element(landing).toHaveValue('/start?intent=watch_demo');
  // The field is too short for the names of all that the package brought along.
  await expect.element(page.getByText(/^已选 [2-9] 个账号，各生成一份计划。$/)).toBeVisible();
  await landing.fill('/start?intent=fair');
  await choose(/^选择已通过审核/, '[v2] 一张表看懂上周为什么停了九个小时');
  await expect.element(landing).toHaveValue('/start?intent=fair');
  // Choosing an action sets the path that belongs to it, even over a typed one, while the change
  // of package above left the typed path alone.
  await choose('承接动作', '平台私信/评论咨询');
  await expect.element(landing).toHaveValue('/start?intent=platform_consult');
});

test('an account that a colleague has deleted meanwhile is no choice any more', async () => {
  const { gateway } = await openCampaigns();
  const { accounts } = gateway.part(mediaBook).deskOf(staff.manager.tenantId ?? '');
  // Takes the account out of the gateway only, so the page goes on offering it until its next
  // read. The name must exist, since an index of -1 would make splice remove the last account.
  const leaves = (name: string) =>
    accounts.splice(
      accounts.findIndex(({ accountName }) => accountName === name),
      1,
    );
  await button('+ 新建发布计划').click();
  await choose(/^选择已通过审核/, '[v2] 一张表看懂上周为什么停了九个小时');
  await choose(/^选择目标媒体账号/, '知乎 · 检测问答（合规成品包人工发表）');
  await page.getByTitle('快手 · 车间里的数据（合规成品包人工发表）', { exact: true }).click();
  // Closes the list of accounts, where several can be picked, before the form is submitted.
  await userEvent.keyboard('{Escape}');
  leaves('车间里的数据');
  await button('生成发布计划与小写UTM').click();
  await expect.element(dialog(/^新建发布计划/).getByText(/^所选账号中有已由他人/)).toBeVisible();
  const chosen = page.getByRole('combobox', { name: /^选择目标媒体账号/ });
  await expect.element(chosen).not.toHaveTextContent('车间里的数据');
  // The refusal has already dropped the deleted account from the choice, so the second press
  // creates plans for the three that remain.
  await button('生成发布计划与小写UTM').click();
  await expect.element(text(/^已为【.+、知乎】共 3 个账号/)).toBeVisible();

  await page.getByRole('tab', { name: '① 媒体账号台账' }).click();
  await act('产线换型手记', '合并至主号');
  // The target goes missing while the merge dialog is open. The refused merge must then clear the
  // choice, so that a new target has to be picked.
  leaves('检测问答');
  await button('确认合并并清理重复号').click();
  await button('确认合并').click();
  await expect.element(dialog(/^合并/).getByText(/^所选主账号已由他人/)).toBeVisible();
  const target = page.getByRole('combobox', { name: /目标主账号/ });
  await expect.element(target).toHaveTextContent('请选择同一平台下的目标主账号');
});

test('an advertisement costs no more a day than was approved', async () => {
  const { gateway } = await openCampaigns();
  await act('超日限已暂停', '投流与转化');
  const budget = field('日预算（元）');
  // Far above the approved 300.00 a day, so the page refuses it at the field; 290 lies below the
  // cap and clears the message.
  await budget.fill('50000');
  await button('保存绑定').click();
  await expect.element(budget).toHaveAccessibleDescription(/^日预算不能超过.*¥300\.00。$/);
  await budget.fill('290');
  await expect.element(budget).not.toHaveAccessibleDescription();
  gateway.fail({ kind: 'lose-answer', path: /ad-binding$/ });
  await button('保存绑定').click();
  await expect.element(dialog('投流与转化').getByText(/结果未确认/)).toBeVisible();
  // It goes out again as it was, whatever a colleague has written since.
  const { bindings } = gateway.part(mediaBook).deskOf(staff.manager.tenantId ?? '');
  for (const binding of bindings) binding.bidCpaYuan = '77.00';
  await button('同步消耗').click();
  await expect.element(text('已同步广告平台实时消耗报表。').first()).toBeVisible();
  // Waits until the sync is over, because saveBinding returns without sending while the shared
  // step is busy.
  await expect.element(page.getByRole('img', { name: '处理中' }).first()).not.toBeInTheDocument();
  await button('保存绑定').click();
  await expect.element(text('程序化广告投放绑定已保存。').first()).toBeVisible();
  // The repeat settles the earlier save without undoing the colleague's bid, so the form ends at
  // 77.
  await expect.element(field(/^转化出价/)).toHaveValue('77');
});

test('a receipt takes back what was counted too much, and says when it changes nothing', async () => {
  await openCampaigns();
  await act('抖音 · 老周讲检测', '回填作品链接');
  await button('保存真实回执').click();
  await expect.element(dialog(/^更新四态/).getByText(/^回执没有任何变化/)).toBeVisible();
  const visits = field('新增有效落地页访问数');
  // Only 692 visits are counted so far, so taking back 1800 is refused and the typed number stays.
  await visits.fill('-1800');
  await button('保存真实回执').click();
  await expect.element(visits).toHaveValue(-1800);
  await expect.element(visits).toHaveAccessibleDescription(/最多减少 692。/);
  await visits.fill('92');
  // Selects the 92 and types over it key by key, minus sign included. Taking 92 from 692 leaves
  // 600.
  await userEvent.type(visits, '{Control>}a{/Control}-92');
  await button('保存真实回执').click();
  await expect.element(row('抖音 · 老周讲检测')).toHaveTextContent(/有效访问 600/);
});

test('paid advertising resumes only when somebody agrees to what it costs', async () => {
  await openCampaigns();
  await act('超日限已暂停', '投流与转化');
  const question = dialog('确认操作');
  // Cancelling comes first and must leave the advertisement paused, as the second round needs the
  // button for resuming again.
  for (const [answer, told] of [
    ['取消', '已暂停'],
    ['恢复投放', '投放中'],
  ] as const) {
    await dialog('投流与转化').getByRole('button', { name: '恢复投放' }).click();
    await expect.element(question).toHaveTextContent('立即继续扣费（日预算 ¥300.00）');
    await question.getByRole('button', { name: answer }).click();
    await expect.element(text(told)).toBeVisible();
  }
});
