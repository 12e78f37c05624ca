/*
 * Runs the panel stack in a browser, with its own scrolling, focus and Escape key. The host draws
 * a tall list in a scrollable body, and each panel has a button that opens another above it. The
 * tests press these buttons or call the stack directly, then check which panel stands, what has
 * the focus and how far the body is scrolled.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { defineComponent, h, KeepAlive, ref } from 'vue';
import { createRouter, createWebHashHistory, RouterView } from 'vue-router';

import { renderPhone } from '@/components/mobile/render-phone';
import { button } from '@/testing/questions';

import { usePanelStack } from './use-panel-stack';

const heading = (name: string) => page.getByRole('heading', { name });

/** A list with panels that open further panels. */
function createHost() {
  const other = ref(false);
  let panels: ReturnType<typeof usePanelStack>;
  const List = defineComponent({
    setup() {
      const root = ref<HTMLElement>();
      panels = usePanelStack({ root });
      return () =>
        h('div', { ref: root }, [
          h('ul', { hidden: panels.open.value, style: 'height: 3000px; padding-top: 1000px' }, [
            h('button', { onClick: () => panels.push({ key: 'detail' }) }, '云杉精密'),
          ]),
          panels.stack.value.map(({ key }, index) =>
            h('section', { 'data-panel-key': key, hidden: panels.covered(index), key }, [
              h('h2', { style: 'margin-bottom: 900px' }, key),
              h(
                'button',
                { onClick: () => panels.push({ key: `${key}-more` }) },
                `打开${index + 1}`,
              ),
            ]),
          ),
        ]);
    },
  });
  // The stack looks for its scroller by the class `crm-m-body`. KeepAlive deactivates List instead
  // of unmounting it, so its panels outlast a switch to the other page.
  const Host = defineComponent(() => () => [
    h('main', { class: 'crm-m-body', style: 'height: 600px; overflow: auto' }, [
      h(KeepAlive, () => (other.value ? h({ render: () => h('p', '别处') }) : h(List))),
    ]),
  ]);
  // A getter, because `panels` is assigned only once List runs its setup, after createHost has
  // returned.
  return { Host, other, panels: () => panels };
}

const offset = () => document.querySelector('.crm-m-body')?.scrollTop;

test('closing the panels leads back to the place in the list and the button pressed there', async () => {
  const { Host } = createHost();
  await renderPhone(Host);
  const card = button('云杉精密');
  card.element().scrollIntoView({ block: 'center' });
  const before = offset();
  // The button lies 1000 px down and is centred in a 600 px body, so the offset is about 700. Near
  // 0, the last check could not tell a restored offset from the reset one.
  expect(before).toBeGreaterThan(500);
  await card.click();
  await expect.element(heading('detail')).toHaveFocus();
  expect(offset()).toBe(0);
  await button('打开1').click();
  await expect.element(heading('detail-more')).toHaveFocus();
  expect(offset()).toBe(0);
  await userEvent.keyboard('{Escape}');
  await expect.element(button('打开1')).toHaveFocus();
  // With 900 px between heading and button, offset 0 would leave the button out of view. Focus is
  // given without scrolling, so only the restored offset shows it.
  await expect.element(button('打开1')).toBeInViewport();
  await userEvent.keyboard('{Escape}');
  await expect.element(card).toHaveFocus();
  expect(offset()).toBe(before);
});

test('a panel opened in place of others leads back to the list as well', async () => {
  const { Host, panels } = createHost();
  await renderPhone(Host);
  const card = button('云杉精密');
  card.element().scrollIntoView({ block: 'center' });
  const before = offset();
  await card.click();
  await button('打开1').click();
  // Without waiting, the push comes while the place of the lowest closed panel is still held.
  // `linked` takes over that offset and trigger, and the pending return to the list is dropped.
  void panels().closeAll();
  panels().push({ key: 'linked' });
  await expect.element(heading('linked')).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await expect.element(card).toHaveFocus();
  expect(offset()).toBe(before);
});

test('closing a panel takes those above it along; only the top one closes itself', async () => {
  const { Host, panels } = createHost();
  await renderPhone(Host);
  await button('云杉精密').click();
  await button('打开1').click();
  await button('打开2').click();
  // The keys are now `detail`, `detail-more` and `detail-more-more`. A request for the middle one
  // is answered as handled but closes nothing, while `close` below cuts the stack from that key
  // upwards.
  panels().requestClose('detail-more');
  expect(panels().stack.value).toHaveLength(3);
  panels().replaceTop({ key: 'form' });
  await expect.element(heading('form')).toHaveFocus();
  await panels().close('detail-more');
  expect(panels().top.value?.key).toBe('detail');
  await expect.element(button('打开1')).toHaveFocus();
});

test('panels of a page out of sight do not take the back key', async () => {
  const { Host, other, panels } = createHost();
  await renderPhone(Host);
  await button('云杉精密').click();
  // Deactivating List takes its panels off the shared sheet stack, so the first Escape passes them
  // by; coming back registers them again for the second.
  other.value = true;
  await expect.element(page.getByText('别处')).toBeVisible();
  await userEvent.keyboard('{Escape}');
  other.value = false;
  await expect.element(heading('detail')).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(button('云杉精密')).toBeVisible();
  expect(panels().open.value).toBe(false);
});

test('a record that is gone leads to what is below it, and that still back to its link', async () => {
  const { Host, panels } = createHost();
  const router = createRouter({
    history: createWebHashHistory(),
    routes: [
      { component: { render: () => h('p', '提醒') }, path: '/' },
      { component: Host, path: '/customers' },
    ],
  });
  await router.push('/');
  await renderPhone(RouterView, [router]);
  await router.push('/customers');
  await expect.element(button('云杉精密')).toBeInTheDocument();
  // Only `detail` stands when the link is followed, so it alone keeps the history step.
  // `detail-more` closes onto it, and Escape on `detail` then goes back in the router to `/`.
  panels().followLink(() => panels().push({ key: 'detail' }));
  await button('打开1').click();
  await panels().closeToList('detail-more');
  await expect.element(heading('detail')).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByText('提醒')).toBeVisible();
});
