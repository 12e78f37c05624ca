/*
 * Runs the shared controls in a real browser with the application's styles loaded, because the
 * cases depend on computed colours, measured widths, scrolling and focus. Each test renders what
 * it needs through a render function; where a value has to come back to a control, a `ref` or
 * `reactive` object carries it from the handler to the prop. Input comes from simulated clicks and
 * keys, or from events built by hand where a special property matters. Root classes, messages and
 * fake timers live outside the rendered tree, so they are reset separately.
 */
import '@/styles/index.css';

import { afterEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-vue';
import { page, userEvent } from 'vitest/browser';
import { h, reactive, ref } from 'vue';

import { Button, Drawer, Form, FormItem, Input, InputNumber, message, Modal, Textarea } from '.';

const root = document.documentElement;
// The root element outlasts each render; without this, a class such as `compact` would change the
// sizes in the next test.
afterEach(() => {
  root.className = '';
});

test('a control follows the page: light and dark, mouse and finger; the page may overrule it', async () => {
  // Neither halfway to its next colour nor lit by a pointer that an earlier test left there.
  const still = { style: 'pointer-events: none; transition: none', type: 'primary' } as const;
  // `.own` is one class without `!important`, so the last check holds only while no `display` rule
  // of the control outranks it.
  await render(() => [h('style', '.own { display: block }'), h(Button, still, () => '保存客户')]);
  const button = page.getByRole('button', { name: '保存客户' });
  await expect.element(button).toHaveStyle({ backgroundColor: 'rgb(3, 105, 160)', height: '32px' });
  // Only the class changes, with no new render. Each assignment replaces the whole list, so
  // `compact` below is measured without `dark` and `touch`: the height goes from 32 to 44 to 28
  // pixels.
  root.className = 'dark touch';
  await expect.element(button).toHaveStyle({ backgroundColor: 'rgb(9, 117, 174)', height: '44px' });
  root.className = 'compact';
  await expect.element(button).toHaveStyle({ height: '28px' });
  button.element().classList.add('own');
  await expect.element(button).toHaveStyle({ display: 'block' });
});

test('a busy button keeps its width and its name, and drops presses', async () => {
  const state = reactive({ loading: false });
  const pressed = vi.fn();
  await render(() => h(Button, { ...state, onClick: pressed }, () => '查询客户'));
  const button = page.getByRole('button', { name: '查询客户' });
  const width = () => button.element().getBoundingClientRect().width;
  const before = width();
  state.loading = true;
  // Vue draws the change later. Measuring before the spinner is there would compare the idle
  // button with itself.
  await expect.element(page.getByRole('img', { name: '处理中' })).toBeInTheDocument();
  expect(width()).toBe(before);
  await button.click();
  expect(pressed).not.toHaveBeenCalled();
  state.loading = false;
  // The same wait again, or the next click could still meet the busy button and be dropped.
  await expect.element(page.getByRole('img', { name: '处理中' })).not.toBeInTheDocument();
  await button.click();
  expect(pressed).toHaveBeenCalledOnce();
});

test('an amount counts as it was pasted, and a text stays a text', async () => {
  const amount = ref('');
  const put = (value: string) => (amount.value = value);
  // The two renders differ in `inputmode` only: with `decimal` the currency sign and the commas
  // go, without it the text arrives unchanged.
  const field = (inputmode?: string) =>
    h(Input, { 'aria-label': '金额', inputmode, value: amount.value, 'onUpdate:value': put });
  const view = await render(() => field('decimal'));
  await page.getByRole('textbox', { name: '金额' }).fill('¥1,280,000.00');
  expect(amount.value).toBe('1280000.00');
  // Both fields bear the same label, so the first has to go before the locator can mean just one.
  await view.unmount();
  await render(() => field());
  await page.getByRole('textbox', { name: '金额' }).fill('¥1,280,000.00');
  expect(amount.value).toBe('¥1,280,000.00');
});

test('a pasted text that does not fit is told', async () => {
  await render(() => h(Textarea, { 'aria-label': '原因', maxlength: 10 }));
  const area = page.getByRole('textbox', { name: '原因' });
  const told = page.getByText(/^此处最多 10 个字符/);
  // The browser inserts nothing by itself for a dispatched paste event; what is tested is how the
  // control judges the clipboard text.
  const paste = (text: string) => {
    const clipboardData = new DataTransfer();
    clipboardData.setData('text/plain', text);
    area.element().dispatchEvent(new ClipboardEvent('paste', { clipboardData }));
  };
  await area.fill('客户的');
  // The field holds 3 characters. The pasted text has 6 and a line break that counts once, so 3 +
  // 7 = 10 just fits; counted as two, `\r\n` would make 11. The comma in the second paste brings
  // it to 11, and the message appears.
  paste('第一行\r\n第二行');
  await expect.element(told).not.toBeInTheDocument();
  paste('第一行\r\n第二行，');
  await expect.element(told).toBeVisible();
  // The message isn't part of what this test rendered, so it is cleared by hand.
  message.destroy();
});

test('a number is drawn to a whole one within its limits once it is finished', async () => {
  const told: string[] = [];
  const limits = { max: 100, min: 10, 'onUpdate:value': (value: string) => told.push(value) };
  await render(() => h(InputNumber, { 'aria-label': '条数', value: 20, ...limits }));
  const field = page.getByRole('spinbutton', { name: '条数' });
  await field.fill('');
  await userEvent.keyboard('250{Tab}');
  await expect.element(field).toHaveValue(100);
  // While typing, only numbers within the limits are reported: 2 is below 10 and stays untold, 25
  // is told, 250 is above 100 and stays untold. Leaving the field then draws it to 100.
  expect(told).toEqual(['', '25', '100']);
  await field.fill('12.5');
  await userEvent.keyboard('{Tab}');
  // 12.5 is not whole, so nothing is told until Tab rounds it; the fourth entry is the only new
  // one.
  expect(told.slice(3)).toEqual(['13']);
  await field.fill('');
  await userEvent.keyboard('{Tab}');
  // The handler only records, so the `value` prop is still 20, and an empty field falls back to
  // it.
  await expect.element(field).toHaveValue(20);
});

test('a text that grows leaves what scrolls around it where it is', async () => {
  const text = ref('第一行\n第二行\n第三行\n第四行\n第五行\n第六行');
  const area = { 'aria-label': '说明', autoSize: { maxRows: 12, minRows: 2 } };
  await render(() =>
    h('div', { 'aria-label': '抽屉', role: 'region', style: 'height: 120px; overflow: auto' }, [
      h(
        'div',
        h(Textarea, {
          ...area,
          'onUpdate:value': (typed) => (text.value = typed),
          value: text.value,
        }),
      ),
    ]),
  );
  const drawer = page.getByRole('region', { name: '抽屉' }).element();
  const field = page.getByLabelText('说明');
  await field.click();
  await userEvent.keyboard('{Control>}{End}{/Control}');
  const before = drawer.scrollTop;
  // Guards the last check: had the box never scrolled, an unchanged position of 0 would prove
  // nothing.
  expect(before).toBeGreaterThan(0);
  await userEvent.keyboard('。');
  await expect.element(field).toHaveValue(text.value);
  expect(drawer.scrollTop).toBe(before);
});

test('Tab stays in a dialog, and the focus returns to what opened it', async () => {
  const state = reactive({ open: false });
  await render(() => [
    h(Button, { onClick: () => (state.open = true) }, () => '打开'),
    h(
      Modal,
      {
        footer: null,
        open: state.open,
        'onUpdate:open': (open) => (state.open = Boolean(open)),
        title: '偏好设置',
      },
      () => h(Input, { 'aria-label': '水印文字' }),
    ),
  ]);
  await page.getByRole('button', { name: '打开' }).click();
  await expect.element(page.getByRole('dialog', { name: '偏好设置' })).toHaveFocus();
  await userEvent.keyboard('{Tab}{Tab}');
  await expect.element(page.getByLabelText('水印文字')).toHaveFocus();
  await userEvent.keyboard('{Tab}');
  // The third Tab comes round to the close button instead of moving on to the page behind.
  await expect.element(page.getByRole('button', { name: '关闭' })).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByRole('button', { name: '打开' })).toHaveFocus();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
});

test('long text in a dialog is read by keyboard', async () => {
  const text = h('p', { style: 'height: 3000px' }, '更新说明');
  await render(() => h(Modal, { open: true, title: '版本' }, () => text));
  // Looks for a focused element around the text, or the text itself, that Tab can reach; the
  // result is null while the focus is elsewhere. Each poll presses Tab once more, so the number of
  // stops before it doesn't matter.
  const tabOn = async () => {
    await userEvent.keyboard('{Tab}');
    return page.getByText('更新说明').element().closest(':focus[tabindex="0"]');
  };
  await expect.poll(tabOn).not.toBeNull();
});

test('Escape closes a dialog or a drawer, but not while an input method holds it', async () => {
  const leave = vi.fn();
  const field = (label: string) => () => h(Input, { 'aria-label': label });
  // `open` is fixed and `leave` only counts, so both stay open through the whole loop.
  await render(() => [
    h(Drawer, { onClose: leave, open: true }, field('备注')),
    h(Modal, { onCancel: leave, open: true, title: '联系人' }, field('姓名')),
  ]);
  const escape = { bubbles: true, key: 'Escape' };
  for (const [index, label] of ['备注', '姓名'].entries()) {
    const input = page.getByLabelText(label).element();
    // An Escape during composition belongs to the input method, so the count stays at `index`; the
    // plain one after it adds exactly one. The events must bubble to be heard outside the input.
    input.dispatchEvent(new KeyboardEvent('keydown', { ...escape, isComposing: true }));
    expect(leave).toHaveBeenCalledTimes(index);
    input.dispatchEvent(new KeyboardEvent('keydown', escape));
    expect(leave).toHaveBeenCalledTimes(index + 1);
  }
});

test('a double click opens a dialog, and does not close it again', async () => {
  const state = reactive({ open: false });
  const leave = vi.fn();
  await render(() => [
    h(Button, { onClick: () => (state.open = true) }, () => '版本记录'),
    h(Modal, { onCancel: leave, open: state.open, title: '版本' }),
  ]);
  // The second click may land on what the first one has just opened. No handler here sets `open`
  // back, so a wrong closing shows in `leave`, not in the dialog vanishing.
  await page.getByRole('button', { name: '版本记录' }).dblClick();
  await expect.element(page.getByRole('dialog', { name: '版本' })).toBeVisible();
  expect(leave).not.toHaveBeenCalled();
});

test('a fault that has passed with the time no longer holds the form', async () => {
  // A plain variable, not a `ref`: changing it renders nothing, so the second `validate` passes
  // only if it calls `fault` again instead of keeping the earlier answer.
  let early = true;
  const form = ref<{ validate: () => Promise<void> }>();
  const rules = { at: { fault: () => (early ? '不能晚于当前时间。' : ''), required: true } };
  await render(() => h(Form, { ref: form, rules }, () => h(FormItem, { name: 'at' })));
  await expect(form.value?.validate()).rejects.toThrow();
  early = false;
  await expect(form.value?.validate()).resolves.toBeUndefined();
});

test('a message passes by; one with the same key takes its place', async () => {
  // Has to come before the messages, so that their timers are the fake ones. Only these two
  // functions are replaced; the clock and animation frames go on as usual.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  message.error({ content: '连接已断开', key: 'net' });
  message.error({ content: '连接已恢复', key: 'net' });
  await expect.element(page.getByText('连接已恢复')).toBeVisible();
  await expect.element(page.getByText('连接已断开')).not.toBeInTheDocument();
  vi.advanceTimersByTime(3000);
  vi.useRealTimers();
  await expect.element(page.getByText('连接已恢复')).not.toBeInTheDocument();

  message.success('已保存', 60);
  // A `PointerEvent` can carry `pointerType`, which marks this click as a finger's tap; that alone
  // has to remove the message.
  const tap = new PointerEvent('click', { bubbles: true, pointerType: 'touch' });
  (await page.getByText('已保存').findElement()).dispatchEvent(tap);
  await expect.element(page.getByText('已保存')).not.toBeInTheDocument();
});
