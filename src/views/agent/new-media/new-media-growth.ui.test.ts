/*
 * Runs the growth page in a browser as a manager or a colleague and checks what the user sees when
 * answers, edits and reads cross each other. Each test opens the page anew through openPage, which
 * also hands out the gateway behind it, so that a test can hold an answer back, make reads fail or
 * change a stored record unseen by the page. Visible results are mostly awaited with
 * expect.element, which retries, because the page redraws some time after a click.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { Locator } from 'vitest/browser';

import { staff } from '@gateway/core/people';
import { mediaBook } from '@gateway/services/new-media/media-book';

import { openPage } from '@/testing/open-page';
import { act, button, choose, dialog, field, row, text } from '@/testing/questions';

import NewMediaGrowth from './NewMediaGrowth.vue';

const path = '/agent/new-media-growth';

test('credentials that arrive late are shown under no other account', async () => {
  const { holdAnswer } = await openPage(NewMediaGrowth, { path, user: staff.manager });
  await act('老周讲检测', '查看凭据');
  // A locator searches anew at each use, so this one finds the field of the first dialog now and
  // that of the second account's dialog later.
  const reason = page.getByRole('textbox', { name: /^查看原因/ });
  await reason.fill('交接账号');
  // Set up before the click, or the answer could arrive before there is anything to hold it.
  const letThrough = holdAnswer(/reveal-bundle$/);
  await button('核验权限并解密显示').click();
  await userEvent.keyboard('{Escape}');
  await act('澄海直播间', '查看凭据');
  await expect.element(dialog('审计解密查看凭据 · 澄海直播间')).toBeVisible();
  // The button waits for the answer, which by then is nobody's.
  await expect.element(page.getByRole('img', { name: '处理中' })).toBeVisible();
  await letThrough();
  // Waits until the late answer has been dealt with; before that, the check that its number is
  // absent would pass without proving anything.
  await expect.element(page.getByRole('img', { name: '处理中' })).not.toBeInTheDocument();
  await expect.element(reason).toHaveValue('');
  await expect.element(text('13956788870')).not.toBeInTheDocument();

  await reason.fill('核对直播账号');
  await button('核验权限并解密显示').click();
  await expect.element(text('13700125512')).toBeVisible();
  // Closing the dialog must also remove a number that was rightly shown.
  await userEvent.keyboard('{Escape}');
  await expect.element(text('13700125512')).not.toBeInTheDocument();
});

test('another tab takes typed secrets away, another record asks first', async () => {
  await openPage(NewMediaGrowth, { path, user: staff.manager });
  await act('澄海直播间', '编辑');
  await field('运营备注').fill('每周五直播');
  await field('登录密码或扫码保管说明').fill('Live-2026');
  // The page stays in use, here by its keys: the drawer lies over the left of it.
  await pressKey(page.getByRole('tab', { name: '③ 发布回执与线索复盘' }));
  // Changing the tab empties the password field alone; the remark typed beside it is still there
  // further down.
  await expect.element(field('登录密码或扫码保管说明')).toHaveValue('');
  await pressKey(page.getByRole('tab', { name: '① 媒体账号台账' }));
  await pressKey(row('质检笔记').first().getByRole('button', { name: '编辑' }));
  // Escape answers the question about unsaved content with no, so the first record stays open with
  // its remark.
  await userEvent.keyboard('{Escape}');
  await expect.element(field('运营备注')).toHaveValue('每周五直播');

  // Only one drawer stands beside the page.
  await pressKey(page.getByRole('tab', { name: '② 问题选题与内容成品' }));
  const review = row('漏检一颗螺丝').getByRole('button', { name: '预览与审核' });
  // pressKey does not wait for its control, so the row must have been drawn before it is called.
  await expect.element(review).toBeInTheDocument();
  await pressKey(review);
  await dialog('放弃尚未保存的内容？').getByRole('button', { name: '确认' }).click();
  await expect.element(dialog(/^内容成品包整包预览/)).toBeVisible();
  await expect.element(field('运营备注')).not.toBeInTheDocument();
});

/**
 * Focuses the element and presses Enter, which works even where the drawer covers the control and
 * a mouse click would not reach it. element() throws at once if nothing matches.
 */
async function pressKey(control: Locator) {
  control.element().focus();
  await userEvent.keyboard('{Enter}');
}

test('interfaces are saved over nothing that a colleague has changed meanwhile', async () => {
  const { gateway } = await openPage(NewMediaGrowth, { path, user: staff.manager });
  const { accounts } = gateway.part(mediaBook).deskOf(staff.manager.tenantId ?? '');
  // This is the stored record itself and no copy: what is assigned to it below counts as a
  // colleague's change, and what the page saves can be read from it.
  const account = accounts.find(({ accountName }) => accountName === '老周讲检测');
  await act('老周讲检测', '接口配置');
  const advertiser = field(/^官方广告主账户 ID/);
  const tracker = field('转化跟踪 ID');
  const save = button('保存广告账户');
  await advertiser.fill('1795520348');
  // Changed after the form was opened and before it is saved, which is what makes the first
  // attempt collide.
  Object.assign(account ?? {}, { conversionTrackerId: 'T-2' });
  await save.click();
  await expect.element(dialog('接口配置').getByRole('alert')).toHaveTextContent(/^刚才有人修改了/);
  // The untouched field takes over the colleague's value, the typed one keeps its own, and nothing
  // has been written yet. A second save can therefore succeed with both.
  await expect.element(tracker).toHaveValue('T-2');
  await expect.element(advertiser).toHaveValue('1795520348');
  expect(account?.advertiserAccountId).toBeUndefined();

  // What another action writes does not hold this one up, and follows.
  Object.assign(account ?? {}, { openAppClientKey: 'awx-new' });
  await save.click();
  await expect.element(field(/^开放平台 AppKey/)).toHaveValue('awx-new');
  expect(account).toMatchObject({ advertiserAccountId: '1795520348', conversionTrackerId: 'T-2' });
});

test('the number and the owner of an account are taken away for good', async () => {
  await openPage(NewMediaGrowth, { path, user: staff.manager });
  await act('老周讲检测', '编辑');
  await choose(/^或快速复用.*手机号/, '不复用既有号码');
  await expect.element(text('保存后解除原手机号的绑定')).toBeVisible();
  await field('日常运营负责人').fill('');
  await button('保存台账修改').click();
  await expect.element(row('老周讲检测')).toHaveTextContent(/手机：未绑定.*待指定负责人/);
  // Opened again so that the field is filled from the saved record and not from what was just
  // typed.
  await act('老周讲检测', '编辑');
  await expect.element(field('日常运营负责人')).toHaveValue('');
});

test('a failed read leaves what was shown, and says so', async () => {
  const { gateway } = await openPage(NewMediaGrowth, { path, user: staff.colleague });
  await expect.element(row('老周讲检测')).toBeVisible();
  // Reads the page once without retrying, hence the wait for the row just before. A colleague gets
  // no buttons in it.
  expect(row('老周讲检测').getByRole('button').elements()).toHaveLength(0);
  // Ordered only after the first read has succeeded, so there are rows that the failed one has to
  // leave in place.
  gateway.fail({ kind: 'html', path: /new-media\/workspace$/, times: 2 });
  await button('刷新数据').click();
  await expect.element(text('加载新媒体获客专员工作台失败')).toBeVisible();
  await expect.element(row('老周讲检测')).toBeVisible();
});

test('a to-do leads to the page on which its record stands', async () => {
  const { gateway } = await openPage(NewMediaGrowth, { path, user: staff.manager });
  const { leads } = gateway.part(mediaBook).deskOf(staff.manager.tenantId ?? '');
  const isWaiting = ({ commenterDisplayName: name }: { commenterDisplayName: string }) =>
    name === '汪经理';
  // Moves the wanted lead to the end: compared with any other it yields 1 - 0 = 1, while two
  // others yield 0 and keep their order. The list is sorted in place, and the page learns of it
  // through the refresh that follows.
  leads.sort((one, other) => Number(isWaiting(one)) - Number(isWaiting(other)));
  await button('刷新数据').click();
  await button(/^统一运营待办 \(\d/).click();
  await button(/^前往处理：汪经理/).click();
  await expect.element(row('汪经理')).toBeVisible();
});
