/*
 * Runs the calendar page against a test gateway, partly through the assistant's surface and partly
 * by hand in the same form. The first test follows drafts from refusal to a saved event, then to
 * input that the user wants to keep. The second lets the service fail after a write and checks
 * that saving again leaves one event. Both start from openCalendar, which waits until the page is
 * idle.
 */
import { expect, test } from 'vitest';

import { staff } from '@gateway/core/people';
import { eventBook } from '@gateway/services/calendar/event-book';

import { pickAgentSurface } from '@/records/page-bridge';
import { openPage } from '@/testing/open-page';
import { button, dialog, field, row, text } from '@/testing/questions';

import CalendarPage from './CalendarPage.vue';

const path = '/office/calendar';
const question = dialog().filter({ hasText: '放弃尚未保存的日程内容？' });

async function openCalendar() {
  const opened = await openPage(CalendarPage, { path });
  const surface = pickAgentSurface(path, 'office.calendar');
  if (!surface) throw new Error('The page lets no assistant in');
  // Commands sent during the first load would meet a busy page, so wait until it is over.
  await expect.poll(() => surface.isBusy?.()).toBe(false);
  return { ...opened, events: opened.gateway.part(eventBook), surface };
}

test('the assistant drafts an event, but not over what the user typed', async () => {
  const { events, surface } = await openCalendar();
  expect(await surface.fillFormDraft?.({ title: '年会' })).toMatchObject({ ok: false });
  expect(await surface.triggerToolbar?.('OPEN_CREATE_DRAWER')).toMatchObject({ ok: true });
  // Start and end are equal, which is refused as a span, yet all three values stay in the form and
  // are reported as highlighted.
  const draft = { endAt: '2035-03-01T09:00', startAt: '2035-03-01T09:00', title: '年会' };
  expect(await surface.fillFormDraft?.(draft)).toMatchObject({
    highlightedKeys: ['title', 'startAt', 'endAt'],
    ok: false,
    validationErrors: { form: '结束须晚于开始，日程最长 31 天' },
  });
  // Only the end is sent again; saving works because title and start were kept from the refused
  // draft.
  await surface.fillFormDraft?.({ endAt: '2035-03-01T10:00' });
  const saved = await surface.saveNewDraftRecord?.();
  expect(saved).toMatchObject({ ok: true, summary: '已新建个人日程：年会' });
  expect(events.own(saved?.recordId, staff.sales).title).toBe('年会');

  await button('新建日程').click();
  await expect.element(field('标题')).toHaveValue('');
  // From 09:30 to 11:00 overlaps the saved event, 09:00 to 10:00, by half an hour.
  await surface.fillFormDraft?.({ endAt: '2035-03-01T11:00', startAt: '2035-03-01T09:30' });
  await expect
    .element(field('结束'))
    .toHaveAccessibleDescription(/^与日程“年会”.*重叠，请先错开。$/);
  await button('保存日程').click();
  await expect.element(field('标题')).toHaveAccessibleDescription('日程标题须为 1–200 个字符');
  await field('标题').fill('我自己的安排');
  expect(surface.getState()).toMatchObject({ dirtyDraft: true, formMode: 'create' });
  // Not awaited yet: the call settles only once the question is answered, so awaiting it here
  // would block the click on cancel.
  const opening = surface.triggerToolbar?.('OPEN_CREATE_DRAWER');
  await question.getByRole('button', { name: '取消' }).click();
  expect(await opening).toMatchObject({ ok: false });
  await expect.element(field('标题')).toHaveValue('我自己的安排');
});

test('what a failing service has saved is found out by saving it again, before anything else', async () => {
  const { events, gateway, surface } = await openCalendar();
  // Filters by the beginning of the title, so that a second copy would show up, under the old
  // title or the new one.
  const made = () =>
    events
      .ownedBy(staff.sales)
      .map(({ title }) => title)
      .filter((title) => title.startsWith('年会'));
  const saveUnanswered = async (method: 'POST' | 'PUT') => {
    // The write takes effect and is then answered with 503, so the page cannot know the result.
    // The fields stay disabled until a second save settles it and closes the form.
    gateway.fail({ kind: 'status-after', method, path: /office-events/, status: 503 });
    await button('保存日程').click();
    await expect.element(text(/^结果未确认，填写的内容仍在。/)).toBeVisible();
    await expect.element(field('标题')).toBeDisabled();
    await button('保存日程').click();
    await expect.element(field('标题')).not.toBeInTheDocument();
  };

  await surface.triggerToolbar?.('OPEN_CREATE_DRAWER');
  const times = { endAt: '2035-03-01T10:00', startAt: '2035-03-01T09:00' };
  await surface.fillFormDraft?.({ ...times, title: '年会' });
  await saveUnanswered('POST');
  expect(made()).toEqual(['年会']);

  // Another month is shown whole.
  await surface.applyQueryFilter?.({ day: '2035-03-02', month: '2035-03' });
  await row('年会').getByRole('button', { name: '编辑日程' }).click();
  await field('标题').fill('年会（定稿）');
  await saveUnanswered('PUT');
  expect(made()).toEqual(['年会（定稿）']);
});
