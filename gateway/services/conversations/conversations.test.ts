/*
 * Checks the conversation routes from the point of view of several users: unread counts, replies,
 * cancelled and settled requests, agents and merged identities. `open` sets up the services for a
 * test and `desk` gives the calls of one user. Requests go through the routes, while events from
 * outside, such as a customer's message, a platform failure or a changed binding, are brought
 * about directly in the books. Expected numbers rest on the sample conversations.
 */
import { expect, test } from 'vitest';

import type { ChannelOperationsPage } from '../../../src/api/channels/channel-operations';
import type { ManualReply, ReplyReadiness } from '../../../src/api/channels/manual-communication';
import type { ConversationUnread } from '../../../src/api/unread-counts';
import { staff } from '../../core/people';
import { openServices } from '../../testing';
import { channelBook } from '../channels/channel-book';
import { channelPlatforms } from '../channels/channel-platforms';
import { channelSamples } from '../channels/channel-seed';
import { registerConversations } from '.';
import { conversationBook } from './conversation-book';
import { conversationSample } from './conversation-seed';

const reason = '人工客户沟通';
/**
 * Takes the samples 0, 1, 6 and 7 and skips the rest. The cast to a tuple of eight makes them
 * plain strings, not possibly undefined ones.
 */
const [first, unknown, , , , , sameCustomer, stranger] = [0, 1, 2, 3, 4, 5, 6, 7].map(
  conversationSample,
) as [string, string, string, string, string, string, string, string];

function open() {
  const { as, gateway } = openServices([registerConversations]);
  const book = gateway.part(conversationBook);
  const channels = gateway.part(channelBook);
  const platforms = gateway.part(channelPlatforms);
  const at = (id: string) => `/crm-channel/v1/conversations/${id}`;
  const desk = (user = staff.everything) => {
    const call = as(user);
    // Drops the status, so a refused call yields its error body. The test for an unknown
    // conversation reads the error code this way.
    const get = async <T>(path: string) => (await call('GET', path)).answer as T;
    return {
      call,
      get,
      queue: () =>
        get<ChannelOperationsPage>(
          `/crm-channel/v1/channel-operations?platform=WECOM&accountId=${channelSamples.wecom}&limit=50`,
        ),
      readiness: (id = first) => get<ReplyReadiness>(`${at(id)}/communication/reply-readiness`),
      // Sends with the generation and revision of the readiness it is given, not the present ones,
      // so a test can reply from an outdated view. A repeated request needs its id passed in;
      // otherwise each call makes a new one.
      async send(readiness: ReplyReadiness, requestId: string = crypto.randomUUID()) {
        const { answer, status } = await call(
          'POST',
          `${at(readiness.conversationId)}/communication/replies`,
          {
            content: '可以开13%的专票。',
            expectedGeneration: readiness.generation,
            expectedRevision: readiness.revision,
            reason,
            requestId,
          },
        );
        // Puts the HTTP status beside the fields of the reply, so that one expectation can cover
        // both.
        return { ...(answer as ManualReply), status };
      },
      unread: () => get<ConversationUnread>('/crm-channel/v1/channels/conversation-unread'),
    };
  };
  return { at, book, channels, desk, platforms };
}

/**
 * Looks into the book directly, so the thread is checked without a call that would mark it read.
 */
const lastOf = (book: ReturnType<typeof conversationBook>, id = first) => {
  const stored = book.conversations.get(id);
  return stored && book.messagesOf(stored).at(-1);
};

test('only reading the messages marks them read, for that user; what nobody can open is not counted', async () => {
  const { at, channels, desk } = open();
  const [one, other] = [desk(), desk(staff.manager)];
  expect(await one.unread()).toMatchObject({ count: 4 });
  // Asking for readiness concerns the same conversation but must leave the count at 4.
  await one.readiness();
  expect(await one.unread()).toMatchObject({ count: 4 });
  await one.get(`${at(first)}/messages`);
  // Of the 4 unread messages 3 were in the first conversation, which leaves 1.
  expect(await one.unread()).toMatchObject({
    conversations: [{ conversationId: unknown, unread: 1 }],
    count: 1,
  });
  // The manager has read nothing yet, so the other user's reading must not lower this count.
  expect(await other.unread()).toMatchObject({ count: 4 });
  expect(await desk(staff.colleague).get(at('none') + '/messages')).toMatchObject({
    code: 'RECORD_NOT_FOUND',
  });
  // Once the bindings that serve the account are disabled, its conversations no longer count,
  // though their messages are still unread.
  for (const { binding } of channels.servingOf(channelSamples.wecom)) binding.enabled = false;
  expect(await other.unread()).toMatchObject({ count: 0 });
});

test('a reply stands in thread, records and queue; what the customer or a colleague writes next outdates it', async () => {
  const { book, desk } = open();
  const { queue, readiness, send } = desk();
  // Compared with the later value, so the test does not depend on how many samples wait.
  const before = (await queue()).summary.waiting;
  const seen = await readiness();
  expect(await send(seen)).toMatchObject({ found: true, state: 'ACCEPTED', status: 200 });
  expect(lastOf(book)).toMatchObject({ deliveryStatus: 'SENT', direction: 'OUTBOUND' });
  expect((await queue()).summary.waiting).toBe(before - 1);
  expect((await readiness()).remaining).toBe(seen.remaining - 1);

  // Raises the generation, so `seen` is outdated and is refused with 409. It also starts a new
  // round, which brings the remaining replies back to 5.
  book.receive(first, '好的');
  expect(await send(seen)).toMatchObject({ status: 409 });
  const renewed = await readiness();
  expect(renewed.remaining).toBe(5);
  const colleague = desk(staff.manager);
  // Taken before the two replies below, to be outdated by them.
  const theirs = await colleague.readiness();
  expect(await send(renewed)).toMatchObject({ status: 200 });
  // The same readiness works twice because a user's own replies do not enter their revision. For
  // the colleague both count, so `theirs` is refused until it is read anew.
  expect(await send(renewed)).toMatchObject({ status: 200 });
  expect(await colleague.send(theirs)).toMatchObject({ status: 409 });
  expect(await colleague.send(await colleague.readiness())).toMatchObject({ status: 200 });

  // This user sees the conversation but does not serve it: readiness still answers, while sending
  // is forbidden.
  expect(await desk(staff.colleague).readiness()).toMatchObject({ canSend: false });
  expect(await desk(staff.colleague).send(renewed)).toMatchObject({ status: 403 });
});

test('a request is sent once, never after its cancellation, and answers with its present state', async () => {
  const { at, book, desk, platforms } = open();
  const { call, readiness, send } = desk(staff.manager);
  // Lets the platform leave the outcome open, the state from which a reply can be settled by hand.
  platforms.answerReplies({ failureCategory: 'TRANSPORT_UNAVAILABLE', state: 'UNKNOWN' });
  const seen = await readiness();
  expect(await send(seen, 'lost')).toMatchObject({ state: 'UNKNOWN' });
  const resolution = { outcome: 'SENT', reason: '客户已回复' };
  const resolve = (caller: typeof call) =>
    caller('POST', `${at(first)}/communication/replies/lost/resolve`, resolution);
  const administrator = desk(staff.everything);
  // An administrator may settle the manager's reply. The second attempt meets a reply that is
  // already settled and gets 409.
  expect(await resolve(administrator.call)).toMatchObject({ status: 200 });
  expect(await resolve(call)).toMatchObject({ status: 409 });
  // The id is already known, so the outdated readiness does no harm: the call returns the settled
  // state and sends nothing.
  expect(await send(seen, 'lost')).toMatchObject({ state: 'RESOLVED_SENT' });
  await administrator.send(await administrator.readiness(), 'of another');
  // The reverse is forbidden: the manager may not settle a reply that somebody else sent.
  expect(
    await call('POST', `${at(first)}/communication/replies/of another/resolve`, resolution),
  ).toMatchObject({ status: 403 });
  // Taken after the replies above, so that only the cancelled request could change it.
  const count = book.conversations.get(first)?.messages.length;

  const cancellation = { outcome: 'NOT_SENT', reason };
  const path = `${at(first)}/communication/replies`;
  expect((await call('GET', `${path}/late`)).answer).toMatchObject({ found: false });
  // Cancels an id that has not been sent yet. The later send with a current readiness must then
  // report the cancellation and leave the thread as long as before.
  await call('POST', `${path}/late/cancel`, cancellation);
  expect(await send(await readiness(), 'late')).toMatchObject({ state: 'CANCELLED' });
  expect(book.conversations.get(first)?.messages).toHaveLength(count ?? 0);
});

test('a conversation whose agent no longer looks after the account waits for another one', async () => {
  const { at, channels, desk } = open();
  const { get, queue } = desk();
  const { unassigned } = (await queue()).summary;
  // Takes the manager off the account without touching the conversations, which still name them as
  // agent.
  for (const { binding } of channels.servingOf(channelSamples.wecom)) {
    binding.managerIds = [staff.everything.id, staff.sales.id];
  }
  // Without a desk to answer on, nobody is given one.
  const { id, name } = staff.everything;
  // The sales user manages the account as well, but is missing from the agents.
  expect(await get(`${at(first)}/communication/agents`)).toEqual([{ id, name }]);
  const { items, summary } = await queue();
  // The stored agent stays in the entries. What changes is that they count as unassigned and show
  // no agent name, so the total grows by exactly these.
  const left = items.filter(({ agentId }) => agentId === staff.manager.id);
  expect(summary.unassigned).toBe(unassigned + left.length);
  expect(left[0]).toMatchObject({ agentName: null, unassigned: true });
});

test('identities are merged only while both are linked to the same customer', async () => {
  const { at, desk } = open();
  const { call } = desk();
  // Starts from the first sample, whose revision is 3 because its history holds an assignment and
  // a customer link.
  const merge = (targetConversationId: string, targetRevision: number) =>
    call('POST', `${at(first)}/communication`, {
      action: 'MERGE_IDENTITY',
      expectedRevision: 3,
      reason,
      requestId: crypto.randomUUID(),
      targetConversationId,
      targetRevision,
    });
  // The refused merge must not move the revision, as the next one expects 3 again.
  expect(await merge(stranger, 1)).toMatchObject({ status: 409 });
  expect(await merge(sameCustomer, 3)).toMatchObject({
    answer: { identityGroup: 'SF-202612-0001', revision: 4 },
  });
  // A merge changes both sides: the target has the same group and has also moved from 3 to 4.
  const { answer } = await call('GET', `${at(sameCustomer)}/communication`);
  expect(answer).toMatchObject({ identityGroup: 'SF-202612-0001', revision: 4 });
  // Somebody else's from now on, it is no longer the same person's.
  const link = { action: 'LINK_CUSTOMER', customerId: null, expectedRevision: 4, reason };
  const path = `${at(sameCustomer)}/communication`;
  // Taking the customer away also takes the conversation out of its identity group.
  expect(await call('POST', path, { ...link, requestId: 'link' })).toMatchObject({
    answer: { customerId: null, identityGroup: null },
  });
});
