/*
 * Drives the campaigns page in a browser against a simulated gateway whose stored records the
 * tests can read and change directly. One test loses the answer to a write, the other changes the
 * campaign while its dialog is open. Both then check what the page tells the user.
 */
import { expect, test } from 'vitest';

import { staff } from '@gateway/core/people';
import { campaignBook } from '@gateway/services/campaigns/campaign-book';

import { holdsInput } from '@/framework/before-unload';
import { openPage } from '@/testing/open-page';
import { act, button, dialog, field, row, text } from '@/testing/questions';

import CampaignsPage from './CampaignsPage.vue';

const path = '/sales/marketing';
const fair = '工业自动化展 · 上海站';

test('a link that was rotated without an answer is told as dead, and can be had anew', async () => {
  const { gateway } = await openPage(CampaignsPage, { path });
  const campaigns = gateway.part(campaignBook);
  const stored = campaigns
    .ofTenant(staff.sales.tenantId)
    .find(({ campaign }) => campaign.name === fair);
  // Kept as a plain string before the rotation, so that it can be compared with the stored token
  // afterwards.
  const printed = stored?.publicToken;
  // The gateway carries the write out but its answer gets lost, so the page has to check what
  // became of it.
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: /actions$/ });
  await act(fair, '轮换采集链接');
  await field('原因').fill('海报重印');
  await button('确认').click();
  await button('刷新核对').click();
  const told = '已核对：采集链接已轮换，旧链接已失效。新链接未能显示，请轮换采集链接后获取。';
  await expect.element(text(told).first()).toBeVisible();
  // Shows that the old link really is dead, as the page claims.
  expect(stored?.publicToken).not.toBe(printed);

  await act(fair, '轮换采集链接');
  await field('原因').fill('重新获取');
  await button('确认').click();
  const link = dialog('本次采集链接').getByRole('textbox');
  await expect.element(link).toBeVisible();
  // Loaded anew, the page would not show it again.
  expect(holdsInput()).toBe(true);
  // Copying the link releases the hold: from here on, leaving the page loses nothing.
  link.element().dispatchEvent(new ClipboardEvent('copy'));
  expect(holdsInput()).toBe(false);
});

test('a campaign that a colleague ended meanwhile says so, in its dialog and in its row', async () => {
  const { gateway } = await openPage(CampaignsPage, { path });
  const campaigns = gateway.part(campaignBook);
  const stored = campaigns
    .ofTenant(staff.sales.tenantId)
    .find(({ campaign }) => campaign.name === fair);
  if (!stored) throw new Error('No campaign to work with');
  await act(fair, '暂停');
  await field('原因').fill('展位调整');
  // The dialog is already open, so the page still holds the campaign as it was before it ended.
  stored.campaign.status = 'ENDED';
  campaigns.note(stored, staff.tenantAdmin, 'ENDED', '预算用尽');
  await button('确认').click();
  await expect.element(dialog().getByText('当前活动不能执行此操作，请刷新。')).toBeVisible();
  await button('取消').click();
  // The reason typed above makes closing ask first; the last button of that question lets it go.
  await dialog(/^放弃/).getByRole('button').last().click();
  await expect.element(row(fair)).toHaveTextContent('已结束');
});
