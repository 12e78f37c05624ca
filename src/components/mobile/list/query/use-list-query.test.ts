/*
 * Checks the state that `useListQuery` keeps against small in-memory services, without a component
 * or a real server. `pagedService` slices its row array anew at each call, so a test that changes
 * the array plays a server whose records move between two reads. The tests then compare the items,
 * the batches asked for and the footer made from the state. They cover numbered pages, a cursor,
 * an aborted read, failures, a reload in place and disposal.
 */
import { expect, test, vi } from 'vitest';

import type { MobileReadFailureKind } from '@/api/failures/mobile-failure';

import { listFooterState } from './list-texts';
import { useListQuery, type ListBatchAnswer, type ListBatchRequest } from './use-list-query';

interface Row {
  id: number;
}

/** A service that pages over `rows`, counted from page 1. */
function pagedService(rows: Row[]) {
  // Batch numbers in the order of the calls, which tells a page read again from a new one.
  const asked: number[] = [];
  const fetch = vi.fn(async ({ batch }: ListBatchRequest): Promise<ListBatchAnswer<Row>> => {
    asked.push(batch);
    // Read from the live array: batch 2 gives the indexes 20 to 39, and a batch past the end is
    // empty.
    const items = rows.slice((batch - 1) * 20, batch * 20);
    return { items, page: batch, size: 20, total: rows.length };
  });
  return { asked, fetch };
}

function rowsUpTo(count: number): Row[] {
  return Array.from({ length: count }, (_, index) => ({ id: index + 1 }));
}

const ids = (items: readonly Row[]) => items.map((row) => row.id);
const itemKey = (row: Row) => row.id;

test('45 records arrive in batches of 20 and the footer counts what is left', async () => {
  const list = useListQuery({ ...pagedService(rowsUpTo(45)), itemKey });
  await list.reload();
  expect(listFooterState(list.state)).toEqual({
    kind: 'more',
    label: '加载更多（还有 25 条）',
    summary: '共 45 条 · 已显示 20 条',
  });
  await list.loadMore();
  await list.loadMore();
  expect(listFooterState(list.state)).toEqual({ kind: 'done', text: '已显示全部 45 条' });
  expect(ids(list.state.items)).toEqual(ids(rowsUpTo(45)));
});

// With 40 shown and 1 removed, the first unseen record sits on page 2, so 2 is read again before
// 3. With 25 removed only 15 stay, the first unseen record sits on page 1, and both 1 and 2 are
// read again.
test.each([
  { name: 'one record', remove: [5], asked: [1, 2, 2, 3] },
  { name: 'more records than a batch holds', remove: ids(rowsUpTo(25)), asked: [1, 2, 1, 2, 3] },
])('after removing $name, load more skips none', async ({ asked, remove }) => {
  const rows = rowsUpTo(85);
  const service = pagedService(rows);
  const list = useListQuery({ ...service, itemKey });
  await list.reload();
  await list.loadMore();
  for (const id of remove) {
    rows.splice(
      rows.findIndex((row) => row.id === id),
      1,
    );
    list.removeItem(id);
  }
  expect(list.state.total).toBe(85 - remove.length);

  await list.loadMore();
  expect(service.asked).toEqual(asked);
  expect(ids(list.state.items)).toEqual(ids(rows.slice(0, 60)));
});

test('a cursor list has no known total, follows its cursor and drops repeats', async () => {
  const fetch = vi.fn(async ({ cursor }: ListBatchRequest): Promise<ListBatchAnswer<Row>> =>
    cursor
      ? { hasMore: false, items: [{ id: 20 }, { id: 21 }, { id: 21 }] }
      : { hasMore: true, items: rowsUpTo(20), nextCursor: 'after-20' },
  );
  const list = useListQuery({ fetch, itemKey });
  await list.reload();
  expect(listFooterState(list.state)).toEqual({
    kind: 'more',
    label: '加载更多',
    summary: '已显示 20 条',
  });
  // A removal would make a numbered list read a page again; a list with a cursor just follows it,
  // hence two calls in all.
  list.removeItem(3);
  await list.loadMore();
  expect(fetch).toHaveBeenCalledTimes(2);
  // 20 was shown already and 21 comes twice in one answer; each stays once.
  expect(ids(list.state.items).slice(-2)).toEqual([20, 21]);
});

test('a reload aborts a running load more, whose late answer changes nothing', async () => {
  const service = pagedService(rowsUpTo(45));
  let release = () => {};
  let moreSignal: AbortSignal | undefined;
  const list = useListQuery({
    itemKey,
    fetch: async (request) => {
      // Only later batches wait for `release`, and the wait ignores the signal, so the old answer
      // does arrive although it was aborted.
      if (request.batch > 1) {
        moreSignal = request.signal;
        await new Promise<void>((resolve) => (release = resolve));
      }
      return service.fetch(request);
    },
  });
  await list.reload();
  const more = list.loadMore();
  expect(list.state.moreStatus).toBe('loading');
  const reload = list.reload();
  expect(moreSignal?.aborted).toBe(true);
  expect(list.state.moreStatus).toBe('idle');
  release();
  await Promise.all([more, reload]);
  expect(list.state.items).toHaveLength(20);
});

test('a failed batch keeps the cards and is asked again; a failed reload empties the list', async () => {
  const service = pagedService(rowsUpTo(45));
  let broken = false;
  const list = useListQuery({
    itemKey,
    describeFailure: () => ({
      kind: 'unavailable',
      message: '服务暂时不可用',
      situation: 'unavailable',
      traceId: 't-1',
    }),
    fetch: (request) => (broken ? Promise.reject(new Error('503')) : service.fetch(request)),
  });
  await list.reload();
  broken = true;
  await list.loadMore();
  expect(list.state.items).toHaveLength(20);
  expect(listFooterState(list.state)).toEqual({
    kind: 'error',
    message: '服务暂时不可用',
    traceId: 't-1',
  });
  // The failure left `batches` at 1, so this call asks for batch 2 again and brings 40 cards.
  broken = false;
  await list.loadMore();
  expect(list.state.items).toHaveLength(40);

  broken = true;
  await list.reload();
  expect(list.state).toMatchObject({ failure: { traceId: 't-1' }, items: [], status: 'error' });
});

test('a reload in place reads as much as is shown, and outlasts a service that is away', async () => {
  const rows = rowsUpTo(85);
  const service = pagedService(rows);
  let failure: MobileReadFailureKind | undefined;
  const list = useListQuery({
    itemKey,
    describeFailure: () => ({ kind: failure ?? 'offline', message: '', situation: 'offline' }),
    fetch: (request) => (failure ? Promise.reject(new Error()) : service.fetch(request)),
  });
  await list.reload();
  await list.loadMore();
  await list.loadMore();
  // The new first record moves all others down by one; the reload reads 3 batches and so shows the
  // first 60 rows of the new order.
  rows.unshift({ id: 99 });
  await list.reload({ keepsPlace: true });
  expect(ids(list.state.items)).toEqual(ids(rows.slice(0, 60)));

  failure = 'unavailable';
  await list.reload({ keepsPlace: true });
  expect(list.state).toMatchObject({ failure: { kind: 'unavailable' }, status: 'ready' });
  expect(list.state.items).toHaveLength(60);
  // This kind does not count as passing, so even a reload in place clears the cards.
  failure = 'forbidden';
  await list.reload({ keepsPlace: true });
  expect(list.state).toMatchObject({ items: [], status: 'error' });
});

test('a disposed list ignores answers and calls', async () => {
  const service = pagedService(rowsUpTo(5));
  const list = useListQuery({ ...service, itemKey });
  const running = list.reload();
  // `reload` has called the service by now, as it gets there without waiting. Its answer is
  // dropped, and the second reload returns before it fetches, which leaves one call.
  list.dispose();
  await running;
  await list.reload();
  expect(list.state).toMatchObject({ items: [], status: 'idle' });
  expect(service.fetch).toHaveBeenCalledOnce();
});
