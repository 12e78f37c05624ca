/*
 * Fills in the public inbound form and the public campaign sign-up on a phone, without signing in,
 * and checks what happens when the service refuses, is busy or loses its answer. Each test
 * prepares trouble through the gateway that also serves the page: it changes a record directly,
 * queues a failure or moves the service's clock. It then submits and checks both the message and
 * the typed text. The human check has to be passed before a submission, and again after a refused
 * one. What really arrived is read from the gateway's books, not from the page.
 */
import type { Page } from '@playwright/test';

import type { Gateway } from '../gateway/core/types';
import { humanVerification } from '../gateway/services/acquisition/human-verification';
import { sourceBook } from '../gateway/services/acquisition/source-book';
import { submissionBook } from '../gateway/services/acquisition/submission-book';
import { campaignBook } from '../gateway/services/campaigns/campaign-book';
import { expect, phone, staff, test } from './fixtures';
import { markWords, solvePuzzle } from './human-check';
import { button, field } from './questions';

test.use(phone);

const { tenantId } = staff.sales;

/** A published form, filled in but for the puzzle. */
async function openForm(page: Page, gateway: Gateway) {
  // The form expires one hour after the gateway's own time, because that clock can be moved apart
  // from the real one.
  const sources = gateway.part(sourceBook);
  const [source] = sources.ofTenant(tenantId);
  if (!source) throw new Error('No source to publish a form of');
  const form = sources.publish(source, {
    consentNotice: '资料只用于核实需求并与您联系。',
    expiresAt: new Date(gateway.clock.now() + 60 * 60 * 1000).toISOString(),
    formCode: 'contact-us',
    noticeVersion: '1',
    title: '需求登记',
  });
  // The token stands behind the #, so the browser does not send it with the request for the page
  // itself.
  await page.goto(`/inbound/submit#${form.publicToken}`);
  await field(page, '需求主题').fill('齿轮箱壳体全尺寸检测');
  await field(page, '手机号').fill('13861204477');
  await page.getByRole('checkbox').check();
  return form;
}

/**
 * Finds submissions by the subject that openForm types, so the two texts have to stay the same;
 * otherwise the list is empty and the check for nothing received proves nothing.
 */
const received = (gateway: Gateway) =>
  gateway
    .part(submissionBook)
    .ofTenant(tenantId)
    .filter(({ submission }) => submission.name === '齿轮箱壳体全尺寸检测');

test('a form that is revoked meanwhile says so, beside what was typed', async ({
  gateway,
  page,
}) => {
  // Puts a single check with its puzzle switched off in place of up to nine queued ones. This
  // comes before the page opens, and is why markWords is used below instead of solvePuzzle.
  gateway.part(humanVerification).upcoming.splice(0, 9, { key: true, puzzle: false });
  const form = await openForm(page, gateway);
  await markWords(page, gateway);
  // The published object itself is changed, after the page has loaded and the check is done, so a
  // completely filled form meets the revocation.
  form.revoked = true;
  await button(page, '提交资料').click();
  await expect(page.getByText('该表单已停止收集资料')).toBeVisible();
  await expect(field(page, '需求主题')).toHaveValue('齿轮箱壳体全尺寸检测');
  await expect(button(page, '提交资料')).toBeDisabled();
  expect(received(gateway)).toEqual([]);
});

test('a field that only the service finds wrong has the focus', async ({ gateway, page }) => {
  await openForm(page, gateway);
  // Replaces the valid number from openForm, so that this field alone is wrong.
  await field(page, '手机号').fill('123');
  await solvePuzzle(page, gateway);
  await button(page, '提交资料').click();
  await expect(page.getByText('手机号格式不正确')).toBeVisible();
  await expect(field(page, '手机号')).toBeFocused();
});

test('a busy service is left alone for a while; then one submission arrives', async ({
  gateway,
  page,
  time,
}) => {
  await openForm(page, gateway);
  await solvePuzzle(page, gateway);
  gateway.fail({
    headers: { 'Retry-After': '20' },
    kind: 'status',
    method: 'POST',
    path: /submissions$/,
    status: 429,
  });
  await button(page, '提交资料').click();
  // The 20 comes from the Retry-After header above; 20,000 ms on the clock are then enough to free
  // the button.
  await expect(button(page, '20 秒后可重新提交')).toBeDisabled();
  await expect(field(page, '需求主题')).toHaveValue('齿轮箱壳体全尺寸检测');
  await time.pass(20_000);
  await solvePuzzle(page, gateway);

  // It arrives, only its answer does not.
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: /submissions$/ });
  await button(page, '提交资料').click();
  await expect(page.getByText('结果未知，请先刷新核对，不要重复提交。')).toBeVisible();
  await expect(field(page, '需求主题')).toBeDisabled();
  await button(page, '刷新核对').click();
  await expect(page.getByRole('heading', { name: '资料已收到' })).toBeVisible();
  // One refused attempt, one with a lost answer and one look-up leave a single record. Were the
  // look-up to submit again, there would be two.
  expect(received(gateway)).toHaveLength(1);
});

test('neither a pass that is too old nor a pause of the campaign costs the typed text', async ({
  gateway,
  page,
}) => {
  const campaigns = gateway.part(campaignBook);
  const [campaign] = campaigns.ofTenant(tenantId);
  if (!campaign) throw new Error('No campaign to sign up for');
  await page.goto(`/marketing/submit#${campaign.publicToken}`);
  await expect(page.getByText('工业自动化展 · 上海站')).toBeVisible();
  await field(page, '姓名').fill('顾文彬');
  await field(page, '手机').fill('13861204477');
  await page.getByRole('checkbox').check();
  await solvePuzzle(page, gateway);
  // Only the clock of the service moves on.
  gateway.clock.advance(3 * 60 * 1000);
  // The pass was earned before the service's clock went 180,000 ms ahead, so it is refused here
  // although the page has just received it.
  await button(page, '提交报名').click();
  await expect(page.getByText('验证已过期，请重新验证')).toBeVisible();
  await solvePuzzle(page, gateway);
  // Paused only after a new pass was earned, so that the refusal is about the campaign and not
  // about the pass.
  campaign.campaign.status = 'PAUSED';
  await button(page, '提交报名').click();
  await expect(page.getByText(/^活动暂未开放报名。/)).toBeVisible();
  await expect(field(page, '姓名')).toHaveValue('顾文彬');
  await markWords(page, gateway);
  campaign.campaign.status = 'ACTIVE';
  await button(page, '提交报名').click();
  await expect(page.getByRole('heading', { name: '报名资料已提交' })).toBeVisible();
  const [signUp] = campaigns.ofCampaign(campaign.campaign.id);
  // The fallback 'none' turns a missing sign-up into a failed expectation instead of an error on
  // undefined.
  await expect(page.getByText(signUp?.submission.id ?? 'none')).toBeVisible();
  expect(signUp?.submission.fullName).toBe('顾文彬');
});
