/*
 * Drives a whole list page in the browser: renderList mounts it over a fetch made up by each test,
 * and the assertions read the visible page, the header state in chrome and the calls of fetch.
 * Cards appear over several frames, so most counts are polled instead of read once. Tests that
 * need a clock fake it for themselves, and the hook after each test puts the real one back.
 */
import '@/styles/index.css';

import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { h } from 'vue';

import { onWindowReturn } from '@/framework/kept-page';
import { button } from '@/testing/questions';

import { refreshKeepingScroll, useFocusRefresh } from './focus-refresh';
import { customers, pageOf, renderList, type Filters } from './list-test-host';
import type { BatchAction } from './use-list-batch';

// The viewport is set before each test, so that every page is laid out at the same phone size.
beforeEach(() => page.viewport(390, 844));
// Needed also when a test stops halfway with the clock still faked: polling in the next test would
// otherwise wait on timers that do not run.
afterEach(() => vi.useRealTimers());

const cards = () => page.getByRole('article');

test('45 records come in batches, and the focus goes to the first new card', async () => {
  const fetch = vi.fn(async ({ batch }: { batch: number }) => pageOf(customers(45), batch));
  await renderList({ fetch });
  await expect.element(page.getByText('共 45 条 · 已显示 20 条').first()).toBeVisible();
  // 45 records less the 20 shown leave 25; after the second batch 45 less 40 leave 5.
  await button('加载更多（还有 25 条）').click();
  await expect.element(button('查看：客户21')).toHaveFocus();
  await button('加载更多（还有 5 条）').click();
  await expect.element(page.getByText('已显示全部 45 条')).toBeVisible();
  // The closing text can be there before the last cards are drawn, so the count is polled.
  await expect.poll(() => cards().elements().length).toBe(45);
  expect(fetch).toHaveBeenCalledTimes(3);
});

test('a batch comes a few cards per frame, so that it never holds the screen up', async () => {
  const { list } = await renderList({ fetch: async ({ batch }) => pageOf(customers(60), batch) });
  await expect.poll(() => cards().elements().length).toBe(20);
  const growth: number[] = [];
  let before = 20;
  // Not awaited, so that the loop below can count the cards frame by frame while the batch is
  // being drawn.
  void list.loadMore();
  while (before < 40) {
    await new Promise(requestAnimationFrame);
    const now = document.querySelectorAll('article').length;
    growth.push(now - before);
    before = now;
  }
  // With fewer than 10 cards per frame, the 20 new ones take at least three frames, as in 9, 9 and
  // 2.
  expect(Math.max(...growth)).toBeLessThan(10);
});

test('a failed first load offers a retry that ends on the first card', async () => {
  // Only the first call is rejected; the retry falls through to the implementation and gets three
  // records.
  const fetch = vi
    .fn(async ({ batch }: { batch: number }) => pageOf(customers(3), batch))
    .mockRejectedValueOnce(Object.assign(new Error('offline'), { code: 'ERR_NETWORK' }));
  await renderList({ fetch });
  await expect.element(page.getByRole('alert')).toHaveTextContent('无法连接服务器');
  await expect.element(page.getByText('未能加载')).toBeVisible();
  await button('重试').click();
  // The retry button had the focus and goes away with the alert. The focus must land on the first
  // card and not be lost to the document body.
  await expect.element(button('查看：客户1')).toHaveFocus();
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
});

test('a list that its page refreshes as well is read once when a day begins', async () => {
  // Only the date and the intervals are faked. Timeouts and animation frames stay real, since
  // drawing and polling depend on them.
  const toFake = ['Date', 'clearInterval', 'setInterval'] as const;
  vi.useFakeTimers({ now: new Date('2026-12-18T23:50:00+08:00'), toFake: [...toFake] });
  const fetch = vi.fn(async ({ batch }: { batch: number }) => pageOf(customers(3), batch));
  await renderList({ fetch }, {}, {}, ({ reload }) => {
    // As the layout does, so that the page waits for what that changes.
    onWindowReturn(() => {});
    useFocusRefresh(() => refreshKeepingScroll(undefined, reload));
  });
  await expect.element(button('查看：客户1')).toBeVisible();
  // 23:50 plus 15 minutes is 00:05 of the next day at UTC+8, so the check for a new day sees the
  // date change.
  vi.advanceTimersByTime(15 * 60 * 1000);
  // One call is the first load and one is for the new day, although the list and the page both
  // hear of it.
  await expect.poll(() => fetch.mock.calls.length).toBe(2);
});

test('a further batch that fails keeps the cards and is asked for again', async () => {
  // Switched off further down, so that the same fetch first fails and then succeeds for batch 2.
  let broken = true;
  await renderList({
    describeFailure: () => ({
      kind: 'unavailable',
      message: '服务器响应超时。',
      situation: 'unavailable',
      traceId: 't-42',
    }),
    fetch: async ({ batch }) => {
      if (batch === 2 && broken) throw new Error('time-out');
      return pageOf(customers(25), batch);
    },
  });
  // 25 records less the first 20 leave 5.
  await button('加载更多（还有 5 条）').click();
  await expect
    .element(page.getByRole('alert'))
    .toHaveTextContent('服务器响应超时。 诊断编号：t-42');
  // The 20 cards of the first batch must outlive the failure of the second.
  await expect.poll(() => cards().elements().length).toBe(20);
  broken = false;
  await button('重新加载').click();
  // Customer 21 is the first record of batch 2, which shows that the retry went on from there and
  // did not start over.
  await expect.element(button('查看：客户21')).toHaveFocus();
});

test('an expired sign-in shows no error, and the list comes back with the session', async () => {
  // Stands for the session: fetch throws until it is true, and the failure is described as an
  // expired sign-in with an empty message.
  let signedIn = false;
  const { restoreSession } = await renderList({
    describeFailure: () => ({ kind: 'session-expired', message: '', situation: 'session-expired' }),
    fetch: async ({ batch }) => {
      if (!signedIn) throw new Error('401');
      return pageOf(customers(1), batch);
    },
  });
  await expect.element(page.getByText('未能加载')).toBeVisible();
  // Read at once and not polled, which is enough because the text for the failed load is already
  // on the page.
  expect(page.getByRole('alert').elements()).toHaveLength(0);
  signedIn = true;
  // Calls what the page registered with onSessionRestored. Nobody presses a retry here, so the
  // card can come only from that.
  restoreSession();
  await expect.element(cards()).toBeVisible();
});

test('only "查询" applies the filters; a chip takes them away; the same query runs once', async () => {
  // One entry for each fetch: the status and the keyword joined by a plus sign, or "all" when
  // neither is set.
  const asked: string[] = [];
  await renderList(
    {
      fetch: async ({ batch, filters, keyword }) => {
        asked.push([filters.status, keyword].filter(Boolean).join('+') || 'all');
        // A status gives no records, which brings up the text for an empty result. The keyword is
        // only logged and narrows nothing.
        return pageOf(filters.status ? [] : customers(3), batch);
      },
    },
    {},
    {
      filters: ({ update }: { update: (filters: Filters) => void }) =>
        h('button', { onClick: () => update({ status: '已停用' }) }, '选停用'),
    },
  );
  await button('筛选').click();
  await button('选停用').click();
  // Closes the filter sheet without applying, so the choice is dropped and the first load stays
  // the only request.
  await userEvent.keyboard('{Escape}');
  expect(asked).toEqual(['all']);

  await button('筛选').click();
  await button('选停用').click();
  await button('查询').click();
  await expect.element(page.getByText('没有符合条件的客户，请调整查询条件')).toBeVisible();
  await expect.element(button('筛选，已应用 1 个条件')).toBeVisible();
  await button('移除条件：已停用').click();
  await expect.poll(() => cards().elements().length).toBe(3);
  // The last entry comes from the chip: taking it away runs a query again without waiting for the
  // search button.
  expect(asked).toEqual(['all', '已停用', 'all']);

  const box = page.getByRole('searchbox', { name: '客户名称' });
  await box.fill('云杉');
  await userEvent.keyboard('{Enter}');
  // The second Enter repeats the query just made and must leave no further entry in the log.
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('关键词“云杉”')).toBeVisible();
  expect(asked).toEqual(['all', '已停用', 'all', '云杉']);
});

test('an empty list offers the create button, which then leaves the header', async () => {
  const onClick = vi.fn();
  const { chrome } = await renderList(
    { fetch: async ({ batch }) => pageOf([], batch) },
    { chrome: { create: { emptyLabel: '新增第一个客户', label: '新增客户', onClick } } },
  );
  await button('新增第一个客户').click();
  expect(onClick).toHaveBeenCalledOnce();
  // The button in the empty list takes the place of the one in the header, so the two are not
  // offered together.
  expect(chrome.value.create?.hidden).toBe(true);
});

/**
 * Holds a card down for 500 ms on a faked clock, so the test need not wait. It presses a field
 * label and not the title button, and ends with the click that a browser sends after the pointer
 * goes up. Real timers are back before it returns, because the assertions poll.
 */
function pressLong(name: string) {
  vi.useFakeTimers();
  const card = button(`查看：${name}`).element().closest('article') as HTMLElement;
  const field = card.querySelector('dt') as HTMLElement;
  field.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true, pointerId: 1 }));
  vi.advanceTimersByTime(500);
  field.dispatchEvent(new PointerEvent('pointerup', { bubbles: true, pointerId: 1 }));
  field.click();
  vi.useRealTimers();
}

test('a long press selects a card; Escape and an emptied list end the selection', async () => {
  let all = customers(3);
  const { chrome, list } = await renderList(
    { fetch: async ({ batch }) => pageOf(all, batch) },
    { batchActions: [{ key: 'assign', label: '批量分配', run: async () => {} }] },
  );
  await expect.element(button('查看：客户2')).toBeVisible();
  pressLong('客户2');
  // Still checked after the trailing click, so that click did not toggle the card off again.
  await expect.element(page.getByRole('checkbox', { name: '选择：客户2' })).toBeChecked();
  expect(chrome.value.title).toBe('已选 1 条客户');
  // While selecting, the card offers a checkbox in place of the button that opens the record.
  expect(button('查看：客户2').elements()).toHaveLength(0);
  await userEvent.keyboard('{Escape}');
  await expect.element(button('查看：客户2')).toBeVisible();
  expect(chrome.value.batch).toBeUndefined();

  pressLong('客户1');
  // The selected record is gone from the next answer, and with no cards left the selection mode
  // must end by itself.
  all = [];
  await list.reload();
  await expect.element(page.getByText('还没有客户')).toBeVisible();
  expect(list.selection.active.value).toBe(false);
});

test('a batch action waits for its confirmation; failing keeps the selection, success reloads', async () => {
  // The first run is rejected and later ones succeed, which gives the two rounds of the loop
  // below.
  const run = vi.fn<BatchAction<{ id: number }>['run']>().mockRejectedValueOnce(new Error('409'));
  const fetch = vi.fn(async ({ batch }: { batch: number }) => pageOf(customers(3), batch));
  const { chrome, list } = await renderList(
    { fetch },
    {
      batchActions: [
        {
          confirm: (items: unknown[]) => ({
            confirmLabel: '移入',
            title: `移入 ${items.length} 个客户？`,
          }),
          key: 'pool',
          label: '移入公海',
          run,
        },
      ],
    },
  );
  await expect.element(button('查看：客户1')).toBeVisible();
  chrome.value.menuItems?.find((item) => item.label === '批量选择')?.onSelect();
  // Nothing is selected yet, so there is nothing to run the action on.
  await expect.element(button('移入公海')).toBeDisabled();
  chrome.value.batch?.selectAll?.onClick();
  await expect.element(page.getByText('已选择已加载的 3 条')).toBeVisible();

  // The first round fails: 3 records stay selected and fetch stays at 1 call. The second succeeds:
  // the selection drops to 0 and the reload makes 2 calls.
  for (const outcome of ['failed', 'done']) {
    await button('移入公海').click();
    const question = page.getByText('移入 3 个客户？');
    await expect.element(question).toBeVisible();
    await button('移入').click();
    // Waits until the dialog is gone; the next round looks for the same question and must not find
    // the old one.
    await expect.element(question).not.toBeInTheDocument();
    expect(list.selection.count.value).toBe(outcome === 'failed' ? 3 : 0);
    expect(fetch).toHaveBeenCalledTimes(outcome === 'failed' ? 1 : 2);
  }
  expect(run.mock.calls[0]?.[0]).toHaveLength(3);
  expect(list.selection.active.value).toBe(false);
});
