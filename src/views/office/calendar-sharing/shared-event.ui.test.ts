/*
 * Runs the calendar sharing page in a browser against a gateway whose event book the test changes
 * directly. The first answer meets an event that was moved and only brings the new content; the
 * second is accepted and appears in the row.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';

import { staff } from '@gateway/core/people';
import { eventBook } from '@gateway/services/calendar/event-book';

import { openPage } from '@/testing/open-page';
import { button, choose, row, text } from '@/testing/questions';

import CalendarSharingPage from './CalendarSharingPage.vue';

test('an answer stands in the list at once; one to an event that was moved meanwhile is asked for anew', async () => {
  const { gateway } = await openPage(CalendarSharingPage, { path: '/office/calendar-sharing' });
  const events = gateway.part(eventBook);
  const { manager, sales } = staff;
  const now = new Date(gateway.clock.now());
  // Hours on the 15th of the month the gateway's clock shows, so the event lies in that month
  // whatever the day.
  const at = (hour: number) => new Date(now.getFullYear(), now.getMonth(), 15, hour).toISOString();
  const event = events.add(manager, { endAt: at(3), startAt: at(2), title: '新品评审' });
  events.share(event, manager, [sales.id]);

  await choose('查看范围', '收到的日程');
  await row('新品评审').getByRole('button', { name: '查看日程' }).click();
  await expect
    .element(page.getByRole('region', { name: '日程详情' }))
    .toHaveTextContent(manager.name);
  await expect.element(button('接受日程')).toBeVisible();
  // Changed without the page being told: it still holds the earlier hours and revision when the
  // next click answers.
  events.change(event, manager, { ...event, endAt: at(5), startAt: at(4) });
  await button('接受日程').click();
  await expect.element(text('日程已变化，已载入最新内容，请核对后再回应。')).toBeVisible();
  await button('接受日程').click();
  await expect.element(row('新品评审')).toHaveTextContent('已接受');
});
