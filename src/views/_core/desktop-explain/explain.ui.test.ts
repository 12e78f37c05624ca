/*
 * Checks in a real browser, at phone size, the page that explains a feature meant for the
 * computer. Each test renders it through the open helper, which builds a router, a navigation from
 * the given pages and a shell with spies for moving about. The tests then look at the menu path in
 * words, at the offers for the phone and at the link to the desktop layout.
 */
import '@/styles/index.css';

import { createPinia } from 'pinia';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-vue';
import { computed } from 'vue';
import { createMemoryHistory, createRouter } from 'vue-router';

import { MOBILE_ACTIONBAR_TARGET } from '@/shell/mobile-constants';
import { MOBILE_SHELL_KEY } from '@/shell/mobile-shell';
import type { MobileShellContext } from '@/shell/mobile-shell';
import { buildMobileNavigation } from '@/shell/navigation';
import type { AuthorizedPage } from '@/shell/navigation';
import { createMobileShellRegistry } from '@/shell/shell-registry';

import MobileExplainPage from './MobileExplainPage.vue';

beforeEach(async () => {
  await page.viewport(390, 844);
  const actionBar = document.createElement('div');
  // Cutting off the first character makes an element id of the constant. Replacing the children of
  // the body also clears away what an earlier test left there.
  actionBar.id = MOBILE_ACTIONBAR_TARGET.slice(1);
  document.body.replaceChildren(actionBar);
});

/**
 * Returns the spies, so that a test can see where the page wanted to go. Pages may be given in
 * part: group, hidden and meta have defaults, which an entry overrides because it is spread last.
 */
async function open(feature: 'business' | 'channels', pages: Partial<AuthorizedPage>[] = []) {
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [{ component: MobileExplainPage, path: '/:path(.*)*' }],
  });
  // The address is set before rendering, so the page finds it as its current route from the start.
  // The catch-all route accepts it without a route of its own.
  await router.push('/channels/accounts');
  const navigation = buildMobileNavigation(
    pages.map((entry) => ({ group: '', hidden: false, meta: {}, ...entry }) as AuthorizedPage),
  );
  const navigator = { back: vi.fn(), open: vi.fn(), switchEntry: vi.fn() };
  const shell = {
    ...createMobileShellRegistry(),
    navigation: computed(() => navigation),
    navigator,
  } as unknown as MobileShellContext;
  await render(MobileExplainPage, {
    global: {
      plugins: [createPinia(), router],
      provide: { [MOBILE_SHELL_KEY as symbol]: shell },
    },
    props: { feature },
  });
  return navigator;
}

test('tells the way on a computer in the words of the menu, and what the phone can do', async () => {
  const navigator = await open('channels', [
    { group: '沟通', name: 'ChannelAccounts', path: '/channels/accounts', title: '渠道账号' },
    { name: 'ChannelConversations', path: '/channels/conversations', title: '渠道沟通台' },
  ]);
  await expect.element(page.getByText('菜单路径：CorvaneCRM，沟通，渠道账号')).toBeInTheDocument();
  await page.getByRole('button', { name: /^渠道沟通台/ }).click();
  // The calls of both spies are put together, because what counts is the address and not which of
  // the two ways was taken.
  const called = [...navigator.open.mock.calls, ...navigator.switchEntry.mock.calls].flat();
  expect(called).toContain('/channels/conversations');
});

test('offers nothing on the phone that it does not have', async () => {
  await open('channels');
  // With no pages given, the path has other words than in the test above: 客户沟通，渠道设置 in place of
  // 沟通，渠道账号.
  await expect
    .element(page.getByText('菜单路径：CorvaneCRM，客户沟通，渠道设置'))
    .toBeInTheDocument();
  // Comes after the wait for the menu path, so that the absence is seen on a page that has its
  // content.
  await expect.element(page.getByText('手机上可以')).not.toBeInTheDocument();
});

test('a computer whose window is narrow opens the page all the same', async () => {
  await open('channels');
  // The link keeps the path that open has pushed and adds the wish for the desktop layout to it.
  const here = page.getByRole('link', { name: '在本窗口打开电脑版' });
  await expect
    .element(here)
    .toHaveAttribute('href', `${window.location.origin}/channels/accounts?layout=desktop`);
});
