import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { h, reactive } from 'vue';

import { Input, Textarea } from '@/components/controls';

import { ask, askToDrop } from './confirm';
import CrmDialog from './CrmDialog.vue';
import { renderDesktop } from './render-desktop';

test('Enter in a field confirms, unless that is off or cannot be taken back', async () => {
  const state = reactive({ danger: false, okDisabled: false, saving: false });
  const submit = vi.fn();
  await renderDesktop(() =>
    h(CrmDialog, { ...state, onSubmit: submit, open: true, title: '字典选项' }, () => [
      h(Input, { 'aria-label': '值' }),
      h(Input, { 'aria-label': '名称' }),
      h(Textarea, { 'aria-label': '理由' }),
    ]),
  );
  const name = page.getByLabelText('名称');
  await name.click();
  await userEvent.keyboard('{Enter}');
  expect(submit).toHaveBeenCalledOnce();

  for (const key of ['danger', 'okDisabled', 'saving'] as const) {
    state[key] = true;
    await name.click();
    await userEvent.keyboard('{Enter}');
    state[key] = false;
  }
  await page.getByLabelText('理由').click();
  await userEvent.keyboard('{Enter}');
  expect(submit).toHaveBeenCalledOnce();
});

test('the pressed button keeps its width while it saves', async () => {
  const state = reactive({ saving: false });
  await renderDesktop(() => h(CrmDialog, { ...state, open: true, title: '导出线索' }));
  await expect.element(page.getByRole('button', { name: '关闭' })).toBeVisible();
  const button = page.getByRole('button', { name: '确认' });
  const width = () => (button.element() as HTMLElement).offsetWidth;
  const idle = width();
  state.saving = true;
  await vi.waitFor(() => {
    const { webkitTextFillColor } = getComputedStyle(button.element());
    expect(webkitTextFillColor).toBe('rgba(0, 0, 0, 0)');
  });
  expect(width()).toBe(idle);
});

test('after a question that follows at once on another the focus is back where it was', async () => {
  await renderDesktop(() => h('button', '删除'));
  const opener = page.getByRole('button', { name: '删除' });
  (opener.element() as HTMLElement).focus();
  const gone = new Promise<void>((resolve) => {
    const changes = new MutationObserver(() => {
      if (document.querySelector('.ui-modal')) return;
      changes.disconnect();
      resolve();
    });
    void ask('删除客户？').then(() => changes.observe(document.body, { childList: true }));
  });
  await page.getByRole('button', { name: '确认' }).click();
  await gone;
  const second = ask('也删除联系人？');
  await page.getByRole('button', { name: '取消' }).click();
  expect(await second).toBe(false);
  await expect.element(opener).toHaveFocus();
});

test('a stray Enter keeps what was typed', async () => {
  const dropped = askToDrop('放弃尚未保存的客户修改？');
  await expect.element(page.getByRole('button', { name: '取消' })).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  expect(await dropped).toBe(false);
});
