import '@/styles/index.css';

import { page } from 'vitest/browser';
import { render } from 'vitest-browser-vue';
import { defineComponent, h } from 'vue';
import type { Component, Plugin } from 'vue';

import { useTheme } from '@/framework/theme/use-theme';

/** For tests: shows a component as wide as a record drawer, under the application's theme. */
export async function renderDesktop(content: Component, plugins: Plugin[] = []) {
  await page.viewport(1440, 900);
  const Frame = defineComponent({
    setup() {
      useTheme();
      return () => h('main', { style: { padding: '24px', width: '640px' } }, h(content));
    },
  });
  return render(Frame, { global: { plugins, stubs: { transition: false } } });
}
