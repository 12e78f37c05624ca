import { watch } from 'vue';

import type { RequestKeeper } from './request-keeper';
import { KnownReason, TOOK_EFFECT } from '../desktop/use-page-work';
import type { PageWork, Reread } from '../desktop/use-page-work';
import { OPEN_REQUEST_TEXT, useOpenRequest } from './use-open-request';
import type { Identified } from './use-open-request';

/**
 * A write that the service knows by its request id, on a page whose work (`usePageWork`) locks,
 * words and checks by itself: `work.complete(() => creation.send(fields), '项目已保存。')`. What
 * finds out after an open outcome is `reread` for a new record, `tookEffect` as `isDone` of an
 * action on one.
 */
export function usePageWrite<C extends object, Answer = unknown>(options: {
  /** Where the open request outlives a reload: the same content still goes out under its id. */
  kept?: RequestKeeper<Identified<C>>;
  send: (write: Identified<C>) => Promise<Answer>;
  work: Pick<PageWork, 'blocked'>;
}) {
  const { discard, identify, pending, release, send, tookEffect, unconfirmed } =
    useOpenRequest(options);

  // What came of it shows in a page that was loaded anew.
  release();
  // Somebody has looked, or closed what was open.
  watch(options.work.blocked, (blocked) => !blocked && release(), { flush: 'sync' });

  return {
    discard,
    reread,
    /** To be called by `work.write` and its like. What is open goes out as it was, under its id. */
    async send(content: Omit<C, 'requestId'>): Promise<Answer> {
      const write = identify(content);
      if (!write) throw new KnownReason(OPEN_REQUEST_TEXT);
      return (await send(write)).answer;
    },
    /** Sends the open request again: on a record that has changed since it can only be answered. */
    tookEffect,
    unconfirmed,
  };

  /**
   * After an open outcome of a new record: whether it is stored. Only looks, so that what never
   * arrived is not made now; the same content still goes out under its id.
   */
  async function reread(isStored: (write: Identified<C>) => Promise<boolean>): ReturnType<Reread> {
    const write = pending.value;
    if (!write || !(await isStored(write))) return undefined;
    discard();
    return TOOK_EFFECT;
  }
}
