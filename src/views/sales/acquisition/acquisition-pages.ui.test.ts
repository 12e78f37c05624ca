/*
 * Drives the desktop pages of sources and imports and the phone page of submissions in a browser,
 * as a user would, and compares what they show with what the gateway has stored. A test opens its
 * page with openPage, then reaches behind it: gateway.part gives the stored records, which can be
 * changed as if by a colleague, and gateway.fail spoils an answer. Such a step has to come after
 * the page has loaded what it should hold as outdated, and before the click that is to meet the
 * change. So the order of lines within a test matters, and so do the waits between them.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';

import { staff } from '@gateway/core/people';
import { importBook } from '@gateway/services/acquisition/import-book';
import { sourceBook } from '@gateway/services/acquisition/source-book';
import { seedId } from '@gateway/core/seed';

import { openPage } from '@/testing/open-page';
import { act, button, choose, dialog, field, row } from '@/testing/questions';

import ImportsPage from './ImportsPage.vue';
import InboundMobile from './mobile/InboundMobile.vue';
import SourcesPage from './SourcesPage.vue';

/**
 * Signs in on each page below; its tenantId also picks the stored records that belong to the page.
 */
const user = staff.tenantAdmin;

// The first save is refused because the record changed while the dialog was open. The dialog then
// takes over the colleague's limit, keeps the typed name, and the second save stores both.
test('a source that a colleague changed is saved on top of the change', async () => {
  const { gateway } = await openPage(SourcesPage, { path: '/sales/inbound-sources', user });
  const sources = gateway.part(sourceBook);
  const stored = sources.ofTenant(user.tenantId).find(({ source }) => source.enabled);
  if (!stored) throw new Error('No source to work with');
  const { source } = stored;
  await act(source.name, '编辑');
  await field('接入名称').fill('官网咨询');
  // Changed after the dialog was opened, and in a field that the user leaves alone. That way the
  // result tells the two edits apart: 77 can only come from the store, the name only from the
  // form.
  source.dailyLimit = 77;
  sources.touch(stored);
  await button('保存').click();
  const form = dialog('编辑留资接入');
  await expect.element(form.getByText(/^资料已被他人修改。/)).toBeVisible();
  await expect.element(field('每日新提交限额（北京时间自然日）')).toHaveValue(77);
  await expect.element(field('接入名称')).toHaveValue('官网咨询');
  await button('保存').click();
  await expect.element(row('官网咨询')).toBeVisible();
  expect(source).toMatchObject({ dailyLimit: 77, name: '官网咨询' });
});

// Losing the answer leaves the source stored but the page unaware of it. The check that follows
// has two outcomes: the record is as typed and the dialog closes, or it differs by now and the
// dialog stays to say so.
test('a new source whose answer got lost is found, or shown as it stands by now', async () => {
  const { gateway } = await openPage(SourcesPage, { path: '/sales/inbound-sources', user });
  const sources = gateway.part(sourceBook);
  // Fills in the form and ends with the outcome unknown, which is when the button for checking
  // appears.
  const create = async (code: string, name: string) => {
    await button('新增').click();
    await field('接入编号（保存后不可更改）').fill(code);
    await field('接入名称').fill(name);
    await choose('负责人', '林若溪');
    await choose('接入身份（具有有效租户用户声明）', '周明哲');
    // The two codes are divided by a full-width comma, so the form has to accept that one as well.
    await field('允许的表单编号（逗号分隔）').fill('booth，talk');
    // Set only now, right before saving. The pattern ends with the path of the list, so a POST to
    // a longer path, such as one ending in "actions", does not match.
    gateway.fail({ kind: 'lose-answer', method: 'POST', path: /inbound-sources$/ });
    await button('保存').click();
    await expect.element(button('刷新核对')).toBeVisible();
  };
  await create('expo.spring', '春季展会');
  await button('刷新核对').click();
  await expect.element(dialog()).not.toBeInTheDocument();
  await expect.element(row('春季展会')).toBeVisible();

  // The second round needs another code, since the first one is taken by now.
  await create('expo.autumn', '秋季展会');
  const stored = sources.ofTenant(user.tenantId).find(({ source }) => source.name === '秋季展会');
  if (!stored) throw new Error('Not saved');
  // The code still matches but the name is no longer the typed one, so the check cannot take the
  // record for the result of this save.
  stored.source.name = '秋季工博会';
  sources.touch(stored);
  await button('刷新核对').click();
  await expect.element(dialog().getByText(/已有编号为“expo.autumn”的接入/)).toBeVisible();
  await expect.element(row('秋季工博会')).toBeInTheDocument();
});

// The switch was carried out and only its answer was lost. The check must recognise that from the
// stored record and close the dialog, without sending the step again.
test('a source that was switched off although the answer got lost is not switched on again', async () => {
  const { gateway } = await openPage(SourcesPage, { path: '/sales/inbound-sources', user });
  const source = gateway
    .part(sourceBook)
    .ofTenant(user.tenantId)
    .map((stored) => stored.source)
    .find(({ enabled }) => enabled);
  if (!source) throw new Error('No source to work with');
  await act(source.name, '停用');
  await field('操作依据').fill('展会已结束');
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: /actions$/ });
  await button('确认').click();
  await button('刷新核对').click();
  await expect.element(dialog()).not.toBeInTheDocument();
  await expect.element(row(source.name).getByText('已停用', { exact: true })).toBeVisible();
  // Read from the store, because a row that merely looks right would not prove that nothing was
  // sent twice.
  expect(source.enabled).toBe(false);
});

// The row still offers "停用" although the source is off already. The step must be turned down
// before its dialog opens, and the row must catch up.
test('a source that a colleague switched off is not switched on by "停用"', async () => {
  const { gateway } = await openPage(SourcesPage, { path: '/sales/inbound-sources', user });
  const sources = gateway.part(sourceBook);
  const stored = sources.ofTenant(user.tenantId).find(({ source }) => source.enabled);
  if (!stored) throw new Error('No source to work with');
  // Waits until the row is drawn as enabled. If the store changed sooner, the page could load the
  // new state and there would be no outdated row to click.
  await expect.element(row(stored.source.name).getByText('已启用', { exact: true })).toBeVisible();
  stored.source.enabled = false;
  sources.touch(stored);
  await act(stored.source.name, '停用');
  await expect.element(page.getByText('权限或状态已变更，请刷新。').first()).toBeVisible();
  await expect.element(row(stored.source.name).getByText('已停用', { exact: true })).toBeVisible();
  await expect.element(dialog()).not.toBeInTheDocument();
});

// The batch is run between opening the dialog and confirming it, so the confirmation comes too
// late.
test('an import that a colleague has run says so, in its dialog and in its row', async () => {
  const path = '/sales/lead-imports';
  const { gateway } = await openPage(ImportsPage, { path, user });
  const imports = gateway.part(importBook);
  // Added straight to the store with a single row, so its progress reads "0 / 1" before the run
  // and "1 / 1" after it. The tests finds its row by that text.
  const batch = imports.add(user, {
    name: '展会名单',
    ownerUserId: user.id,
    rows: [{ rowNumber: 2, values: { name: '展会需求' } }],
    uploadKey: 'expo',
  });
  // The page has loaded its list before the batch existed and needs to be told to load it again.
  await button('刷新').click();
  await act('0 / 1', '确认执行（最多100行）');
  await field('操作依据').fill('核对无误');
  imports.run(batch, user);
  await button('确认').click();
  await expect.element(dialog().getByText(/此操作已经生效/)).toBeVisible();
  await expect.element(row('1 / 1').getByText('已完成', { exact: true })).toBeVisible();
});

// A refusal is a definite answer, unlike a lost one: the text stays for correction and publishing
// is possible again at once.
test('the notice of a form that was refused is still there when the dialog is opened again', async () => {
  const { gateway } = await openPage(SourcesPage, { path: '/sales/inbound-sources', user });
  const notice = field('资料使用告知文本');
  await act('官网联系我们', '公开表单与入口');
  await notice.fill('资料只用于核实需求并与您联系。');
  const body = { code: 'VALIDATION_FAILED', message: '告知文本须写明保留期限。' };
  // The message of the body is expected in the dialog word for word, at the start of the text.
  gateway.fail({ body, kind: 'status', method: 'POST', path: /forms$/, status: 400 });
  await button('发布 / 轮换链接').click();
  await expect.element(dialog().getByText(/^告知文本须写明保留期限。/)).toBeVisible();
  await button('关闭').click();
  // No question about unsaved input may be left standing here, as that would be a dialog too.
  await expect.element(dialog()).not.toBeInTheDocument();
  await act('官网联系我们', '公开表单与入口');
  await expect.element(notice).toHaveValue('资料只用于核实需求并与您联系。');
  await expect.element(button('发布 / 轮换链接')).toBeEnabled();
});

// Goes through the ways in which a link can be lost: publishing again, closing before it was
// copied, and saving a changed source. Each one asks first, and cancelling leaves the link as it
// was.
test('a public link ends only after the user was told', async () => {
  const { gateway } = await openPage(SourcesPage, { path: '/sales/inbound-sources', user });
  const sources = gateway.part(sourceBook);
  // One entry for each stored form, so the comparison with [true] proves two things: the link is
  // open, and the cancelled rotation has not added a second form.
  const isOpen = () => sources.forms.map(sources.isOpen);
  const publish = button('发布 / 轮换链接');
  const rotate = dialog('轮换此表单的链接？');
  const end = dialog('保存并结束公开链接？');
  await act('官网联系我们', '公开表单与入口');
  await field('资料使用告知文本').fill('资料只用于核实需求并与您联系。');
  await publish.click();
  await expect.element(field('公开表单链接')).toBeVisible();
  // Publishing the same form again would replace its link, hence the question.
  await publish.click();
  await rotate.getByRole('button', { name: '取消' }).click();
  await expect.element(rotate).not.toBeInTheDocument();
  // It is shown once: closed by mistake, it would be lost.
  await button('关闭').click();
  await dialog('确认操作').getByRole('button', { name: '取消' }).click();
  await expect.element(dialog('确认操作')).not.toBeInTheDocument();
  await button('复制表单链接').click();
  // Once the link was copied, closing asks nothing more.
  await button('关闭').click();
  await expect.element(dialog()).not.toBeInTheDocument();

  await act('官网联系我们', '编辑');
  // Saved without a change, so neither a question nor an end of the link is expected.
  await button('保存').click();
  await expect.element(dialog()).not.toBeInTheDocument();
  expect(isOpen()).toEqual([true]);
  await act('官网联系我们', '编辑');
  // A real change of the source is what ends the link, and the user has to confirm that.
  await field('每日新提交限额（北京时间自然日）').fill('500');
  await button('保存').click();
  await end.getByRole('button', { name: '取消' }).click();
  await expect.element(end).not.toBeInTheDocument();
  expect(isOpen()).toEqual([true]);
  await button('保存').click();
  await end.getByRole('button', { name: '确认' }).click();
  await expect.element(dialog()).not.toBeInTheDocument();
  expect(isOpen()).toEqual([false]);
});

// Two forms are published one after the other and the link of the second is on show. Revoking the
// first must not take that link away.
test('a link that was not copied does not go for the form of another one', async () => {
  const { gateway } = await openPage(SourcesPage, { path: '/sales/inbound-sources', user });
  const publish = button('发布 / 轮换链接');
  const link = field('公开表单链接');
  const sources = gateway.part(sourceBook).ofTenant(user.tenantId);
  // Written straight to the store, so the list has to be refreshed before the row shows it.
  for (const { source } of sources) source.enabled = true;
  await button('刷新').click();
  await expect.element(row('展会扫码登记').getByText('已启用', { exact: true })).toBeVisible();
  await act('展会扫码登记', '公开表单与入口');
  await field('资料使用告知文本').fill('资料只用于核实需求并与您联系。');
  await publish.click();
  await expect.element(link).toBeVisible();
  await choose('登记表单', 'seminar');
  await publish.click();
  // The link of the first form was not copied yet, so replacing it on the screen needs a
  // confirmation.
  await dialog('确认操作').getByRole('button', { name: '确认' }).click();
  const forms = dialog().getByRole('listitem');
  // The newest form comes first, which makes the last item the one published earlier.
  await expect.element(forms.first()).toHaveTextContent('表单：seminar');
  await forms.last().getByRole('button', { name: '撤销' }).click();
  await dialog('撤销此公开表单？').getByRole('button', { name: '确认' }).click();
  await expect.element(forms.last()).toHaveTextContent('已失效');
  await expect.element(link).toBeVisible();
});

// The check can confirm that the form was published but cannot bring back its link. The way to a
// link is to publish again, which now counts as a rotation.
test('a form that was published without an answer is found, and its link can be had anew', async () => {
  const { gateway } = await openPage(SourcesPage, { path: '/sales/inbound-sources', user });
  await act('官网联系我们', '公开表单与入口');
  await field('资料使用告知文本').fill('资料只用于核实需求并与您联系。');
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: /forms$/ });
  await button('发布 / 轮换链接').click();
  // Blocked while the outcome is open, so that a second click cannot publish twice.
  await expect.element(button('发布 / 轮换链接')).toBeDisabled();
  await button('核对').click();
  await expect
    .element(dialog().getByText(/^已核对：表单已发布，此表单的旧链接已失效。/))
    .toBeVisible();
  await expect.element(field('资料使用告知文本')).toHaveValue('资料只用于核实需求并与您联系。');
  await button('发布 / 轮换链接').click();
  await dialog('轮换此表单的链接？').getByRole('button', { name: '确认' }).click();
  await expect.element(field('公开表单链接')).toBeVisible();
});

// It takes two imports after the cancellation: the first still leaves no batch in PREVIEW, the
// second puts a new one there.
test('a file whose earlier batch was cancelled can be imported anew', async () => {
  const { gateway } = await openPage(ImportsPage, { path: '/sales/lead-imports', user });
  const imports = gateway.part(importBook);
  // Reads the store at each call, so it can be polled as well as called once.
  const waiting = () =>
    imports.ofTenant(user.tenantId).filter(({ batch }) => batch.state === 'PREVIEW');
  const importFile = async () => {
    await button('导入预检').click();
    // The content is the same in each call, as the test is about importing one file repeatedly. It
    // has a header and one row, hence "0/1" below.
    const file = new File(['name\n包装线提速'], 'leads.csv', { type: 'text/csv' });
    await userEvent.upload(field('选择线索导入文件'), file);
    await choose('负责人', '林若溪');
    await field('导入用途和资料使用依据').fill('展会名单');
    await button('保存预检批次').click();
    await expect.element(dialog('查看线索导入').getByText(/^处理 0\/1 行/)).toBeVisible();
    // Escape goes to the element in focus, so the key must wait until the dialog has it.
    await expect.element(dialog('查看线索导入')).toHaveFocus();
    await userEvent.keyboard('{Escape}');
    await expect.element(dialog()).not.toBeInTheDocument();
  };
  await importFile();
  const [first] = waiting();
  if (!first) throw new Error('No batch was made');
  first.batch.state = 'CANCELLED';

  await importFile();
  expect(waiting()).toHaveLength(0);
  await importFile();
  await expect.poll(waiting).toHaveLength(1);
});

// Follows two links in a row on the open page: one to a submission that exists, one to an id
// without a record.
test('on a phone the link of a notification shows its submission, or says why it cannot', async () => {
  const path = '/sales/inbound';
  const query = { focus: seedId('inbound-submission', 1) };
  const { router } = await openPage(InboundMobile, { path, phone: true, query, user });
  const cards = page.getByRole('article');
  // The locator has to match exactly one element here, so this also proves that the list was
  // narrowed to one submission.
  await expect.element(cards).toBeVisible();
  // The path stays the same and only the query changes, so the page has to react without being
  // opened anew.
  await router.push({ path, query: { focus: seedId('nothing', 0) } });
  await expect.element(page.getByText('记录不存在或您没有权限。')).toBeVisible();
  await button('清除条件').click();
  // A second card shows that the condition is really gone.
  await expect.element(cards.nth(1)).toBeVisible();
  // Only its narrow window has led this computer here.
  const here = page.getByRole('link', { name: '在本窗口打开电脑版' });
  await expect.element(here).toHaveAttribute('href', expect.stringMatching(/\?layout=desktop$/));
  await page
    .getByRole('button', { name: /^查看线索：/ })
    .first()
    .click();
  await expect.poll(() => router.currentRoute.value.path).toBe('/sales/leads');
});
