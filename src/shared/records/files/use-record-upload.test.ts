/*
 * Runs the upload queue against a mocked API and watches what it sends and how each file ends. The
 * mocks imitate a list whose version rises with each upload. Failures are placed before or after
 * the sending, because only the latter leave open whether the file arrived.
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
 * The target is fixed for a queue; undefined stands for a record that does not exist yet.
 */
function openQueue(target: ReturnType<Parameters<typeof useRecordUpload>[0]['target']>) {
  const onReceipt = vi.fn();
  const onSettled = vi.fn();
  const queue = useRecordUpload({ onReceipt, onSettled, target: () => target });
  const add = async (...names: string[]) => {
    // Earlier calls are forgotten first, otherwise a second batch would count as settled before it
    // ran.
    onSettled.mockClear();
    const files = names.map((name) => new File(['x'], name));
    queue.enqueue(
      files.map((file) => ({ file, source: 'file', typeLabel: 'TXT' })),
      batch,
    );
    await vi.waitFor(() => expect(onSettled).toHaveBeenCalled());
  };
  return { add, first: () => queue.items.value[0], onReceipt, queue };
}

beforeEach(() => {
  vi.resetAllMocks();
  // Both mocks share this number: an upload raises it and names its file after it, so the first is
  // file-2, and the next list read returns the raised version.
  let baseVersion = 1;
  list.mockImplementation(async () => ({ baseVersion, editable: true, items: [], total: 0 }));
  upload.mockImplementation(async () => ({ fileId: `file-${(baseVersion += 1)}` }));
});

const customer = { entity: 'CUSTOMER', recordId: 'c1' } as const;

test('every file is sent with the newest version of the list', async () => {
  const { add, onReceipt, queue } = openQueue(customer);
  await add('a.txt', 'b.txt');
  // The second file carries 2, which shows that the list is read again between uploads; one read
  // for the whole batch would give 1 twice.
  expect(upload.mock.calls.map(([, , form]) => form.baseVersion)).toEqual([1, 2]);
  expect(onReceipt.mock.calls).toEqual([
    [queue.items.value[0]?.requestId, 'file-2'],
    [queue.items.value[1]?.requestId, 'file-3'],
  ]);
});

test('what fails before anything was sent is a plain failure', async () => {
  // The list read fails, so there is no version to send and the upload is never reached.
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

// A timeout and a 409 for a reused request both leave the outcome open: the first attempt may have
// been stored.
test.each([{ code: 'ECONNABORTED' }, { reason: 'POOL_REQUEST_REUSED', status: 409 }])(
  'after %j the receipt tells whether the file arrived',
  async (failure) => {
    upload.mockRejectedValueOnce(failure);
    const { add, first, onReceipt, queue } = openQueue(customer);
    await add('a.txt');
    expect(first()?.status).toBe('unknown');
    // The receipt is the evidence that settles it: once found, the item is done and its file id is
    // reported just as after a normal upload.
    receipt.mockResolvedValue({ found: true, receipt: { fileId: 'file-9' } });
    await queue.verify(first()?.id ?? '');
    expect(first()?.status).toBe('done');
    expect(onReceipt).toHaveBeenCalledWith(first()?.requestId, 'file-9');
  },
);
