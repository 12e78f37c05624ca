/*
 * Runs the upload queue in a browser page against an in-page gateway with planted connection
 * faults. The test queues three files, looks up the two whose outcome stayed open, sends the one
 * that had not arrived again and then compares the file names stored on the record.
 */
import { openGatewayInPage } from '@gateway/testing-page';

import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { h } from 'vue';

import { renderPhone } from '@/components/mobile/render-phone';
import { MobileUploadQueue } from '@/components/mobile/upload';

import { staff } from '@gateway/core/people';
import { customerBook } from '@gateway/services/customers/customer-book';
import { registerRecordFiles } from '@gateway/services/record-files';
import { fileBook } from '@gateway/services/record-files/file-book';
import { useRecordUpload } from './use-record-upload';

test('files whose connection broke are looked up and end up on the record once', async () => {
  const { gateway, pinia } = openGatewayInPage([registerRecordFiles], staff.everything);
  const customers = gateway.part(customerBook);
  const draft = { customerNumber: 'KH-1', name: '杭州云栖', ownerUserId: staff.everything.id };
  const customer = customers.create(staff.everything, draft, { reason: '建档', requestId: 'r0' });
  const upload = { method: 'POST', path: /record-files/ };
  // The three faults match the same route and are met in queue order: 报价.txt is delayed, 合同.txt is
  // dropped on the way, 参数.txt is stored but its answer is lost.
  gateway.fail({ ...upload, kind: 'delay' });
  gateway.fail({ ...upload, kind: 'drop-before' });
  gateway.fail({ ...upload, kind: 'lose-answer' });
  const onSettled = vi.fn();
  const queue = useRecordUpload({
    onSettled,
    target: () => ({ entity: 'CUSTOMER', recordId: customer.id }),
  });
  await renderPhone(() => h(MobileUploadQueue, { queue }), [pinia]);
  const names = ['报价.txt', '合同.txt', '参数.txt'];
  queue.enqueue(
    names.map((name) => ({ file: new File(['正文'], name), source: 'file', typeLabel: 'TXT' })),
    { reason: '补充客户资料', sensitive: false },
  );
  // The dropped and the unanswered file both count as unknown, because the page cannot tell the
  // two cases apart without a lookup.
  await expect.poll(() => onSettled.mock.calls).toEqual([[{ done: 1, failed: 0, unknown: 2 }]]);
  await page.getByRole('button', { name: '刷新核对' }).first().click();
  await expect.element(page.getByText('已核对：服务器没有收到这个文件。')).toBeVisible();
  await page.getByRole('button', { name: '重传：合同.txt' }).click();
  await page.getByRole('button', { name: '刷新核对' }).click();
  await expect.element(page.getByText('已上传', { exact: true }).nth(2)).toBeVisible();
  // 合同.txt stands first because it arrived last. Three names without a duplicate show that looking
  // up 参数.txt did not store it a second time.
  const { files } = gateway.part(fileBook).shelf('CUSTOMER', customer.id);
  expect(files.map(({ filename }) => filename)).toEqual(['合同.txt', '参数.txt', '报价.txt']);
});
