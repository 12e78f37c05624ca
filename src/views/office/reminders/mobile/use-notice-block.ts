import { onScopeDispose, shallowReactive } from 'vue';
import type { Ref } from 'vue';

import { describeRequestFailure } from '@/api/failures/request-failure';
import { createTurns } from '@/shared/late-answers';

export type ReminderSegment = 'read' | 'unread';

interface Found<T> {
  /** Unread ones; none while that is not known. */
  count?: number;
  items: readonly T[];
  /** There may be more than the service sends. */
  limited: boolean;
  /** The first page did not hold all of them. */
  more: boolean;
}

interface NoticeBlockState<T> extends Found<T> {
  /** The sign-in expired before they came. */
  expired: boolean;
  failure?: { message: string; traceId?: string };
  loaded: boolean;
  loading: boolean;
}

export interface NoticeBlock<T = unknown> {
  clear: () => void;
  load: () => Promise<void>;
  state: NoticeBlockState<T>;
}

/** One part of what the phone's notification centre shows; it fails alone. */
export function useNoticeBlock<T>(options: {
  read: (unread: boolean) => Promise<Found<T>>;
  segment: Readonly<Ref<ReminderSegment>>;
}): NoticeBlock<T> {
  const { read, segment } = options;
  const turns = createTurns();
  const state = shallowReactive<NoticeBlockState<T>>({
    expired: false,
    items: [],
    limited: false,
    loaded: false,
    loading: true,
    more: false,
  });
  onScopeDispose(turns.end);

  return { clear, load, state };

  function clear() {
    Object.assign(state, { items: [], loaded: false });
  }

  async function load(): Promise<void> {
    const isCurrent = turns.begin();
    Object.assign(state, { expired: false, failure: undefined, loading: true });
    try {
      const found = await read(segment.value === 'unread');
      if (isCurrent()) Object.assign(state, { count: undefined, ...found, loaded: true });
    } catch (error) {
      if (isCurrent()) fail(error);
    } finally {
      if (isCurrent()) state.loading = false;
    }
  }

  function fail(error: unknown) {
    const context = { action: 'read-block', surface: 'mobile-page' } as const;
    const { message, situation, traceId } = describeRequestFailure(error, context);
    if (situation === 'session-expired') state.expired = true;
    else state.failure = { message, traceId };
  }
}
