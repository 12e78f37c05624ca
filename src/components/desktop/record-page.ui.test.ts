/*
 * Checks what surrounds a record list: the page with its messages and column settings, the block
 * that stands in while content loads, and the confirmation dialog. The page tests put a small list
 * into CrmRecordPage and read its column heads to see what the settings did. The state block runs
 * on fake timers, and the dialog is followed through the promise that confirm returns.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-vue';
import { page, userEvent } from 'vitest/browser';
import { h } from 'vue';

import CrmTabPane from '@/framework/tabs/CrmTabPane';
import '@/styles/index.css';

import { confirm } from './confirm';
import CrmRecordList from './CrmRecordList.vue';
import CrmRecordPage from './CrmRecordPage.vue';
import CrmStateBlock from './CrmStateBlock.vue';

beforeEach(() => page.viewport(1280, 800));
// Done here rather than in the test itself, so that real timers return even when an assertion
// fails.
afterEach(() => {
  vi.useRealTimers();
  localStorage.clear();
});

const columns = ['客户', '状态', '负责人'].map((title) => ({ key: title, title }));
const list = () =>
  h(CrmRecordList, {
    columns,
    dataSource: [{ id: 'a' }],
    rowKey: (row: object) => (row as { id: string }).id,
  });
/**
 * Heads come in document order, so the array shows both which columns are visible and how they are
 * arranged.
 */
const heads = () =>
  page
    .getByRole('columnheader')
    .elements()
    .map((head) => head.textContent?.trim());

test('a new error is shown above the page and brings the messages to the front', async () => {
  const tabs = () => [h(CrmTabPane, { key: 'more', tab: '线索与客户' }, () => '两者的关系')];
  const feedback = [{ key: 'load', message: '客户列表未能加载', type: 'error' as const }];
  // slice(1) of the single entry gives an empty list that keeps the entry's type.
  const screen = await render(CrmRecordPage, {
    props: { feedback: feedback.slice(1), pageKey: 'test.page' },
    slots: { default: list, tabs },
  });
  await page.getByRole('tab', { name: '线索与客户' }).click();
  await expect.element(page.getByText('两者的关系')).toBeVisible();

  // The user has the other tab open; an error that arrives now has to select the general one by
  // itself.
  await screen.rerender({ feedback });
  const general = page.getByRole('tab', { name: '通用说明' });
  await expect.element(general).toHaveAttribute('aria-selected', 'true');
  const top = page.getByRole('region', { name: '页面提示' });
  await expect.element(top).toHaveTextContent('客户列表未能加载');

  // The way back is not symmetrical: when the message goes, the tab the user chose stays.
  await page.getByRole('tab', { name: '线索与客户' }).click();
  await screen.rerender({ feedback: [] });
  await expect.element(top).not.toBeInTheDocument();
  await expect.element(general).toHaveAttribute('aria-selected', 'false');
});

test('columns are arranged by keyboard and come back as declared', async () => {
  await render(CrmRecordPage, { props: { pageKey: 'test.page' }, slots: { default: list } });
  (page.getByRole('button', { name: '列设置' }).element() as HTMLElement).focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('checkbox', { name: '客户' })).toHaveFocus();
  // The first column cannot move up, so Tab goes from its checkbox to the button that moves it
  // down.
  await userEvent.keyboard('{Tab}{Enter}');
  await expect.poll(heads).toEqual(['状态', '客户', '负责人']);
  await expect.element(page.getByRole('button', { name: '下移“客户”列' })).toHaveFocus();
  // 客户 is now last and can go no further down, so the focus passes to its other button instead of
  // getting lost.
  await userEvent.keyboard('{Enter}');
  await expect.poll(heads).toEqual(['状态', '负责人', '客户']);
  await expect.element(page.getByRole('button', { name: '上移“客户”列' })).toHaveFocus();
  await page.getByRole('checkbox', { name: '负责人' }).click();
  expect(heads()).toEqual(['状态', '客户']);
  await page.getByRole('button', { name: '恢复默认' }).click();
  expect(heads()).toEqual(['客户', '状态', '负责人']);
  // The declared arrangement is kept as no entry at all, not as a stored copy.
  expect(localStorage).toHaveLength(0);
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByRole('button', { name: '列设置' })).toHaveFocus();
});

test('a state block keeps old content out of reach while it reloads', async () => {
  vi.useFakeTimers();
  const screen = await render(CrmStateBlock, {
    props: { error: '', loading: true, subject: '' },
    slots: { default: () => h('button', '旧内容') },
  });
  const status = () => screen.container.querySelector('[role="status"]');
  vi.advanceTimersByTime(200);
  // Besides changing the subject, the awaited update lets Vue write to the DOM what the timers
  // changed.
  await screen.rerender({ subject: '客户' });
  expect(status()?.className).toBe('sr-only');
  expect(screen.container.querySelector('button')?.closest('[inert]')).not.toBeNull();
  // 300 ms in total, but just 100 since the subject changed. The status shows now, so a new
  // subject does not start the delay again.
  vi.advanceTimersByTime(100);
  await screen.rerender({ subject: '线索' });
  expect(status()?.className).not.toBe('sr-only');

  // loading is still true; the error is shown all the same.
  await screen.rerender({ error: '服务暂不可用' });
  expect(screen.container.querySelector('[role="alert"]')?.textContent).toContain('加载未完成');
});

test('only "确认" confirms; the focus returns to where it was', async () => {
  await render({ render: () => h('button', '删除') });
  const opener = page.getByRole('button', { name: '删除' });
  (opener.element() as HTMLElement).focus();
  // Not awaited yet: the promise settles with the answer, which the next step gives.
  const first = confirm('删除客户？');
  await page.getByRole('button', { name: /确\s?认/ }).click();
  expect(await first).toBe(true);
  const second = confirm('删除客户？');
  // The first dialog may still be in the document while it closes, hence the last match.
  await expect.element(page.getByText('删除客户？').last()).toBeVisible();
  await userEvent.keyboard('{Escape}');
  expect(await second).toBe(false);
  await expect.element(opener).toHaveFocus();
});
