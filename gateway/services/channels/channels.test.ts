/*
 * Tests the channel routes through a gateway that has just these services registered. Requests go
 * in as a chosen member of staff, and the outcome is read from the answers or straight from the
 * book. Steps within a test build on each other, because a write raises revisions that the next
 * one has to name. The platform's side is played by channelPlatforms, either by calling it or by
 * moving the clock.
 */
import { expect, test } from 'vitest';

import type { ChannelAccount, ChannelBinding } from '../../../src/api/channels/channel-management';
import { directory } from '../../core/directory';
import { staff } from '../../core/people';
import { openServices } from '../../testing';
import { conversationBook } from '../conversations/conversation-book';
import { conversationSample } from '../conversations/conversation-seed';
import { registerChannels } from '.';
import { channelBook } from './channel-book';
import { channelPlatforms } from './channel-platforms';
import { channelSamples } from './channel-seed';

const security = '/crm-channel/v1/channel-security';
const reason = '例行维护';

function open() {
  const { as, gateway } = openServices([registerChannels]);
  const call = as(staff.everything);
  const book = gateway.part(channelBook);
  // This is the stored object itself, not an answer: later lines read its current revision and
  // change its inbox in place.
  const [wecom] = book.servingOf(channelSamples.wecom);
  if (!wecom) throw new Error('no sample');
  // The default revision is evaluated at each call, so a command names the current one unless a
  // test passes an older. As more is spread last, it can replace the random requestId with a known
  // one.
  const command = (action: string, more: object = {}, expectedRevision = wecom.binding.revision) =>
    call('POST', `${security}/bindings/${wecom.binding.id}/${action}`, {
      expectedRevision,
      reason,
      requestId: crypto.randomUUID(),
      ...more,
    });
  // Asks again on each call, since the status follows from the state of the bindings at that
  // moment.
  const account = async () => {
    const { answer } = await call('GET', '/crm-channel/v1/channel-accounts');
    return (answer as ChannelAccount[]).find(({ id }) => id === channelSamples.wecom);
  };
  return { account, as, book, call, command, gateway, wecom };
}

test('an account follows its applications; a new secret has everything set up again', async () => {
  const { account, call, command, gateway, wecom } = open();
  const callback = `${security}/bindings/${wecom.binding.id}/wecom-callbacks/WECHAT_KF`;
  // Reads the callback's revision first, so a 409 from here is about readiness and not about an
  // outdated version.
  const reception = async (enabled: boolean) => {
    const { answer } = await call('GET', callback);
    return call('POST', `${callback}/reception`, {
      enabled,
      expectedBindingRevision: wecom.binding.revision,
      expectedRevision: (answer as { revision: number }).revision,
      reason,
      requestId: crypto.randomUUID(),
    });
  };
  expect(await account()).toMatchObject({ status: 'LIVE_VERIFIED' });

  // Kept from before the new secret, to show further down that a verification naming it is
  // refused.
  const { revision } = wecom.binding;
  expect(await command('secret', { secret: ' 新密钥 ' })).toMatchObject({ status: 200 });
  expect(await account()).toMatchObject({
    capabilities: ['OFFICIAL_REDIRECT'],
    status: 'UNAVAILABLE',
  });
  // The callback was configured under the former authorisation, so callbackAnswer calls it stale
  // and hides when it was checked.
  expect((await call('GET', callback)).answer).toMatchObject({
    receivingState: 'STALE_AUTHORIZATION',
    verifiedAt: null,
  });
  expect((await command('enable')).status).toBe(409);
  expect((await command('verify', {}, revision)).status).toBe(409);

  expect((await command('verify')).status).toBe(200);
  expect(await account()).toMatchObject({ status: 'INTEGRATION_READY' });
  // Verifying the application does not renew the callback, which is still stale and so cannot
  // start receiving.
  expect((await reception(true)).status).toBe(409);
  // Both values have the shortest length that passes: 43 characters for the key and 3 for the
  // token.
  const material = { encodingAesKey: 'a'.repeat(43), token: 'abc' };
  // The callback is still at the seeded revision 2, as neither the new secret nor the refused
  // start raised it.
  const revisions = { expectedBindingRevision: wecom.binding.revision, expectedRevision: 2 };
  const write = { ...material, ...revisions, reason, requestId: 'callback' };
  expect((await call('POST', callback, write)).status).toBe(200);
  expect((await call('GET', `${security}/receipts/callback`)).answer).toEqual({
    action: 'WECOM_CALLBACK_CONFIG',
    found: true,
    state: 'DONE',
  });
  // Called directly instead of letting a minute pass; it sets verifiedAt, without which the start
  // below would be refused.
  gateway.part(channelPlatforms).checkAddress(wecom, wecom.callbacks.WECHAT_KF);
  // Clears the seeded records, so that no earlier message can stand in for the one received below.
  wecom.inbox = [];
  expect((await reception(true)).status).toBe(200);
  // Set up is not proven: that takes a message.
  expect(await account()).toMatchObject({ status: 'INTEGRATION_READY' });
  gateway.part(conversationBook).receive(conversationSample(0), '在吗？');
  expect(await account()).toMatchObject({ status: 'LIVE_VERIFIED' });
  expect((await command('disable')).status).toBe(200);
  expect(await account()).toMatchObject({ status: 'PENDING_ACCOUNT' });
});

test('an application is registered once for each account; what the platform looks at by itself is verified unasked', async () => {
  const { book, call, gateway } = open();
  const registration = {
    accountId: crypto.randomUUID(),
    agentId: null,
    applicationKey: 'wx1',
    bindingId: crypto.randomUUID(),
    displayName: '公众号',
    externalIdentity: 'gh1',
    kind: 'WECHAT_OFFICIAL_APP',
    reason,
    requestId: 'official',
    secret: 'secret',
  };
  expect((await call('POST', `${security}/bindings`, registration)).status).toBe(200);
  // New ids for binding and request, so the refusal comes from the repeated application and not
  // from a repeated id.
  const again = { ...registration, bindingId: crypto.randomUUID(), requestId: 'again' };
  expect((await call('POST', `${security}/bindings`, again)).status).toBe(409);
  // The same applicationKey is accepted once the account is another one.
  const account = { accountId: crypto.randomUUID(), externalIdentity: 'gh2' };
  const other = { ...again, ...account, requestId: 'other' };
  expect((await call('POST', `${security}/bindings`, other)).status).toBe(200);
  // Just over the minute at which channelPlatforms looks for unverified bindings; its verdict is
  // ACCEPTED unless told otherwise.
  gateway.clock.advance(61_000);
  expect((await call('GET', `${security}/bindings`)).status).toBe(200);
  const { verificationState } = book.bindings.get(registration.bindingId)?.binding ?? {};
  expect(verificationState).toBe('APPLICATION_TOKEN_VERIFIED');
});

test('a verification without a sure result says so, also in its receipt', async () => {
  const { call, command, gateway } = open();
  // With this verdict, judge changes refreshState alone and leaves the earlier verification and
  // expiry as they were.
  gateway.part(channelPlatforms).answerCredentials('UNKNOWN');
  const { answer } = await command('verify', { requestId: 'unsure' });
  expect(answer).toMatchObject({ refreshState: 'UNKNOWN' });
  const receipt = await call('GET', `${security}/receipts/unsure`);
  expect(receipt.answer).toMatchObject({ action: 'VERIFY', state: 'UNKNOWN' });
  // The unsure result belongs to its own request: a later command on the same binding has a
  // receipt that says DONE.
  await command('disable', { requestId: 'later' });
  const later = await call('GET', `${security}/receipts/later`);
  expect(later.answer).toMatchObject({ state: 'DONE' });
});

test('who is not listed sees and changes nothing; a manager is needed for receiving', async () => {
  const { as, book, wecom } = open();
  const path = `${security}/bindings/${wecom.binding.id}`;
  const listOf = async (user: (typeof staff)[keyof typeof staff]) => {
    const { answer } = await as(user)('GET', `${security}/bindings`);
    return (answer as ChannelBinding[]).map(({ accountId }) => accountId);
  };
  // The colleague is a viewer of the WeCom binding alone, while the tenant's administrator sees
  // the three seeded bindings without being listed on them.
  expect(await listOf(staff.colleague)).toEqual([channelSamples.wecom]);
  expect(await listOf(staff.tenantAdmin)).toHaveLength(3);
  // Sent twice: the refusal for the colleague changes nothing, so the same revision still holds
  // when the administrator sends it.
  const write = { expectedRevision: wecom.binding.revision, reason, requestId: 'disable' };
  expect((await as(staff.colleague)('POST', `${path}/disable`, write)).status).toBe(403);

  const pause = {
    enabled: false,
    expectedBindingRevision: wecom.binding.revision,
    expectedRevision: wecom.callbacks.WECHAT_KF.revision,
    reason,
    requestId: 'pause',
  };
  const reception = `${path}/wecom-callbacks/WECHAT_KF/reception`;
  // The administrator may disable the binding, yet checkedWrite stops the change of reception
  // because managerIds does not list this user.
  expect((await as(staff.tenantAdmin)('POST', reception, pause)).status).toBe(403);
  expect((await as(staff.tenantAdmin)('POST', `${path}/disable`, write)).status).toBe(200);
  expect(book.managersOf(channelSamples.wecom)).toContain(staff.manager.id);
});

test('whoever looked after an account and has left is still named, and offered no longer', async () => {
  const { call, gateway } = open();
  const people = gateway.part(directory);
  // Leaving is recorded on the staff entry, so the user's id has to be turned into a staffId
  // first.
  people.changeStaff(people.member(staff.manager.id)?.staffId ?? '', { left: true });
  expect((await call('GET', `${security}/directory`)).answer).toContainEqual({
    id: staff.manager.id,
    left: true,
    name: staff.manager.name,
  });
});
