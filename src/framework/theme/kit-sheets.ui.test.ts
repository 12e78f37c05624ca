/*
 * Checks in a real browser that the control kit's look comes from the sheets the build supplies
 * and follows the classes on the root element, and that a loading button stays the same size. The
 * page's own styles are imported because the colours, heights and overrides are measured on the
 * rendered controls.
 */
import '@/styles/index.css';

import { Button, Empty } from 'ant-design-vue';
import { afterEach, expect, test } from 'vitest';
import { render } from 'vitest-browser-vue';
import { page } from 'vitest/browser';
import { h } from 'vue';

const root = document.documentElement;
// The root element outlives each test, so a class left on it would restyle the next one.
afterEach(() => {
  root.className = '';
});

test('a control follows the page: light and dark, mouse and finger, and its own rules first', async () => {
  const label = '保存客户';
  // Neither halfway to its next colour nor lit by a pointer that an earlier test left there.
  const still = { style: 'pointer-events: none; transition: none', type: 'primary' } as const;
  await render(() => [
    h(Button, still, () => label),
    h(Empty, { image: Empty.PRESENTED_IMAGE_SIMPLE }),
  ]);
  const button = page.getByRole('button', { name: label });
  // Reads the fill anew at each call. It is an attribute and not a style rule, so it shows whether
  // tokens read by running code follow the page too.
  const picture = () => document.querySelector('.ant-empty ellipse')?.getAttribute('fill');
  await expect.element(button).toHaveStyle({ backgroundColor: 'rgb(3, 105, 160)', height: '32px' });
  const light = picture();

  root.className = 'dark kit-touch';
  await expect.element(button).toHaveStyle({ backgroundColor: 'rgb(9, 117, 174)', height: '44px' });
  // Polled, because the new tokens arrive through a mutation observer and a further render.
  await expect.poll(picture).not.toBe(light);
  root.className = 'kit-compact';
  await expect.element(button).toHaveStyle({ height: '28px' });
  // The kit alone would make it an inline block.
  await expect.element(button).toHaveStyle({ display: 'inline-flex' });
  // The kit marks the style elements it works out at run time with this attribute; none may exist.
  expect(document.querySelector('style[data-css-hash]')).toBeNull();
});

test('a busy button keeps its width and its name', async () => {
  const button = page.getByRole('button', { name: '查询客户' });
  // Looks the button up by its name each time, so a spinner that changed the name would fail the
  // test as well.
  const width = () => button.element().getBoundingClientRect().width;
  const screen = await render(Button, {
    props: { loading: false },
    slots: { default: '查询客户' },
  });
  const before = width();
  await screen.rerender({ loading: true });
  await expect.poll(() => document.querySelector('.ant-btn .crm-spinner')).not.toBeNull();
  expect(width()).toBe(before);
  await screen.rerender({ loading: false });
  await expect.poll(() => document.querySelector('.ant-btn .crm-spinner')).toBeNull();
});
