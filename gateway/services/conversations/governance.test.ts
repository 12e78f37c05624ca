/*
 * Drives the governance, data and consultation routes through the gateway, using the first sample
 * conversation. `open` sets up services for each test and hands back helpers; its `change` reads
 * the current revision before it posts, so steps can follow one another without keeping count.
 * Some tests also reach into the books, to let a customer write or to look at what is stored.
 */
import { expect, test } from 'vitest';

import type { ConsultationList } from '../../../src/api/channels/channel-consultations';
import type { DataExecutionPreview } from '../../../src/api/channels/conversation-data';
import type {
  ConversationGovernance,
  GovernanceReceipt,
} from '../../../src/api/channels/conversation-governance';
import type { ReplyReadiness } from '../../../src/api/channels/manual-communication';
import { staff } from '../../core/people';
import { openServices } from '../../testing';
import { leadBook } from '../leads/lead-book';
import { registerConversations } from '.';
import { conversationBook } from './conversation-book';
import { conversationSample } from './conversation-seed';

const conversation = conversationSample(0);
const at = `/crm-channel/v1/conversations/${conversation}`;
const reason = '客户来电';

function open(user = staff.everything) {
  const { as, gateway } = openServices([registerConversations]);
  const call = as(user);
  const governance = async () =>
    (await call('GET', `${at}/governance`)).answer as ConversationGovernance;

  return {
    as,
    book: gateway.part(conversationBook),
    call,
    // Sends a governance change with a fresh request id and the current revision. The body is
    // spread last, so a test can put its own request id in place of the generated one. The path
    // suffix leads to the data executions below the same address.
    async change(body: object, path = '') {
      const { revision } = await governance();
      const requestId = crypto.randomUUID();
      const full = { expectedRevision: revision, reason, requestId, ...body };
      const { answer, status } = await call('POST', `${at}/governance${path}`, full);
      return { answer: answer as GovernanceReceipt, full, status };
    },
    gateway,
    governance,
  };
}

/**
 * A withdrawal may leave the evidence and notice version blank; a grant may not.
 */
const consent = {
  action: 'RECORD_CONSENT',
  consentState: 'WITHDRAWN',
  effectiveAt: '2026-12-18T01:59:00.000Z',
  evidenceReference: '',
  noticeVersion: '',
  purpose: 'SERVICE_COMMUNICATION',
};

test('a withdrawn consent stops replies, also after the customer has written again', async () => {
  const { book, call, change } = open();
  const readiness = async () =>
    (await call('GET', `${at}/communication/reply-readiness`)).answer as ReplyReadiness;
  expect(await readiness()).toMatchObject({ canSend: true });
  // The sample starts at revision 1, so the first applied change lands on 2.
  expect(await change(consent)).toMatchObject({ answer: { appliedRevision: 2 } });
  // A new message from the customer must not open replies again while the withdrawal stands.
  book.receive(conversation, '在吗？');
  expect(await readiness()).toMatchObject({
    canSend: false,
    reason: '客户已撤回服务沟通同意，不能再发送新回复',
  });
  // Takes effect a day before the recorded withdrawal, so it must not replace it, even though it
  // arrives later.
  const older = { ...consent, consentState: 'GRANTED', effectiveAt: '2026-12-17T00:00:00.000Z' };
  // A grant without these is refused as invalid; with them, its age is the one thing left to
  // decide the outcome.
  const evidence = { evidenceReference: 'LZ-1', noticeVersion: '1' };
  expect(await change({ ...older, ...evidence })).toMatchObject({
    answer: { result: 'NOT_APPLIED' },
  });
});

test('a change that was cancelled as absent does nothing when it arrives after all', async () => {
  const { call, change, governance } = open();
  const requestId = crypto.randomUUID();
  const receipt = `${at}/governance/requests/${requestId}`;
  // The id has not been used yet, which is answered with `found: false` rather than an error.
  expect((await call('GET', receipt)).answer).toMatchObject({ found: false });
  // Stores a `NOT_APPLIED` receipt under the id. The change sent next with the same id gets that
  // receipt back and is not run.
  await call('POST', `${receipt}/cancel-absent`, { reason });
  const { answer } = await change({ ...consent, requestId });
  expect(answer).toMatchObject({ found: true, result: 'NOT_APPLIED' });
  // Neither the cancelling nor the late change may raise the revision.
  expect(await governance()).toMatchObject({ revision: 1 });
});

test('texts are deleted just as they were previewed, and brought back', async () => {
  const { book, call, change, governance } = open();
  // A function, so that each call reads the messages as they are at that moment; `before` keeps
  // the first reading.
  const texts = () => book.conversations.get(conversation)?.messages.map(({ content }) => content);
  const before = texts();
  await change({ action: 'OPEN_REQUEST', kind: 'DELETE' });
  const targetRequestId = (await governance()).requests[0]?.id ?? '';
  // A data step can be planned only for an accepted request, so opening it is not enough.
  await change({ action: 'ACCEPT_REQUEST', targetRequestId });

  // Previews a step over a range wide enough for the whole conversation, and returns the body that
  // would execute just that preview. The scope must be the same in both, or the fingerprints could
  // differ.
  async function preview(mode: string) {
    const scope = {
      expiredOnly: false,
      from: '1970-01-01T00:00:00.000Z',
      mode,
      targetRequestId,
      to: '2026-12-19T00:00:00.000Z',
    };
    const query = new URLSearchParams({ ...scope, expiredOnly: 'false' });
    const { answer } = await call('GET', `${at}/governance/data/preview?${query}`);
    const { count, fingerprint, policy } = answer as DataExecutionPreview;
    return {
      count,
      execution: { expectedPolicyVersion: policy.version, previewFingerprint: fingerprint, scope },
    };
  }

  // Held back on purpose: the message received next adds an eighth text, so this fingerprint no
  // longer fits and the execution ends in a 409.
  const outdated = await preview('DELETE');
  expect(outdated.count).toBe(7);
  book.receive(conversation, '还有一件事');
  expect(await change(outdated.execution, '/data')).toMatchObject({ status: 409 });
  await change((await preview('DELETE')).execution, '/data');
  expect(texts()?.join('')).toBe('');
  // The batch can still be recovered, so there is nothing to purge yet.
  expect((await preview('PURGE')).count).toBe(0);
  await change((await preview('RESTORE')).execution, '/data');
  // The restored texts stand in their old order, followed by the message that came in between, as
  // it was part of the second preview.
  expect(texts()).toEqual([...(before ?? []), '还有一件事']);
});

test('what never reached the customer is no part of the file with their messages', async () => {
  const { book, call, change, governance } = open();
  const messages = book.messagesOf(book.conversation(conversation, staff.everything));
  const lost = messages.filter(({ deliveryStatus }) => deliveryStatus === 'FAILED');
  // Makes sure that the sample holds exactly one failed message; without it the count below would
  // prove nothing.
  expect(lost).toHaveLength(1);
  await change({ action: 'OPEN_REQUEST', kind: 'EXPORT' });
  const [{ id = '' } = {}] = (await governance()).requests;
  await change({ action: 'ACCEPT_REQUEST', targetRequestId: id });
  const range = 'expiredOnly=false&from=1970-01-01T00:00:00Z&to=2026-12-19T00:00:00Z';
  const { answer } = await call(
    'GET',
    `${at}/governance/data/preview?${range}&mode=EXPORT&targetRequestId=${id}`,
  );
  // The delete preview of the same conversation counts 7 texts; leaving out the failed one makes
  // 6.
  expect(answer).toMatchObject({ count: 6 });
});

test('a consultation becomes one lead, owned by whoever asked for it', async () => {
  const { as, call, gateway } = open();
  const list = async () => (await call('GET', `${at}/consultations`)).answer as ConsultationList;
  const [current] = (await list()).items;
  const path = `/crm-channel/v1/consultations/${current?.id}/lead-requests`;
  // Each call makes its own request id, so the second one is a competing request for the same
  // consultation and not a repeat of the first.
  const request = (name: string) => ({
    expectedUpdatedAt: current?.updatedAt,
    name,
    requestId: crypto.randomUUID(),
  });
  await call('POST', path, request('三坐标测量机采购'));
  expect(await as(staff.manager)('POST', path, request('另一个名称'))).toMatchObject({
    status: 409,
  });
  expect((await list()).items[0]).toMatchObject({ leadId: null, leadRequestState: 'PENDING' });

  // The lead is not made at once: the list shows the request as pending first, and as linked after
  // these twenty seconds.
  gateway.clock.advance(20_000);
  const [linked] = (await list()).items;
  expect(linked).toMatchObject({ leadRequestState: 'LINKED' });
  const leads = [...gateway.part(leadBook).leads.values()];
  // One match in the array means one lead: the refused request left none, and the name and owner
  // are those of the first.
  expect(leads.filter(({ lead }) => lead.sourceType === 'CHANNEL_EVENT')).toMatchObject([
    { lead: { id: linked?.leadId, name: '三坐标测量机采购', ownerUserId: staff.everything.id } },
  ]);
  const source = `/crm-api/v1/leads/${linked?.leadId}/channel-source`;
  expect((await call('GET', source)).answer).toMatchObject({
    accountName: '澄海智能装备客户服务',
    agentName: '韩临风',
    consultationId: current?.id,
    conversationId: conversation,
  });
  // Whoever takes it over without the account learns whom to ask, not what was written.
  for (const { lead } of leads) if (lead.id === linked?.leadId) lead.ownerUserId = staff.sales.id;
  // The new owner still gets the name of the agent, while the `messages` key must be missing
  // altogether.
  const { answer } = await as(staff.sales)('GET', source);
  expect(answer).toMatchObject({ agentName: '韩临风' });
  expect(answer).not.toHaveProperty('messages');
});
