/*
 * Fills in and submits the follow-up form in a browser page backed by an in-page gateway, usually
 * with a fault planted for the coming request. `openForm` mounts a host that swaps the form for
 * the timeline once a follow-up is written, and returns the means to plant faults, count new
 * entries and read the ids that were sent. Comparing ids with counts shows whether a request was
 * repeated without storing an entry twice.
 */
import { openGatewayInPage } from '@gateway/testing-page';

import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { defineComponent, h, ref } from 'vue';

import { renderPhone } from '@/components/mobile/render-phone';
import { button, text } from '@/testing/questions';

import { staff } from '@gateway/core/people';
import type { GatewayFault } from '@gateway/core/types';
import { registerCustomers } from '@gateway/services/customers';
import { customerBook } from '@gateway/services/customers/customer-book';
import { followUpBook, registerFollowUps } from '@gateway/services/follow-ups';
import { registerRecordFiles } from '@gateway/services/record-files';
import { SalesTimeline } from '../timeline';
import { announceFollowUp, FollowUpForm, type FollowUpFormResult } from '.';

/**
 * A locator is resolved when it is used, so it can be defined before anything is rendered and
 * shared by the tests.
 */
const content = page.getByRole('textbox', { name: '跟进内容' });
const path = '/crm-api/v1/follow-ups';

/** A customer's page as small as can be: the form, and then the timeline with the new row. */
async function openForm() {
  const services = [registerCustomers, registerFollowUps, registerRecordFiles];
  const { gateway, pinia, sentTo } = openGatewayInPage(services, staff.sales);
  // The customer has to be active and owned by the signed-in user; the last test takes the active
  // status away to provoke a refusal.
  const customer = gateway
    .part(customerBook)
    .ofTenant(staff.sales.tenantId ?? '')
    .find(({ ownerUserId, status }) => ownerUserId === staff.sales.id && status === 'ACTIVE');
  const subject = { subjectId: customer?.id ?? '', subjectType: 'CUSTOMER' } as const;
  const Host = defineComponent({
    setup() {
      const written = ref('');
      // Setting `written` replaces the form with the timeline, where the new row is highlighted.
      const onDone = (result: FollowUpFormResult) => {
        announceFollowUp(result);
        written.value = result.followUp.id;
      };
      return () =>
        written.value
          ? h(SalesTimeline, { ...subject, highlightId: written.value })
          : h(FollowUpForm, { ...subject, kicker: `客户 · ${customer?.name}`, onDone });
    },
  });
  await renderPhone(Host, [pinia]);
  const stored = () => gateway.part(followUpBook).of(subject).length;
  // The customer may have follow-ups already, so `added` reports the difference from this count.
  const before = stored();
  return {
    added: () => stored() - before,
    customer,
    // Covers the follow-up route; a fault for attachments is planted on the gateway directly, as
    // the first test does.
    fail: (fault: Omit<GatewayFault, 'path'>) => gateway.fail({ method: 'POST', path, ...fault }),
    gateway,
    // Lists requests as the page sent them, so one that was dropped before it arrived is included.
    sentIds: async () => (await sentTo(path)).map(({ requestId }) => requestId),
  };
}

test('a follow-up stays saved when one of its two files fails', async () => {
  const { added, gateway } = await openForm();
  gateway.fail({ kind: 'status', method: 'POST', path: /record-files/, status: 503 });
  await content.fill('客户确认了安装场地。');
  // The empty file is refused when it is chosen, which leaves two to upload. The planted 503 then
  // hits one of them.
  await userEvent.upload(page.getByLabelText('选择文件'), [
    new File(['场地尺寸'], '场地尺寸.txt', { type: 'text/plain' }),
    new File(['到货计划'], '到货计划.txt', { type: 'text/plain' }),
    new File([], '空白.txt', { type: 'text/plain' }),
  ]);
  await expect.element(text('空白.txt：文件是空的，请选择有内容的文件。')).toBeVisible();

  const reason = page.getByRole('textbox', { name: '附件理由' });
  // The reason starts out filled in, so it is cleared to show that a missing one stops the submit
  // before the follow-up is stored.
  await reason.clear();
  await button('提交').click();
  await expect.element(page.getByRole('link')).toHaveTextContent('附件理由：请填写附件理由。');
  expect(added()).toBe(0);
  await reason.fill('现场资料');
  await button('提交').click();
  await expect.element(text('跟进记录已保存，1 个附件上传失败。')).toBeVisible();

  // With a failed file the form stays open to report it; the host hears of the result after this
  // click.
  await button('完成').click();
  await expect.element(text('已记录跟进，1 个附件未上传。')).toBeVisible();
  const row = page.getByRole('listitem').filter({ hasText: '客户确认了安装场地。' });
  await expect.element(row.getByText('刚刚')).toBeVisible();
  await expect.element(row).toHaveTextContent(/附件 1 个/);
  expect(added()).toBe(1);
});

test('a follow-up that never arrived is sent once more with the same id', async () => {
  const { added, fail, sentIds } = await openForm();
  fail({ kind: 'drop-before' });
  await content.fill('对方要求周五前报价。');
  await button('提交').click();
  // With the connection broken the outcome is unknown, so the form asks for a lookup before it
  // offers to submit again.
  await button('刷新核对').click();
  await expect
    .element(text('已核对：跟进没有记录。已填写的内容仍在，确认后可以重新提交。'))
    .toBeVisible();
  expect(added()).toBe(0);
  await button('重新提交').click();
  await expect.element(text('已记录跟进')).toBeVisible();
  // `others` catches a third request, which would mean that the lookup or the button had sent more
  // than intended.
  const [first, second, ...others] = await sentIds();
  expect(second).toBe(first);
  expect([others.length, added()]).toEqual([0, 1]);
});

test('a follow-up whose answer was lost is found, not sent again', async () => {
  const { added, fail, sentIds } = await openForm();
  // The entry is stored and the answer alone is lost, so the lookup is enough to finish: one
  // request, one entry.
  fail({ kind: 'lose-answer' });
  await content.fill('已约定到厂勘测。');
  await button('提交').click();
  await button('刷新核对').click();
  await expect.element(text('已记录跟进')).toBeVisible();
  expect([(await sentIds()).length, added()]).toEqual([1, 1]);
});

test('a service that failed gets the same id again', async () => {
  const { added, fail, sentIds } = await openForm();
  // Here an answer does arrive, so the form shows an alert and can be submitted again without a
  // lookup.
  fail({ kind: 'status', status: 502 });
  await content.fill('电话未接通。');
  await button('提交').click();
  await expect.element(page.getByRole('alert')).toBeVisible();
  await button('提交').click();
  await expect.element(text('已记录跟进')).toBeVisible();
  const ids = await sentIds();
  expect(ids).toHaveLength(2);
  // Two requests with one distinct id and one new entry: the second counted as a repetition of the
  // first.
  expect([new Set(ids).size, added()]).toEqual([1, 1]);
});

test('about a customer that went out of use meanwhile nothing is written; the text stays', async () => {
  const { customer } = await openForm();
  await content.fill('对方要求周五前报价。');
  // Changes the gateway's own record after the form has opened, so the page learns of it from the
  // refusal.
  if (customer) customer.status = 'INACTIVE';
  await button('提交').click();
  await expect.element(text('这条记录现在已不能修改，您填写的内容没有保存。')).toBeVisible();
  await expect.element(content).toHaveValue('对方要求周五前报价。');
});
