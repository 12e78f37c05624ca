/*
 * Goes through the conversations on a phone, where the list, the thread and the customer's details
 * take turns on the screen. Tests mostly enter by the list, type a reply and then disturb it with
 * a new message, a failed read, a lost request or a link. Two means make short-lived states
 * visible: `time.pass` moves the clock to the next poll, and `holdRequests` keeps requests back
 * until its returned function is called. Both holds and failures must be in place before the step
 * that sends the request.
 */
import type { Page } from '@playwright/test';

import { channelBook } from '../gateway/services/channels/channel-book';
import { channelPlatforms } from '../gateway/services/channels/channel-platforms';
import { conversationBook } from '../gateway/services/conversations/conversation-book';
import { conversationSample } from '../gateway/services/conversations/conversation-seed';
import { expect, phone, test } from './fixtures';
import { holdRequests } from './hold-requests';
import { button, dialog, field, title } from './questions';

// Applies the phone's settings to each test in here, also those outside the group.
test.use(phone);

const customer = conversationSample(0);
const text = '可以开13%的增值税专用发票。';
const replies = new RegExp(`${customer}/communication/replies$`);
/**
 * Milliseconds on the test's clock, enough for the next poll to have run.
 */
const poll = 17_000;

const thread = (page: Page) => page.getByRole('list', { name: '消息记录' });
const composer = (page: Page) => field(page, '回复内容');
const back = (page: Page) => page.getByRole('banner').getByRole('button', { name: /^返回/ });
/**
 * The same words may stand in more than one place, and the last one is taken. The match is exact
 * so that longer sentences do not count.
 */
const notice = (page: Page, words: string) => page.getByText(words, { exact: true }).last();
const row = (page: Page, name: RegExp) =>
  page.getByRole('list', { name: '客户会话' }).getByRole('button', { name });

async function open(page: Page, name = /张婉清/) {
  await page.goto('/#/channels/conversations');
  await row(page, name).click();
  await expect(thread(page)).toBeVisible();
}

test.describe('by somebody who looks after the account', () => {
  test.beforeEach(({ signIn }) => signIn('everything'));

  test('a reply that is being typed waits while its customer is looked at', async ({ page }) => {
    await open(page);
    await composer(page).fill(text);
    await button(page, '客户资料').click();
    await button(page, '查看关联客户').click();
    await expect(button(page, '编辑客户')).toBeVisible();
    await page.goBack();
    // More than one button can carry this word; `aria-pressed` singles out the one that switches
    // the view.
    await button(page, '消息').and(page.locator('[aria-pressed]')).click();
    await expect(composer(page)).toHaveValue(text);
  });

  test('the customer writes while a reply is typed: the text stays, and goes out', async ({
    gateway,
    page,
    time,
  }) => {
    await page.goto('/#/channels/conversations');
    await expect(row(page, /张婉清.*3 条新消息/)).toBeVisible();
    await row(page, /张婉清/).click();
    await expect(composer(page)).toBeVisible();
    await composer(page).fill(text);
    gateway.part(conversationBook).receive(customer, '还有，能走对公转账吗？');
    // The new message is polled before the reply goes out, so the reply is measured against a
    // thread that holds it and is not refused.
    await time.pass(poll);
    await expect(thread(page)).toContainText('能走对公转账吗？');
    await expect(composer(page)).toHaveValue(text);
    // Held back so that the message can be seen as being sent; without this the state could pass
    // too quickly to check.
    const letGo = await holdRequests(page, replies);
    await button(page, '发送').click();
    await expect(thread(page)).toContainText(new RegExp(`${text}正在发送$`));
    letGo();
    await expect(page.getByRole('status').getByText('已发送')).toBeVisible();
    await expect(composer(page)).toHaveValue('');
    await expect(composer(page)).toBeFocused();
    // The message shown while sending has to be replaced by the real one, not joined by it.
    await expect(thread(page).getByText(text)).toHaveCount(1);
    await back(page).click();
    await expect(row(page, /张婉清/)).toBeFocused();
    await expect(row(page, /张婉清.*条新消息/)).toBeHidden();
  });

  test('nothing is said of replies before it is known whether one can be written', async ({
    page,
  }) => {
    // Keeps the decision open. Until it arrives the page may say only that it is checking, neither
    // offering a box nor refusing one.
    const letGo = await holdRequests(page, /reply-decisions$/);
    await page.goto('/#/channels/conversations');
    await row(page, /张婉清/).click();
    await expect(page.getByText('正在确认回复条件…')).toBeVisible();
    letGo();
    await expect(composer(page)).toBeVisible();
  });

  test('a failed poll holds up the reply, and leaves it under the hands of who types it', async ({
    gateway,
    page,
    time,
  }) => {
    await open(page);
    await composer(page).fill(text);
    gateway.fail({ kind: 'status', path: /messages$/, status: 500 });
    await time.pass(poll);
    await expect(page.getByText('会话读取失败，未显示旧消息。')).toBeVisible();
    await expect(page.getByText('暂时无法确认回复条件，请稍后重试。')).toBeVisible();
    await expect(button(page, '发送')).toBeDisabled();
    // The failed read locks only the button. If the box were disabled or rebuilt, it would lose
    // the focus while somebody types.
    await expect(composer(page)).toBeFocused();
    await expect(composer(page)).toHaveValue(text);
    await button(page, '重试').click();
    await expect(button(page, '发送')).toBeEnabled();
  });

  test('a reply that never arrived goes out again as it was, and once', async ({
    gateway,
    page,
  }) => {
    await open(page);
    gateway.fail({ kind: 'drop-before', method: 'POST', path: replies });
    await composer(page).fill(text);
    await button(page, '发送').click();
    await expect(notice(page, '结果未知，禁止重发')).toBeVisible();
    await expect(button(page, '发送')).toBeDisabled();
    await back(page).click();
    // The reply is still in doubt, so leaving asks first, and staying keeps the way to look it up.
    await dialog(page, '放弃未保存的修改？').getByRole('button', { name: '继续编辑' }).click();
    await button(page, '核对原请求').click();
    await expect(notice(page, '未发现原请求')).toBeVisible();

    // Now the gateway carries the request out and then answers 503. To the page this looks like
    // the dropped one before, but the lookup finds the reply, and the thread holds it once.
    gateway.fail({ kind: 'status-after', method: 'POST', path: replies, status: 503 });
    await button(page, '发送').click();
    await expect(notice(page, '结果未知，禁止重发')).toBeVisible();
    await button(page, '核对原请求').click();
    await expect(page.getByRole('status').getByText('已发送')).toBeVisible();
    await expect(thread(page).getByText(text)).toHaveCount(1);
  });

  test('the customer writes just before: refused with its reason, and the next one goes out', async ({
    gateway,
    page,
  }) => {
    await open(page);
    await composer(page).fill(text);
    // No poll runs between this and the click, so the page does not know of the message yet. The
    // refusal brings it into the thread, and the second try passes.
    gateway.part(conversationBook).receive(customer, '还有，能走对公转账吗？');
    await button(page, '发送').click();
    await expect(page.getByText(/^客户刚刚发来新消息/)).toBeVisible();
    await expect(thread(page)).toContainText('能走对公转账吗？');
    await button(page, '发送').click();
    await expect(page.getByRole('status').getByText('已发送')).toBeVisible();
  });

  test('an earlier reply is settled without taking what was typed since', async ({
    gateway,
    page,
  }) => {
    gateway.part(channelPlatforms).answerReplies({ failureCategory: null, state: 'SENDING' });
    await open(page);
    await composer(page).fill(text);
    await button(page, '发送').click();
    await expect(notice(page, '正在发送')).toBeVisible();
    await expect(button(page, '核对原请求')).toBeVisible();
    await back(page).click();

    // Holding these requests leaves time to type before the page learns that an earlier reply is
    // still on its way. Once it knows, the box is locked with the new text in it.
    const letGo = await holdRequests(page, replies);
    await row(page, /张婉清/).click();
    await composer(page).fill('另外');
    letGo();
    await expect(composer(page)).toBeDisabled();
    // The platform's late acceptance is written straight into the book, where the lookup will find
    // it. Settling the earlier reply must not clear what was typed after it.
    for (const message of gateway.part(conversationBook).conversations.get(customer)?.messages ??
      [])
      if (message.reply?.state === 'SENDING') message.reply.state = 'ACCEPTED';
    await button(page, '核对原请求').click();
    await expect(page.getByRole('status').getByText('已发送')).toBeVisible();
    await expect(composer(page)).toHaveValue('另外');
  });

  test('a link opens its conversation over the open one, asking first for what was typed', async ({
    page,
  }) => {
    await open(page);
    await composer(page).fill(text);
    // Sets the address from within the page, as a link would. The id is passed in because the
    // function runs in the browser and cannot see the test's variables.
    const follow = () =>
      page.evaluate((id) => {
        location.hash = `#/channels/conversations?conversationId=${id}`;
      }, conversationSample(24));
    await follow();
    const question = dialog(page, '放弃未保存的修改？');
    await question.getByRole('button', { name: '继续编辑' }).click();
    await expect(composer(page)).toHaveValue(text);
    // Setting an unchanged hash raises no event, so the question comes again only if staying has
    // put the old address back.
    await follow();
    await question.getByRole('button', { name: '放弃修改' }).click();
    await expect(title(page, '云杉精密采购')).toBeVisible();
    await expect(page).toHaveURL(/conversations$/);
    await expect(page.getByText('抖音企业号 · ')).toBeVisible();
    await back(page).click();
    await expect(row(page, /云杉精密采购/)).toBeVisible();
  });
});

test('a link still opens the conversation of an account that was switched off', async ({
  gateway,
  page,
  signIn,
}) => {
  // With every binding switched off the list is empty, yet the link still shows the thread, though
  // without a box to reply in.
  for (const { binding } of gateway.part(channelBook).bindings.values()) binding.enabled = false;
  await signIn('everything');
  await page.goto(`/#/channels/conversations?conversationId=${customer}`);
  await expect(thread(page)).toBeVisible();
  await expect(composer(page)).toBeHidden();
  await back(page).click();
  await expect(page.getByText('当前没有可访问的已启用账号')).toBeVisible();
});

test('whoever may only look reads who the customer is, and cannot reply', async ({
  page,
  signIn,
}) => {
  await signIn('colleague');
  await open(page);
  await expect(page.getByText('当前账号没有回复权限，只能查看。')).toBeVisible();
  // Opens in a tab of its own, so the conversation stays where it is.
  await expect(page.getByRole('link', { name: /^官方平台/ })).toHaveAttribute('target', '_blank');
  await button(page, '客户资料').click();
  await expect(page.getByText('未分配 → 韩临风')).toBeVisible();
  await expect(button(page, '查看关联客户')).toBeVisible();
});
