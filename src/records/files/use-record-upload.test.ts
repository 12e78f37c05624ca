/*
 * Checks, with the record files API mocked, how the queue classes a file: failed if nothing was
 * sent, unknown if an earlier attempt may have arrived, done once a receipt confirms it.
 */
import { beforeEach, expect, test, vi } from 'vitest';

import * as api from '@/api/record-files';

import { useRecordUpload } from './use-record-upload';

vi.mock('@/api/record-files');

const list = vi.mocked(api.getRecordFiles);
const upload = vi.mocked(api.uploadRecordFile);
const receipt = vi.mocked(api.recordFileReceipt);
const batch = { reason: '补充客户资料', sensitive: false };

/**
 * The type is taken from the option itself, so `undefined` is allowed and stands for a record that
 * does not exist yet.
 */
function openQueue(target: ReturnType<Parameters<typeof useRecordUpload>[0]['target']>) {
  const onReceipt = vi.fn();
  const onSettled = vi.fn();
  const queue = useRecordUpload({ onReceipt, onSettled, target: () => target });
  const add = async (name: string) => {
    queue.enqueue([{ file: new File(['x'], name), source: 'file', typeLabel: 'TXT' }], batch);
    // `onSettled` stays called after the first file, so a second `add` on the same queue would not
    // wait. The tests therefore open a queue per file.
    await vi.waitFor(() => expect(onSettled).toHaveBeenCalled());
  };
  return { add, first: () => queue.items.value[0], onReceipt, queue };
}

beforeEach(() => {
  // The reset also removes the default answer of `list`, which is why it is set again here.
  vi.resetAllMocks();
  list.mockResolvedValue({ baseVersion: 1, editable: true, items: [], total: 0 });
});

const customer = { entity: 'CUSTOMER', recordId: 'c1' } as const;

test('what fails before anything was sent is a plain failure', async () => {
  list.mockRejectedValueOnce({ code: 'ECONNABORTED' });
  const unread = openQueue(customer);
  await unread.add('a.txt');
  expect(unread.first()).toMatchObject({
    failure: { message: '服务器响应超时，请稍后重试。' },
    status: 'failed',
  });
  const unborn = openQueue(undefined);
  await unborn.add('a.txt');
  expect(unborn.first()?.status).toBe('failed');
  expect(upload).not.toHaveBeenCalled();
});

test('when an earlier attempt did arrive, its receipt names the file', async () => {
  // `describeFailure` turns this reason into unknown instead of failed, which leaves the file open
  // to `verify`.
  upload.mockRejectedValueOnce({ reason: 'POOL_REQUEST_REUSED', status: 409 });
  const { add, first, onReceipt, queue } = openQueue(customer);
  await add('a.txt');
  expect(first()?.status).toBe('unknown');
  receipt.mockResolvedValue({ found: true, receipt: { fileId: 'file-9' } });
  await queue.verify(first()?.id ?? '');
  expect(first()?.status).toBe('done');
  expect(onReceipt).toHaveBeenCalledWith(first()?.requestId, 'file-9');
});
