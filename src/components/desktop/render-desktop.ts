import '@/styles/index.css';

import { ConfigProvider } from 'ant-design-vue';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-vue';
import { defineComponent, h } from 'vue';
import type { Component, Plugin } from 'vue';

import { controlKitLocale } from '@/framework/messages';
import { useKitTheme } from '@/framework/theme/use-kit-theme';

// As in the application; read by dialogs that a function opens.
const ofCalledDialogs = { autoInsertSpaceInButton: false, prefixCls: 'ant' };
ConfigProvider.config(ofCalledDialogs);

/** For tests: shows a component as wide as a record drawer, under the application's theme. */
export async function renderDesktop(content: Component, plugins: Plugin[] = []) {
  await page.viewport(1440, 900);
  const Frame = defineComponent({
    setup() {
      useKitTheme();
      return () =>
        h(ConfigProvider, { autoInsertSpaceInButton: false, locale: controlKitLocale.value }, () =>
          h('main', { style: { padding: '24px', width: '640px' } }, h(content)),
        );
    },
  });
  return render(Frame, { global: { plugins, stubs: { transition: false } } });
}
