/*
 * Tests the record drawer in a browser, mostly on one shared page: a field outside the work area,
 * a main with the button that opens the drawer, a form in the drawer and a second dialog. The
 * tests change the reactive state to play the part of the page, and then check where the focus is,
 * what was submitted and whether closing was asked for. Tests that need other content in the
 * drawer render their own page.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-vue';
import { page, userEvent } from 'vitest/browser';
import { h, nextTick, reactive } from 'vue';
import type { FunctionalComponent } from 'vue';

import '@/styles/index.css';

import { askToDrop } from './confirm';
import CrmDialog from './CrmDialog.vue';
import CrmField from './CrmField.vue';
import CrmForm from './CrmForm.vue';
import CrmRecordDrawer from './CrmRecordDrawer.vue';
import { moveByRow } from './table/row-keys';

beforeEach(() => page.viewport(1000, 700));

/**
 * The form begins with a read-only input, which must be passed over when the first field is looked
 * for, so 名称 is the one expected to have the focus. That input is there only under the title 编辑客户.
 */
async function showPage(areaWidth = 900) {
  const state = reactive({
    choosing: false,
    draft: true,
    open: false,
    ready: true,
    saving: false,
    title: '编辑客户',
  });
  // Without preventDefault a submit would navigate the test page away.
  const submitted = vi.fn((event: Event) => event.preventDefault());
  // The drawer only asks to close; the page decides. A test may put another answer in place of
  // this one.
  const closed = vi.fn<() => void>(() => (state.open = false));
  await render(() => [
    h('input', { 'aria-label': '侧边栏搜索' }),
    h(CrmDialog, { open: state.choosing, title: '选择产品' }, () =>
      h('input', { 'aria-label': '搜索产品' }),
    ),
    h('main', { style: { height: '500px', marginLeft: '60px', width: `${areaWidth}px` } }, [
      h('button', { onClick: () => (state.open = true) }, '编辑'),
      h(CrmRecordDrawer, { ...state, onClose: closed }, () =>
        h('form', { onSubmit: submitted }, [
          h('input', { 'aria-label': '编号', readonly: true }),
          state.title === '编辑客户' && h('input', { 'aria-label': '名称' }),
          h('input', { 'aria-label': '备注' }),
          state.draft &&
            h('button', { onClick: () => (state.draft = false), type: 'button' }, '放弃草稿'),
          h('button', { type: 'submit' }, '提交'),
        ]),
      ),
    ]),
  ]);
  const opener = page.getByRole('button', { name: '编辑' });
  return { closed, name: page.getByLabelText('名称'), opener, state, submitted };
}

const saveKey = '{Control>}s{/Control}';

test('it covers the work area only and hands the focus over and back', async () => {
  const { name, opener, state } = await showPage(500);
  // While the content is not ready there is no field to lead to, so the drawer itself holds the
  // focus until the flag turns.
  state.ready = false;
  await opener.click();
  const drawer = page.getByRole('dialog', { name: '编辑客户' });
  await expect.element(drawer).toHaveFocus();
  state.ready = true;
  await expect.element(name).toHaveFocus();
  const place = () => {
    const { left, width } = drawer.element().getBoundingClientRect();
    return [Math.round(left), Math.round(width)];
  };
  // Polled because the place is measured after the next tick and once more after 220 ms. The main
  // starts at its margin of 60 and is 500 wide.
  await expect.poll(place).toEqual([60, 500]);
  // The page below it is out of reach, the frame around it is not.
  const inert = (item: typeof opener) => item.element().closest('[inert]');
  expect(inert(opener)).not.toBeNull();
  expect(inert(page.getByLabelText('侧边栏搜索'))).toBeNull();

  // The new title also removes the field that has the focus. The drawer has to take it over, or
  // the Escape below would not reach it.
  state.title = '查看客户';
  await expect.element(page.getByRole('dialog', { name: '查看客户' })).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await expect.element(opener).toHaveFocus();
});

test('closed by the answer to a question, it hands the focus back to what opened it', async () => {
  const { closed, name, opener, state } = await showPage();
  // Closing now waits for the answer: the drawer stays open under the question, and only a yes
  // sets open to false.
  closed.mockImplementation(() => void askToDrop('放弃？').then((drops) => (state.open = !drops)));
  await opener.click();
  await name.fill('新客户');
  await userEvent.keyboard('{Escape}');
  await page.getByRole('button', { name: '确认' }).click();
  await expect.element(opener).toHaveFocus();
});

test('a double click on what opens it leaves it open', async () => {
  const { closed, name, opener } = await showPage(500);
  // The first click opens the drawer over the button, so the second may land on what now covers it
  // and must not count as a wish to close.
  await opener.dblClick();
  await expect.element(name).toHaveFocus();
  expect(closed).not.toHaveBeenCalled();
});

test('a button that goes with what it settled leaves the focus in the drawer', async () => {
  const { closed, opener } = await showPage();
  await opener.click();
  const drawer = page.getByRole('dialog', { name: '编辑客户' });
  // The click removes the clicked button itself, and with it the element that had the focus.
  await drawer.getByRole('button', { name: '放弃草稿' }).click();
  await expect.element(drawer).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  expect(closed).toHaveBeenCalledOnce();
});

test('the save key presses the submit button once', async () => {
  const { name, opener, submitted } = await showPage();
  // Nothing is open yet, so this press must do nothing. The check after the press with Shift
  // covers both.
  await userEvent.keyboard(saveKey);
  await opener.click();
  await expect.element(name).toHaveFocus();
  await userEvent.keyboard('{Control>}{Shift>}s{/Shift}{/Control}');
  expect(submitted).not.toHaveBeenCalled();
  // The key is held for three keydown events. The later ones are repeats, which are kept from the
  // browser but do not press the button again.
  await userEvent.keyboard('{Control>}{s>3/}{/Control}');
  expect(submitted).toHaveBeenCalledOnce();

  // A field outside the drawer is neither in the panel nor the body, so the key is left alone
  // there and the count stays at one.
  (page.getByLabelText('侧边栏搜索').element() as HTMLElement).focus();
  await userEvent.keyboard(saveKey);
  expect(submitted).toHaveBeenCalledOnce();
});

test('a user who types already is not moved to the first field', async () => {
  const { name, opener, state } = await showPage();
  state.ready = false;
  await opener.click();
  await expect.element(page.getByRole('dialog', { name: '编辑客户' })).toHaveFocus();
  const note = page.getByLabelText('备注');
  await note.click();
  // Getting ready would normally move the focus to 名称. The text below must land whole in 备注, with
  // none of it in the first field.
  state.ready = true;
  await userEvent.keyboard('周五上午十点回电');
  await expect.element(note).toHaveValue('周五上午十点回电');
  await expect.element(name).toHaveValue('');
});

test('a dialog that opens with the end of what was read for it has the focus', async () => {
  const { name, opener, state } = await showPage();
  await opener.click();
  await expect.element(name).toHaveFocus();
  // With the focus on the body nobody is typing, so the drawer is free to claim it when it gets
  // ready again.
  (name.element() as HTMLElement).blur();
  state.ready = false;
  // Lets the drawer see that it is not ready. Set to false and back to true in one tick, the flag
  // would show no change.
  await nextTick();
  // Both in one update, so drawer and dialog compete for the focus; the dialog on top has to win.
  Object.assign(state, { choosing: true, ready: true });
  const search = page.getByLabelText('搜索产品');
  await expect.element(search).toHaveFocus();

  // An action on a row opens both at once.
  Object.assign(state, { choosing: false, open: false });
  // The dialog has to be gone first, or opening it again would not be a fresh start.
  await expect.element(search).not.toBeInTheDocument();
  Object.assign(state, { choosing: true, open: true });
  await expect.element(page.getByRole('dialog', { name: '编辑客户' })).toBeVisible();
  // Typed at whatever has the focus, so the value shows where the keys really went.
  await userEvent.keyboard('测头');
  await expect.element(search).toHaveValue('测头');
});

test('whatever form is sent from it, what is wrong there has the focus', async () => {
  const state = reactive({ fault: '' });
  // The fault is set while the submit event runs, so the field shows it only after the next
  // render. The focus must wait for that, and then pass over 名称, which has no fault.
  const send = (event: Event) => {
    event.preventDefault();
    state.fault = '请填写键。';
  };
  await render(() =>
    h('main', { style: { height: '500px' } }, [
      h(CrmRecordDrawer, { open: true, title: '字段' }, () =>
        h('form', { onSubmit: send }, [
          h('input', { 'aria-label': '名称' }),
          h(CrmField, { error: state.fault, label: '键' }, () => h('input')),
          h('button', { type: 'submit' }, '保存草稿'),
        ]),
      ),
    ]),
  );
  await page.getByRole('button', { name: '保存草稿' }).click();
  await expect.element(page.getByLabelText('键')).toHaveFocus();
});

test('Tab stays in the drawer, also from a table at its end', async () => {
  const row = h('tr', [h('td', [h('button', '下载'), h('button', '删除')])]);
  await render(() =>
    h('main', { style: { height: '500px' } }, [
      h(CrmRecordDrawer, { open: true, title: '附件' }, () =>
        h('table', { onKeydown: moveByRow }, [h('tbody', [row])]),
      ),
    ]),
  );
  await expect.element(page.getByRole('dialog', { name: '附件' })).toHaveFocus();
  (page.getByRole('button', { name: '下载' }).element() as HTMLElement).focus();
  // The other button in the row comes next in the document, yet the close button is expected: Tab
  // leaves the row as a whole and comes round within the drawer.
  await userEvent.keyboard('{Tab}');
  await expect.element(page.getByRole('button', { name: '关闭' })).toHaveFocus();
});

test('what is typed at the end of a long form does not go on behind its buttons', async () => {
  await render(() =>
    h('main', { style: { height: '500px' } }, [
      h(CrmRecordDrawer, { open: true, title: '工资单' }, () =>
        h('div', { class: 'crm-section' }, [
          h(CrmForm, { saving: false }, () => [
            h('div', { style: { height: '330px' } }),
            h('textarea', { 'aria-label': '说明', rows: 5 }),
          ]),
        ]),
      ),
    ]),
  );
  const note = page.getByLabelText('说明');
  const save = page.getByRole('button', { name: '保存' });
  const top = () => save.element().getBoundingClientRect().top;
  // Makes sure of the starting point: the filler of 330 px pushes the end of the text area below
  // the top edge of the save button.
  expect(note.element().getBoundingClientRect().bottom).toBeGreaterThan(top());
  (note.element() as HTMLElement).focus();
  // Four line breaks make five lines, enough to fill the five rows and bring the caret to the
  // covered end.
  await userEvent.keyboard('一{Enter}二{Enter}三{Enter}四{Enter}五');
  await expect.poll(() => note.element().getBoundingClientRect().bottom).toBeLessThan(top() + 12);
});

test('while it saves, only its close button asks to close', async () => {
  const { closed, name, opener, state, submitted } = await showPage();
  await opener.click();
  await expect.element(name).toHaveFocus();
  state.saving = true;
  // Both keys go to a focused field in the drawer, so it is the saving flag alone that holds them
  // back.
  await userEvent.keyboard(`{Escape}${saveKey}`);
  document.querySelector<HTMLElement>('.ui-drawer__mask')?.click();
  expect(submitted).not.toHaveBeenCalled();
  expect(closed).not.toHaveBeenCalled();
  await page.getByRole('button', { name: '关闭' }).click();
  expect(closed).toHaveBeenCalledOnce();
});

test('it keeps its look while it closes, though its record is gone by then', async () => {
  const state = reactive<{ record?: { name: string } }>({ record: { name: '杭州云杉' } });
  const warned = vi.spyOn(console, 'warn');
  // A part with a slot draws itself anew when the record goes.
  const Part: FunctionalComponent = (_, { slots }) => slots.default?.();
  await render(() =>
    h('main', [
      h(CrmRecordDrawer, { open: Boolean(state.record), title: '客户' }, () => [
        h('input', { 'aria-label': '备注' }),
        h(Part, null, { default: () => (state.record as { name: string }).name }),
      ]),
    ]),
  );
  await page.getByLabelText('备注').fill('周五回电');
  // One change closes the drawer and takes away what its slot reads. Run again, the slot would
  // read a name from undefined and throw, which Vue would report as a warning.
  state.record = undefined;
  // While it closes, the drawer is found inside an inert element, out of reach of keys and
  // pointer.
  await expect.poll(() => document.querySelector('[inert] .crm-drawer')).not.toBeNull();
  const picture = document.querySelector('[inert] .crm-drawer');
  expect(picture?.textContent).toContain('杭州云杉');
  // What was typed is in the input's value and not in the text, so it needs a check of its own.
  expect(picture?.querySelector('input')?.value).toBe('周五回电');
  await expect.poll(() => document.querySelector('.crm-drawer')).toBeNull();
  expect(warned).not.toHaveBeenCalled();
});
