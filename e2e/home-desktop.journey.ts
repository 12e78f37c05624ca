/*
 * Checks that the figures on the desktop home page agree with the lists behind them and stay
 * honest when data changes or cannot be read. Leads are removed directly in the gateway's book,
 * and failures are ordered from the gateway, so the page has to find out for itself. A number read
 * from a card before such a change is the measure for what the card must show afterwards.
 */
import type { Page } from '@playwright/test';

import { leadBook } from '../gateway/services/leads/lead-book';
import { expect, staff, test } from './fixtures';
import { button, tab } from './questions';
import { show } from './window-sight';

/**
 * The name is matched at the start only, since the link's text goes on with the figure and its
 * explanation.
 */
const card = (page: Page, name: string) =>
  page
    .getByRole('region', { name: '关键指标' })
    .getByRole('link', { name: new RegExp(`^${name}`) });

test('each card opens the list of as many records', async ({ page, signIn }) => {
  await signIn('tenantAdmin');
  await page.goto('/#/overview');
  for (const name of ['待跟进线索', '合作中客户', '在途商机金额', '已赢单商机']) {
    await expect(card(page, name)).not.toContainText('正在读取');
    // An amount would be taken for the count. From "¥1,200.50 3" the amount is cut away, and the
    // first digits left are 3, the number the list must state.
    const words = (await card(page, name).innerText()).replace(/¥[\d,.]+/, '');
    await card(page, name).click();
    await expect(page.getByText(`共 ${/\d+/.exec(words)?.[0]} 条`)).toBeVisible();
    await expect(page.getByText(/来自今日经营/)).toBeHidden();
    await tab(page, '今日经营').click();
  }
});

test('whoever returns to the tab or the window sees what changed meanwhile', async ({
  gateway,
  page,
  signIn,
  time,
}) => {
  const leads = gateway.part(leadBook);
  // Two new leads of the same salesperson, one for each way of returning; both count in the figure
  // read below.
  const [own, other] = leads
    .ofTenant(staff.sales.tenantId)
    .filter(({ lead }) => lead.status === 'NEW' && lead.ownerUserId === staff.sales.id);
  await signIn('sales');
  await page.goto('/#/overview');
  await expect(card(page, '待跟进线索')).toContainText('待首次确认');
  const before = Number(/\d+/.exec(await card(page, '待跟进线索').innerText())?.[0]);
  await button(page, '查看商机').click();
  await expect(tab(page, '商机')).toBeVisible();
  // Removed while another tab is in front, so the card can only be right if coming back reads it
  // again.
  if (own) leads.remove(own, staff.sales);
  await tab(page, '今日经营').click();
  await expect(card(page, '待跟进线索')).toContainText(String(before - 1));

  await show(page, false);
  if (other) leads.remove(other, staff.sales);
  // The window is out of sight while the time passes; showing it again must bring the second
  // removal, two fewer than before.
  await time.pass(6 * 60 * 1000);
  await show(page, true);
  await expect(card(page, '待跟进线索')).toContainText(String(before - 2));
});

test('figures that were never read are no zeros', async ({ gateway, page, signIn }) => {
  gateway.fail({ kind: 'status', path: /v1\/opportunities$/, status: 500 });
  gateway.fail({ kind: 'status', path: /records\/summary$/, status: 500 });
  await signIn('sales');
  await page.goto('/#/overview');
  await expect(page.getByText('未能加载')).toHaveCount(4);
  await expect(page.getByText('—', { exact: true })).toHaveCount(5);
  await expect(page.getByText('暂无商机，先从确认线索开始')).toBeHidden();
  // The same page must recover: the dashes go, and real figures and five opportunities take their
  // place.
  await button(page, '刷新总览').click();
  await expect(page.getByRole('img', { name: /^已赢单占比 \d+%$/ })).toBeVisible();
  await expect(page.getByText('—', { exact: true })).toHaveCount(0);
  await expect(page.getByRole('region', { name: '最近更新的商机' }).getByRole('link')).toHaveCount(
    5,
  );
});

test('a refresh that fails is told; what is no longer allowed goes', async ({
  gateway,
  page,
  signIn,
}) => {
  const leads = card(page, '待跟进线索');
  await signIn('sales');
  await page.goto('/#/overview');
  await expect(leads).toContainText('待首次确认');
  const path = /v1\/leads$/;
  // Two failures in a row, so that a single repeat by the page fails as well and the notice
  // appears. The old figure stays, being still the last one known.
  gateway.fail({ kind: 'status', path, status: 503, times: 2 });
  await button(page, '刷新总览').click();
  await expect(page.getByText(/^服务暂时不可用/)).toBeVisible();
  await expect(leads).toContainText('待首次确认');
  // A refusal differs from an outage: what the user may no longer see must not stay on the card.
  gateway.fail({ kind: 'status', path, status: 403 });
  await button(page, '刷新总览').click();
  await expect(leads).toContainText('未能加载');
});
