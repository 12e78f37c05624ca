/*
 * Plays a working day at the conversation desk on a wide screen: replying, drafts, lost or unknown
 * outcomes, polling, keyboard use and rights. The page is driven as a user would, while customer
 * messages, platform answers and failures are fed in on the gateway's side. Because the page
 * learns of those only by a poll, a refresh or an answer, tests move the clock with `time.pass` or
 * click a refresh before they look. Where it matters whether a customer got a reply, the gateway's
 * book is counted as well as the page read.
 */
import type { Page } from '@playwright/test';

import type { GatewayInstance } from '../gateway/core/types';
import { channelBook } from '../gateway/services/channels/channel-book';
import { channelPlatforms } from '../gateway/services/channels/channel-platforms';
import { conversationBook } from '../gateway/services/conversations/conversation-book';
import { conversationSample } from '../gateway/services/conversations/conversation-seed';
import { expect, staff, test } from './fixtures';
import { button, dialog, field, row, tab } from './questions';

const customer = conversationSample(0);
const text = '可以开13%的增值税专用发票。';
/**
 * Anchored at the end, so it matches the sending of a reply but not longer paths below it, such as
 * one that ends in `resolve`.
 */
const replies = new RegExp(`${customer}/communication/replies$`);

const thread = (page: Page) => page.getByRole('list', { name: '消息记录' });
const composer = (page: Page) => field(page, '回复内容');
/**
 * Bound to the conversation list, because the reception queue on the same page names the same
 * customers.
 */
const inList = (page: Page, name: RegExp) =>
  page.getByRole('region', { name: '客户会话' }).getByRole('button', { name });

const messagesOf = (gateway: GatewayInstance) => {
  const book = gateway.part(conversationBook);
  return book.messagesOf(book.conversation(customer, staff.everything));
};
/**
 * Counts what the customer really got: the text must match and the delivery must be `SENT`.
 * Refused, dropped or unknown replies do not count, so a length of 1 means neither lost nor
 * doubled.
 */
const sentTo = (gateway: GatewayInstance) =>
  messagesOf(gateway).filter(
    ({ content, deliveryStatus }) => content === text && deliveryStatus === 'SENT',
  );

async function open(page: Page) {
  await page.goto(`/#/channels/conversations?conversationId=${customer}`);
  await expect(thread(page)).toContainText('另外发票能开13%的专票吧？');
}

/**
 * Sending takes two clicks, and the second belongs to the dialog that shows the text once more.
 * The dialog closes on a refusal or a lost answer too, so callers must check the outcome
 * themselves.
 */
async function send(page: Page) {
  await button(page, '发送').click();
  const question = dialog(page, '发送给当前客户');
  await expect(question).toContainText(text);
  await question.getByRole('button', { name: '发送' }).click();
  await expect(question).toBeHidden();
}

async function answer(page: Page) {
  await composer(page).fill(text);
  await send(page);
}

test.describe('by somebody who looks after the account', () => {
  test.beforeEach(async ({ page, signIn }) => {
    await signIn('everything');
    await open(page);
  });

  test('a reply reaches the customer, and its draft is gone with it', async ({ page }) => {
    const waiting = page.getByRole('button', { name: /^待CRM回复/ });
    await expect(waiting).toHaveText(/5/);
    // The conversation was opened by a query in the address, and that query is gone once it has
    // been followed.
    await expect(page).toHaveURL(/conversations$/);
    await composer(page).fill(text);
    await button(page, '保存草稿').click();
    await expect(page.getByText('草稿已保存，仅本人可查看；尚未发送给客户。')).toBeVisible();
    await send(page);
    await expect(page.getByText('平台已接收。', { exact: true })).toBeVisible();
    await expect(composer(page)).toHaveValue('');
    await expect(thread(page)).toContainText(text);
    await expect(page.getByText('尚无已保存草稿。')).toBeVisible();
    // The number of waiting conversations is read again here: one was answered, so 5 becomes 4.
    await button(page, '刷新队列').click();
    await expect(waiting).toHaveText(/4/);

    // Going to another customer and back loads the conversation anew. An empty box then shows that
    // the draft is gone for good and not just cleared on screen.
    await inList(page, /^陈佩瑶/).click();
    await inList(page, /^张婉清/).click();
    await expect(composer(page)).toBeEnabled();
    await expect(composer(page)).toHaveValue('');
  });

  test('a lost answer is looked up, and the customer has one message', async ({
    gateway,
    page,
  }) => {
    gateway.fail({ kind: 'lose-answer', method: 'POST', path: replies });
    await answer(page);
    const doubt = page.getByText('发送结果未确认。请核对原请求，不要重复发送。');
    await expect(doubt).toBeVisible();
    await expect(composer(page)).toBeDisabled();
    // What became of an earlier one is not taken for it.
    await button(page, '核对原请求').last().click();
    await expect(page.getByText(/的回复：平台已接收。$/)).toBeVisible();
    await expect(doubt).toBeVisible();
    // Only this lookup concerns the reply in doubt. It finds the message the gateway had already
    // sent, so the count stays at one without a second sending.
    await button(page, '核对发送原请求').click();
    await expect(page.getByText('平台已接收。', { exact: true })).toBeVisible();
    expect(sentTo(gateway)).toHaveLength(1);
  });

  test('a reply that never arrived goes out again as it was, or is cancelled for good', async ({
    gateway,
    page,
  }) => {
    // Two failures cover the first sending and its retry. The third POST, sent after the
    // cancellation, gets through.
    gateway.fail({ kind: 'drop-before', method: 'POST', path: replies, times: 2 });
    const ids: string[] = [];
    // Requests are noted as they leave the browser, so the dropped ones are seen as well. Anything
    // but a POST to this path is left out.
    page.on('request', (request) => {
      if (!replies.test(request.url()) || request.method() !== 'POST') return;
      ids.push((request.postDataJSON() as { requestId: string }).requestId);
    });
    await answer(page);
    // A retry is locked until a lookup has found nothing. After the retry is lost as well, it is
    // locked again, so each new try needs its own lookup.
    await expect(button(page, '重试发送原请求')).toBeDisabled();
    await button(page, '核对发送原请求').click();
    await expect(page.getByText('尚未发现原请求；核对后可重试同一请求')).toBeVisible();
    await button(page, '重试发送原请求').click();
    await expect(button(page, '重试发送原请求')).toBeDisabled();
    expect(ids).toHaveLength(2);
    // The same id marks the retry as the same request; a new one would make it a second reply.
    expect(ids[1]).toBe(ids[0]);

    await button(page, '核对发送原请求').click();
    await button(page, '取消未登记原请求').click();
    await expect(page.getByText('原请求已取消，未发送。', { exact: true })).toBeVisible();
    // Cancelling gives the text back, and nothing has been sent so far. The reply below is a new
    // one and the first to arrive.
    await expect(composer(page)).toHaveValue(text);
    expect(sentTo(gateway)).toHaveLength(0);
    await send(page);
    await expect(page.getByText('平台已接收。', { exact: true })).toBeVisible();
    expect(sentTo(gateway)).toHaveLength(1);
  });

  test('an unknown outcome is never sent again; a person settles it', async ({ gateway, page }) => {
    // Here the gateway does answer, but the platform's result is unknown. Looking it up cannot
    // settle that, so the retry stays locked and a person has to decide.
    gateway
      .part(channelPlatforms)
      .answerReplies({ failureCategory: 'TRANSPORT_UNAVAILABLE', state: 'UNKNOWN' });
    await answer(page);
    await expect(
      page.getByText('结果未知，禁止重发：网络结果未确认。', { exact: true }),
    ).toBeVisible();
    await button(page, '核对发送原请求').click();
    // The button is enabled again when the lookup is over. Checked earlier, the locked retry would
    // prove nothing.
    await expect(button(page, '核对发送原请求')).toBeEnabled();
    await expect(button(page, '重试发送原请求')).toBeDisabled();

    await button(page, '人工核对处置').click();
    const settling = dialog(page, '人工核对发送结果');
    await settling.getByText('确认已发送').click();
    await settling.getByLabel('核对依据与理由').fill('客户来电确认已收到');
    // Even the answer to the settlement is lost. The page must still find out that it was
    // recorded, and show no alert.
    gateway.fail({ kind: 'lose-answer', method: 'POST', path: /resolve$/ });
    await settling.getByRole('button', { name: '确认' }).click();
    await expect(page.getByText('人工确认已发送：已记录人工核对结果。')).toBeVisible();
    await expect(page.getByRole('alert')).toBeHidden();
    await expect(composer(page)).toHaveValue('');
    await expect(thread(page)).not.toContainText('结果未知');
  });

  test('the customer writes just before: refused with its reason, and the next one goes out', async ({
    gateway,
    page,
    time,
  }) => {
    const { receive } = gateway.part(conversationBook);
    const refused = page.getByRole('alert').filter({ hasText: '客户刚刚发来新消息' });
    // The page has not polled yet, so the reply is written against a thread that lacks this
    // message, and the gateway refuses it.
    receive(customer, '还有，能走对公转账吗？');
    await answer(page);
    await expect(refused).toBeVisible();
    await expect(thread(page)).toContainText('能走对公转账吗？');
    await expect(composer(page)).toHaveValue(text);

    // Whoever is being asked does not read what comes behind the question.
    await button(page, '发送').click();
    await expect(refused).toBeVisible();
    receive(customer, '先别发，我再想想。');
    // Long enough for a poll, so the new message appears behind the open dialog. Confirming is
    // still refused, because the question was asked before that message came.
    await time.pass(17_000);
    await expect(thread(page)).toContainText('我再想想。');
    await dialog(page, '发送给当前客户').getByRole('button', { name: '发送' }).click();
    await expect(dialog(page, '发送给当前客户')).toBeHidden();
    await expect(refused).toBeVisible();
    expect(sentTo(gateway)).toHaveLength(0);
    // This time the question is opened after the last message is in the thread, so the same text
    // is accepted.
    await send(page);
    await expect(page.getByText('平台已接收。', { exact: true })).toBeVisible();

    // What a reply is measured against is in view.
    receive(customer, '合同先不签了。');
    await button(page, '刷新发送状态').click();
    await expect(thread(page)).toContainText('合同先不签了。');
  });

  test('the assistant fills in a reply and saves it, and nothing reaches the customer', async ({
    gateway,
    page,
  }) => {
    // Counting all messages, not just those with this text, shows that the assistant added none of
    // any kind.
    const before = messagesOf(gateway).length;
    const box = field(page, '输入智能指挥指令');
    await box.fill(`起草回复：${text}`);
    await box.press('Control+Enter');
    await expect(composer(page)).toHaveValue(text);
    // The assistant takes several steps before it reports, so this waits longer than usual. The
    // words may stand in more than one place.
    await expect(page.getByText('已保存渠道会话回复草稿（未外发客户消息）').first()).toBeVisible({
      timeout: 20_000,
    });
    await expect(page.getByText(/已保存 · 2026/)).toBeVisible();
    expect(messagesOf(gateway)).toHaveLength(before);
  });

  test('a double click in the queue opens the conversation it was made on', async ({ page }) => {
    const queue = page.getByRole('region', { name: '接待队列' });
    // The first click may already change the page under the pointer. The second must not land on
    // something else and open another conversation.
    await queue
      .getByRole('row', { name: /宁波港联/ })
      .getByRole('button')
      .dblclick();
    await expect(page.getByRole('heading', { name: /^宁波港联/ })).toBeVisible();
  });

  test('a question is gone with the page that asks it', async ({ page }) => {
    // Starts on another page so that going back has somewhere to go while the question is still
    // open.
    await page.goto('/#/overview');
    await tab(page, '渠道沟通台').click();
    await button(page, '转人工').click();
    await expect(dialog(page, '接管此会话？')).toBeVisible();
    await page.goBack();
    await expect(page).toHaveURL(/overview$/);
    await expect(dialog(page, '接管此会话？')).toBeHidden();
  });

  test('typed text outlives a new name, and is not dropped unasked', async ({ page }) => {
    await composer(page).fill(text);
    await button(page, '更正名称').click();
    const renaming = dialog(page, '更正客户显示名称');
    await renaming.getByLabel('客户显示名称').fill('张婉清（云杉精密）');
    await renaming.getByLabel('操作理由').fill('补充单位');
    await renaming.getByRole('button', { name: '确认' }).click();
    await expect(inList(page, /^张婉清（云杉精密）/)).toBeVisible();
    await expect(page.getByRole('heading', { name: '张婉清（云杉精密）' })).toBeVisible();
    await expect(composer(page)).toHaveValue(text);

    // The typed text belongs to the open conversation. Cancelling the question keeps both, and
    // only confirming moves on with an empty box.
    await row(page, '陈佩瑶').getByRole('button', { name: '打开会话' }).click();
    const question = dialog(page, '离开当前编辑？');
    await question.getByRole('button', { name: '取消' }).click();
    await expect(question).toBeHidden();
    await expect(composer(page)).toHaveValue(text);
    await expect(inList(page, /^张婉清/)).toHaveAttribute('aria-pressed', 'true');

    await row(page, '陈佩瑶').getByRole('button', { name: '打开会话' }).click();
    await question.getByRole('button', { name: '确认' }).click();
    await expect(page.getByRole('heading', { name: '陈佩瑶' })).toBeFocused();
    await expect(composer(page)).toHaveValue('');
  });
});

test('by keyboard the reply is a few steps from the customer; on a laptop all of it is in view', async ({
  page,
  signIn,
}) => {
  await page.setViewportSize({ height: 700, width: 1280 });
  await signIn('everything');
  await open(page);
  const expectInView = async () => {
    // The last message and the box may be cut off by a fifth at most; the send button has to be
    // whole.
    for (const part of [thread(page).getByRole('listitem').last(), composer(page)]) {
      await expect(part).toBeInViewport({ ratio: 0.8 });
    }
    await expect(button(page, '发送')).toBeInViewport({ ratio: 1 });
  };
  await expectInView();
  // So it is beside a sidebar that is kept open in a narrow window.
  await page.setViewportSize({ height: 768, width: 1024 });
  await button(page, '展开菜单').click();
  await expect(button(page, '收起菜单')).toBeVisible();
  await expectInView();

  // Arrow keys move the focus within the list, and one Tab then leaves the whole list for the
  // thread, however many customers are in it.
  await inList(page, /^张婉清/).focus();
  await page.keyboard.press('ArrowDown');
  await expect(inList(page, /^李文博/)).toBeFocused();
  await page.keyboard.press('ArrowUp');
  await page.keyboard.press('Tab');
  await expect(thread(page)).toBeFocused();
});

test('messages come by themselves while the desk is in front, also after a failure', async ({
  gateway,
  page,
  signIn,
  time,
}) => {
  const { receive } = gateway.part(conversationBook);
  // Collects the reads of this conversation's messages, so that polling can be counted later.
  const reads: string[] = [];
  page.on('request', (request) => {
    if (request.url().endsWith(`${customer}/messages`)) reads.push(request.url());
  });
  await signIn('everything');
  // Planted before the page opens, so it hits the first read of the draft. Without a known draft
  // the box stays locked; the next poll brings both the message and the box.
  gateway.fail({ kind: 'status', path: /reply-draft$/, status: 500 });
  await open(page);
  await expect(composer(page)).toBeDisabled();
  receive(customer, '在吗？');
  await time.pass(17_000);
  await expect(thread(page)).toContainText('在吗？');
  await expect(composer(page)).toBeEnabled();
  // Somebody sets the clock of the device back.
  await page.clock.setSystemTime(gateway.clock.now() - 60 * 60 * 1000);
  receive(customer, '还在吗？');
  // Polling has to go by time passed. Comparing clock readings would hold it up for an hour after
  // the clock was set back.
  await time.pass(17_000);
  await expect(thread(page)).toContainText('还在吗？');
  gateway.fail({ kind: 'status', path: /messages$/, status: 500 });
  await time.pass(17_000);
  await expect(page.getByText('会话读取失败，未显示旧消息。')).toBeVisible();
  // Waits longer than for an ordinary poll, to leave room for the next try after a failure.
  await time.pass(25_000);
  await expect(thread(page)).toContainText('在吗？');

  // Nobody has seen what comes while the user is elsewhere.
  await tab(page, '今日经营').click();
  await expect(page).toHaveURL(/overview$/);
  receive(customer, '急，请回复');
  const before = reads.length;
  // A minute would hold three polls of 17 seconds. None may happen while another page is in front.
  await time.pass(60_000);
  expect(reads).toHaveLength(before);
  await tab(page, '渠道沟通台').click();
  // In view, not just loaded: the thread has to be scrolled to the newest message.
  await expect(thread(page).getByText('急，请回复')).toBeInViewport();

  // Its account was disabled by the time of the next look.
  await tab(page, '今日经营').click();
  const { accountId } = gateway.part(conversationBook).conversation(customer, staff.everything);
  // Bindings are switched off by account, while the desk is not in front. On return the
  // conversation is no longer open, so no box is left to type in.
  for (const { binding } of gateway.part(channelBook).bindings.values()) {
    if (binding.accountId === accountId) binding.enabled = false;
  }
  await tab(page, '渠道沟通台').click();
  await expect(page.getByText('选择左侧客户会话查看消息。')).toBeVisible();
  await expect(composer(page)).toBeHidden();
});

test('whoever may only look sees thread and history, but can neither reply nor assign', async ({
  page,
  signIn,
}) => {
  await signIn('colleague');
  await open(page);
  // The history is checked first, which shows the page has loaded before buttons are expected to
  // be missing.
  await expect(page.getByText('未分配 → 韩临风')).toBeVisible();
  await expect(page.getByRole('region', { name: '回复客户' })).toBeHidden();
  await expect(button(page, '分配客服')).toBeHidden();
});
