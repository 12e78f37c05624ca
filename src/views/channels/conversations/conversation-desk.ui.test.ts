/*
 * Runs the conversations page in a browser against a test gateway whose books can be read and
 * changed directly. Most tests open one sample conversation, then change stored data behind the
 * page or make a request fail, and check both what the page tells and what the book holds. The
 * shared concern is that typed text survives and that a write with an unknown outcome is looked
 * up.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';

import { staff } from '@gateway/core/people';
import { channelBook } from '@gateway/services/channels/channel-book';
import { conversationBook } from '@gateway/services/conversations/conversation-book';
import { conversationSample } from '@gateway/services/conversations/conversation-seed';

import { pickAgentSurface } from '@/records/page-bridge';
import { openPage } from '@/testing/open-page';
import { button, choose, dialog, field, text } from '@/testing/questions';
import { comeBackAfter } from '@/testing/window-return';

import ConversationsPage from './ConversationsPage.vue';

const path = '/channels/conversations';
const customer = conversationSample(0);
const service = `/crm-channel/v1/conversations/${customer}`;
/**
 * A locator is resolved when it is used, so this one can be made before a page is open.
 */
const composer = page.getByRole('textbox', { name: '回复内容' });

/**
 * Waits for the message list, so that a test starts with the conversation loaded. The stored
 * record is the gateway's own, and changing it acts like a colleague's write.
 */
async function open() {
  const opened = await openPage(ConversationsPage, {
    path,
    query: { conversationId: customer },
    user: staff.everything,
  });
  const book = opened.gateway.part(conversationBook);
  await expect.element(page.getByRole('list', { name: '消息记录' })).toBeVisible();
  return { ...opened, book, stored: book.conversation(customer, staff.everything) };
}

test('where the conversations cannot be read, none are said to wait', async () => {
  const { gateway } = await openPage(ConversationsPage, { path, user: staff.everything });
  // A count has to be seen first; otherwise its absence at the end would prove nothing.
  await expect.element(page.getByText(/^全部 ?[1-9]/)).toBeVisible();
  gateway.fail({ kind: 'status', path: '/crm-channel/v1/conversations', times: 2 });
  await button('刷新').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('渠道数据加载失败');
  // Neither a count nor the text for an empty list may stand beside the failure, as both would
  // pass for an answer.
  expect(page.getByText(/暂无|^全部 ?\d/).elements()).toEqual([]);
});

test('whoever comes back to the window after a while sees how many wait by now', async () => {
  const { book } = await open();
  const waiting = page.getByRole('button', { name: /^待CRM回复/ });
  await expect.element(waiting).toHaveTextContent('5');
  comeBackAfter(10, () => {
    // Five other conversations get a message while the window is away, without any action on the
    // page.
    for (const nth of [3, 4, 5, 6, 7]) book.receive(conversationSample(nth), '在吗？');
  });
  await expect.element(waiting).not.toHaveTextContent('5');
});

test('a conversation is taken over also when it was looked at again before the answer', async () => {
  const { book } = await open();
  await button('转人工').click();
  const question = dialog('接管此会话？');
  await expect.element(question).toBeVisible();
  // The message arrives while the question is open, so the conversation that is confirmed is no
  // longer the one that was first shown.
  comeBackAfter(10, () => book.receive(customer, '在吗？'));
  await expect.element(text('在吗？')).toBeVisible();
  await question.getByRole('button', { name: '确认' }).click();
  await expect.element(page.getByText(/^人工模式 · /)).toBeVisible();
});

test('an agent is assigned although a colleague was faster; a lost answer is looked up', async () => {
  const { gateway, stored } = await open();
  const { bindings } = gateway.part(channelBook);
  // Leaves one manager on every binding, so the agent who has the conversation now is outside the
  // range that can be chosen. The form still shows that agent but asks for another choice.
  for (const { binding } of bindings.values()) binding.managerIds = [staff.manager.id];
  await button('分配客服').click();
  const assigning = dialog('分配CRM客服');
  // Who looks after it now no longer looks after the account.
  const agent = assigning.getByRole('combobox', { name: 'CRM客服（账号维护范围内）' });
  await expect.element(agent).toHaveTextContent('韩临风');
  await assigning.getByLabelText('操作理由').fill('按区域接待');
  await expect.element(assigning.getByText('请选择账号维护范围内的客服。')).toBeVisible();
  await choose('CRM客服（账号维护范围内）', '何静怡');
  stored.displayName = '张婉清（云杉）';
  // The raised revision makes the first confirmation outdated. It is refused with the present
  // agent named, and the typed reason stays for the second try.
  stored.revision += 1;
  await assigning.getByRole('button', { name: '确认' }).click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('当前客服：韩临风。');
  await expect.element(assigning.getByLabelText('操作理由')).toHaveValue('按区域接待');

  // This time the answer gets lost, so the page cannot tell whether the agent was assigned. The
  // dialog is cancelled, and the lookup of the original request shows the change.
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: `${service}/communication` });
  await assigning.getByRole('button', { name: '确认' }).click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('操作结果未确认，请核对原请求');
  await button('取消').click();
  await button('核对管理原请求').click();
  await expect.element(text('韩临风 → 何静怡')).toBeVisible();
  // The name came with it.
  await expect.element(page.getByRole('heading', { name: '张婉清（云杉）' })).toBeVisible();
  // The assignment must not write back the name that the page had read before the colleague
  // changed it.
  expect(stored.displayName).toBe('张婉清（云杉）');
});

test('identities merge once the other conversation is known as it is now', async () => {
  const { book, stored } = await open();
  await button('人工合并身份').click();
  const merging = dialog('人工合并外部身份');
  await merging.getByLabelText('操作理由').fill('客户本人说明');
  // Nothing can be confirmed until a target is chosen, even with a reason given.
  await expect.element(merging.getByRole('button', { name: '确认' })).toBeDisabled();
  await choose('有权渠道中的目标身份', '企业微信 / 澄海智能装备客户服务 · 孙浩然');
  // The first target shows the rule that both conversations must belong to the same customer. The
  // one found by the filter can be merged.
  await expect.element(merging.getByText(/^两个会话须先关联到同一客户/)).toBeVisible();
  await field('候选客户名称筛选').fill('云杉');
  await button('查询候选身份').click();
  await choose('有权渠道中的目标身份', '抖音企业号 / 澄海智能装备抖音号 · 云杉精密采购');
  await merging.getByRole('button', { name: '确认' }).click();
  await expect.element(button('解除身份分组')).toBeVisible();
  expect(stored.identityGroup).toBeTruthy();
  // Both sides have to carry the same group, not only the conversation that is open.
  expect(book.conversations.get(conversationSample(24))?.identityGroup).toBe(stored.identityGroup);
});

test('what is typed outlives a draft that was saved elsewhere, and names it', async () => {
  const { gateway } = await open();
  await composer.fill('这里写的');
  const reason = '人工客户沟通';
  // Saves a draft for the same user past the page, which still knows of none. The page's own save
  // is then refused and names the stored text, while the composer keeps what was typed here.
  await gateway.actFor(staff.everything)('POST', `${service}/reply-draft`, {
    action: 'SAVE',
    content: '在手机上写的',
    expectedRevision: 0,
    reason,
    requestId: crypto.randomUUID(),
  });
  await button('保存草稿').click();
  await expect
    .element(page.getByRole('alert'))
    .toHaveTextContent('已保存的是：草稿“在手机上写的”。');
  await expect.element(composer).toHaveValue('这里写的');

  // The next save fails without an answer. Giving up the wait must free the composer for another
  // save and leave its text alone.
  gateway.fail({ kind: 'drop-before', method: 'POST', path: `${service}/reply-draft` });
  await button('保存草稿').click();
  await button('核对草稿原请求').click();
  await button('放弃本机等待').click();
  await expect.element(composer).toHaveValue('这里写的');
  await button('保存草稿').click();
  await expect.element(text('草稿已保存，仅本人可查看；尚未发送给客户。')).toBeVisible();
});

test('a draft goes with the reply that was made of it, and outlives another one', async () => {
  await open();
  const draft = '可以开13%的专票，随货寄出。';
  // The emptied composer is the sign that the reply went out. Without waiting for it, the next
  // step could meet the old text.
  const send = async (reply: string) => {
    await composer.fill(reply);
    await button('发送').click();
    await dialog('发送给当前客户').getByRole('button', { name: '发送' }).click();
    await expect.element(composer).toHaveValue('');
  };
  await composer.fill(draft);
  await button('保存草稿').click();
  await expect.element(text('草稿已保存，仅本人可查看；尚未发送给客户。')).toBeVisible();
  // This reply does not contain the draft, so the draft can still be loaded afterwards.
  await send('稍等，我核对一下。');
  await button('载入草稿').click();
  await expect.element(composer).toHaveValue(draft);
  // The draft stands in the middle of a longer reply, and that is enough for it to be used up.
  await send(`您好，${draft}请提供抬头。`);
  await expect.element(text('尚无已保存草稿。')).toBeVisible();
});

test('the assistant fills in what fits, and drops nothing that was typed or is being confirmed', async () => {
  await open();
  await expect.element(composer).toBeEnabled();
  const surface = pickAgentSurface(path, 'channels.reply_draft');
  const fill = (fields: object) => surface?.fillFormDraft?.({ ...fields });
  // The character takes three bytes in UTF-8: 683 of them make 2049 bytes and are refused, 682
  // make 2046 and pass. The 2001 plain letters are fewer bytes than that and are refused all the
  // same, so the number of characters counts too.
  expect(await fill({ content: '好'.repeat(683), reason: '其他' })).toMatchObject({ ok: false });
  expect(await fill({ content: 'a'.repeat(2001) })).toMatchObject({ ok: false });
  // A refused fill leaves no part behind: the reason that came with the first one was not taken
  // over either.
  expect(surface?.getState().formFields).toMatchObject({ content: '', reason: '人工客户沟通' });
  expect(await fill({ content: '好'.repeat(682) })).toMatchObject({ ok: true });
  // The filled text counts as unsaved, so loading the draft over it is refused.
  expect(await surface?.triggerToolbar?.('LOAD_DRAFT')).toMatchObject({
    message: '有未保存修改；载入已暂停，避免覆盖编辑内容。',
    ok: false,
  });
  expect(await surface?.triggerToolbar?.('SEND_REPLY')).toMatchObject({ ok: false });
  expect(await fill({ content: '', reason: '补充' })).toMatchObject({
    highlightedKeys: ['content', 'reason'],
    ok: false,
  });
  await composer.fill('可以开专票。');
  await button('发送').click();
  await expect.element(dialog('发送给当前客户')).toHaveTextContent('可以开专票。');
  // While the question is open, the text under it must stay what the user is about to confirm.
  expect(await fill({ content: '不能开专票。' })).toMatchObject({ ok: false });
  await expect.element(dialog('发送给当前客户')).toHaveTextContent('可以开专票。');
});

test('a draft that could not be read at first can be loaded later', async () => {
  const opened = await openPage(ConversationsPage, { path, user: staff.everything });
  // Set before the conversation is opened, because opening it reads the draft. That is why this
  // test does not use open, which would have read it already.
  opened.gateway.fail({ kind: 'status', path: `${service}/reply-draft`, status: 500 });
  await page.getByRole('button', { name: /^张婉清/ }).click();
  await expect.element(page.getByRole('alert')).toBeVisible();
  // Until the draft is known nothing can be typed; a later successful load unlocks the composer.
  await expect.element(composer).toBeDisabled();
  await button('载入草稿').click();
  await expect.element(composer).toBeEnabled();
});

test('a new account leaves a half-typed reply alone unless the user agrees', async () => {
  await open();
  await composer.fill('还没写完');
  await button('登记渠道账号').click();
  await field('账号名称').fill('华南客户服务号');
  await dialog('登记渠道账号').getByRole('button', { name: '登记' }).click();
  await expect.element(text('账号已登记，状态为待账号接入')).toBeVisible();
  // The account is registered by now. Declining only keeps the page where the reply is being
  // typed.
  await dialog('离开当前编辑？').getByRole('button', { name: '取消' }).click();
  await expect.element(composer).toHaveValue('还没写完');
});

test('a registration without an answer is looked up, and its account stands once', async () => {
  const { gateway } = await open();
  const accounts = /\/channel-accounts$/;
  // Both the registration and the read of the accounts fail once, so the first click ends with an
  // alert and an open dialog.
  gateway.fail({ kind: 'status-after', method: 'POST', path: accounts });
  gateway.fail({ kind: 'drop-before', method: 'GET', path: accounts });
  await button('登记渠道账号').click();
  await field('账号名称').fill('华南客户服务号');
  const registering = dialog('登记渠道账号');
  await registering.getByRole('button', { name: '登记' }).click();
  await expect.element(registering.getByRole('alert')).toBeVisible();
  await registering.getByRole('button', { name: '登记' }).click();
  await expect.element(text('账号已登记，状态为待账号接入')).toBeVisible();
  const names = [...gateway.part(channelBook).accounts.values()].map((one) => one.displayName);
  // The second click must lead to the account of the first try and not to another one of the same
  // name.
  expect(names.filter((name) => name === '华南客户服务号')).toHaveLength(1);
});
