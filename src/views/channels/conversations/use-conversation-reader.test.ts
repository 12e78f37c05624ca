/*
 * The loader for messages hands its promises to the test, so the test decides when and in which
 * order reads settle, while the decision loader answers at once. Reads are numbered from 0 in the
 * order in which they began. A refresh that is turned away starts no read and takes no number,
 * which is why the numbers below count only real reads.
 */
import { effectScope } from 'vue';
import { expect, test } from 'vitest';

import type { Conversation, ConversationMessage } from '@/api/channels/conversations';

import { useConversationReader } from './use-conversation-reader';

const conversation = (id: string) =>
  ({ channelAccountId: 'service', id, platform: 'WECOM' }) as Conversation;

const messageIn = (conversationId: string, channelAccountId = 'service') =>
  ({ channelAccountId, conversationId, id: 'hello', platform: 'WECOM' }) as ConversationMessage;

/** Each read waits until the test answers it. */
function open() {
  // One settling function per read: an Error rejects that read, a list resolves it.
  const waiting: ((messages: Error | ConversationMessage[]) => void)[] = [];
  const reader = effectScope().run(() =>
    useConversationReader({
      decision: async (id) => ({ conversationId: id, mode: 'DIRECT_AVAILABLE', platform: 'WECOM' }),
      messages: () =>
        new Promise((resolve, reject) => {
          waiting.push((answer) => (answer instanceof Error ? reject(answer) : resolve(answer)));
        }),
    }),
  );
  // The type of run() allows undefined, so this check narrows the reader for the tests.
  if (!reader) throw new Error('no reader');
  return {
    answer: (nth: number, given: Error | ConversationMessage[]) => waiting[nth]?.(given),
    reader,
  };
}

test('answers of an earlier conversation, or about another account, are never shown', async () => {
  const { answer, reader } = open();
  const first = reader.select(conversation('first'));
  const second = reader.select(conversation('second'));
  // Refused because the second selection is still loading.
  expect(await reader.refresh()).toBe(false);
  answer(0, [messageIn('first')]);
  await first;
  expect(reader.messages.value).toEqual([]);
  expect(reader.loading.value).toBe(true);
  answer(1, [messageIn('second', 'another account')]);
  await second;
  expect(reader.failed.value).toBe(true);
  expect(reader.messages.value).toEqual([]);
});

test('one refresh runs at a time; a failed one leaves no old messages, the next brings them back', async () => {
  const { answer, reader } = open();
  const read = reader.select(conversation('first'));
  answer(0, [messageIn('first')]);
  await read;
  const failing = reader.refresh();
  // Refused as well, so the renewal further down is read 2, not 3.
  expect(await reader.refresh()).toBe(false);
  expect(reader.messages.value).toHaveLength(1);
  answer(1, new Error('no network'));
  expect(await failing).toBe(false);
  expect(reader.messages.value).toEqual([]);
  expect(reader.failed.value).toBe(true);

  const renewed = reader.refresh();
  answer(2, [messageIn('first')]);
  expect(await renewed).toBe(true);
  expect(reader.failed.value).toBe(false);

  const late = reader.refresh();
  // Clearing while read 3 is open makes even a fitting answer count for nothing.
  reader.clear();
  answer(3, [messageIn('first')]);
  expect(await late).toBe(false);
  expect(reader.messages.value).toEqual([]);
});
