/*
 * Drives the search component with a controller made of mocks and checks both directions: what
 * typing and tapping ask of the controller, and what its groups put on screen. `openSearch`
 * returns the controller and the `onViewAll` mock, so the tests can read the calls afterwards.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-vue';
import { reactive } from 'vue';

import { MobileGlobalSearch, type MobileGlobalSearchController } from '.';

const button = (name: RegExp | string) => page.getByRole('button', { name });

function openSearch(fields: Partial<MobileGlobalSearchController> = {}) {
  // The given fields come last and replace the defaults, so a test names only what it is about.
  const controller: MobileGlobalSearchController = reactive({
    clearRecent: vi.fn(),
    groups: [],
    keyword: '',
    noResult: false,
    recent: [],
    retryGroup: vi.fn(),
    submit: vi.fn(),
    summary: '',
    ...fields,
  });
  const onViewAll = vi.fn();
  return {
    controller,
    onViewAll,
    screen: render(MobileGlobalSearch, { props: { controller, onViewAll } as never }),
  };
}

test('a keyword is searched trimmed, blanks alone are not', async () => {
  const { controller, screen } = openSearch({ recent: ['港联'] });
  await screen;
  const box = page.getByRole('searchbox');
  await expect.element(box).toHaveFocus();
  await box.fill('  云杉 ');
  await userEvent.keyboard('{Enter}');
  await expect.element(box).toHaveValue('云杉');
  // Blanks alone are trimmed to nothing: the box is emptied and `submit` is not called.
  await box.fill('   ');
  await userEvent.keyboard('{Enter}');
  await expect.element(box).toHaveValue('');
  await button('港联').click();
  // The exact list also proves that the blank entry between the two left no call.
  expect(vi.mocked(controller.submit).mock.calls).toEqual([['云杉'], ['港联']]);
});

test('groups without a match stay away, failed ones offer their own retry', async () => {
  const { controller, onViewAll, screen } = openSearch({
    groups: [
      { items: [], key: 'leads', label: '线索', status: 'ok', total: 0 },
      { items: ['甲', '乙'], key: 'customers', label: '客户', status: 'ok', total: 12 },
      {
        failure: { message: '服务器响应超时。' },
        items: [],
        key: 'contacts',
        label: '联系人',
        status: 'error',
        total: 0,
      },
    ],
    keyword: '云杉',
  });
  await screen;
  await expect.element(page.getByRole('heading', { name: '客户' })).toBeVisible();
  // Two headings for three groups: the customers and the failed contacts, but not the leads with
  // their total of 0.
  expect(page.getByRole('heading').elements()).toHaveLength(2);
  // The button counts the total of 12, not the two items that were loaded.
  await button('全部 12 条客户').click();
  expect(onViewAll).toHaveBeenCalledExactlyOnceWith('customers', '云杉');
  // The pattern accepts the label with or without a blank between its two characters.
  await button(/重\s?试/).click();
  expect(controller.retryGroup).toHaveBeenCalledExactlyOnceWith('contacts');
});
