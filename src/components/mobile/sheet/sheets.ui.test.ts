/*
 * Runs the three kinds of sheet in a real browser and checks what they share as layers: focus,
 * stacking, closing and the room the keyboard leaves. Most tests mount a page whose state owns
 * `open`; the sheet asks for a change through `update:open`, and the reasons it gives are
 * collected and compared at the end. The stack count is read as well, because a layer left behind
 * would go on counting as open after its sheet is gone.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { defineComponent, h, KeepAlive, reactive, ref } from 'vue';
import { createMemoryHistory, createRouter, RouterView } from 'vue-router';

import { openSheetCount } from '@/shell/sheet-stack';
import { button, dialog } from '@/testing/questions';

import { renderPhone } from '../render-phone';
import { MobileActionSheet, MobileConfirmSheet, MobileSheet } from '.';
import type { ActionSheetItem } from '.';

afterEach(() => vi.restoreAllMocks());

/**
 * Hits the mask only while the panel starts lower than 40 pixels from the top. A tall sheet above
 * the keyboard starts at 12 and would take the tap itself.
 */
const tapAboveTheSheet = () => userEvent.click(document.body, { position: { x: 100, y: 40 } });

/** A page whose button opens a sheet; the record tells why the sheet closed. */
function pageWithSheet(props: Record<string, unknown> = {}) {
  // The props come last, so a test can start with `open: true`. Being reactive, a later change of
  // the state draws the page again.
  const state = reactive({ open: false, reasons: [] as string[], ...props });
  const sheet = ref<InstanceType<typeof MobileSheet>>();
  const Page = defineComponent({
    setup: () => () => {
      // The record of reasons belongs to the test and must not reach the sheet as an attribute.
      const { reasons, ...sheetProps } = state;
      return [
        h('button', { onClick: () => (state.open = true) }, '打开'),
        h(
          MobileSheet,
          {
            title: '筛选',
            ...sheetProps,
            ref: sheet,
            onClose: (reason) => reasons.push(reason),
            'onUpdate:open': (open) => (state.open = open),
          },
          () => h('input', { 'aria-label': '关键词' }),
        ),
      ];
    },
  });
  return { Page, sheet, state };
}

test('a sheet takes the focus, keeps Tab inside and gives the focus back on Escape', async () => {
  const { Page, state } = pageWithSheet();
  await renderPhone(Page);
  await button('打开').click();
  await expect.element(page.getByLabelText('关键词')).toHaveFocus();
  // The field and the close button are the only two stops, so the second Tab has to wrap round to
  // the field instead of leaving for the page.
  await userEvent.keyboard('{Tab}');
  await expect.element(button('关闭')).toHaveFocus();
  await userEvent.keyboard('{Tab}');
  await expect.element(page.getByLabelText('关键词')).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await expect.element(dialog('筛选')).not.toBeInTheDocument();
  // The button had the focus when the sheet opened, so the layer remembered it as the opener.
  await expect.element(button('打开')).toHaveFocus();
  expect(state.reasons).toEqual(['escape']);
  expect(openSheetCount()).toBe(0);
});

test('a tap beside a sheet closes it', async () => {
  const { Page, state } = pageWithSheet({ open: true });
  await renderPhone(Page);
  await expect.element(dialog('筛选')).toBeVisible();
  await tapAboveTheSheet();
  await expect.element(dialog('筛选')).not.toBeInTheDocument();
  expect(state.reasons).toEqual(['mask']);
});

test('a sheet that may not be closed stays, until its owner dismisses it', async () => {
  const { Page, sheet, state } = pageWithSheet({ closable: false, open: true });
  await renderPhone(Page);
  await expect.element(button('关闭')).toBeDisabled();
  await userEvent.keyboard('{Escape}');
  await tapAboveTheSheet();
  expect(state.reasons).toEqual([]);
  // `closable` holds back the user's ways out, not the owner's: `dismiss` closes all the same and
  // reports `select`.
  sheet.value?.dismiss();
  await expect.element(dialog('筛选')).not.toBeInTheDocument();
  expect(state.reasons).toEqual(['select']);
});

test('of two sheets only the upper one closes, also when it was created first', async () => {
  const upper = ref(false);
  const { Page, state } = pageWithSheet();
  // The confirmation stands first and is created first, yet it opens last. The upper sheet must
  // therefore follow from the order of opening, not of creation.
  await renderPhone(() => [
    h(MobileConfirmSheet, {
      confirmLabel: '作废',
      open: upper.value,
      title: '作废这条记录？',
      tone: 'danger',
      'onUpdate:open': (open) => (upper.value = open),
    }),
    h(Page),
  ]);
  await button('打开').click();
  await expect.element(page.getByLabelText('关键词')).toHaveFocus();
  upper.value = true;
  // With the tone `danger` the focus starts on cancelling, so a hasty Enter destroys nothing.
  await expect.element(button('取消')).toHaveFocus();
  await button('取消').click();
  // The field inside the lower sheet was the opener of the upper one, so the focus returns there
  // and not to the page.
  await expect.element(page.getByLabelText('关键词')).toHaveFocus();
  expect(state.open).toBe(true);
});

test('a history back closes the sheet and keeps the page; a hidden page hides its sheet', async () => {
  const { Page, state } = pageWithSheet();
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [
      { path: '/', component: { render: () => h('p', '首页') } },
      { path: '/customers', component: Page },
      { path: '/leads', component: { render: () => h('p', '线索') } },
    ],
  });
  await router.push('/');
  await router.push('/customers');
  // `KeepAlive` holds the page's instance while another route is shown, so its `open` stays true
  // and the sheet can come back with it.
  const KeptPages = () =>
    h(RouterView, null, {
      default: ({ Component }: { Component: object }) => h(KeepAlive, () => h(Component)),
    });
  await renderPhone(KeptPages, [router]);

  await button('打开').click();
  await expect.element(dialog('筛选')).toBeVisible();
  // The back step is used up by the sheet: the route stays at `/customers`, and only the sheet
  // goes.
  router.back();
  await expect.element(dialog('筛选')).not.toBeInTheDocument();
  expect(state.reasons).toEqual(['back']);
  expect(router.currentRoute.value.path).toBe('/customers');

  await button('打开').click();
  await expect.element(dialog('筛选')).toBeVisible();
  // A push, unlike a back, does leave the page. The sheet is hidden and taken off the stack
  // without being closed, so the count goes from 1 to 0 and is 1 again on the return.
  await router.push('/leads');
  await expect.element(dialog('筛选')).not.toBeInTheDocument();
  expect(openSheetCount()).toBe(0);
  await router.push('/customers');
  await expect.element(dialog('筛选')).toBeVisible();
  expect(openSheetCount()).toBe(1);
});

test('sheets rise above the on-screen keyboard and stay below the upper edge', async () => {
  const viewport = window.visualViewport;
  if (!viewport) throw new Error('no visual viewport');
  // The keyboard is played by the height of the visual viewport: from 844 to 544 leaves 300 pixels
  // for it.
  const height = vi.spyOn(viewport, 'height', 'get').mockReturnValue(844);
  const { Page } = pageWithSheet({ open: true, tall: true });
  const confirming = ref(false);
  await renderPhone(() => [
    h(Page),
    h(MobileConfirmSheet, { confirmLabel: '提交', open: confirming.value, title: '提交？' }),
  ]);
  const edges = (name: string) => {
    const panel = dialog(name).element().getBoundingClientRect();
    return { bottom: Math.round(panel.bottom), top: Math.round(panel.top) };
  };
  await expect.poll(() => edges('筛选')).toEqual({ bottom: 844, top: 127 });
  height.mockReturnValue(544);
  // The mocked getter announces nothing by itself, so the event has to be sent by hand.
  viewport.dispatchEvent(new Event('resize'));
  // The panel has to shrink, not just move. It was 844 - 127 = 717 high, and moved up by 300 it
  // would start at -173; instead it ends at 544 and keeps 12 pixels free at the top.
  await expect.poll(() => edges('筛选')).toEqual({ bottom: 544, top: 12 });
  confirming.value = true;
  // A sheet opened while the keyboard is already up must respect it too: the button ends 28 pixels
  // above the edge at 544.
  await expect
    .poll(() => Math.round(button('提交').element().getBoundingClientRect().bottom))
    .toBe(516);
});

test('the focused field stays in view when the keyboard makes the page lower', async () => {
  // The 500 pixels of filler push the field out of sight once the page is only 420 high, so it is
  // visible only if the layer scrolls to it.
  const content = () => [
    h('div', { style: 'height: 500px' }),
    h('input', { 'aria-label': '理由' }),
  ];
  await renderPhone(() => h(MobileSheet, { open: true, title: '上传附件' }, content));
  const field = page.getByLabelText('理由');
  await expect.element(field).toHaveFocus();
  // Here the page itself gets lower, as in web views that resize. The layer waits 300 milliseconds
  // before it scrolls, and the assertion retries for longer than that.
  await page.viewport(390, 420);
  await expect.element(field).toBeInViewport();
});

test('an action sheet groups its actions, explains disabled ones and closes before it answers', async () => {
  // The dangerous action comes first here but has to be listed last; items without a group go to
  // the business actions.
  const items: ActionSheetItem[] = [
    { group: 'danger', key: 'delete', label: '删除客户' },
    { key: 'edit', label: '编辑资料' },
    { disabled: true, hint: '没有成交记录', key: 'renew', label: '续约' },
    { disabled: true, key: 'merge', label: '合并' },
  ];
  const open = ref(false);
  const chosen: string[] = [];
  await renderPhone(() => [
    h('button', { onClick: () => (open.value = true) }, '更多'),
    h(MobileActionSheet, {
      items,
      open: open.value,
      // Notes where the focus is at the moment of the answer. It must already be back on the
      // opener, so that whatever the handler opens next finds the right element to return to.
      onSelect: (key) => chosen.push(`${key}, focus: ${document.activeElement?.textContent}`),
      'onUpdate:open': (value) => (open.value = value),
    }),
  ]);
  await button('更多').click();
  const lists = page.getByRole('list').all();
  expect(lists.map((list) => list.element().getAttribute('aria-label'))).toEqual([
    '业务操作',
    '危险操作',
  ]);
  // `force` skips the wait for an enabled button, which would never end for a disabled action.
  await page.getByRole('button', { name: '续约' }).click({ force: true });
  await expect.element(page.getByText('续约：没有成交记录')).toBeVisible();
  // Without a hint there is no reason to show, so a general text names the action.
  await button('合并').click({ force: true });
  await expect.element(page.getByText('合并当前不可用')).toBeVisible();
  expect(chosen).toEqual([]);
  await button('删除客户').click();
  expect(chosen).toEqual(['delete, focus: 更多']);
  await expect.element(dialog('更多操作')).not.toBeInTheDocument();
});

test('a running confirmation closes by nothing; confirming leaves the closing to the owner', async () => {
  const state = reactive({ busy: false, open: true });
  const events: string[] = [];
  await renderPhone(() =>
    h(MobileConfirmSheet, {
      ...state,
      confirmLabel: '释放',
      facts: [{ label: '对象', value: '杭州云栖智能科技有限公司' }],
      title: '释放到公海？',
      onCancel: (reason) => events.push(reason),
      onConfirm: () => events.push('confirm'),
      'onUpdate:open': (open) => (state.open = open),
    }),
  );
  // Without the tone `danger` the focus starts on the confirming button.
  await expect.element(button('释放')).toHaveFocus();
  await button('释放').click();
  state.busy = true;
  await expect.element(button('取消')).toBeDisabled();
  await tapAboveTheSheet();
  await userEvent.keyboard('{Escape}');
  // Neither the tap nor Escape added anything while busy, and confirming did not close the sheet.
  expect(events).toEqual(['confirm']);
  state.busy = false;
  await expect.element(button('取消')).toBeEnabled();
  // Even when nothing runs, a tap on the mask does not close a confirmation, unlike a plain sheet;
  // Escape does.
  await tapAboveTheSheet();
  expect(state.open).toBe(true);
  await userEvent.keyboard('{Escape}');
  await expect.element(dialog('释放到公海？')).not.toBeInTheDocument();
  expect(events).toEqual(['confirm', 'escape']);
});
