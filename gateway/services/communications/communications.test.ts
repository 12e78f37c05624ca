/*
 * Exercises communications through the routes, from intake and sharing to intent scores and
 * follow-ups. Each test opens services of its own, so records, clock and request ids do not carry
 * over. Calls go out under a named sample user, and where no route fits the test, it takes a book
 * from the gateway and changes it directly.
 */
import { expect, it } from 'vitest';

import type { CustomerIntentProfile, IntentRule } from '../../../src/api/agent/intelligence-terms';
import { COMMUNICATION_CONSENT_VERSION } from '../../../src/api/channels/communication-rules';
import type { Communication, CommunicationPage } from '../../../src/api/channels/communications';
import { staff } from '../../core/people';
import { seedId } from '../../core/seed';
import type { GatewayUser } from '../../core/types';
import { openServices } from '../../testing';
import { customerBook } from '../customers/customer-book';
import { services } from '..';
import { communicationBook, communicationSample } from './communication-book';

const path = '/crm-channel/v1/communications';
const intelligence = '/crm-agent/v1/intelligence';
const [first, second] = [seedId('customer', 0), seedId('customer', 1)];
/**
 * Shared by the intake requests; each test adds its own requestId, which tells a repeat from a new
 * request.
 */
const intake = {
  consentAccepted: true,
  consentVersion: COMMUNICATION_CONSENT_VERSION,
  customerId: first,
  followUpDraft: false,
  occurredAt: '2026-12-18T01:00:00.000Z',
};

it('takes in what people agreed to, once', async () => {
  const { as, gateway } = openServices(services);
  const call = as(staff.sales);
  const text = { ...intake, requestId: 'r1', text: '客户同意试用。' };
  expect(await call('POST', path, { ...text, consentAccepted: false })).toMatchObject({
    status: 400,
  });
  // A stranger to the tenant gets 404 and not 403, so the customer's existence stays hidden.
  expect((await as(staff.stranger)('POST', path, text)).status).toBe(404);

  // Called without arguments it sends the same content and requestId again, which makes the second
  // call a repeat.
  const upload = (content = new Uint8Array(100), requestId = 'r2') => {
    const form = new FormData();
    const metadata = JSON.stringify({ ...intake, requestId });
    form.append('metadata', new Blob([metadata], { type: 'application/json' }));
    form.append('file', new File([content], '录音.mp3', { type: 'audio/mpeg' }));
    return call('POST', `${path}/audio`, form);
  };
  // Counted after the refused texts, so the final count is about the uploads alone.
  const before = gateway.part(communicationBook).communications.size;
  expect(await upload()).toMatchObject({ answer: { state: 'RECEIVED', totalChunks: 1 } });
  // The repeat succeeds like the first call; the count at the end shows that it stored nothing
  // more.
  expect((await upload()).status).toBe(200);
  // An hour and a second, in a file of one byte for each
  const tooLong = new Uint8Array(44 + 3601);
  tooLong.set(new TextEncoder().encode('RIFF'));
  // In a WAV header the byte rate starts at byte 28, lowest byte first. One byte a second makes
  // the 3601 bytes after the 44 of the header last 3601 seconds.
  tooLong[28] = 1;
  expect((await upload(tooLong, 'r3')).status).toBe(400);
  // Three uploads, one more record: the repeat was recognised and the long one refused.
  expect(gateway.part(communicationBook).communications.size).toBe(before + 1);
});

it('keeps what a group said once, in its place, and for as long as it is authorised', async () => {
  const { as, gateway } = openServices(services);
  const call = as(staff.everything);
  const group = {
    ...intake,
    authorizedUntil: '2026-12-30T08:00:00+08:00',
    format: 'crm-group-communication-v1',
    groupKey: 'g1',
    groupLabel: '项目群',
    segments: [{ id: 'm1', role: 'CUSTOMER', speaker: '张婉清', text: '元旦前要报价。' }],
  };
  // In whichever zone a file tells the time
  const [earlier, later] = ['2026-12-18T07:30:00+08:00', '2026-12-18T00:30:00.000Z'];
  // The later one goes out twice under different request ids, so it has to be recognised by its
  // content.
  for (const [nth, occurredAt] of [earlier, later, later].entries()) {
    const sent = { ...group, occurredAt, requestId: String(nth) };
    const { status } = await call('POST', '/crm-channel/communications/from-group', sent);
    expect(status).toBe(200);
  }
  const times = async () => {
    const { answer } = await as(staff.everything)('GET', `${path}?customerId=${first}`);
    return (answer as CommunicationPage).items.map(({ occurredAt }) => occurredAt);
  };
  // Two entries for three requests, newest first and both turned into UTC.
  expect(await times()).toEqual(['2026-12-18T00:30:00.000Z', '2026-12-17T23:30:00.000Z']);
  // Moves the clock exactly onto the end. Reading needs an expiry later than now, so at that very
  // instant the list is already empty.
  gateway.clock.advance(Date.parse(group.authorizedUntil) - gateway.clock.now());
  expect(await times()).toEqual([]);
});

it('shows a communication to its owner, and when shared to those who may see the customer', async () => {
  const { as, gateway } = openServices(services);
  const rows = async (user: GatewayUser, customerId: string) => {
    const { answer } = await as(user)('GET', `${path}?customerId=${customerId}`);
    return (answer as CommunicationPage).items.map(({ id }) => id);
  };
  expect(await rows(staff.sales, first)).toHaveLength(2);
  // Administrators get no exception: what was not shared stays with the one who took it in.
  expect(await rows(staff.tenantAdmin, first)).toEqual([]);
  expect(await rows(staff.tenantAdmin, second)).toEqual([communicationSample(2)]);
  const shared = () => as(staff.tenantAdmin)('GET', `${path}/${communicationSample(2)}`);
  // The share lets the administrator read, while editing is kept for the owner.
  expect((await shared()).answer).toMatchObject({ canEdit: false });

  // Somebody has to be able to take it back.
  const book = gateway.part(customerBook);
  const customer = book.inTenant(second, staff.tenantAdmin);
  const change = { ownerUserId: staff.tenantAdmin.id, reason: '调岗', requestId: 'transfer' };
  // The transfer has to reach handOver in the communication book, which makes the new owner of the
  // customer the owner of what was shared.
  book.transfer(customer, staff.tenantAdmin, change);
  expect((await shared()).answer).toMatchObject({ canEdit: true });

  // The pool shows its customers to everybody, but not what was said to them.
  book.enterPool(customer, staff.tenantAdmin, 'RECYCLED', '长期未跟进', '');
  // The manager did not take it in, so only the share could let him read, and that counts no
  // longer once the customer is off his list.
  expect(await rows(staff.manager, second)).toEqual([]);
});

it('counts what was confirmed as long as its source says so, also after a merge', async () => {
  const { as, gateway } = openServices(services);
  const call = as(staff.sales);
  // Read as the administrator, who may see the customer but not the unshared source; hence the
  // blank quote below.
  const profileOf = async (customerId: string) => {
    const { answer } = await as(staff.tenantAdmin)(
      'GET',
      `${intelligence}/customers/${customerId}/profile`,
    );
    return answer as CustomerIntentProfile;
  };
  const { score, values } = await profileOf(first);
  expect([score.score, values.map(({ sourceCurrent }) => sourceCurrent)]).toEqual([25, [true]]);
  // Its words are for those who may open the source.
  expect(values.map(({ quote }) => quote)).toEqual(['']);

  // A preview of the same facts comes to the same score.
  const rule = (await call('GET', `${intelligence}/rule`)).answer as IntentRule;
  // Sends the confirmed value along with the unchanged rule, so before and after have to agree
  // with the profile.
  const preview = await as(staff.tenantAdmin)('POST', `${intelligence}/rule/preview`, {
    confirmedValues: { budget: values[0]?.value },
    rule,
    sourceKind: 'MANUAL_TEXT',
  });
  expect(preview.answer).toMatchObject({ after: { score: 25 }, before: { score: 25 } });

  const customers = gateway.part(customerBook);
  const [source, target] = [customers.records.get(first), customers.records.get(second)];
  // Narrows the types for merge, and stops early if the samples ever change.
  if (!source || !target) throw new Error('No sample fits');
  customers.merge(source, target, staff.tenantAdmin, { reason: '重复', requestId: 'r1' });
  // The score survives because the communication moved to the remaining customer together with its
  // confirmed value.
  expect((await profileOf(second)).score.score).toBe(25);

  // Editing a transcript also needs the right to edit its customer, which is now the second one.
  target.ownerUserId = staff.sales.id;
  const id = communicationSample(0);
  const { corrected } = (await call('GET', `${path}/${id}`)).answer as Communication;
  // Only the speaker changes and the words stay the same, yet that is enough for the source to
  // stop backing the value.
  const segments = corrected.map((segment) => ({ ...segment, speaker: '张经理' }));
  // Samples start at revision 1, and neither the merge nor the reading has raised it.
  const proofread = { expectedRevision: 1, requestId: 'r2', segments };
  expect((await call('PUT', `${path}/${id}/transcript`, proofread)).status).toBe(200);
  const changed = await profileOf(second);
  // The value is still listed, but marked as no longer current and worth nothing in the score.
  expect([changed.score.score, changed.values[0]?.sourceCurrent]).toEqual([0, false]);
});

it('a communication is followed up once, and again when that was deleted', async () => {
  const { as } = openServices(services);
  const call = as(staff.sales);
  const { answer } = await call('POST', path, { ...intake, requestId: 'r1', text: '下周来取样。' });
  const { id, revision } = answer as Communication;
  // Sends the revision from the intake each time, so the calls differ in their content alone.
  const write = (content: string) => {
    const about = { ownerUserId: staff.sales.id, subjectId: first, subjectType: 'CUSTOMER' };
    const rest = { activityType: 'CALL', nextContactAt: null, visibility: 'OWNER_ONLY' };
    const followUp = { ...about, ...rest, content, occurredAt: intake.occurredAt };
    return call('POST', `${path}/${id}/follow-up`, { followUp, revision });
  };
  const made = (await write('下周来取样')).answer as { id: string };
  // Different words do not help: the first follow-up holds the place.
  expect((await write('下周三来取样')).status).toBe(409);
  const deletion = { deleted: true, expectedRevision: 1 };
  await call('POST', `/crm-api/v1/follow-up-lifecycle/${made.id}`, deletion);
  // The same request that met a conflict goes through once the first follow-up is deleted.
  expect((await write('下周三来取样')).status).toBe(200);
});
