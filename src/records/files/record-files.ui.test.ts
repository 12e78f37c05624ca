/*
 * Takes the attachment section of a customer through whole user actions on the desktop, against a
 * gateway that runs in the page. `openFiles` renders the section and returns the gateway's own
 * file array, so a test can change stored files behind the list's back. `upload` and `act` return
 * once the dialog is confirmed, without waiting for the outcome, so each test awaits the row or
 * message it expects.
 */
import { openGatewayInPage } from '@gateway/testing-page';

import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { h, reactive } from 'vue';

import { renderDesktop } from '@/components/desktop/render-desktop';
import { button, row, text } from '@/testing/questions';

import { grant } from '@gateway/core/pages';
import { staff } from '@gateway/core/people';
import type { GatewayFault } from '@gateway/core/types';
import { registerCustomers } from '@gateway/services/customers';
import { customerBook } from '@gateway/services/customers/customer-book';
import { registerRecordFiles } from '@gateway/services/record-files';
import { fileBook } from '@gateway/services/record-files/file-book';
import RecordFiles from './RecordFiles.vue';

const unconfirmed = '操作结果未确认，请先核对上次请求，不会自动重复提交。';

/** Opens a customer without attachments as its owner. */
async function openFiles(fault?: GatewayFault) {
  const user = { ...staff.sales, pages: grant(['/sales/customers']) };
  // Within this function the name hides the browser `page` imported above.
  const page = openGatewayInPage([registerCustomers, registerRecordFiles], user);
  const { gateway, pinia } = page;
  if (fault) gateway.fail(fault);
  const customers = [...gateway.part(customerBook).customers.values()];
  // Both customers belong to the user and have no files: the first is opened, the second is there
  // for the test that switches records.
  const [empty, other] = customers.filter(
    ({ id, ownerUserId }) =>
      ownerUserId === user.id && gateway.part(fileBook).shelf('CUSTOMER', id).files.length === 0,
  );
  // Reactive, so that a test can give the mounted section another record.
  const props = reactive({ entity: 'CUSTOMER' as const, recordId: empty?.id ?? '' });
  await renderDesktop(() => h(RecordFiles, props), [pinia]);
  // Taken after rendering, but from the same shelf the gateway serves, so uploads show up in it.
  const { files } = gateway.part(fileBook).shelf('CUSTOMER', props.recordId);
  const path = `/crm-api/v1/record-files/CUSTOMER/${props.recordId}`;
  return { ...page, files, other, path, props };
}

async function choose(name: string) {
  const file = new File(['甲方与乙方约定如下'], name, { type: 'text/plain' });
  await userEvent.upload(page.getByLabelText('选择附件'), file);
}

async function upload(name: string) {
  await button('上传').click();
  await choose(name);
  await page.getByLabelText('操作理由').fill('补充合同');
  await button('确认').click();
}

async function act(name: string, action: string, reason = '核对资料') {
  await row(name).getByRole('button', { name: action }).click();
  await page.getByRole('dialog').getByRole('textbox', { name: '理由' }).fill(reason);
  await button('确认').click();
}

test('an attachment from upload to the end of its retention', async () => {
  const { files } = await openFiles();
  await expect.element(text('暂无附件')).toBeVisible();
  await button('上传').click();
  await page.getByLabelText('操作理由').fill('补充合同');
  // The reason is filled in before the file is refused and is not typed again, so choosing another
  // file has to keep it.
  await choose('合同.zip');
  await expect.element(page.getByRole('alert')).toHaveTextContent(/^附件支持 PDF、TXT、CSV/);
  await expect.element(button('确认')).toBeDisabled();
  await choose('合同.txt');
  await button('确认').click();
  await expect.element(text('附件操作已保存。')).toBeVisible();
  await expect.element(row('合同.txt')).toHaveTextContent('可用');

  const saved = vi.fn<(name: string) => void>();
  // Replaces the click on the download link, so the browser saves nothing and the name it would
  // use is recorded. It has to be a `function`, because an arrow function would not receive the
  // link as `this`.
  const click = vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(function (
    this: HTMLAnchorElement,
  ) {
    saved(this.download);
  });
  await act('合同.txt', '下载', '发给法务复核');
  await expect.element(text('下载响应已取得，可在访问审计查看理由。')).toBeVisible();
  expect(saved).toHaveBeenCalledExactlyOnceWith('合同.txt');
  // The prototype is shared by the whole page, so the real click is put back as soon as the name
  // is checked.
  click.mockRestore();
  // The reason typed for the download must turn up in the audit, beside the person who gave it.
  await page.getByRole('tab', { name: '访问和操作审计' }).click();
  await expect.element(row('发给法务复核')).toHaveTextContent('林若溪');
  await page.getByRole('tab', { name: '文件' }).click();

  await act('合同.txt', '删除');
  await expect.element(row('合同.txt')).toHaveTextContent(/已删除 · 保留至 \d{4}-\d\d-\d\d/);
  await act('合同.txt', '恢复');
  await expect.element(row('合同.txt')).toHaveTextContent('可用');
  await act('合同.txt', '删除');
  await expect.element(row('合同.txt')).toHaveTextContent('已删除');
  // The retention ends while the list stands.
  for (const file of files) file.purgeAfter = '2026-01-01T00:00:00Z';
  // The list was read before the retention ended and still offers the button; the refusal comes
  // from the gateway.
  await act('合同.txt', '恢复');
  await expect.element(page.getByRole('alert')).toHaveTextContent('已超过保留期，不能恢复。');
  // The row has changed without a click on refresh, so the refusal also brought the list up to
  // date.
  await expect.element(row('合同.txt')).toHaveTextContent('（已期满）');
});

test('when the last page is gone, the one before it is shown', async () => {
  const { files } = await openFiles();
  await upload('合同.txt');
  await expect.element(row('合同.txt')).toBeVisible();
  // One upload and twenty copies make 21 files, which leaves a single row on the second page.
  for (let copy = 1; copy <= 20; copy += 1) {
    // Looping over a slice of at most one file spares a check for a missing first element, and the
    // push does not prolong the loop, since the slice is a copy.
    for (const file of files.slice(0, 1)) files.push({ ...file, id: `copy-${copy}` });
  }
  await button('刷新').click();
  await page.getByRole('button', { name: '第 2 页' }).click();
  await expect.element(row('合同.txt')).toBeVisible();
  // With 20 files left, the second page that is being shown no longer exists.
  files.pop();
  await button('刷新').click();
  await expect.element(text('共 20 条')).toBeVisible();
  // All twenty rows bear the same name, so one has to be picked.
  await expect.element(row('合同.txt').first()).toBeVisible();
});

test('a write that may not have arrived locks the rest until its receipt is looked up', async () => {
  const { files, gateway, path, sentTo } = await openFiles();
  // The upload reaches the gateway and only its answer is lost, which the page cannot tell from a
  // request that never arrived.
  gateway.fail({ kind: 'lose-answer', method: 'POST', path });
  await upload('合同.txt');
  await expect.element(page.getByRole('alert')).toHaveTextContent(unconfirmed);
  await expect.element(button('确认')).toBeDisabled();
  // Whoever wants to go on leaves the dialog; the record keeps the request.
  await button('取消').click();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  // Closing the dialog does not lift the lock; only the lookup below does.
  await expect.element(button('上传')).toBeDisabled();
  await button('核对原请求').click();
  await expect.element(text(/^原请求已有回执/)).toBeVisible();
  await expect.element(row('合同.txt')).toHaveTextContent('可用');
  // One file shows that the lookup found the first upload and did not repeat it.
  expect(files).toHaveLength(1);

  // This time the request itself never arrives, so the lookup will find no receipt. A pattern is
  // used because the id of the file follows the path.
  gateway.fail({ kind: 'drop-before', method: 'PUT', path: new RegExp(path) });
  await act('合同.txt', '删除');
  const dialog = page.getByRole('dialog');
  const retry = dialog.getByRole('button', { name: '手动重试原请求' });
  // A retry is barred until the lookup has shown that the first request left no receipt; otherwise
  // the change could be made twice.
  await expect.element(retry).toBeDisabled();
  await dialog.getByRole('button', { name: '核对原请求' }).click();
  await retry.click();
  await expect.element(row('合同.txt')).toHaveTextContent('已删除');
  const [first, second] = await sentTo(`${path}/${files[0]?.id}`);
  // The retry has to repeat the first request exactly, not build a new one.
  expect(second).toEqual(first);

  gateway.fail({ kind: 'drop-before', method: 'PUT', path: new RegExp(path) });
  await act('合同.txt', '恢复');
  await dialog.getByRole('button', { name: '核对原请求' }).click();
  await expect.element(text(/^未发现原请求回执/)).toBeVisible();
  // The other way out once no receipt was found: the request is given up, and leaving the dialog
  // then asks about the reason that was typed.
  await button('放弃未提交草稿').click();
  await button('取消').click();
  const question = page.getByRole('dialog', { name: '放弃尚未保存的内容？' });
  await question.getByRole('button', { name: '确认' }).click();
  await expect.element(button('上传')).toBeEnabled();
  await expect.element(text(/^未发现原请求回执/)).not.toBeInTheDocument();
});

test('a refused change keeps its reason, and is made on the file as it is now', async () => {
  const { files } = await openFiles();
  await upload('合同.txt');
  await expect.element(row('合同.txt')).toHaveTextContent('可用');
  // Raises the stored revision while the list still holds the old one, so the deletion is refused
  // as outdated.
  for (const file of files) file.revision += 1;
  await act('合同.txt', '删除', '上传错了文件');
  const dialog = page.getByRole('dialog');
  await expect.element(dialog.getByRole('alert')).toHaveTextContent('您填写的内容仍在');
  await expect.element(dialog.getByRole('textbox', { name: '理由' })).toHaveValue('上传错了文件');
  // Confirming again is enough: the reason is still there, and the change now goes out for the
  // current revision.
  await button('确认').click();
  await expect.element(row('合同.txt')).toHaveTextContent('已删除');
});

test('what arrives after another record was opened changes nothing there', async () => {
  const { files, gateway, other, path, props } = await openFiles();
  // Holds the upload back long enough for the other record to be opened first.
  gateway.fail({ delay: 400, kind: 'delay', method: 'POST', path });
  await upload('合同.txt');
  props.recordId = other?.id ?? '';
  await expect.element(text('暂无附件')).toBeVisible();
  await expect.element(button('上传')).toBeEnabled();
  // Waits at the gateway rather than on the page, because the page now shows another record and
  // must not mention this upload.
  await expect.poll(() => files).toHaveLength(1);
  await button('刷新').click();
  await expect.element(button('上传')).toBeEnabled();
  // Checked last, after a refresh, so that a late message would have had time to appear.
  expect(text('附件操作已保存。').elements()).toHaveLength(0);
});

test('a list that could not be read does not pass for an empty one', async () => {
  await openFiles({ kind: 'status', path: /record-files/, status: 500 });
  await expect.element(button('重试')).toBeVisible();
  // Does not wait, so it follows the retry button, which shows that the failed read is over.
  expect(text('暂无附件').elements()).toHaveLength(0);
  await button('重试').click();
  await expect.element(text('暂无附件')).toBeVisible();
});
