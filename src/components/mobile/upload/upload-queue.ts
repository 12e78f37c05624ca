/*
 * Keeps a list of files and sends them one at a time. Enqueueing or sending again only marks items
 * as queued and starts `run`, which takes the first queued item until none is left; `send` moves
 * each one to done, failed or unknown. An unknown item leaves that state through `verify`, which
 * finds it received or missing, and only a missing one can be uploaded again. Every change goes
 * through `update`, which finds items by id, so a late answer for a removed item changes nothing.
 */
import { computed, shallowRef } from 'vue';

import { describeUploadFailure } from '@/api/failures/mobile-failure';
import type { UploadFailure } from '@/api/failures/mobile-failure';
import { MOBILE_COPY } from '@/shared/mobile-copy';
import { createUuid } from '@/shared/random';

import type {
  UploadEnqueueResult,
  UploadQueue,
  UploadQueueItem,
  UploadQueueOptions,
  UploadStatus,
} from './upload-types';

/**
 * Uploads files one after another. A file whose outcome is unknown is never sent again by itself:
 * it is looked up by its request id first, and sent again with the same one.
 */
export function createUploadQueue(options: UploadQueueOptions): UploadQueue {
  // The ref is shallow, so a change is noticed only when the array is replaced; items must never
  // be altered in place.
  const items = shallowRef<readonly UploadQueueItem[]>([]);
  // A missing file counts as failed and one being verified still as unknown. Queued and uploading
  // files are in none of the three numbers.
  const summary = computed(() => ({
    done: count('done'),
    failed: count('failed', 'missing'),
    unknown: count('unknown', 'verifying'),
  }));
  let lastId = 0;
  let running = false;
  let disposed = false;
  let transfer: AbortController | undefined;

  return {
    abandon() {
      items.value = items.value.filter((item) => !isOnItsWay(item));
      // The loop goes on only once the upload settles, so `options.upload` has to react to its
      // signal.
      transfer?.abort();
    },
    busy: computed(() => items.value.some(isOnItsWay)),
    clearDone() {
      items.value = items.value.filter(({ status }) => status !== 'done');
    },
    dispose() {
      disposed = true;
      transfer?.abort();
    },
    enqueue,
    items,
    remove(id) {
      const item = find(id);
      // A file on its way or being verified stays until its outcome is in.
      if (!item || item.status === 'uploading' || item.status === 'verifying') return;
      items.value = items.value.filter((other) => other !== item);
    },
    retry: (id) => sendAgain(id, 'failed'),
    reupload: (id) => sendAgain(id, 'missing'),
    summary,
    verify,
  };

  function enqueue(...[files, batch]: Parameters<UploadQueue['enqueue']>): UploadEnqueueResult {
    const reason = batch.reason.trim();
    if (files.length === 0 || !reason) return { status: 'skipped' };
    // All ids are made before any item is, so a browser that cannot make them leaves the queue
    // untouched.
    let requestIds: string[];
    try {
      requestIds = files.map(() => createUuid());
    } catch {
      return { message: MOBILE_COPY.browserUnsupported, status: 'failed' };
    }
    const added = files.map((picked, index): UploadQueueItem => {
      lastId += 1;
      return {
        ...picked,
        id: `upload-${lastId}`,
        name: picked.file.name,
        progress: 0,
        reason,
        requestId: requestIds[index] ?? '',
        sensitive: batch.sensitive,
        size: picked.file.size,
        status: 'queued',
      };
    });
    items.value = [...items.value, ...added];
    // Runs up to its first `await` at once: with an idle queue the first file is already uploading
    // when this method returns.
    void run();
    return { count: added.length, status: 'queued' };
  }

  async function run() {
    // One loop at a time keeps the uploads in sequence. A running loop finds newly queued files by
    // itself.
    if (running || disposed) return;
    running = true;
    let next = nextQueued();
    let hasNews = false;
    while (next && !disposed) {
      const { id } = next;
      await send(next);
      // Files given up meanwhile are no news: if none of those sent is still listed, `onSettled`
      // is not called.
      hasNews ||= find(id) !== undefined;
      next = nextQueued();
    }
    running = false;
    if (!disposed && hasNews) options.onSettled?.(summary.value);
  }

  async function send({ file, id, reason, requestId, sensitive }: UploadQueueItem) {
    transfer = new AbortController();
    const { signal } = transfer;
    update(id, { failure: undefined, progress: 0, status: 'uploading' });
    const onProgress = (percent: number) => update(id, { progress: shareOf(percent) });
    try {
      await options.upload(file, { onProgress, reason, requestId, sensitive, signal });
      update(id, { progress: 100, status: 'done' });
    } catch (error) {
      const failure = describe(error);
      // A failure's kind, `failed` or `unknown`, becomes the status as it is.
      update(id, {
        failure: failure.kind === 'failed' ? failed(failure) : traceOnly(failure),
        status: failure.kind,
      });
    }
  }

  async function verify(id: string) {
    const item = find(id);
    if (item?.status !== 'unknown') return;
    update(id, { status: 'verifying' });
    try {
      const received = (await options.verify(item.requestId)) === 'received';
      update(id, {
        failure: undefined,
        ...(received ? { progress: 100, status: 'done' } : { status: 'missing' }),
      });
    } catch (error) {
      // A failed lookup proves nothing about the file, so it goes back to unknown and can be
      // verified again.
      update(id, { failure: traceOnly(describe(error)), status: 'unknown' });
    }
  }

  function sendAgain(id: string, from: UploadStatus) {
    // An item of unknown outcome is turned away here, because a blind second sending might store
    // the file twice.
    if (find(id)?.status !== from) return;
    // The request id is left as it was, so the server can recognise a repeated attempt.
    update(id, { failure: undefined, progress: 0, status: 'queued' });
    void run();
  }

  function update(id: string, change: Partial<UploadQueueItem>) {
    // After disposal the items stay frozen, even if the cancelled upload still reports.
    if (disposed) return;
    items.value = items.value.map((item) => (item.id === id ? { ...item, ...change } : item));
  }

  function find(id: string) {
    return items.value.find((item) => item.id === id);
  }

  function nextQueued() {
    return items.value.find(({ status }) => status === 'queued');
  }

  function count(...statuses: UploadStatus[]) {
    return items.value.filter(({ status }) => statuses.includes(status)).length;
  }

  function describe(error: unknown): UploadFailure {
    return (options.describeFailure ?? describeUploadFailure)(error);
  }
}

function isOnItsWay({ status }: UploadQueueItem): boolean {
  return status === 'queued' || status === 'uploading';
}

function shareOf(percent: number): number {
  // 120 becomes 100 and -5 becomes 0. `NaN`, which 0 / 0 gives for an empty file, would pass
  // through `Math.min` and `Math.max`, so it is caught first.
  return Number.isNaN(percent) ? 0 : Math.min(100, Math.max(0, percent));
}

function failed({ message, traceId }: Extract<UploadFailure, { kind: 'failed' }>) {
  return { message, ...(traceId && { traceId }) };
}

/** An unknown outcome has the shared text, only its diagnosis number is its own. */
function traceOnly({ traceId }: UploadFailure) {
  return traceId ? { message: '', traceId } : undefined;
}
