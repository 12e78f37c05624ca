/*
 * Sends requests as several users to freshly opened services and checks what each of them gets to
 * see. The first test takes one private note through its whole life: refused, written, listed,
 * deleted and restored, with the revision that each step leaves behind feeding the next. The
 * second starts from a converted lead in the seeded data and checks that its notes turn up under
 * the customer.
 */
import { expect, it } from 'vitest';

import type {
  FollowUpLifecycleEntry,
  FollowUpRecord,
} from '../../src/api/sales/follow-up-operations';
import { grant } from '../core/pages';
import type { GatewayUser } from '../core/types';
import { openServices } from '../testing';
import { customerBook } from './customers/customer-book';
import { followUpBook, registerFollowUps } from './follow-ups';
import { registerRecordFiles } from './record-files';
import { contactMatters } from './todos/contact-matters';

/**
 * By default people share tenant, department, data scopes and pages, so that different answers
 * come down to ownership or role.
 */
const person = (id: string, rest: Partial<GatewayUser> = {}): GatewayUser => ({
  dataScopes: ['SELF', 'DEPT'],
  department: '华东销售部',
  id,
  name: id,
  pages: grant(['/sales/follow-ups']),
  roles: [],
  tenantId: '1',
  username: id,
  ...rest,
});
const author = person('1');
const colleague = person('2');
const administrator = person('3', { roles: [{ code: 'tenant_admin', name: '' }] });

it('keeps private follow-ups private and lets only the deleting user restore one', async () => {
  const { as, gateway } = openServices(
    [registerFollowUps, registerRecordFiles],
    [author, colleague, administrator],
  );
  // The customer has to be ACTIVE and editable for the author, or the service would answer the
  // post with 403. If none were found, the empty id would match no subject and the requests would
  // fail.
  const customer = gateway
    .part(customerBook)
    .ofTenant('1')
    .find(({ ownerUserId, status }) => ownerUserId === author.id && status === 'ACTIVE');
  const subject = { subjectId: customer?.id ?? '', subjectType: 'CUSTOMER' };
  const list = `/crm-api/v1/follow-ups?${new URLSearchParams(subject)}`;
  const contents = async (user: GatewayUser) =>
    ((await as(user)('GET', list)).answer as FollowUpRecord[]).map(({ content }) => content);

  const draft = {
    ...subject,
    activityType: 'CALL',
    attachmentKeys: [],
    content: '只给自己看',
    nextContactAt: null,
    occurredAt: gateway.clock.iso(),
    ownerUserId: author.id,
    requestId: 'r1',
    visibility: 'OWNER_ONLY',
  };
  // The service allows CLOCK_SLACK on top of its own clock: ten minutes ahead has to be refused,
  // three minutes has to pass.
  const ahead = (minutes: number) => new Date(gateway.clock.now() + minutes * 60_000).toISOString();
  const later = { ...draft, occurredAt: ahead(10), requestId: 'r0' };
  expect((await as(author)('POST', '/crm-api/v1/follow-ups', later)).status).toBe(400);
  // The clock of this author's device runs a little ahead.
  draft.occurredAt = ahead(3);
  const created = await as(author)('POST', '/crm-api/v1/follow-ups', draft);
  const { id } = created.answer as FollowUpRecord;
  // The request id alone leads back to the record, as a client needs when the answer to its post
  // got lost.
  expect(await as(author)('GET', '/crm-api/v1/follow-ups/requests/r1')).toMatchObject({
    answer: { found: true, receipt: { recordId: id }, requestId: 'r1' },
  });
  expect(await contents(author)).toContain('只给自己看');
  expect(await contents(administrator)).toContain('只给自己看');
  expect(await contents(colleague)).not.toContain('只给自己看');

  /** The follow-up that says when the customer is to be contacted next. */
  const latest = () =>
    gateway
      .part(contactMatters)(author.tenantId)
      .find(({ subjectId }) => subjectId === subject.subjectId)?.followUpId;
  // The note counts here although its nextContactAt is null, and stops counting once it is
  // deleted.
  expect(latest()).toBe(id);

  const lifecycle = `/crm-api/v1/follow-up-lifecycle/${id}`;
  // A new record has revision 1 and the deletion makes it 2, which the restore has to name. The
  // author's refused restore changes nothing, so the administrator can send the same body
  // afterwards.
  const remove = { deleted: true, expectedRevision: 1, reason: '' };
  const restore = { deleted: false, expectedRevision: 2, reason: '' };
  expect((await as(administrator)('POST', lifecycle, remove)).status).toBe(204);
  expect(await contents(author)).not.toContain('只给自己看');
  expect(latest()).not.toBe(id);
  const deletedFor = async (user: GatewayUser) => {
    const { answer } = await as(user)('GET', list.replace('follow-ups', 'follow-up-lifecycle'));
    return (answer as FollowUpLifecycleEntry[]).filter(({ deleted }) => deleted);
  };
  expect(await deletedFor(administrator)).toMatchObject([{ canRestore: true, record: { id } }]);
  // Not even the writer sees the deleted note here, because somebody else deleted it.
  expect(await deletedFor(author)).toEqual([]);
  const files = `/crm-api/v1/record-files/FOLLOWUP/${id}`;
  // The files follow their note: not found while it is deleted, back once it is restored.
  expect((await as(author)('GET', files)).status).toBe(404);
  expect((await as(author)('POST', lifecycle, restore)).status).toBe(403);
  expect((await as(administrator)('POST', lifecycle, restore)).status).toBe(204);
  expect(await contents(author)).toContain('只给自己看');
  expect((await as(author)('GET', files)).status).toBe(200);
});

it('hands the follow-ups of a converted lead on to its customer, with their files', async () => {
  const { as, gateway } = openServices([registerFollowUps, registerRecordFiles], [administrator]);
  const book = gateway.part(followUpBook);
  // Only a customer whose first source lead has notes of its own will do, since otherwise there
  // would be nothing to inherit.
  const converted = gateway
    .part(customerBook)
    .ofTenant('1')
    .find(
      ({ sources: [lead] }) => lead && book.of({ subjectId: lead.leadId, subjectType: 'LEAD' })[0],
    );
  const subject = { subjectId: converted?.id ?? '', subjectType: 'CUSTOMER' };
  const read = as(administrator);
  const { answer } = await read('GET', `/crm-api/v1/follow-ups?${new URLSearchParams(subject)}`);
  // An inherited note still carries the type and id of its lead; it is shown with the customer,
  // not moved to it.
  const inherited = (answer as FollowUpRecord[]).find(({ subjectType }) => subjectType === 'LEAD');
  expect(inherited?.subjectId).toBe(converted?.sources[0]?.leadId);
  const files = `/crm-api/v1/record-files/FOLLOWUP/${inherited?.id}`;
  expect((await read('GET', files)).status).toBe(200);
});
