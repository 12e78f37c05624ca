/*
 * Runs the form in a browser against a scripted server, from field errors to unknown outcomes,
 * conflicts and lost answers. Some tests render a page of two fields through openForm and act as a
 * user would; others call useMobileForm directly and read the alert and the model. Failures are
 * plain thrown objects, and the ids or texts recorded by submit show what was really sent.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { defineComponent, h, reactive } from 'vue';

import { RecordClosed } from '@/api/failures/write-outcome';
import { Input } from '@/components/controls';
import { button } from '@/testing/questions';

import { renderPhone } from '../render-phone';
import {
  fieldRule,
  MobileFormField,
  MobileFormFields,
  MobileFormSection,
  MobileFormShell,
  useMobileForm,
} from '.';
import type { MobileFormOptions } from '.';

/**
 * Locators search the page anew at each use, so they can be made before anything is rendered.
 */
const name = page.getByRole('textbox', { name: '客户名称' });
const owner = page.getByRole('textbox', { name: '负责人' });
const alert = page.getByRole('alert');

/** A form of two fields; the server answers with the given outcomes in turn. */
async function openForm(answers: unknown[], options: Partial<MobileFormOptions> = {}) {
  const model = reactive({ name: '杭州云栖', owner: '林若溪' });
  const sent: string[] = [];
  const submit = vi.fn(async ({ requestId }: { requestId: string }) => {
    // Recorded before the outcome is known, so failed attempts count too.
    sent.push(requestId);
    // Each answer is a failure to throw; once the list is used up, submit succeeds.
    const answer = answers.shift();
    if (answer) throw answer;
  });
  const Page = defineComponent({
    setup() {
      const form = useMobileForm({
        // The server also knows fields that this form does not show.
        fields: { name: { label: '客户名称' }, owner: { label: '负责人' } },
        formName: 'customer',
        kind: 'create',
        model,
        subject: () => '新增客户',
        submit,
        // The options are spread after this, so a test can put its own verify in its place.
        verify: async () => 'not-saved',
        ...options,
      });
      const field = (key: 'name' | 'owner', label: string) =>
        h(MobileFormField, { label, name: key }, () =>
          h(Input, {
            value: model[key],
            'onUpdate:value': (value: string) => (model[key] = value),
          }),
        );
      // The faults read the model when the check runs, so the rules need not be rebuilt after
      // typing.
      const rules = {
        name: fieldRule(() => (model.name ? '' : '客户名称必填。'), true),
        owner: fieldRule(() => (model.owner ? '' : '负责人必填。'), true),
      };
      return () =>
        h(MobileFormShell, { form, title: '新增客户' }, () =>
          h(MobileFormFields, { rules }, () =>
            h(MobileFormSection, { title: '基础资料' }, () => [
              field('name', '客户名称'),
              field('owner', '负责人'),
            ]),
          ),
        );
    },
  });
  await renderPhone(Page);
  return { model, sent, submit };
}

test('an empty required field is listed with a link that leads to it; Enter never submits', async () => {
  const { sent } = await openForm([]);
  await name.fill('');
  await button('保存').click();
  await expect.element(alert.first()).toHaveTextContent('有 1 项资料需要修改，请按提示更正。');
  await expect.element(name).toHaveFocus();
  await name.fill('宁波澄海');
  // The new value differs from the refused one, which removes the only error and with it the
  // summary.
  await expect.element(page.getByText('有 1 项资料需要修改')).not.toBeInTheDocument();
  await userEvent.keyboard('{Enter}');
  await expect.element(owner).toHaveFocus();
  // Owner is the last field, so this Enter has nowhere to go and takes the focus away.
  await userEvent.keyboard('{Enter}');
  await expect.element(owner).not.toHaveFocus();
  expect(sent).toEqual([]);
  const save = button('保存').element() as HTMLButtonElement;
  // Two native clicks in one task leave no time to render a disabled button in between, so the
  // form itself must ignore the second.
  save.click();
  save.click();
  await expect.element(button('保存')).toBeEnabled();
  expect(sent).toHaveLength(1);
});

test('errors of the server stand in the order of the form and go once corrected', async () => {
  const fieldErrors = [
    { field: 'owner', message: '负责人已离职。' },
    { field: 'taxNumber', message: '税号已被使用。' },
    { field: 'name', message: '客户名称已存在。' },
  ];
  await openForm([{ fieldErrors, status: 422, traceId: 'trace-0001' }]);
  await button('保存').click();
  // Three errors came, but taxNumber is no field of this form: it is shown as detail and not
  // counted.
  await expect.element(page.getByText('有 2 项资料需要修改，请按提示更正。')).toBeVisible();
  await expect.element(page.getByText('诊断编号：trace-0001')).toBeVisible();
  await expect.element(page.getByText('税号已被使用。')).toBeVisible();
  await expect.element(name).toHaveFocus();
  const links = page.getByRole('link').elements();
  // The server named owner first; the links follow the order of the fields option instead.
  expect(links.map((link) => link.textContent?.trim())).toEqual([
    '客户名称：客户名称已存在。',
    '负责人：负责人已离职。',
  ]);
  await page.getByRole('link', { name: '负责人' }).click();
  await expect.element(owner).toHaveFocus();
  await owner.fill('陈思远');
  await expect.element(page.getByText('有 1 项资料需要修改，请按提示更正。')).toBeVisible();
  await expect.element(page.getByText('负责人已离职。')).not.toBeInTheDocument();
  // Correcting the last listed field also removes the tax number message, which no field here
  // could correct.
  await name.fill('宁波澄海');
  await expect.element(page.getByText('税号已被使用。')).not.toBeInTheDocument();
});

test('an unknown outcome locks the form until it is verified; resending keeps the id', async () => {
  const verify = vi.fn<MobileFormOptions['verify']>(async () => 'not-saved');
  // The first verification fails as well, so the outcome stays unknown and the form has to offer
  // the check again.
  verify.mockRejectedValueOnce({ code: 'ERR_NETWORK' });
  const { sent, submit } = await openForm([{ code: 'ECONNABORTED' }], { verify });
  await button('保存').click();
  await expect.element(alert).toHaveTextContent('结果未知，请先刷新核对，不要重复提交。');
  await expect.element(button('保存')).toBeDisabled();
  expect(name.element().closest('[inert]')).not.toBeNull();

  await button('刷新核对').click();
  await expect.poll(() => verify.mock.calls.length).toBe(1);
  await expect.element(alert).toHaveTextContent('结果未知');
  await button('刷新核对').click();
  await expect.element(page.getByText('已核对：修改没有保存。')).toBeVisible();
  // The answer 'not-saved' has ruled out an earlier write, so changed text may now go out under
  // the same request id.
  await name.fill('宁波澄海');
  await button('重新提交').click();
  await expect.poll(() => submit.mock.calls.length).toBe(2);
  expect(verify).toHaveBeenLastCalledWith({ requestId: sent[0] });
  expect(sent[1]).toBe(sent[0]);
  await expect.element(button('保存')).toBeEnabled();
});

const isOpen = { subject: () => '编辑客户' };

test.each([
  ['succeeds', true, '资料已被他人修改，已为您刷新，请核对后再保存。', '停用'],
  ['fails', false, '记录资料或业务状态不满足当前操作条件，请刷新核对后再操作。', '启用'],
])('after a conflict whose re-read %s the typed text stays', async (_, reads, text, status) => {
  const model = reactive({ name: '旧名称', status: '启用' });
  const form = useMobileForm({
    ...isOpen,
    fields: { name: { label: '客户名称' } },
    model,
    // A colleague changed both members. The typed name is put back over theirs, while the
    // untouched status takes the new value.
    onConflict() {
      if (!reads) throw new Error('no answer');
      Object.assign(model, { name: '同事的名称', status: '停用' });
    },
    submit: async () => Promise.reject({ status: 409 }),
    verify: async () => 'saved',
  });
  model.name = '新名称';
  await form.save();
  expect(form.alert.value?.message).toBe(text);
  expect(form.alert.value?.detail ?? '').toBe(
    reads ? '“客户名称”也已被修改，您填写的内容已保留。' : '',
  );
  expect(model).toEqual({ name: '新名称', status });
  expect(form.isDirty()).toBe(true);
  // After a successful re-read the colleague's name counts as the unchanged state; after a failed
  // one the old name still does.
  form.registration.discard();
  expect(model.name).toBe(reads ? '同事的名称' : '旧名称');
});

/**
 * Nests code and status under response, unlike the bare objects with a status thrown elsewhere in
 * these tests.
 */
const refusal = (code: string, status: number) => ({ response: { data: { code }, status } });

test.each([
  ['has another owner by now', '这条记录现在已不能修改，您填写的内容没有保存。'],
  ['is out of sight by now', '这条记录现在已不能修改，您填写的内容没有保存。'],
  ['is still his', '您没有执行该操作的权限，如需开通请联系租户管理员。'],
])('who may not change a record that %s is told so', async (owned, text) => {
  const gone = owned === 'is out of sight by now';
  const model = reactive({ name: '旧名称' });
  const form = useMobileForm({
    ...isOpen,
    fields: { name: { label: '客户名称' } },
    model,
    // In the third case this resolves without touching the model: the record is still open, so the
    // refusal is reported as a missing permission.
    onConflict() {
      if (gone) throw refusal('RECORD_NOT_FOUND', 404);
      if (owned !== 'is still his') throw new RecordClosed();
    },
    submit: async () =>
      Promise.reject(gone ? refusal('RECORD_NOT_FOUND', 404) : refusal('FORBIDDEN', 403)),
    verify: async () => 'saved',
  });
  model.name = '新名称';
  await form.save();
  expect([form.alert.value?.message, model.name]).toEqual([text, '新名称']);
});

// The columns are the case, its options, the writes that submit should record and the final alert.
// The amending case lists one write because its second goes through amend.submit, which records
// nothing.
test.each<[string, Partial<MobileFormOptions>, string, string]>([
  ['an edit goes out on the new state', { kind: 'edit' }, '保存 甲, 保存 乙', ''],
  [
    'a creation changes what it created',
    { amend: { fields: ['name'], submit: async () => undefined }, kind: 'create' },
    '保存 甲',
    '',
  ],
  [
    'any other text waits for a record of its own',
    { kind: 'create' },
    '保存 甲',
    '先前提交的内容已保存，之后修改的“名称”还没有保存。',
  ],
])('saved but answered 503, then changed: %s', async (_, options, writes, text) => {
  const model = reactive({ name: '甲' });
  const sent: string[] = [];
  const onSaved = vi.fn();
  const form = useMobileForm({
    ...isOpen,
    ...options,
    fields: { name: { label: '名称' } },
    model,
    // Puts back the text that the first try saved; 乙 survives only because the form restores what
    // was typed after the re-read.
    onConflict: () => Object.assign(model, { name: '甲' }),
    onSaved,
    submit: async () => {
      sent.push(`保存 ${model.name}`);
      // The text is recorded and then the first try fails, as if the server had saved 甲 and lost
      // the answer.
      if (sent.length === 1) throw { status: 503 };
    },
    verify: async () => 'saved',
  });
  await form.save();
  // A 503 leaves the form open for typing. The doubt is settled at the next save, when verify
  // reports that 甲 was saved.
  expect(form.locked.value).toBe(false);
  model.name = '乙';
  await form.save();
  expect([sent.join(', '), form.alert.value?.message ?? '']).toEqual([writes, text]);
  expect(model.name).toBe('乙');
  // In the third case 乙 is still unsaved, so the form must not report itself as done.
  expect(onSaved).toHaveBeenCalledTimes(text ? 0 : 1);
});

test('what a tap on save came to is seen from the end of a long form', async () => {
  await openForm([{ status: 403 }]);
  const form = button('保存').element().closest<HTMLElement>('.crm-m');
  // A low scrolling box, moved to its end, puts the top of the form out of sight before the tap.
  form?.style.setProperty('height', '300px');
  form?.style.setProperty('overflow', 'auto');
  form?.scrollTo(0, form.scrollHeight);
  await button('保存').click();
  await expect.element(alert).toBeInViewport({ ratio: 1 });
});

test('offline nothing is sent; a broken random source neither', async () => {
  const online = vi.fn(() => false);
  const { sent } = await openForm([], { online });
  await button('保存').click();
  await expect.element(alert).toHaveTextContent('无法连接服务器，请检查网络后重试。');
  // Back online, the second tap gets past the connection check and reaches the making of the
  // request id.
  online.mockReturnValue(true);
  const random = vi.spyOn(crypto, 'getRandomValues').mockImplementation(() => {
    throw new Error('no source');
  });
  // Both sources of randomness fail, so it does not matter which of them the id is made from.
  vi.spyOn(crypto, 'randomUUID').mockImplementation(() => {
    throw new Error('no source');
  });
  await button('保存').click();
  await expect.element(alert).toHaveTextContent('当前浏览器无法安全提交');
  random.mockRestore();
  vi.restoreAllMocks();
  // The id is made before submit is called, so without one nothing goes out.
  expect(sent).toEqual([]);
});
