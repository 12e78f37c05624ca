/*
 * Mounts `PageView` on in-memory routes and checks which pages it keeps. One test changes the user
 * and expects kept pages to be disposed and set up again; the other types into two pages and
 * expects only the one that called `useLastingPage` to hold its text.
 */
import { createPinia, setActivePinia } from 'pinia';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-vue';
import { defineComponent, h, onScopeDispose, ref } from 'vue';
import { createMemoryHistory, createRouter } from 'vue-router';

import { lastsInTab, useLastingPage } from './kept-page';
import PageView from './PageView.vue';
import { useUserStore } from './stores';

test('another user gets every page anew, the kept ones too', async () => {
  const pinia = createPinia();
  setActivePinia(pinia);
  const user = useUserStore();
  const as = (userId: string) => Object.assign({}, { userId }) as never;
  user.userInfo = as('a');
  let gone = 0;
  const of = (name: string) =>
    defineComponent({
      setup() {
        // Read once in setup and not in the render, so the text names the user for whom the page
        // was made. A page kept across the change would still say `of a`.
        const made = user.userInfo?.userId ?? 'nobody';
        // A kept page that is left is only deactivated; its scope ends when it is thrown away, so
        // this counts discarded pages.
        onScopeDispose(() => (gone += 1));
        return () => h('p', `${name} of ${made}`);
      },
    });
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [
      { component: of('one'), name: 'One', path: '/one' },
      { component: of('two'), name: 'Two', path: '/two' },
    ],
  });
  await router.push('/one');
  await render(PageView, {
    global: { plugins: [pinia, router] },
    props: { keptNames: ['One', 'Two'] },
  });
  await expect.element(page.getByText('one of a')).toBeVisible();
  await router.push('/two');
  await expect.element(page.getByText('two of a')).toBeVisible();
  expect(gone).toBe(0);
  user.userInfo = null;
  await expect.element(page.getByText(/of/)).not.toBeInTheDocument();
  // The page in view and the one kept out of sight are both gone.
  expect(gone).toBe(2);
  user.userInfo = as('b');
  await expect.element(page.getByText('two of b')).toBeVisible();
  await router.push('/one');
  await expect.element(page.getByText('one of b')).toBeVisible();
});

test('a page that asks for it comes back as it was left', async () => {
  const pinia = createPinia();
  setActivePinia(pinia);
  useUserStore().userInfo = Object.assign({}, { userId: 'a' }) as never;
  const of = (name: string) =>
    defineComponent({
      setup() {
        if (name === 'lasting') useLastingPage();
        const typed = ref('');
        return () =>
          h('label', [
            name,
            h('input', {
              value: typed.value,
              onInput: (event: InputEvent) =>
                (typed.value = (event.target as HTMLInputElement).value),
            }),
          ]);
      },
    });
  const router = createRouter({
    history: createMemoryHistory(),
    routes: ['lasting', 'passing'].map((name) => ({
      component: of(name),
      name,
      path: `/${name}`,
    })),
  });
  await router.push('/passing');
  // `lastsInTab` is read during the render, so when a page calls `useLastingPage` in its setup,
  // the frame renders again with that name kept. At first the list is empty.
  const Frame = () =>
    h(PageView, { keptNames: ['lasting', 'passing'].filter((name) => lastsInTab(name)) });
  await render(Frame, { global: { plugins: [pinia, router] } });
  for (const name of ['passing', 'lasting']) {
    await router.push(`/${name}`);
    await page.getByLabelText(name).fill('云杉');
  }
  await router.push('/passing');
  // This page was set up again on return, with a new empty `typed`.
  await expect.element(page.getByLabelText('passing')).toHaveValue('');
  await router.push('/lasting');
  await expect.element(page.getByLabelText('lasting')).toHaveValue('云杉');
});
