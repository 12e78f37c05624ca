/*
 * Shows the custom fields and the attachments of one customer on a phone page, against a gateway
 * that runs in the page. Each test opens both groups through `openGroups`, then makes requests
 * fail or changes the gateway's books directly, and checks what the user gets to see.
 */
import { openGatewayInPage } from '@gateway/testing-page';

import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { h, ref } from 'vue';

import { renderPhone } from '@/components/mobile/render-phone';
import { button, text } from '@/testing/questions';

import { grant } from '@gateway/core/pages';
import { staff } from '@gateway/core/people';
import type { GatewayFault } from '@gateway/core/types';
import { registerConfiguration } from '@gateway/services/configuration';
import { registerCustomers } from '@gateway/services/customers';
import { customerBook } from '@gateway/services/customers/customer-book';
import { registerRecordFiles } from '@gateway/services/record-files';
import { fileBook } from '@gateway/services/record-files/file-book';
import SalesCustomGroup from '../custom-fields/SalesCustomGroup.vue';
import SalesFilesGroup from './SalesFilesGroup.vue';

const files = page.getByRole('list', { name: '附件', exact: true }).getByRole('listitem');

/** The two groups of the first customer, as its owner sees them. */
async function openGroups(fault?: GatewayFault) {
  const user = { ...staff.sales, pages: grant(['/sales/customers']) };
  const services = [registerCustomers, registerConfiguration, registerRecordFiles];
  const { gateway, pinia } = openGatewayInPage(services, user);
  // Set before rendering, so that the first reads already meet it.
  if (fault) gateway.fail(fault);
  const [recordId = ''] = gateway.part(customerBook).customers.keys();
  const record = { entity: 'CUSTOMER', kicker: '客户', recordId } as const;
  const group = ref<InstanceType<typeof SalesFilesGroup>>();
  await renderPhone(
    () => [h(SalesCustomGroup, record), h(SalesFilesGroup, { ...record, ref: group })],
    [pinia],
  );
  // Until the group is mounted the ref is empty, and `reload` does nothing.
  return { gateway, recordId, reload: () => group.value?.reload() };
}

test('custom fields are read in words; a failure stays in its group', async () => {
  await openGroups({ kind: 'status', path: /configured-records/, status: 500 });
  await expect
    .element(page.getByRole('alert'))
    .toHaveTextContent(/^自定义资料未能加载：.+其他资料不受影响。/);
  // The attachments beside the failed group can still be used.
  await expect.element(button('添加附件')).toBeVisible();
  // The fault was spent on the first read, so this one succeeds.
  await button('重试').click();
  // Both conditions hold for the same element: a definition that contains the text.
  const valueOf = (label: string) => page.getByRole('definition').and(page.getByText(label));
  for (const value of ['装备制造', '100 至 499 人', '是', '138****1024']) {
    await expect.element(valueOf(value)).toBeVisible();
  }
  // `elements()` does not wait, so this stands after the values have appeared; earlier it would
  // pass on an empty group.
  expect(text('风控备注').elements()).toHaveLength(0);
});

test('files are added from the group and stand in its list once they arrived', async () => {
  const { gateway } = await openGroups();
  await expect.element(button('添加附件')).toBeVisible();
  // Only the answer to one POST is lost. Of the two files below, one is therefore reported as
  // uploaded and the other as unfinished, although the gateway has both.
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: /record-files/ });
  await userEvent.upload(page.getByLabelText('选择文件'), [
    new File(['场地尺寸'], '场地尺寸.txt', { type: 'text/plain' }),
    new File(['到货计划'], '到货计划.txt', { type: 'text/plain' }),
  ]);
  await expect.element(page.getByRole('textbox')).toHaveValue('补充业务资料');
  await page.getByRole('dialog').getByRole('button', { name: /^上传/ }).click();
  await expect.element(text('已上传 1 个附件，1 个未完成，可在附件中重试或核对')).toBeVisible();
  // Reading the list again settles the unfinished file without sending it a second time.
  await button('刷新核对').click();
  await expect.element(page.getByRole('list', { name: '上传中的附件' })).not.toBeInTheDocument();
  await expect.element(files.nth(1)).toHaveTextContent(/场地尺寸\.txt.*林若溪/);
  // A third entry would mean that the unconfirmed file was stored twice.
  expect(files.elements()).toHaveLength(2);
});

test('chosen files stay although the list cannot be read again', async () => {
  const { gateway, reload } = await openGroups();
  await expect.element(button('添加附件')).toBeVisible();
  const file = new File(['场地尺寸'], '场地尺寸.txt', { type: 'text/plain' });
  await userEvent.upload(page.getByLabelText('选择文件'), file);
  await expect.element(page.getByRole('dialog')).toHaveTextContent('场地尺寸.txt');
  // Without an end, the fault hits both the reload and the upload that follows.
  gateway.fail({ kind: 'drop-before', path: /record-files/, times: Infinity });
  await reload();
  await expect.element(button('重试')).toBeInTheDocument();
  await expect.element(page.getByRole('dialog')).toHaveTextContent('场地尺寸.txt');
  await page.getByRole('dialog').getByRole('button', { name: /^上传/ }).click();
  // The failed upload remains in the group under its own name, with a retry of its own.
  await expect.element(button('重试上传：场地尺寸.txt')).toBeVisible();
});

test('a file is in reach however many came after it', async () => {
  const { gateway, recordId, reload } = await openGroups();
  const book = gateway.part(fileBook);
  const shelf = book.shelf('CUSTOMER', recordId);
  // The contract comes first and is followed by 100 others, 101 files in all. A read of just the
  // newest hundred would miss it.
  for (const name of ['框架合同.txt', ...Array.from({ length: 100 }, (_, nth) => `${nth}.txt`)]) {
    const upload = { reason: '补充客户资料', sensitive: false };
    const added = await book.add(shelf, new File([name], name), staff.sales, upload);
    // Only the later files are marked as deleted, which leaves the contract as the one active
    // file.
    if (name !== '框架合同.txt') added.state = 'DELETED';
  }
  await reload();
  // The locator must match a single item, so this also fails if deleted files are listed.
  await expect.element(files).toHaveTextContent('框架合同.txt');
});
