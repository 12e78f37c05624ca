import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';

import { staff } from '@gateway/core/people';
import { conversationBook } from '@gateway/services/conversations/conversation-book';
import { conversationSample } from '@gateway/services/conversations/conversation-seed';

import { tellSignedInAgain } from '@/framework/session/signed-in-again';
import { setNativeShellController } from '@/shell/native-controller';
import type { NativeShellController } from '@/shell/native-controller';
import { openPage } from '@/testing/open-page';
import { button, text } from '@/testing/questions';

import ConversationsMobile from './ConversationsMobile.vue';

const customer = conversationSample(0);
const composer = page.getByRole('textbox', { name: '回复内容' });

function open(user = staff.everything) {
  return openPage(ConversationsMobile, {
    path: '/channels/conversations',
    phone: true,
    query: { conversationId: customer },
    user,
  });
}

afterEach(() => setNativeShellController(null));

test('a reply has a limit in bytes and is more than blanks', async () => {
  const { gateway } = await open();
  await composer.fill('  ');
  await expect.element(button('发送')).toBeDisabled();
  await composer.fill('字'.repeat(683));
  await expect.element(text('回复内容过长，请精简后再发送。')).toBeVisible();
  await expect.element(button('发送')).toBeDisabled();
  await composer.fill(` ${'字'.repeat(682)}`);
  await button('发送').click();
  await expect.element(composer).toHaveValue('');
  const { messages } = gateway.part(conversationBook).conversation(customer, staff.everything);
  expect(messages.at(-1)?.content).toBe(` ${'字'.repeat(682)}`);
});

test('a conversation that could not be read is there after signing in again', async () => {
  const { gateway } = await openPage(ConversationsMobile, {
    path: '/channels/conversations',
    phone: true,
    user: staff.everything,
  });
  gateway.fail({ kind: 'status', path: /messages$/, status: 500 });
  await page.getByRole('list', { name: '客户会话' }).getByText('张婉清').click();
  await expect.element(page.getByText('会话读取失败，未显示旧消息。')).toBeVisible();
  tellSignedInAgain();
  await expect.element(composer).toBeVisible();
});

test('the official platform opens outside of the container', async () => {
  const openExternalUrl = vi.fn(() => Promise.resolve(true));
  setNativeShellController({
    openExternalUrl,
  } as Partial<NativeShellController> as NativeShellController);
  await open(staff.colleague);
  await page.getByRole('link', { name: '官方平台' }).click();
  expect(openExternalUrl).toHaveBeenCalledWith('https://work.weixin.qq.com/');
});

test('a name is looked for once the user says so, and forgotten on another platform', async () => {
  await openPage(ConversationsMobile, {
    path: '/channels/conversations',
    phone: true,
    user: staff.everything,
  });
  const names = page.getByRole('list', { name: '客户会话' });
  const search = page.getByRole('searchbox');
  await expect.element(names).toHaveTextContent('张婉清');
  await search.fill('婉清');
  await expect.element(names).toHaveTextContent('孙浩然');
  await search.fill('没有此人');
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('暂无匹配会话')).toBeVisible();
  await button('抖音企业号').click();
  await expect.element(names).toHaveTextContent('精工小何');
  await expect.element(search).toHaveValue('');
});
