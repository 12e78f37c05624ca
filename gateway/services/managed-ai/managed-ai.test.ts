/*
 * Runs the AI analyses end to end: calls made in the name of different staff go through the
 * gateway, while its books are used to prepare or alter the records underneath. Customer analyses
 * are started as operations, polled after the clock has moved on, then selected, exported or
 * traced back to their basis. Submissions and chat messages are analysed on arrival, as far as an
 * authorisation and the conversation's mode allow. Each test opens its own services, and several
 * change stored records in place, so the order of steps within a test matters.
 */
import { expect, it } from 'vitest';

import type {
  AiAuthorization,
  AiObservation,
  IntakeAiAnalysis,
} from '../../../src/api/agent/managed-ai-automation';
import type { ManagedAiOperation, ManagedAiPurpose } from '../../../src/api/agent/managed-ai';
import type { RecordFilePage } from '../../../src/api/record-files';
import { staff } from '../../core/people';
import type { Gateway, GatewayUser } from '../../core/types';
import { openServices } from '../../testing';
import { submissionBook } from '../acquisition/submission-book';
import { channelSamples } from '../channels/channel-seed';
import { conversationBook } from '../conversations/conversation-book';
import { conversationSample } from '../conversations/conversation-seed';
import type { StoredReply } from '../conversations/stored-conversations';
import { customerBook } from '../customers/customer-book';
import { followUpBook } from '../follow-ups';
import { services } from '..';
import { analysisBook } from './analysis-book';

const root = '/crm-agent/v1/managed-ai';
/**
 * In milliseconds, the unit in which the clock is read and advanced.
 */
const second = 1000;

/** A customer with follow-ups of its own */
function customerOf(gateway: Gateway, user: GatewayUser) {
  // More than one follow-up is asked for because the first test takes two of them and edits both.
  const found = gateway
    .part(customerBook)
    .ofTenant(user.tenantId)
    .find(
      ({ id, ownerUserId }) =>
        ownerUserId === user.id &&
        gateway.part(followUpBook).of({ subjectId: id, subjectType: 'CUSTOMER' }).length > 1,
    );
  if (!found) throw new Error('No sample fits');
  return found;
}

/**
 * Starts an operation and reads it again two seconds later. The POST must answer RUNNING with an
 * empty draft; the final status is left for the caller to check. The start body and the path come
 * back as well, so that a test can repeat the very same request or address what lies below the
 * operation.
 */
async function analyse(
  call: ReturnType<ReturnType<typeof openServices>['as']>,
  gateway: Gateway,
  purpose: ManagedAiPurpose,
  referenceId: string,
) {
  const reference = { purpose, referenceId, referenceType: 'customer' };
  // The caller picks the operation's ID, which is why its path is known without looking into the
  // answer.
  const start = { operationId: crypto.randomUUID(), purpose, reference };
  const begun = await call('POST', `${root}/operations`, start);
  expect(begun).toMatchObject({ answer: { draft: '', status: 'RUNNING' }, status: 200 });
  gateway.clock.advance(2 * second);
  const path = `${root}/operations/${start.operationId}`;
  const { answer } = await call('GET', path);
  return { operation: answer as ManagedAiOperation, path, start };
}

// Follows one analysis through its life: repeated start, a foreign reader, selection, a changed
// source and finally a customer who passes to somebody else.
it('quotes the follow-ups of a record, for the user who asked, until they change', async () => {
  const { as, gateway } = openServices(services);
  const [call, other] = [as(staff.sales), as(staff.colleague)];
  const customer = customerOf(gateway, staff.sales);
  const { id } = customer;
  const talks = gateway.part(followUpBook).of({ subjectId: id, subjectType: 'CUSTOMER' });
  const [talk, earlier] = talks;
  Object.assign(talk ?? {}, { activityType: 'CALL', nextContactAt: null });
  // The older follow-up promises a contact date, the newer one is a call without any. If the older
  // date still counted, the draft could call it overdue.
  Object.assign(earlier ?? {}, { nextContactAt: '2026-12-10T02:00:00.000Z' });
  const { operation, path, start } = await analyse(call, gateway, 'CUSTOMER_FOLLOWUP_ANALYSIS', id);
  expect(operation).toMatchObject({ disposition: 'HUMAN_REQUIRED', status: 'COMPLETED' });
  expect(operation.draft).toContain(talk?.content);
  // The customer was called since.
  expect(operation.draft).not.toContain('已经逾期');
  // The same body with the same operation ID is a repeat and is answered with 200, not as a
  // conflict.
  expect((await call('POST', `${root}/operations`, start)).status).toBe(200);
  // A colleague gets 404 instead of 403, so the answer doesn't tell that the operation exists.
  expect((await other('GET', path)).status).toBe(404);
  // The analysis is marked HUMAN_REQUIRED: selecting it takes an explicit confirmation, and
  // without one the request is refused.
  expect((await call('POST', `${path}/select`)).status).toBe(400);
  expect((await call('POST', `${path}/select`, { humanReviewConfirmed: true })).status).toBe(200);

  // The stored follow-up is marked as deleted directly. The next read of the finished operation
  // has to notice that its source is no longer the same.
  if (talk) talk.deletedAt = gateway.clock.iso();
  expect((await call('GET', path)).answer).toMatchObject({ sourceChanged: true });
  const { answer: preview } = await call(
    'GET',
    `/crm-project/v1/projects/sales-origin/preview?type=CUSTOMER&id=${id}`,
  );
  // The selected analysis is still the one a project preview for this customer refers to, although
  // its source has changed since.
  expect(preview).toMatchObject({ analysisId: operation.operationId });

  const handedOver = { ownerUserId: staff.colleague.id, reason: '换区域', requestId: 'r' };
  // Asked once before the transfer, so that the 404 after it can be put down to the change of
  // owner. Having started the operation isn't enough to read its basis; access follows the
  // customer.
  expect((await call('GET', `${path}/basis`)).status).toBe(200);
  gateway.part(customerBook).transfer(customer, staff.manager, handedOver);
  expect((await call('GET', `${path}/basis`)).status).toBe(404);
});

it('keeps a checklist of requirements once among the attachments, in the user’s words', async () => {
  const { as, gateway } = openServices(services);
  const call = as(staff.sales);
  const { id } = customerOf(gateway, staff.sales);
  const files = async () => {
    const { answer } = await call('GET', `/crm-api/v1/record-files/CUSTOMER/${id}?size=100`);
    return (answer as RecordFilePage).items;
  };
  // Samples may already have attachments, so the test counts from here instead of expecting a
  // fixed number.
  const before = (await files()).length;
  const [talk] = gateway.part(followUpBook).of({ subjectId: id, subjectType: 'CUSTOMER' });
  if (talk) talk.content = '客户提出两点：\n一、支持扫码入库\n二、三月底前上线';
  const { operation, path } = await analyse(call, gateway, 'REQUIREMENTS_CONFIRMATION', id);
  // What colleagues tell each other is nothing for the customer.
  expect(operation.draft).not.toContain('@林若溪');
  // Stands for what a reviewer adds by hand. The numbering starts at 一 again, so the text holds
  // two items with the same number, and the export has to keep the wishes of both lists.
  const reviewedDraft = `${operation.draft}\n一、客户要求双语铭牌\n二、随机附中文说明书`;
  // The same format twice on purpose: both exports must answer with the full text, yet the
  // attachments may grow by one file only.
  for (const format of ['CSV', 'CSV']) {
    const answer = await gateway.fetch(
      new Request(`http://gateway${path}/export`, {
        body: JSON.stringify({ format, reviewedDraft }),
        headers: { Authorization: `Bearer ${gateway.tokens.issue(staff.sales.id).access_token}` },
        method: 'POST',
      }),
    );
    const text = await answer.text();
    for (const wish of ['支持扫码入库', '三月底前上线', '客户要求双语铭牌', '随机附中文说明书']) {
      expect(text).toContain(wish);
    }
  }
  expect(await files()).toHaveLength(before + 1);
  const [file] = await files();
  const preview = `/crm-api/v1/customer-records/${id}/requirement-documents/${file?.id}/preview`;
  const { answer } = await call('GET', preview);
  // Compares the number of sheets and nothing of what they contain.
  expect(answer).toMatchObject({ preview: { sheets: { length: 5 } } });
});

it('analyses what arrives at an authorised source, up to its limit and end', async () => {
  const { as, gateway } = openServices(services);
  const call = as(staff.everything);
  const submissions = gateway.part(submissionBook);
  const [sample] = submissions.records.values();
  if (!sample) throw new Error('No submission');
  const { consentReference, consentVersion, fields, sourceId } = sample;
  const authorization = `/crm-api/v1/inbound-sources/${sourceId}/ai-authorization`;
  // A write has to name the revision it is based on, so the current one is read first.
  const { revision } = (await call('GET', authorization)).answer as AiAuthorization;
  const write = {
    dailyLimit: 3,
    enabled: true,
    expectedRevision: revision,
    expiresAt: new Date(gateway.clock.now() + 7 * 24 * 3600 * second).toISOString(),
    reason: '试运行',
    requestId: crypto.randomUUID(),
    sendingEnabled: false,
  };
  expect((await call('POST', authorization, write)).status).toBe(200);
  // A new request ID makes this a request of its own and not a repeat. It still names the revision
  // that the first write has used up, hence the conflict.
  const outdated = { ...write, requestId: crypto.randomUUID() };
  expect((await call('POST', authorization, outdated)).status).toBe(409);

  // Receives one more submission, with a fresh key so that it isn't taken for an earlier one, and
  // returns its analysis, or undefined where none was made.
  async function arrive() {
    const { submission } = submissions.receive({
      consentReference,
      consentVersion,
      fields,
      formCode: 'contact-us',
      sourceId,
      submissionKey: crypto.randomUUID(),
    });
    const path = `/crm-api/v1/inbound-submissions/${submission.id}/ai-analysis`;
    // Signed in again: the clock runs on by days.
    return (await as(staff.everything)('GET', path)).answer as IntakeAiAnalysis | undefined;
  }
  // Two of the samples count for today.
  expect(await arrive()).toMatchObject({ disposition: 'HUMAN_REQUIRED' });
  // The limit is three: two samples and the arrival above use it up, so this one goes without.
  expect(await arrive()).toBeUndefined();
  // The next day brings a new allowance, and the authorisation, granted for seven days, is still
  // valid.
  gateway.clock.advance(24 * 3600 * second);
  expect(await arrive()).toBeDefined();
  // Now eight days have passed since the grant. Nobody has switched it off, yet it reads as
  // disabled.
  gateway.clock.advance(7 * 24 * 3600 * second);
  expect(await arrive()).toBeUndefined();
  const { answer } = await as(staff.everything)('GET', authorization);
  expect(answer).toMatchObject({ enabled: false });
});

it('answers questions from what is published, unless staff have taken over', async () => {
  const { as, gateway } = openServices(services);
  const call = as(staff.everything);
  const id = conversationSample(2);
  const path = `/crm-channel/v1/conversations/${id}`;
  // The list is read from its front, and the result is undefined when there are no observations.
  const newest = async () => {
    const { answer } = await call('GET', `${path}/ai-observations`);
    return (answer as AiObservation[])[0];
  };
  const { receive } = gateway.part(conversationBook);
  receive(id, '请问发票怎么开？');
  expect(await newest()).toMatchObject({ draft: expect.stringContaining('增值税专用发票') });
  // A question without a published answer still leaves an observation, but its draft stays empty.
  for (const unknown of ['可以来展厅参观吗？', '你们周末工作吗？']) {
    receive(id, unknown);
    expect(await newest()).toMatchObject({ draft: '' });
  }

  // Where it is allowed, the answer goes out by itself.
  const lastOf = () => gateway.part(conversationBook).conversations.get(id)?.messages.at(-1);
  // So far the answers were only drafted: the last message carries no reply.
  expect(lastOf()?.reply).toBeUndefined();
  const grant = {
    dailyLimit: 50,
    enabled: true,
    expectedRevision: 1,
    expiresAt: new Date(gateway.clock.now() + 20 * 24 * 3600 * second).toISOString(),
    reason: '扩大试点',
    sendingEnabled: true,
  };
  const allow = (account: string) =>
    call('POST', `/crm-channel/v1/channel-accounts/${account}/ai-authorization`, {
      ...grant,
      requestId: crypto.randomUUID(),
    });
  // The same grant is refused for one channel and accepted for the other, so sending depends on
  // the kind of account too.
  expect((await allow(channelSamples.douyin)).status).toBe(400);
  expect((await allow(channelSamples.wecom)).status).toBe(200);
  receive(id, '请问发票怎么开？');
  // The last message is now the answer itself and no longer the question.
  expect(lastOf()).toMatchObject({ content: expect.stringContaining('增值税专用发票') });
  expect(await newest()).toMatchObject({ title: '已自动答复' });

  // The mode has a revision of its own: taking over expects 0, and giving back expects the 1 that
  // results from it.
  const turn = { expectedRevision: 0, mode: 'HUMAN', reason: '接管', requestId: 'taken-over' };
  expect((await as(staff.manager)('POST', `${path}/ai-mode`, turn)).status).toBe(200);
  const before = await newest();
  receive(id, '交货周期多长？');
  // While staff are in charge, a new question adds no observation, so the newest one stays as it
  // was.
  expect(await newest()).toEqual(before);
  const back = { ...turn, expectedRevision: 1, mode: 'AUTO', requestId: 'given-back' };
  // Taking over and giving back need different rights: this manager may do the first but not the
  // second.
  expect((await as(staff.manager)('POST', `${path}/ai-mode`, back)).status).toBe(403);
  expect((await call('POST', `${path}/ai-mode`, back)).status).toBe(200);
  const entries = `/crm-channel/v1/channel-accounts/${channelSamples.wecom}/ai-knowledge`;
  expect((await as(staff.manager)('GET', entries)).status).toBe(403);

  const { messages = [] } = gateway.part(conversationBook).conversations.get(id) ?? {};
  // Once the messages are emptied, observations resting on them may not be shown any longer.
  for (const message of messages) message.content = '';
  expect(await newest()).toBeUndefined();
  gateway.clock.advance(21 * 24 * 3600 * second);
  const { answer: known } = await as(staff.everything)('GET', entries);
  expect(known).toMatchObject([{ state: 'EXPIRED' }, { state: 'EXPIRED' }, { state: 'DRAFT' }]);
});

// Reads the analysis straight from its book, without operations or HTTP.
it('suggests a reply to everything that was asked since the last one, and to nothing before', async () => {
  const { gateway } = openServices(services);
  const { conversations, receive } = gateway.part(conversationBook);
  const id = conversationSample(0);
  const suggestion = async () => {
    gateway.clock.advance(second);
    const reference = { purpose: 'CONVERSATION_REPLY', referenceId: id } as const;
    const wanted = { ...reference, referenceType: 'conversation' } as const;
    return (await gateway.part(analysisBook).read(wanted, staff.everything)).draft;
  };
  receive(id, '请问发票怎么开？');
  // The thanks come after the question and must not hide it: everything since the last reply
  // counts.
  receive(id, '谢谢！');
  expect(await suggestion()).toContain('增值税专用发票');

  const sentAt = gateway.clock.iso();
  const reply = { sentAt, state: 'ACCEPTED' } as StoredReply;
  const answer = { content: '签约后开具。', contentType: 'text', id: 'answer', reply, sentAt };
  conversations.get(id)?.messages.push(answer);
  // The image has to be later than the reply, because only messages sent after it count as asked.
  gateway.clock.advance(second);
  receive(id, '', 'image');
  expect(await suggestion()).not.toContain('增值税专用发票');
});

it('quotes what a customer wrote until that is deleted', async () => {
  const { as, gateway } = openServices(services);
  const call = as(staff.everything);
  const referenceId = conversationSample(0);
  const { conversations, receive } = gateway.part(conversationBook);
  const reference = { purpose: 'CONVERSATION_REPLY', referenceId, referenceType: 'conversation' };
  const operationId = crypto.randomUUID();
  // Searches the basis as one string, wherever in it the quotation stands.
  const quoted = async () => {
    const { answer } = await call('GET', `${root}/operations/${operationId}/basis`);
    return JSON.stringify(answer);
  };
  receive(referenceId, '我的手机号换了');
  await call('POST', `${root}/operations`, { operationId, reference });
  gateway.clock.advance(2 * second);
  await call('GET', `${root}/operations/${operationId}`);
  // A suggestion reads the last six messages, so these six push the quoted one out. It can still
  // be found only because the operation keeps its own basis.
  for (let more = 0; more < 6; more += 1) receive(referenceId, '在吗？');
  expect(await quoted()).toContain('我的手机号换了');

  // The messages remain but lose their content, so none of them yields the quoted text any more.
  for (const message of conversations.get(referenceId)?.messages ?? []) message.content = '';
  expect(await quoted()).not.toContain('我的手机号换了');
});
