/*
 * Drives the lead services through gateway calls and checks the outcome in the books behind them.
 * A new gateway with a single sales user is opened before each test, so changes made directly to
 * stored leads do not leak into the next one. The tests cover conversion and merging, who may keep
 * a lead, restoring after deletion, bulk deletion from a preview, and exports. Most commands carry
 * the lead's current version, which makes the order of steps matter.
 */
import { beforeEach, expect, it } from 'vitest';

import type { LeadBulkPreview, LeadConversionResult } from '../../../src/api/sales/leads';
import { grant } from '../../core/pages';
import type { GatewayUser } from '../../core/types';
import { openServices } from '../../testing';
import { registerCustomers } from '../customers';
import { contactBook } from '../customers/contact-book';
import { governanceAudit } from '../configuration/governance-audit';
import { customerBook } from '../customers/customer-book';
import { fileBook } from '../record-files/file-book';
import { registerLeads } from '.';
import type { StoredLead } from './lead-book';
import { leadBook } from './lead-book';

const owner: GatewayUser = {
  dataScopes: ['SELF'],
  department: '华东销售部',
  id: '1',
  name: '林若溪',
  pages: grant(['/sales/leads', '/sales/customers', '/sales/contacts']),
  roles: [],
  tenantId: '1',
  username: 'lin',
};

const open = () => {
  const { as, gateway } = openServices([registerLeads, registerCustomers], [owner]);
  return { book: gateway.part(leadBook), call: as(owner), gateway };
};

let world: ReturnType<typeof open>;
beforeEach(() => {
  world = open();
});

/**
 * Finds a seeded lead that is enabled and owned by the test user, and returns the live stored
 * object, so later changes made by the gateway show up in it. Throws when none fits instead of
 * letting a test run on nothing.
 */
const mine = (test: (stored: StoredLead) => boolean) => {
  const found = world.book
    .ofTenant('1')
    .find(
      (stored) => stored.lead.ownerUserId === owner.id && stored.control.enabled && test(stored),
    );
  if (!found) throw new Error('No lead to work with');
  return found;
};
const path = ({ lead }: StoredLead, action: string) => `/crm-api/v1/leads/${lead.id}/${action}`;
/**
 * Reads updatedAt at the moment of the call. Build a new command after each action, since one made
 * earlier may quote an outdated version.
 */
const command = ({ lead }: StoredLead, action: string) => ({
  action,
  expectedUpdatedAt: lead.updatedAt,
});

it('turns a confirmed lead into a customer whose contact keeps the protected values, and who has its files', async () => {
  const { call, gateway } = world;
  // An email is required here because the last expectation wants both a MOBILE and an EMAIL
  // contact point.
  const lead = mine((stored) => stored.lead.status === 'NEW' && stored.contactValues.email !== '');
  const convert = {
    contactDisplayName: '钱文博',
    customerName: '嘉兴南湖光伏科技有限公司',
  };
  const early = { ...command(lead, 'CONVERT'), ...convert };
  // The lead is still NEW, and conversion is refused until QUALIFY has gone through.
  expect((await call('POST', path(lead, 'workflow-action'), early)).status).toBe(403);
  await call('POST', path(lead, 'workflow-action'), command(lead, 'QUALIFY'));
  const files = gateway.part(fileBook);
  // Taken before the conversion and compared after it: the drawing must appear on the customer's
  // shelf and also remain on the lead's.
  const ofLead = files.shelf('LEAD', lead.lead.id);
  const upload = { reason: '客户发来的图纸', sensitive: false };
  const drawing = await files.add(ofLead, new File(['x'], '图纸.pdf'), owner, upload);

  const converted = await call('POST', path(lead, 'workflow-action'), {
    ...command(lead, 'CONVERT'),
    ...convert,
  });
  const { customer } = converted.answer as LeadConversionResult;
  expect(customer).toMatchObject({ name: convert.customerName, ownerUserId: owner.id });
  expect([ofLead.files, files.shelf('CUSTOMER', customer.id).files]).toEqual([
    [drawing],
    [drawing],
  ]);
  const record = await call('GET', `/crm-api/v1/customer-records/${customer.id}`);
  expect(record.answer).toMatchObject({ sources: [{ leadId: lead.lead.id }] });
  const contacts = await call('GET', `/crm-api/v1/accounts/${customer.id}/contacts`);
  const [contact] = contacts.answer as { id: string; primary: boolean }[];
  expect(contact?.primary).toBe(true);
  const points = await call('GET', `/crm-api/v1/contacts/${contact?.id}/contact-points`);
  expect(points.answer).toMatchObject([{ type: 'MOBILE' }, { type: 'EMAIL' }]);
});

it('gives a lead to nobody who would not see it', () => {
  // The clerk is granted the marketing page but not the leads page, and so could not see a lead
  // that was handed over.
  const clerk = { ...owner, id: '2', pages: grant(['/sales/marketing']) };
  const { gateway } = openServices([registerLeads, registerCustomers], [owner, clerk]);
  const fields = {
    companyName: '',
    contactName: '',
    intention: '',
    name: '产线改造',
    sourceNote: '',
  };
  const keeperAfter = (user: GatewayUser, ownerUserId: string) =>
    gateway.part(leadBook).create(user, fields, { ownerUserId }).lead.ownerUserId;
  // Three cases: an owner who can see leads is kept, whoever creates the lead; an owner who cannot
  // is replaced by the creator; and when the creator cannot see leads either, the lead stays
  // unassigned.
  expect(keeperAfter(clerk, owner.id)).toBe(owner.id);
  expect(keeperAfter(owner, clerk.id)).toBe(owner.id);
  expect(keeperAfter(clerk, clerk.id)).toBeNull();
});

it('merged into a customer, a lead brings no second contact of the same name', async () => {
  const { call, gateway } = world;
  const contacts = gateway.part(contactBook);
  const customers = gateway.part(customerBook);
  const lead = mine((stored) => stored.lead.status === 'QUALIFIED');
  // The target needs at least one contact already, since the point is to reuse that contact's
  // name.
  const target = customers
    .ofTenant(owner.tenantId)
    .find(({ id, ownerUserId }) => ownerUserId === owner.id && contacts.ofCustomer(id).length > 0);
  const [known] = contacts.ofCustomer(target?.id ?? '');
  const before = contacts.ofCustomer(target?.id ?? '').length;
  const merged = await call('POST', path(lead, 'workflow-action'), {
    ...command(lead, 'CONVERT'),
    contactDisplayName: known?.displayName,
    customerName: target?.name,
    targetCustomerId: target?.id,
    targetUpdatedAt: target?.updatedAt,
  });
  expect(merged.status).toBe(200);
  expect(contacts.ofCustomer(target?.id ?? '').length).toBe(before);

  const other = customers.ofTenant(owner.tenantId).find(({ id }) => id !== target?.id);
  if (!target || !other) throw new Error('Two customers are needed');
  // Merging the target into another customer must also move the lead's pointer, or the lead would
  // refer to a customer that has been merged away.
  customers.merge(target, other, owner, { reason: '重复建档', requestId: 'r1' });
  expect(lead.lead.convertedCustomerId).toBe(other.id);
});

it('restores a deleted lead only until its retention ends', async () => {
  const { call, gateway } = world;
  const lead = mine(() => true);
  const manage = (action: string) =>
    call('POST', path(lead, 'management-action'), command(lead, action));
  await manage('DELETE');
  // Restoring right after the deletion works, which shows that the later refusal comes from the
  // time passed and not from the command.
  expect((await manage('RESTORE')).status).toBe(200);
  await manage('DELETE');
  // Moves the gateway clock 31 days on, past the retention period, without real waiting.
  gateway.clock.advance(31 * 24 * 60 * 60 * 1000);
  // A token issued after the jump, so the age of the earlier sign-in plays no part in the refusal.
  const { access_token: token } = gateway.tokens.issue(owner.id);
  const late = await gateway.fetch(
    new Request(`http://gateway${path(lead, 'management-action')}`, {
      body: JSON.stringify(command(lead, 'RESTORE')),
      headers: { Authorization: `Bearer ${token}` },
      method: 'POST',
    }),
  );
  expect(await late.json()).toMatchObject({ reason: 'RESTORE_RETENTION_EXPIRED' });
});

it('deletes once what a preview fixed, and nothing that changed since', async () => {
  const { book, call } = world;
  const chosen = book.ofTenant('1').filter((stored) => stored.lead.ownerUserId === owner.id);
  const [first, second, third] = chosen;
  if (!first || !second || !third) throw new Error('Three leads are needed');
  // Set directly on the record, without book.touch, so this lead is blocked for its status and not
  // for a changed version. That gives the preview its counts: 3 matched, 2 eligible, 1 blocked.
  third.lead.status = 'CONVERTED';
  const ids = [first, second, third].map(({ lead }) => lead.id);
  const created = await call('POST', '/crm-api/v1/lead-bulk-previews', { ids });
  const preview = created.answer as LeadBulkPreview;
  expect(preview).toMatchObject({ blocked: 1, eligible: 2, matched: 3 });

  // Moves the second lead's version after the preview was made. Only the first is then deleted;
  // the second is reported as changed and the third as not allowed.
  book.touch(second);
  const execute = `/crm-api/v1/lead-bulk-previews/${preview.id}/execute`;
  expect((await call('POST', execute)).answer).toMatchObject({
    results: {
      [first.lead.id]: 'DELETED',
      [second.lead.id]: '资料已变化，未删除',
      [third.lead.id]: '状态或权限不允许，未删除',
    },
    state: 'DONE',
  });
  // A preview can be executed once; the repeat is answered with a conflict.
  expect((await call('POST', execute)).status).toBe(409);
});

it('hands out an export only while its leads are as they were asked for', async () => {
  const { book, call, gateway } = world;
  const exports = '/crm-api/v1/lead-exports';
  const lead = mine(() => true);
  const ask = (ids: string[]) => call('POST', exports, { ids, purpose: '季度复盘', query: {} });
  const { answer } = await ask([lead.lead.id]);
  const file = `${exports}/${(answer as { id: string }).id}/file?format=csv`;
  await gateway.actFor(owner)('GET', file);
  const noted = { action_type: 'LEAD_EXPORT_DOWNLOAD', item_count: 1, reason: '季度复盘' };
  // The audit entry is looked up right after the download and must carry the purpose given when
  // the export was requested.
  expect(gateway.part(governanceAudit).of(owner.id).at(-1)).toMatchObject(noted);
  book.touch(lead);
  // The same file address that worked before the touch now conflicts, because the stored version
  // no longer matches.
  expect((await call('GET', file)).status).toBe(409);

  // A share gives no right to take the lead along.
  lead.lead.ownerUserId = null;
  lead.shares.set(owner.id, 'EDIT');
  // One id is chosen and none is in range, so the shortfall check answers 403 before the check for
  // an empty result is reached.
  expect((await ask([lead.lead.id])).status).toBe(403);
});
