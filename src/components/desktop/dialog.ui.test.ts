/*
 * Tests the dialog, the drawer and the questions of `confirm.ts` together in a real browser: when
 * Enter submits, when typed text is asked about, what stays in view and where the focus goes
 * afterwards. Reactive state plays the page around them, so a test can change props while a dialog
 * is open. Questions are found by their title, which tells the dialog's own question from one that
 * the page asks.
 */
import { createPinia, setActivePinia } from 'pinia';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { h, reactive } from 'vue';

import { Input, Textarea } from '@/components/controls';
import { holdSession } from '@/framework/session/session-fixture';

import { ask, askToDrop } from './confirm';
import CrmDialog from './CrmDialog.vue';
import CrmRecordDrawer from './CrmRecordDrawer.vue';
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

  // Each of the three has to block Enter on its own, so it is set back before the next one is
  // tried. The single submit from before is counted again only after the text area, and an extra
  // one from any of these presses would show there.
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

test('typed text is asked about once before it goes, and nothing else is', async () => {
  const state = reactive({ open: true });
  // Asks a question of its own, as a page would. Whether it appears depends on whether the user
  // has just agreed to the dialog's question.
  const close = vi.fn(async () => {
    if (await askToDrop('放弃尚未保存的商机修改？')) state.open = false;
  });
  await renderDesktop(() =>
    h(CrmDialog, { ...state, onCancel: close, title: '推进商机阶段' }, () =>
      h(Textarea, { 'aria-label': '推进说明', value: '已报价' }),
    ),
  );
  const text = page.getByLabelText('推进说明');
  const answer = (name: string, title = '放弃尚未保存的内容？') =>
    page.getByRole('dialog', { name: title }).getByRole('button', { name }).click();
  await text.fill('客户同意下周签约');
  await userEvent.keyboard('{Escape}');
  await answer('取消');
  await expect.element(text).toHaveValue('客户同意下周签约');
  expect(close).not.toHaveBeenCalled();
  // Now the user agrees, and `close` runs. Its call of `askToDrop` has to answer yes without
  // asking, as nothing here answers a second question and the text would stay in view.
  await page.getByRole('button', { name: '关闭' }).click();
  await answer('确认');
  await expect.element(text).not.toBeInTheDocument();

  state.open = true;
  await text.fill('改了又改回');
  // The text is again what the dialog opened with, so the dialog has nothing to ask about. The
  // page's own question comes instead, as nobody has agreed to anything yet.
  await text.fill('已报价');
  await userEvent.keyboard('{Escape}');
  await answer('确认', '放弃尚未保存的商机修改？');
  await expect.element(text).not.toBeInTheDocument();
});

test('text that a page keeps when its dialog closes would still go with the window, which asks', async () => {
  await renderDesktop(() =>
    h(CrmDialog, { keeps: true, open: true, title: '提交办公申请' }, () =>
      h(Textarea, { 'aria-label': '申请摘要' }),
    ),
  );
  setActivePinia(createPinia());
  holdSession('A');
  // `dispatchEvent` returns false once a listener has prevented a cancelable event, so true from
  // here means that the window would ask before it closes.
  const asks = () => !window.dispatchEvent(new Event('beforeunload', { cancelable: true }));
  expect(asks()).toBe(false);
  await page.getByLabelText('申请摘要').fill('采购两台笔记本电脑');
  expect(asks()).toBe(true);
  sessionStorage.clear();
});

test('the pressed button keeps its width while it saves', async () => {
  const state = reactive({ saving: false });
  await renderDesktop(() => h(CrmDialog, { ...state, open: true, title: '导出线索' }));
  // The width is measured only once the dialog is in view.
  await expect.element(page.getByRole('button', { name: '关闭' })).toBeVisible();
  const button = page.getByRole('button', { name: '确认' });
  const width = () => (button.element() as HTMLElement).offsetWidth;
  const idle = width();
  state.saving = true;
  // Transparent text shows that the saving look has arrived. Measured before that, the idle width
  // would only be compared with itself.
  await expect
    .poll(() => getComputedStyle(button.element()).webkitTextFillColor)
    .toBe('rgba(0, 0, 0, 0)');
  expect(width()).toBe(idle);
});

test('a long dialog keeps its buttons in the window, and shows why it cannot go on', async () => {
  const state = reactive({ fault: '', saving: false });
  await renderDesktop(() =>
    h(
      CrmDialog,
      {
        // The click leaves the dialog saving, like a request under way. The test then sets the
        // fault and ends the saving in one step, as a refused request would.
        onSubmit: () => (state.saving = true),
        open: true,
        saving: state.saving,
        title: '回款计划',
      },
      () => [
        state.fault && h('p', { role: 'alert' }, state.fault),
        h('div', { style: 'height: 2000px' }),
        h(Input, { 'aria-label': '备注' }),
      ],
    ),
  );
  const button = page.getByRole('button', { name: '确认' });
  await expect.element(button).toBeInViewport();
  // The field stands below 2000 pixels of content, so it is in view only if that content has
  // scrolled down. The alert that comes later stands at the very top and needs the way back.
  await expect.element(page.getByLabelText('备注')).toBeInViewport();
  await button.click();
  Object.assign(state, { fault: '合同已变更。', saving: false });
  await expect.element(page.getByRole('alert')).toBeInViewport();
  await expect.element(button).toBeInViewport();
});

test('after a question that follows at once on another the focus is back where it was', async () => {
  await renderDesktop(() => h('button', '删除'));
  const opener = page.getByRole('button', { name: '删除' });
  (opener.element() as HTMLElement).focus();
  // Resolves when the first box has left the document, without waiting for the animation frame in
  // which `ask` counts its question as over. A second question that comes before that frame finds
  // the count at 1, so it does not remember a new opener and the button stays the place to return
  // to.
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

test('a row that goes with the answer hands the focus to the next one', async () => {
  const rows = reactive(['报价提醒', '回访提醒']);
  const ignore = async (row: string) => {
    // The row is looked up after the answer, as the list may have changed while the question was
    // open. Its button goes with it, so the focus cannot return to where it was.
    if (await ask(`忽略${row}？`)) rows.splice(rows.indexOf(row), 1);
  };
  await renderDesktop(() =>
    h(
      'section',
      rows.map((row) =>
        h('article', { key: row }, [h('button', { onClick: () => ignore(row) }, row)]),
      ),
    ),
  );
  await page.getByRole('button', { name: '报价提醒' }).click();
  await page.getByRole('button', { name: '确认' }).click();
  await expect.element(page.getByRole('button', { name: '回访提醒' })).toHaveFocus();
});

test('after a question that nothing on the page asked, Escape reaches the open drawer', async () => {
  const leave = vi.fn();
  await renderDesktop(() =>
    h('div', [
      h('main', { tabindex: -1 }),
      h(CrmRecordDrawer, { onClose: leave, open: true, title: '线索详情' }, () => '资料'),
    ]),
  );
  const drawer = page.getByRole('dialog', { name: '线索详情' });
  await expect.element(drawer).toHaveFocus();
  // With the focus on nothing, the question has no opener to return to. The drawer has to get it,
  // not the focusable `main` beside it.
  (drawer.element() as HTMLElement).blur();
  const answer = ask('清空筛选条件？');
  await page.getByRole('button', { name: '确认' }).click();
  await answer;
  await expect.element(drawer).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  expect(leave).toHaveBeenCalledOnce();
});

test('a stray Enter keeps what was typed', async () => {
  const dropped = askToDrop('放弃尚未保存的客户修改？');
  // The question appears a little after the call, so Enter has to wait until the button that keeps
  // the text has the focus.
  await expect.element(page.getByRole('button', { name: '取消' })).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  expect(await dropped).toBe(false);
});
