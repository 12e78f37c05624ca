/*
 * Renders the lead panels in a browser page against a gateway opened in that page, and checks both
 * what the user sees and what the gateway has stored or was sent. Each test calls `openWorld` for
 * a user, picks its leads by what they are like rather than by id, and mounts a panel with `show`.
 * Cases that are hard to reach are made by changing stored data directly, or by `gateway.fail`,
 * which delays, loses or replaces an answer.
 */
import { openGatewayInPage } from '@gateway/testing-page';

import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { h, reactive } from 'vue';
import type { Component } from 'vue';
import { createMemoryHistory, createRouter } from 'vue-router';

import { renderDesktop } from '@/components/desktop/render-desktop';
import { button } from '@/testing/questions';

import { staff } from '@gateway/core/people';
import type { GatewayUser } from '@gateway/core/types';
import { registerLeads } from '@gateway/services/leads';
import { leadBook } from '@gateway/services/leads/lead-book';
import type { StoredLead } from '@gateway/services/leads/lead-book';
import { leadContactAudits } from '@gateway/services/leads/lead-contact-values';
import { leadSources } from '@gateway/services/leads/lead-sources';
import LeadConsultationSource from './LeadConsultationSource.vue';
import LeadContactValues from './LeadContactValues.vue';
import LeadExportModal from './LeadExportModal.vue';
import LeadIntakeSource from './LeadIntakeSource.vue';
import LeadMarketingSource from './LeadMarketingSource.vue';

/**
 * A locator is resolved each time it is used, so this one serves every dialog that has such a
 * field.
 */
const purpose = page.getByLabelText('使用目的和修改依据');

function openWorld(user: GatewayUser) {
  const world = openGatewayInPage([registerLeads], user);
  const book = world.gateway.part(leadBook);
  // Throws when no lead fits, so that a test stops here with a clear reason instead of failing
  // later on undefined.
  const find = (test: (stored: StoredLead) => boolean) => {
    const found = [...book.leads.values()].find(test);
    if (!found) throw new Error('No lead to work with');
    return found;
  };
  // The single route takes any path, so a test can read where a button led without the real pages.
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [{ component: {}, path: '/:page(.*)' }],
  });
  // The props are returned as a reactive object that the render function reads: setting `leadId`
  // on it later moves the mounted panel to another lead.
  const show = <T extends object>(panel: Component, props: T) => {
    const given = reactive(props);
    return renderDesktop({ render: () => h(panel, given) }, [world.pinia, router]).then(
      () => given,
    );
  };
  return { ...world, book, find, router, show };
}

/**
 * The email must not be empty, so that a test can tell a value left alone from one that was never
 * there.
 */
const ownWithBoth = ({ contactValues, control, lead }: StoredLead) =>
  lead.ownerUserId === staff.sales.id &&
  lead.status === 'NEW' &&
  control.enabled &&
  contactValues.email !== '';

test('plain contact values are shown for a purpose, until the dialog closes', async () => {
  const { find, gateway, show } = openWorld(staff.sales);
  const { contactValues, lead } = find(ownWithBoth);
  const other = find((stored) => ownWithBoth(stored) && stored.lead.id !== lead.id);
  const props = await show(LeadContactValues, { leadId: lead.id });
  const mobile = page.getByLabelText('手机号', { exact: true });

  await button('查看授权联系方式').click();
  // Blanks are no purpose, so the button stays disabled.
  await purpose.fill('  ');
  await expect.element(button('确认')).toBeDisabled();
  await purpose.fill('约定回访时间');
  await button('确认').click();
  await expect.element(mobile).toHaveValue(contactValues.mobile);
  await expect
    .element(page.getByLabelText('邮箱', { exact: true }))
    .toHaveValue(contactValues.email);
  await expect.element(button('确认')).toBeDisabled();
  // Matching an array also compares its length: one reveal has left exactly one entry.
  expect(gateway.part(leadContactAudits)).toMatchObject([
    { action: 'REVEAL', leadId: lead.id, purpose: '约定回访时间', userId: staff.sales.id },
  ]);
  await button('取消').click();
  await expect.element(mobile).not.toBeInTheDocument();
  await button('查看授权联系方式').click();
  await expect.element(purpose).toHaveValue('');

  // The answer for a lead that is no longer shown.
  gateway.fail({ delay: 200, kind: 'delay', path: /reveal$/ });
  await purpose.fill('约定回访时间');
  await button('确认').click();
  props.leadId = other.lead.id;
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  // The second entry proves that the request did reach the gateway, so the missing value below is
  // not due to a request that was never sent.
  await expect.poll(() => gateway.part(leadContactAudits)).toHaveLength(2);
  await button('查看授权联系方式').click();
  await expect.element(purpose).toHaveValue('');
  await expect.element(mobile).not.toBeInTheDocument();
});

test('only the ticked value is replaced; after a refusal the same input can be sent again', async () => {
  const { find, gateway, sentTo, show } = openWorld(staff.sales);
  const stored = find(ownWithBoth);
  const { email } = stored.contactValues;
  const onSaved = vi.fn();
  await show(LeadContactValues, { leadId: stored.lead.id, onSaved });

  await button('维护联系方式').click();
  await purpose.fill('客户更换号码');
  // A purpose alone is not enough; a value must be ticked as well.
  await expect.element(button('确认')).toBeDisabled();
  await expect.element(page.getByLabelText('新手机号')).toBeDisabled();
  await page.getByRole('checkbox', { name: '替换手机号' }).click();
  // Ticked but left empty: the stored mobile number is to be cleared.
  await button('确认').click();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  expect(onSaved).toHaveBeenCalledOnce();
  expect(stored.contactValues).toMatchObject({ email, mobile: '' });
  const path = `/crm-api/v1/leads/${stored.lead.id}/contact-values`;
  // In the request, null leaves a value as it is and '' empties it, which is why the email above
  // is unchanged.
  expect(await sentTo(path)).toMatchObject([{ email: null, mobile: '' }]);

  // Changes the stored time behind the panel's back, as an edit by someone else would, so the next
  // confirmation meets a conflict.
  stored.contactValues.updatedAt = gateway.clock.iso();
  await button('维护联系方式').click();
  // The tick of the last time is gone when the dialog opens again.
  await expect.element(page.getByRole('checkbox', { name: '替换手机号' })).not.toBeChecked();
  await page.getByRole('checkbox', { name: '替换手机号' }).click();
  await page.getByLabelText('新手机号').fill('13900001111');
  await purpose.fill('客户更换号码');
  await button('确认').click();
  const conflict = page.getByRole('dialog').getByText(/^记录已变化，请刷新并重新确认。/);
  await expect.element(conflict).toBeVisible();
  expect(stored.contactValues.mobile).toBe('');
  // Nothing is typed again: the inputs that were refused go through at the second press.
  await button('确认').click();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  expect(stored.contactValues.mobile).toBe('13900001111');

  // Saved, though the answer is lost: what is stored by now is told beside the typed value.
  await button('维护联系方式').click();
  await page.getByRole('checkbox', { name: '替换手机号' }).click();
  await page.getByLabelText('新手机号').fill('13900002222');
  await purpose.fill('客户更换号码');
  // Limited to PUT, so that reading the values back from the same path still gets its answer.
  gateway.fail({ kind: 'lose-answer', method: 'PUT', path });
  await button('确认').click();
  await page.getByRole('dialog').getByRole('button', { name: '重新核验资料' }).click();
  // The masked number comes from what is stored, while the input keeps the full number that was
  // typed.
  await expect.element(page.getByText(/^已核对：资料已更新，现在手机号为139\*+2222/)).toBeVisible();
  await expect.element(page.getByLabelText('新手机号')).toHaveValue('13900002222');
});

test('who was only given a lead to read sees masks, and neither sources nor exports', async () => {
  const { find, show } = openWorld({ ...staff.newcomer, pages: { '/sales/leads': [] } });
  const stored = find((lead) => ownWithBoth(lead) && lead.lead.sourceType === 'IMPORT');
  // The lead belongs to someone else, so this share is what lets the newcomer read it.
  stored.shares.set(staff.newcomer.id, 'READ');
  const props = { leadId: stored.lead.id };
  // Both panels are mounted together, so the check for no button at all covers the two of them.
  await show({ render: () => [h(LeadContactValues, props), h(LeadIntakeSource, props)] }, {});
  await expect.element(page.getByText(/^139\*{4}\d{4}$/)).toBeVisible();
  await expect.element(page.getByText('当前范围没有可查看的导入或主动留资记录。')).toBeVisible();
  await expect.element(page.getByRole('button')).not.toBeInTheDocument();
});

test('sources lead to the page that holds them, as far as it is granted', async () => {
  const { find, gateway, router, show } = openWorld(staff.everything);
  const { lead } = find((stored) => stored.lead.sourceType === 'MARKETING_CAMPAIGN');
  const { intake, marketing } = gateway.part(leadSources);
  const [signUp] = marketing.get(lead.id) ?? [];
  if (!signUp) throw new Error('No sign-up');
  // `FAX` is not among the typed channels, hence the cast; the panel has to fall back to the label
  // for others.
  marketing.set(lead.id, [{ ...signUp, channel: 'FAX' as 'OTHER', utmMedium: '' }]);
  const inbound = {
    formCode: 'contact-us',
    receivedAt: '2026-12-01T02:00:00Z',
    sourceName: '官网',
  };
  // The record bears both a batch and a submission, yet below only the way to the submission is
  // offered.
  intake.set(lead.id, [{ ...inbound, batchId: 'b1', sourceId: 's1', submissionId: 'i1' }]);
  // A small wrapper hands one `leadId` to both source panels, so a single change moves them
  // together.
  const props = await show(
    {
      props: ['leadId'],
      render: ({ leadId }: { leadId: string }) => [
        h(LeadMarketingSource, { leadId }),
        h(LeadIntakeSource, { leadId }),
      ],
    },
    { leadId: lead.id },
  );

  await expect.element(page.getByText('其他')).toBeVisible();
  await button('查看活动留资').click();
  const { campaignId, submissionId } = signUp;
  // Navigation finishes after the click has returned, so the route is polled.
  await expect
    .poll(() => router.currentRoute.value)
    .toMatchObject({
      path: '/sales/marketing-submissions',
      query: { campaignId, submissionId },
    });
  // Received at 02:00 UTC and shown as 10:00, eight hours ahead.
  await expect.element(page.getByText('官网 · contact-us · 2026年12月1日 10:00')).toBeVisible();
  await expect.element(button('前往导入批次')).not.toBeInTheDocument();
  await button('前往主动留资').click();
  await expect.poll(() => router.currentRoute.value.fullPath).toBe('/sales/inbound?focus=i1');

  // A record of another lead among the answers spoils them all.
  const next = find(
    (stored) => stored.lead.sourceType === 'MARKETING_CAMPAIGN' && stored.lead.id !== lead.id,
  );
  marketing.get(next.lead.id)?.push(signUp);
  props.leadId = next.lead.id;
  await expect.element(page.getByText('市场活动来源不可访问，未保留旧资料。')).toBeVisible();
  await expect.element(button('查看活动留资')).not.toBeInTheDocument();
});

test('the leads of the query are saved as a file with masks', async () => {
  const { book, sentTo, show } = openWorld(staff.manager);
  const files: Blob[] = [];
  // Catches the file on its way to the browser, so that its text can be read below.
  vi.spyOn(URL, 'createObjectURL').mockImplementation((file) => {
    files.push(file as Blob);
    return 'blob:none';
  });
  // No download starts, but the mock remembers the link it was called on, and with it the file
  // name.
  const click = vi.spyOn(HTMLAnchorElement.prototype, 'click').mockReturnValue();
  const onClose = vi.fn();
  const query = { dataScope: 'SELF' as const, keyword: '咨询' };
  await show(LeadExportModal, { ids: [], onClose, open: true, query, total: 3 });

  await expect.element(page.getByText(/^导出当前已应用查询中的线索。/)).toBeVisible();
  await expect.element(button('确认')).toBeDisabled();
  await page.getByLabelText('导出目的').fill('季度复盘');
  await page.getByRole('radio', { name: 'CSV' }).click();
  await button('确认').click();
  await expect.poll(() => onClose).toHaveBeenCalledOnce();
  expect(click.mock.contexts[0]).toMatchObject({ download: 'lead-export.csv' });
  // `dataScope` was given to the modal but is not part of what is sent; the keyword is.
  expect(await sentTo('/crm-api/v1/lead-exports')).toEqual([
    { ids: [], purpose: '季度复盘', query: { keyword: '咨询' } },
  ]);
  // The expected rows are worked out from the stored leads, not from a fixed number.
  const own = [...book.leads.values()].filter(
    ({ lead }) => lead.ownerUserId === staff.manager.id && lead.name.includes('咨询'),
  );
  // The first line holds the column names and is skipped. Trimming removes a closing line break,
  // which would otherwise count as one more row.
  const [, ...rows] = (await files[0]?.text())?.trim().split('\r\n') ?? [];
  expect(rows).toHaveLength(own.length);
  expect(rows[0]).toMatch(/"139\*{4}\d{4}"/);
  vi.restoreAllMocks();
});

test('that a query finds more leads than a file takes is said beforehand', async () => {
  const { show } = openWorld(staff.manager);
  // The total is only a prop, so the warning can be tested without storing that many leads.
  await show(LeadExportModal, { ids: [], open: true, query: {}, total: 5001 });
  await expect.element(page.getByText(/5001 条，.*请先缩小查询范围。/)).toBeVisible();
});

test('the consultation behind a lead is named, and opened only from the desk', async () => {
  const { find, gateway, show } = openWorld(staff.sales);
  const { id } = find(ownWithBoth).lead;
  const other = find(({ lead }) => lead.id !== id).lead.id;
  // `NEW` is a platform that the panel has no name for, so it must say that it is unknown.
  const source = {
    consultationId: 'need',
    conversationId: 'talk',
    platform: 'NEW',
    sourceEventId: 'event',
  };
  // Replaces the answer of the service with a successful one that names the given lead.
  const answer = (leadId: string) => ({
    body: { ...source, leadId },
    kind: 'status' as const,
    path: /channel-source$/,
    status: 200,
  });
  gateway.fail(answer(id));
  const props = await show(LeadConsultationSource, { leadId: id });
  await expect.element(page.getByText('未知平台')).toBeVisible();
  await expect.element(button('查看来源咨询')).not.toBeInTheDocument();
  // The answer still names the first lead while the panel now asks for the other: it must be
  // refused, and the earlier source must disappear as well.
  gateway.fail(answer(id));
  props.leadId = other;
  await expect.element(page.getByRole('alert')).toHaveTextContent('来源咨询不可访问');
  await expect.element(page.getByText('未知平台')).not.toBeInTheDocument();
});
