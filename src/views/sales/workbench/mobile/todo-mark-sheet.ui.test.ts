/*
 * Tests the phone's sheet for marking a to-do as a false positive under three outcomes: carried
 * out without a usable answer, never arrived, and refused. openMark loads the page, opens the
 * sheet from the first card and fills it in, leaving the confirmation to the test, which first
 * sets the failure on the gateway.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';

import { openPage } from '@/testing/open-page';
import { button, dialog, field, text } from '@/testing/questions';

import WorkbenchTodosMobile from './WorkbenchTodosMobile.vue';

const marks = /todo-feedback$/;
const sheet = () => dialog('本人标记');

/**
 * Also used to open the sheet a second time, to see what it kept of an open request.
 */
async function openSheet() {
  await page
    .getByRole('button', { name: /^更多操作：/ })
    .first()
    .click();
  await button('标记误报').click();
  await expect.element(sheet()).toBeVisible();
}

async function openMark() {
  const opened = await openPage(WorkbenchTodosMobile, { path: '/sales/workbench', phone: true });
  await openSheet();
  await sheet().getByRole('button', { name: '30 天' }).click();
  await field('操作理由').fill('已由渠道跟进');
  return opened;
}

test('a mark whose outcome is open locks the sheet and is only looked up', async () => {
  const { gateway, sentTo } = await openMark();
  // The gateway carries out the mark and then answers 503, so the mark exists although the page
  // sees a failure.
  gateway.fail({ kind: 'status-after', path: marks, status: 503 });
  await button('确认标记').click();
  await expect.element(text(/^上次标记结果待核对/)).toBeVisible();
  await button('取消').click();
  await expect.element(sheet()).not.toBeInTheDocument();
  await openSheet();
  // Reopening does not free the sheet: while the outcome is open, the reason cannot be changed and
  // no second mark can be sent.
  await expect.element(field('操作理由')).toBeDisabled();
  await expect.element(button('确认标记')).toBeDisabled();
  await button('核对上次标记').click();
  await expect.element(text('已标记误报，30 天内不再提醒')).toBeVisible();
  await expect.element(text(/^本人标记误报至/)).toBeVisible();
  expect(await sentTo('/crm-api/v1/workbench-notifications/todo-feedback')).toHaveLength(1);
});

test('a mark that never arrived goes out again as it was, on request', async () => {
  const { gateway, sentTo } = await openMark();
  // Only the first request is lost, before it takes effect. The lookup therefore finds no receipt,
  // and the replay succeeds.
  gateway.fail({ kind: 'drop-before', path: marks });
  await button('确认标记').click();
  await button('核对上次标记').click();
  await expect.element(text(/^尚未找到原请求的回执。/)).toBeVisible();
  await button('按原请求再核对一次').click();
  await expect.element(text('已标记误报，30 天内不再提醒')).toBeVisible();
  await expect.element(text(/^本人标记误报至/)).toBeVisible();
  const sent = await sentTo('/crm-api/v1/workbench-notifications/todo-feedback');
  expect(sent).toHaveLength(2);
  // Equal in every field, so the second request is the first one repeated and not a new mark.
  expect(sent[1]).toEqual(sent[0]);
});

test('a refused mark keeps what was typed and can be sent again', async () => {
  const { gateway } = await openMark();
  // Unlike the 503 above, a 429 is a definite refusal: nothing is left to look up, and the sheet
  // stays open for another try.
  gateway.fail({ kind: 'status', path: marks, status: 429 });
  await button('确认标记').click();
  await expect.element(page.getByRole('alert')).toBeVisible();
  await expect.element(button('核对上次标记')).not.toBeInTheDocument();
  await expect.element(field('操作理由')).toHaveValue('已由渠道跟进');
  await button('确认标记').click();
  await expect.element(text(/^本人标记误报至/)).toBeVisible();
});
