import '@/styles/index.css';

import { ConfigProvider } from 'ant-design-vue';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-vue';
import { defineComponent, h } from 'vue';
import type { Component, Plugin } from 'vue';

import { controlKitLocale } from '@/framework/messages';
import { useKitTheme } from '@/framework/theme/use-kit-theme';

/** For tests: shows a component in a window of phone size, under the application's theme. */
export async function renderPhone(content: Component, plugins: Plugin[] = []) {
  await page.viewport(390, 844);
  const Frame = defineComponent({
    setup() {
      useKitTheme({ touch: true });
      return () =>
        h(ConfigProvider, { autoInsertSpaceInButton: false, locale: controlKitLocale.value }, () =>
          h('div', { class: 'crm-m' }, h(content)),
        );
    },
  });
  return render(Frame, { global: { plugins, stubs: { transition: false } } });
}
