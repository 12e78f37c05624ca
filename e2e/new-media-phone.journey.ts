/*
 * Runs the new-media workbench at phone size, where lists are cards, commands sit behind a menu
 * and forms are pages that the back button can leave. The small helpers find cards and menus;
 * deskOf reads what the gateway has stored. The journeys combine lost answers with going back, so
 * that neither loses typed text nor doubles a record.
 */
import type { Page } from '@playwright/test';

import type { GatewayInstance } from '../gateway/core/types';
import { mediaBook } from '../gateway/services/new-media/media-book';
import { expect, phone, staff, test } from './fixtures';
import { button, dialog, field, title } from './questions';

const address = '/agent/new-media-growth';
// Whoever has the page with all its commands also reviews.
test.use({ ...phone, granted: { sales: [address] } });

const deskOf = (gateway: GatewayInstance) =>
  gateway.part(mediaBook).deskOf(staff.sales.tenantId ?? '');

const card = (page: Page, text: RegExp | string) =>
  page.getByRole('article').filter({ hasText: text });

const choose = (page: Page, kind: RegExp) =>
  page.getByRole('group', { name: '工作台内容' }).getByRole('button', { name: kind }).click();

/**
 * Finds the alert by the part of its text that unconfirmed saves share, so it serves the account
 * form and the receipt alike.
 */
const unconfirmed = (page: Page) =>
  page.getByRole('alert').filter({ hasText: '结果未确认' }).first();

/**
 * Opens the menu of the first matching card and picks the command by its exact text. Several cards
 * may match one pattern, and new plans come first.
 */
async function act(page: Page, record: RegExp, action: string) {
  await card(page, record)
    .first()
    .getByRole('button', { name: /^更多操作/ })
    .click();
  await dialog(page, '更多操作').getByText(action, { exact: true }).click();
}

test('an account is added though back was pressed and an answer got lost', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('sales');
  await page.goto(`/#${address}`);
  await button(page, '新增媒体账号').click();
  await field(page, '媒体账号名称').fill('产线换型那些事');

  // Back is pressed with unsaved text. Cancelling the question must keep both the form and its
  // content.
  await page.goBack();
  const question = dialog(page, '放弃尚未保存的内容？');
  await question.getByRole('button', { name: '取消' }).click();
  await expect(field(page, '媒体账号名称')).toHaveValue('产线换型那些事');

  gateway.fail({ kind: 'lose-answer', method: 'POST', path: /new-media\/accounts$/ });
  await button(page, '加密保存并加入台账').click();
  await expect(unconfirmed(page)).toBeVisible();
  // The second press repeats a request that had already taken effect. It must lead back to the
  // workbench with a single card and a single record.
  await button(page, '加密保存并加入台账').click();
  await expect(title(page, '新媒体获客专员')).toBeVisible();
  await expect(card(page, '产线换型那些事')).toHaveCount(1);
  await expect(button(page, '编辑：产线换型那些事')).toBeVisible();
  const stored = deskOf(gateway).accounts.filter(
    ({ accountName }) => accountName === '产线换型那些事',
  );
  expect(stored).toHaveLength(1);

  // A new form starts empty, although the last one was sent twice. This time the question is
  // confirmed, and the text is dropped.
  await button(page, '新增媒体账号').click();
  await expect(field(page, '媒体账号名称')).toHaveValue('');
  await field(page, '媒体账号名称').fill('不要了');
  await page.goBack();
  await question.getByRole('button', { name: '确认' }).click();
  await expect(question).toBeHidden();
  await expect(title(page, '新媒体获客专员')).toBeVisible();
});

test('a package is approved and planned; its page opens at once, its link is entered', async ({
  context,
  gateway,
  page,
  signIn,
}) => {
  const name = /漏检一颗螺丝/;
  await signIn('sales');
  await page.goto(`/#${address}`);
  await choose(page, /^内容成品包/);
  await card(page, name)
    .getByRole('button', { name: /^预览与审核/ })
    .click();
  await expect(title(page, /^内容成品包整包预览与审核/)).toBeVisible();
  // No second press follows here: the page has to find out from the record itself that the
  // approval took effect.
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: /review$/ });
  await button(page, '审核通过').click();
  await expect(card(page, name)).toContainText('已通过可发布');

  await act(page, name, '排期发布');
  await expect(button(page, /^已通过审核的内容成品包：.*漏检一颗螺丝/)).toBeVisible();
  await button(page, /^目标媒体账号/).click();
  const accounts = dialog(page, '选择目标媒体账号');
  const chosen = accounts.getByRole('checkbox', { checked: true });
  // Waits for the preselected accounts, because count() in the loop reads at once and could see
  // none. Each uncheck then shrinks the set until it is empty.
  await expect(chosen).not.toHaveCount(0);
  while ((await chosen.count()) > 0) await chosen.first().uncheck();
  await accounts.getByRole('checkbox', { name: / · 质检笔记（合规/ }).check();
  await accounts.getByRole('button', { name: '完成' }).click();
  await button(page, '生成发布计划与小写UTM').click();

  const plan = card(page, name).first();
  const opened = context.waitForEvent('page');
  await plan.getByRole('button', { name: /^手机扫码发布/ }).click();
  // The new tab is just proof that the page opened; it is closed so that the journey goes on in
  // the workbench.
  await (await opened).close();

  await act(page, name, '回填作品链接');
  await field(page, /^公开可见作品链接/).fill('https://www.xiaohongshu.com/explore/6751');
  // The receipt is saved without an answer and then sent again. Link and stage must stand on the
  // newest plan, which is the first in the list.
  gateway.fail({ kind: 'lose-answer', path: /release-stage$/ });
  await button(page, '保存真实回执').click();
  await expect(unconfirmed(page)).toBeVisible();
  await button(page, '保存真实回执').click();
  await expect(plan).toContainText('公开可见');
  expect(deskOf(gateway).plans[0]).toMatchObject({
    externalPostUrl: 'https://www.xiaohongshu.com/explore/6751',
    releaseStage: 'PUBLIC_VISIBLE',
  });
});

test('a to-do opens the very record, and back leads to the workbench', async ({ page, signIn }) => {
  await signIn('manager');
  await page.goto(`/#${address}`);
  await page.getByRole('banner').getByRole('button', { name: '更多' }).click();
  await page.getByText(/^统一运营待办/).click();
  await button(page, /^前往处理：汪经理/).click();
  await expect(title(page, /^汪经理/)).toBeVisible();
  await expect(button(page, '回填跟进结果')).toBeVisible();
  // A single step back reaches the workbench, so the list of to-dos must not leave a step of its
  // own in the history.
  await page.goBack();
  await expect(title(page, '新媒体获客专员')).toBeVisible();
});
