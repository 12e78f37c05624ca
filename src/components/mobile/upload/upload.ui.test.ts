/*
 * Checks the upload queue alone and then behind the attachment picker. The queue tests supply
 * their own `upload` function and decide when each transfer ends, which makes the order of files
 * visible. The picker tests put files straight into the hidden inputs and look at what arrives in
 * the queue or, inside a form, in the selection.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { h, reactive } from 'vue';

import { button } from '@/testing/questions';

import { renderPhone } from '../render-phone';
import { createUploadQueue, MobileAttachmentPicker } from '.';
import type { AttachmentSelection } from '.';

/**
 * The content is only zero bytes; name, size and type are what the tests need.
 */
const textFile = (name: string, size = 2048) =>
  new File([new Uint8Array(size)], name, { type: 'text/plain' });
const picked = (...names: string[]) =>
  names.map((name) => ({ file: textFile(name), source: 'file' as const, typeLabel: 'TXT' }));
const batch = { reason: '补充客户资料', sensitive: false };

test('files go one after another; a refused one can be retried or removed; disposing ends it all', async () => {
  // Holds each started upload open, with a handle to make it fail and the signal to see it
  // cancelled.
  const running: { fail: (error: unknown) => void; name: string; signal: AbortSignal }[] = [];
  const queue = createUploadQueue({
    upload: (file, { signal }) =>
      new Promise((_done, fail) => running.push({ fail, name: file.name, signal })),
    verify: async () => 'missing',
  });
  queue.enqueue(picked('a.txt', 'b.txt'), batch);
  // A reason of blanks is empty once trimmed, so `c.txt` never enters the queue.
  expect(queue.enqueue(picked('c.txt'), { reason: '  ', sensitive: true })).toEqual({
    status: 'skipped',
  });
  // Only the first file has started, and that without any waiting after `enqueue`.
  expect(running.map(({ name }) => name)).toEqual(['a.txt']);
  const [first] = queue.items.value;
  // An answer with status 413 is a definite refusal, so the file counts as failed and not as
  // unknown.
  running[0]?.fail({ status: 413, traceId: 'trace-0001' });
  await expect.poll(() => running.length).toBe(2);
  expect(queue.items.value[0]).toMatchObject({
    failure: { traceId: 'trace-0001' },
    status: 'failed',
  });
  queue.retry(first?.id ?? '');
  queue.remove(queue.items.value[1]?.id ?? '');
  // The retried file waits behind the running one, and `remove` left `b.txt` alone because it is
  // uploading.
  expect(queue.items.value.map(({ status }) => status)).toEqual(['queued', 'uploading']);
  queue.dispose();
  expect(running[1]?.signal.aborted).toBe(true);
  // The cancelled upload fails after the disposal: no further file may start, and the status must
  // stay as it was.
  running[1]?.fail({ code: 'ERR_CANCELED' });
  await Promise.resolve();
  expect(running).toHaveLength(2);
  expect(queue.items.value[1]?.status).toBe('uploading');
});

test('a queue whose files were given up takes the next ones', async () => {
  const settled: unknown[] = [];
  const queue = createUploadQueue({
    onSettled: (summary) => settled.push(summary),
    // Everything but `c.txt` hangs until it is aborted, as a real transfer would.
    upload: (file, { signal }) =>
      file.name === 'c.txt'
        ? Promise.resolve()
        : new Promise((_done, fail) => signal.addEventListener('abort', fail)),
    verify: async () => 'missing',
  });
  queue.enqueue(picked('a.txt', 'b.txt'), batch);
  queue.abandon();
  expect([queue.busy.value, queue.items.value]).toEqual([false, []]);
  await Promise.resolve();
  // It does not matter whether the first loop has ended by now: if it still runs it finds `c.txt`
  // itself, otherwise a new one starts.
  queue.enqueue(picked('c.txt'), batch);
  // Called once, for `c.txt` alone; the abandoned batch reports nothing.
  await expect.poll(() => settled).toEqual([{ done: 1, failed: 0, unknown: 0 }]);
});

test('a batch waits for a reason and for refused files to go; contacts send it as sensitive', async () => {
  const state = reactive({ open: true });
  const queue = createUploadQueue({
    upload: async () => undefined,
    verify: async () => 'missing',
  });
  await renderPhone(() =>
    h(MobileAttachmentPicker, {
      open: state.open,
      'onUpdate:open': (open) => (state.open = open),
      queue,
      reasonPreset: '补充联系人资料',
      sensitiveForced: true,
      subject: '周敏',
    }),
  );
  await expect.element(page.getByText('单个不超过 10 MB')).toBeVisible();
  await button('取消').click();
  // The inputs outlast the cancelled choice, so files can be handed to them without the system's
  // dialog.
  const album = document.querySelector('input[accept="image/png,image/jpeg"]');
  const all = document.querySelector('input[accept^=".pdf"]');
  if (!album || !all) throw new Error('no file inputs');
  await userEvent.upload(all, [textFile('名片.txt')]);
  // The album takes images only, so this file is refused while the text file before it is
  // accepted.
  await userEvent.upload(album, [textFile('合同.pdf')]);

  await expect.element(page.getByRole('dialog', { name: '上传附件' })).toBeVisible();
  await expect.element(page.getByText('不支持这种文件类型')).toBeVisible();
  await expect.element(button('重新选择文件')).toBeVisible();
  // The number counts the accepted file only, yet the refused one blocks the upload until it is
  // removed.
  await expect.element(button('上传 1 个文件')).toBeDisabled();
  await button('移除：合同.pdf').click();
  const reason = page.getByRole('textbox', { name: '上传理由' });
  await expect.element(reason).toHaveValue('补充联系人资料');
  await reason.fill('  ');
  await expect.element(button('上传 1 个文件')).toBeDisabled();
  // The blanks around the text are gone in the queued item below.
  await reason.fill(' 名片留存 ');
  // Escape does not throw the batch away: the picker asks first, and the entries survive going on.
  await userEvent.keyboard('{Escape}');
  await button('继续编辑').click();
  // `sensitiveForced` fixes the choice, which is why the box cannot be changed and the item ends
  // up sensitive.
  await expect.element(page.getByRole('checkbox')).toBeDisabled();
  await button('上传 1 个文件').click();
  await expect.element(page.getByRole('dialog', { name: '上传附件' })).not.toBeInTheDocument();
  expect(queue.items.value).toMatchObject([
    { name: '名片.txt', reason: '名片留存', sensitive: true },
  ]);
});

test('inside a form every choice is handed over at once; a photo gets a name', async () => {
  const selections: AttachmentSelection[] = [];
  await renderPhone(() =>
    h(MobileAttachmentPicker, {
      mode: 'embedded',
      onSelect: (selection) => selections.push(selection),
      open: true,
    }),
  );
  const camera = document.querySelector('input[capture]');
  if (!camera) throw new Error('no camera input');
  // The bare name `image` has no extension, so the photo has to be renamed before it can pass as a
  // JPEG.
  await userEvent.upload(camera, [new File(['x'], 'image', { type: 'image/jpeg' })]);
  await expect.poll(() => selections.length).toBe(1);
  const photo = selections[0]?.accepted[0];
  expect(photo).toMatchObject({ source: 'camera', typeLabel: 'JPEG' });
  // Eight digits, four digits and an extension replace the name the file came with.
  expect(photo?.file.name).toMatch(/^照片-\d{8}-\d{4}\.jpg$/);
  // The form shows the selection itself, so the picker's own dialog must not appear.
  await expect.element(page.getByRole('dialog', { name: '上传附件' })).not.toBeInTheDocument();
});
