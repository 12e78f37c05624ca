/*
 * Walks through `CrmTabs` in a real browser, by mouse and by keyboard, as one sequence in which
 * each step relies on the tab and focus left by the one before.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-vue';
import { defineComponent, h, ref } from 'vue';

import CrmTabPane from './CrmTabPane';
import CrmTabs from './CrmTabs.vue';

test('a page is made when its tab is first chosen, and keeps what was typed', async () => {
  // Starts undefined, and the first tab is expected to be selected all the same.
  const chosen = ref<string>();
  const page = await render(
    defineComponent(() => () => [
      h(
        CrmTabs,
        { activeKey: chosen.value, 'onUpdate:activeKey': (key: string) => (chosen.value = key) },
        () => [
          h(CrmTabPane, { key: 'notes', tab: '备注' }, () =>
            h('input', { 'aria-label': '备注内容' }),
          ),
          h(CrmTabPane, { key: 'files', tab: '文件' }, () => '没有文件'),
          h(CrmTabPane, { key: 'history', tab: '历史' }, () =>
            h('button', { onClick: () => (chosen.value = 'files') }, '查看文件'),
          ),
        ],
      ),
    ]),
  );
  const tab = (name: string) => page.getByRole('tab', { name });

  await expect.element(tab('备注')).toHaveAttribute('aria-selected', 'true');
  await expect.element(page.getByText('没有文件')).not.toBeInTheDocument();
  await page.getByLabelText('备注内容').fill('周五回访');

  await tab('备注').click();
  // Focus goes from the first tab to the second, the third and back to the second; the selection
  // stays until Enter.
  await userEvent.keyboard('{ArrowRight}{ArrowRight}{ArrowLeft}');
  await expect.element(tab('文件')).toHaveFocus();
  await expect.element(tab('备注')).toHaveAttribute('aria-selected', 'true');
  // With Alt held the arrow is not the tabs' to handle, so focus must stay.
  await userEvent.keyboard('{Alt>}{ArrowRight}{/Alt}');
  await expect.element(tab('文件')).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('tabpanel', { name: '文件' })).toHaveTextContent('没有文件');
  // Focus passed over the third tab, which must not be enough to make its page.
  await expect.element(page.getByText('查看文件')).not.toBeInTheDocument();

  await userEvent.keyboard('{Home}{Enter}');
  await expect.element(page.getByLabelText('备注内容')).toHaveValue('周五回访');

  await tab('历史').click();
  await page.getByText('查看文件').click();
  // The clicked button sits in the page that is now hidden, so focus is expected on the page that
  // took its place.
  await expect.element(page.getByRole('tabpanel', { name: '文件' })).toHaveFocus();
});
