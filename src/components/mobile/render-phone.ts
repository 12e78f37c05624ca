import '@/styles/index.css';

import { page } from 'vitest/browser';
import { render } from 'vitest-browser-vue';
import { defineComponent, h } from 'vue';
import type { Component, Plugin } from 'vue';

import { useTheme } from '@/framework/theme/use-theme';

/** For tests: shows a component in a window of phone size, under the application's theme. */
export async function renderPhone(content: Component, plugins: Plugin[] = []) {
  await page.viewport(390, 844);
  const Frame = defineComponent({
    setup() {
      useTheme({ touch: true });
      return () => h('div', { class: 'crm-m' }, h(content));
    },
  });
  return render(Frame, { global: { plugins, stubs: { transition: false } } });
}
