/*
 * Runs the two panels in a browser against a simulated gateway, whose records the tests change and
 * whose requests they make fail. One part follows an analysis through doubt, a lost request and
 * outdated sources; the other follows an authorisation through typed mistakes and refusals by the
 * service. What the analysis panel hands to its host is collected in a list, so a test can show
 * that nothing was handed over.
 */
import { defineComponent, h, ref } from 'vue';
import { expect, it } from 'vitest';
import { page } from 'vitest/browser';

import { staff } from '@gateway/core/people';
import { channelSamples } from '@gateway/services/channels/channel-seed';
import { followUpBook } from '@gateway/services/follow-ups';
import { analysisBook } from '@gateway/services/managed-ai/analysis-book';
import { openPage } from '@/testing/open-page';
import { button, dialog, field, text } from '@/testing/questions';

import ManagedAiGrantPanel from './ManagedAiGrantPanel.vue';
import ManagedAiPanel from './ManagedAiPanel.vue';

const operations = /\/managed-ai\/operations/;

/** The panel as a host shows it, for a customer with follow-ups that was analysed before. */
async function openAnalysis(change: { needsReconciliation?: boolean } = {}) {
  const filled: string[] = [];
  const referenceId = ref('');
  const host = defineComponent(
    () => () =>
      h(ManagedAiPanel, {
        canFill: true,
        onFill: (advice: string) => filled.push(advice),
        purpose: 'CUSTOMER_FOLLOWUP_ANALYSIS',
        referenceId: referenceId.value,
        referenceType: 'customer',
      }),
  );
  const user = staff.everything;
  const { gateway } = await openPage(host, { path: '/sales/follow-ups', user });
  const talks = [...gateway.part(followUpBook).records.values()];
  // Taken from the gateway's own follow-ups, so the analysed customer is sure to have some.
  const subjectId = talks.find(({ subjectType }) => subjectType === 'CUSTOMER')?.subjectId ?? '';
  const reference = {
    purpose: 'CUSTOMER_FOLLOWUP_ANALYSIS',
    referenceId: subjectId,
    referenceType: 'customer',
  } as const;
  // The remembered operation is altered in the gateway before the panel hears of the subject.
  Object.assign(gateway.part(analysisBook).remember(user.id, 'earlier', reference, 0), change);
  // Set last, so that the panel turns to this customer when the earlier operation is already there
  // to be found.
  referenceId.value = subjectId;
  // These are the gateway's own objects, not copies: a test that changes one changes what the
  // service knows.
  return { filled, gateway, talks: talks.filter((talk) => talk.subjectId === subjectId) };
}

it('has an operation in doubt settled before anything else is done with it', async () => {
  const { gateway } = await openAnalysis({ needsReconciliation: true });
  const settle = button('核对任务');
  await expect.element(settle).toBeVisible();
  // Neither a first nor a repeated analysis may be offered while the operation is in doubt.
  expect(button(/^(?:开始|重新)分析$/).elements()).toEqual([]);
  // The first press is expected to meet this 503 and the second to settle the operation. The
  // findings have to stay in view in between.
  gateway.fail({ kind: 'status', method: 'POST', path: operations, status: 503 });
  await settle.click();
  await expect.element(text('AI分析暂不可用，请稍后核对原任务。')).toBeVisible();
  await expect.element(text('客户画像')).toBeVisible();
  await settle.click();
  await expect.element(button('重新分析')).toBeEnabled();
});

it('says that nothing was begun, when it is asked for what came of it', async () => {
  const panel = {
    purpose: 'APPROVAL_EXPLANATION',
    referenceId: 'SELF',
    referenceType: 'approval',
  } as const;
  const host = defineComponent(() => () => h(ManagedAiPanel, panel));
  const { gateway } = await openPage(host, { path: '/agent/approvals', user: staff.everything });
  // The request has to be lost before the gateway notes a task, as the check afterwards must find
  // none.
  gateway.fail({ kind: 'drop-before', method: 'POST', path: /managed-ai/ });
  await button('开始分析').click();
  await button('核对任务').click();
  await expect.element(text('没有查到原任务，可以开始分析。')).toBeVisible();
  await button('开始分析').click();
  // The message about the missing task belongs to the check and has to go once a new analysis
  // begins.
  await expect.element(text(/^没有查到原任务/)).not.toBeInTheDocument();
  await expect.element(text('正在分析资料，请稍候。')).toBeVisible();
  // Escape has to reach the drawer around it meanwhile.
  await expect.element(button('开始分析')).toHaveFocus();
});

it('fills in nothing that is outdated by then', async () => {
  const { filled, talks } = await openAnalysis();
  await page.getByRole('checkbox').click();
  // Changed behind the panel's back: it still offers the draft and learns of the correction only
  // when the button is pressed.
  for (const talk of talks) talk.content += '（已更正）';
  await button('核对后填入草稿').click();
  await expect.element(text(/^有新的跟进或资料，建议重新分析。/)).toBeVisible();
  expect(filled).toEqual([]);
  expect(button('核对后填入草稿').elements()).toEqual([]);
});

it('tells why an authorisation is refused, and empties itself for who may no longer have it', async () => {
  const panel = { kind: 'channel', resourceId: channelSamples.douyin } as const;
  const host = defineComponent(() => () => h(ManagedAiGrantPanel, panel));
  const { gateway } = await openPage(host, { path: '/channels/accounts', user: staff.everything });
  // Confirms in the dialog as well, so it suits only input that the panel accepts; the mistakes
  // below are answered without a dialog.
  const save = async () => {
    await button('保存授权').click();
    await dialog('确认自动化授权').getByRole('button', { name: '确认' }).click();
  };
  // One day past the range of 1 to 30, yet the missing reason is complained about first; the
  // number is named once a reason is there.
  await field('有效天数').fill('31');
  await button('保存授权').click();
  await expect.element(text('请填写授权或停用原因。')).toBeVisible();
  await field(/^原因/).fill('扩大试点');
  await button('保存授权').click();
  await expect.element(text('请填写1–30个有效天数及1–1000的每日上限。')).toBeVisible();
  await field('有效天数').fill('30');
  await page.getByRole('checkbox', { name: '启用' }).click();
  await page.getByRole('checkbox', { name: /^允许自动发送/ }).click();
  await save();
  await expect.element(text(/^该渠道尚未通过收发验收/)).toBeVisible();
  // A refusal about the channel leaves the typed reason for another try.
  await expect.element(field(/^原因/)).toHaveValue('扩大试点');

  // A refusal for lack of permission, unlike the one before, must clear the typed reason and lock
  // the button.
  gateway.fail({
    body: { code: 'FORBIDDEN', message: '没有权限' },
    kind: 'status',
    method: 'POST',
    path: /ai-authorization$/,
    status: 403,
  });
  await save();
  await expect.element(text('当前资料或分析权限已变化，请刷新。')).toBeVisible();
  await expect.element(field(/^原因/)).toHaveValue('');
  await expect.element(button('保存授权')).toBeDisabled();
});
