import { Button, ConfigProvider, StyleProvider } from 'ant-design-vue';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-vue';
import { page } from 'vitest/browser';
import { defineComponent, h } from 'vue';

import { createLastingStyles } from './lasting-styles';

const cache = createLastingStyles();
const Page = defineComponent(
  (props: { color: string; shown: boolean }) => () =>
    h(StyleProvider, { cache }, () =>
      h(ConfigProvider, { theme: { token: { colorPrimary: props.color } } }, () =>
        props.shown ? h(Button, { type: 'primary' }, () => '保存客户') : null,
      ),
    ),
  { props: ['color', 'shown'] },
);

test('a control keeps its look through absence and through changes of theme', async () => {
  const screen = await render(Page, { props: { color: '#0369a0', shown: true } });
  const button = page.getByRole('button', { name: '保存客户' });
  const looks = { blue: 'rgb(3, 105, 160)', red: 'rgb(160, 3, 3)' };
  await expect.element(button).toHaveStyle({ backgroundColor: looks.blue });

  await screen.rerender({ shown: false });
  const styles = document.querySelectorAll('style[data-css-hash]').length;
  await screen.rerender({ shown: true });
  await expect.element(button).toHaveStyle({ backgroundColor: looks.blue });
  expect(document.querySelectorAll('style[data-css-hash]')).toHaveLength(styles);

  await screen.rerender({ shown: false });
  await screen.rerender({ color: '#a00303', shown: true });
  await expect.element(button).toHaveStyle({ backgroundColor: looks.red });
  await screen.rerender({ color: '#0369a0' });
  await expect.element(button).toHaveStyle({ backgroundColor: looks.blue });
});
