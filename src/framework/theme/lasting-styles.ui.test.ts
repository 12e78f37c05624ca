/*
 * Checks that a button styled through the lasting cache looks right after it was away and after
 * the theme changed. One cache and one reactive state serve the whole test, and the colour on
 * screen is compared after each step.
 */
import { Button, ConfigProvider, StyleProvider } from 'ant-design-vue';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-vue';
import { page } from 'vitest/browser';
import { h, nextTick, reactive } from 'vue';

import { createLastingStyles } from './lasting-styles';

test('a control keeps its look through absence and through changes of theme', async () => {
  const cache = createLastingStyles();
  const state = reactive({ colorPrimary: '#0369a0', shown: true });
  const button = page.getByRole('button', { name: '保存客户' });
  const looks = { blue: 'rgb(3, 105, 160)', red: 'rgb(160, 3, 3)' };
  const styleCount = () => document.querySelectorAll('style[data-css-hash]').length;
  // Hides the button, waits for that render, then shows it with the new state. Without the wait
  // Vue would join both changes in one render and the button would never leave.
  const show = async (next: Partial<typeof state>) => {
    Object.assign(state, { shown: false });
    await nextTick();
    Object.assign(state, next, { shown: true });
  };
  // Neither halfway to its next colour nor lit by a pointer that an earlier test left there.
  const still = { style: 'pointer-events: none; transition: none', type: 'primary' } as const;
  await render(() =>
    h(StyleProvider, { cache }, () =>
      h(ConfigProvider, { theme: { token: { colorPrimary: state.colorPrimary } } }, () =>
        state.shown ? h(Button, still, () => '保存客户') : null,
      ),
    ),
  );
  await expect.element(button).toHaveStyle({ backgroundColor: looks.blue });

  const before = styleCount();
  await show({});
  await expect.element(button).toHaveStyle({ backgroundColor: looks.blue });
  // The same count means the earlier style elements were used again and not added a second time.
  expect(styleCount()).toBe(before);

  await show({ colorPrimary: '#a00303' });
  await expect.element(button).toHaveStyle({ backgroundColor: looks.red });
  // This time the colour changes while the button is shown. Blue has been used before, so an entry
  // whose style element is gone must be worked out again.
  state.colorPrimary = '#0369a0';
  await expect.element(button).toHaveStyle({ backgroundColor: looks.blue });
});
