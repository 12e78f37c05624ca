/*
 * Shows the timeline on a phone page against a gateway whose follow-ups each test sets up itself.
 * `openBook` fills the book and hands back the gateway, for failures and delays, and `show`, which
 * renders with the props of the test. Set those up before `show`, as the timeline reads as soon as
 * it is mounted.
 */
import { openGatewayInPage } from '@gateway/testing-page';

import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { h } from 'vue';

import { renderPhone } from '@/components/mobile/render-phone';
import { button } from '@/testing/questions';

import { staff } from '@gateway/core/people';
import { followUpBook, registerFollowUps } from '@gateway/services/follow-ups';
import { SalesTimeline } from '.';

const rows = () => page.getByRole('listitem').elements().length;

/** The timeline of a customer with so many follow-ups, the last one taken over from its lead. */
function openBook(count: number) {
  const { gateway, pinia } = openGatewayInPage([registerFollowUps], staff.sales);
  const { records } = gateway.part(followUpBook);
  // A sample owned by the signed-in user, so that its copies can be read by that user.
  const sample = [...records.values()].find(({ ownerUserId }) => ownerUserId === staff.sales.id);
  if (!sample) throw new Error('No sample follow-up');
  records.clear();
  // All share one `occurredAt`, so only `createdAt` sets them apart in time. Day numbers past the
  // month roll over: index 45 becomes 14 February, which makes f45 the newest.
  for (let index = 1; index <= count; index += 1) {
    records.set(`f${index}`, {
      ...sample,
      content: `第${index}次`,
      createdAt: new Date(Date.UTC(2026, 0, index)).toISOString(),
      id: `f${index}`,
      occurredAt: '2026-03-01T02:00:00.000Z',
    });
  }
  const { subjectId, subjectType } = sample;
  const show = (props: object) =>
    renderPhone({ render: () => h(SalesTimeline, { subjectId, subjectType, ...props }) }, [pinia]);
  return { gateway, show };
}

test('shows twenty follow-ups at a time, the newest first', async () => {
  const onConvert = vi.fn();
  const { show } = openBook(45);
  await show({ canConvertOpportunity: true, highlightId: 'f45', onConvert });
  await expect.element(page.getByText('共 45 条 · 已显示 20 条')).toBeVisible();
  await expect.element(page.getByRole('listitem').first()).toHaveTextContent(/刚刚.*第45次/);
  // The first button belongs to the top row, so the event must carry f45.
  await button('转商机').first().click();
  expect(onConvert.mock.calls[0]?.[0]).toMatchObject({ id: 'f45' });
  // Of 45 rows 20 are shown, which leaves 25; the next twenty leave 5.
  await button('加载更多（还有 25 条）').click();
  await button('加载更多（还有 5 条）').click();
  await expect.element(page.getByText('共 45 条 · 已显示 45 条')).toBeVisible();
  expect(rows()).toBe(45);
  await expect.element(page.getByRole('button', { name: /加载更多/ })).not.toBeInTheDocument();
});

test('says whether there are follow-ups that the reader may not see', async () => {
  const { gateway, show } = openBook(1);
  const [first] = gateway.part(followUpBook).records.values();
  // Now owned by the manager and for the owner only: the book holds one record, yet the sales user
  // gets an empty list.
  Object.assign(first ?? {}, { ownerUserId: staff.manager.id, visibility: 'OWNER_ONLY' });
  await show({});
  await expect.element(page.getByText('没有您可见的跟进记录')).toBeVisible();
});

test('that a timeline is empty is told before it is known whether it is for others, too', async () => {
  const { gateway, show } = openBook(0);
  // Holds back the count of hidden follow-ups for a minute, far longer than the test looks, so the
  // page is seen while that answer is still open.
  gateway.fail({ delay: 60_000, kind: 'delay', path: '/crm-api/v1/follow-ups/hidden' });
  await show({});
  await expect.element(page.getByText('0 条')).toBeVisible();
  await expect.element(page.getByText('还没有跟进记录')).not.toBeVisible();
});

test('a short timeline has no further pages, and one that fails is read again', async () => {
  const { gateway, show } = openBook(5);
  // Two failures use up the first read and its automatic retry, so the error shows. The read after
  // the button is pressed gets through.
  gateway.fail({ kind: 'status', path: '/crm-api/v1/follow-ups', status: 503, times: 2 });
  await show({ canWrite: true, limit: 3, title: '最近动态' });
  await expect.element(page.getByText('正在重试……')).toBeVisible();
  await button('重试').click();
  await expect.element(page.getByText('第5次')).toBeVisible();
  // Five records are there, but `limit` caps the rows at three.
  expect(rows()).toBe(3);
  await expect.element(page.getByText(/已显示/)).not.toBeInTheDocument();
  await expect.element(button('记录本次沟通……')).toBeVisible();
});
