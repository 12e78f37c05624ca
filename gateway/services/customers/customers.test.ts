/*
 * Runs the customer services against a freshly opened gateway and checks who may read, share,
 * release, claim, merge and edit a customer, and what happens to its contacts. Most steps go
 * through the routes as a certain user, while the book and other parts are used directly to
 * prepare a state or to look at the stored result. Each test gets its own world from beforeEach,
 * but the four users are shared by all of them. A test that changes a user therefore has to put
 * the change back.
 */
import { beforeEach, describe, expect, it } from 'vitest';

import type { Contact } from '../../../src/api/sales/contacts';
import { grant } from '../../core/pages';
import type { GatewayUser } from '../../core/types';
import { openServices } from '../../testing';
import { configuredRecordBook } from '../configuration/configured-record-book';
import { fileBook } from '../record-files/file-book';
import { registerCustomers } from '.';
import { customerBook } from './customer-book';

const pages = grant(['/sales/customers', '/sales/customer-operations', '/sales/contacts']);
/**
 * By default a member of tenant 1 with the data scope SELF and no role, so that a test sees only
 * what ownership or a share grants. The rest argument overrides single fields.
 */
const person = (id: string, rest: Partial<GatewayUser> = {}): GatewayUser => ({
  dataScopes: ['SELF'],
  department: '华东销售部',
  id,
  name: `成员${id}`,
  pages,
  roles: [],
  tenantId: '1',
  username: id,
  ...rest,
});
const owner = person('1');
const colleague = person('2');
const administrator = person('3', { roles: [{ code: 'TENANT_ADMIN', name: '' }] });
/**
 * Has the same pages as the others, so only the tenant can be what keeps this user out.
 */
const stranger = person('4', { tenantId: '2' });

function open() {
  const { as, gateway } = openServices(
    [registerCustomers],
    [owner, colleague, administrator, stranger],
  );
  const book = gateway.part(customerBook);
  // Searches anew on each call and skips customers with shares. Once the test has shared or
  // released its customer, another call would find a different one, so paths are built beforehand.
  const mine = () => {
    const found = book
      .ofTenant('1')
      .find(
        (customer) =>
          customer.ownerUserId === owner.id &&
          customer.shares.size === 0 &&
          customer.status === 'ACTIVE',
      );
    // Fails here with a clear message if the seed offers no such customer, and not later on an
    // undefined id.
    if (!found) throw new Error('No customer to work with');
    return found;
  };
  return { as, book, gateway, mine };
}

describe('customers of the local gateway', () => {
  let world: ReturnType<typeof open>;
  beforeEach(() => {
    world = open();
  });

  it('exist only for those who may read them', async () => {
    const { as, mine } = world;
    const path = `/crm-api/v1/customer-records/${mine().id}`;
    expect(await as(owner)('GET', path)).toMatchObject({
      answer: { actions: { assign: false, edit: true, release: true } },
      status: 200,
    });
    // The answer is 404 and not 403, so a colleague cannot even learn that the customer exists. A
    // user of another tenant gets the same.
    expect((await as(colleague)('GET', path)).status).toBe(404);
    expect((await as(stranger)('GET', path)).status).toBe(404);

    const shares = `/crm-api/v1/accounts/${mine().id}/shares`;
    await as(owner)('POST', shares, { access: 'READ', userId: colleague.id });
    expect(await as(colleague)('GET', path)).toMatchObject({
      answer: { access: { canEdit: false, sharedAccess: 'READ' } },
    });
    // Ending the share takes effect at once: the path that has just answered the colleague is gone
    // again.
    await as(owner)('DELETE', `${shares}/${colleague.id}`);
    expect((await as(colleague)('GET', path)).status).toBe(404);
  });

  it('show their histories to an owner who may change nothing', async () => {
    const { as, mine } = world;
    const history = `/crm-api/v1/accounts/${mine().id}/owner-history`;
    // The page stays but without any button, which leaves the owner with reading only. The history
    // has to be open to her even then.
    owner.pages = { '/sales/customer-operations': [] };
    expect((await as(owner)('GET', history)).status).toBe(200);
    // owner is one object for the whole file, so the tests that follow would fail without their
    // buttons if this were left out.
    owner.pages = pages;
    const shares = `/crm-api/v1/accounts/${mine().id}/shares`;
    await as(owner)('POST', shares, { access: 'EDIT', userId: colleague.id });
    // A share with EDIT lets the colleague know the customer, hence 403 and not 404, but the
    // history is not part of what was shared.
    expect((await as(colleague)('GET', history)).status).toBe(403);
  });

  it('take one claim from the pool, and its repetition', async () => {
    const { as, mine } = world;
    const customer = mine();
    // Set directly in the map, so no entry for the grant is written and the first entry of
    // shareHistory later can only be the one that ends it.
    customer.shares.set(colleague.id, 'READ');
    const pool = `/crm-api/v1/accounts/${customer.id}/pool`;
    const released = { reason: '长期没有需求', requestId: 'r1' };
    expect((await as(owner)('POST', `${pool}/release`, released)).status).toBe(204);
    const contacts = `/crm-api/v1/accounts/${customer.id}/contacts`;
    // A stay in the pool opens the customer itself to everybody, but not its contacts.
    expect((await as(colleague)('GET', contacts)).status).toBe(404);
    expect((await as(colleague)('POST', `${pool}/claim`, { requestId: 'r2' })).status).toBe(204);
    // The colleague now owns the customer, so the earlier READ share must be gone, with its end on
    // record.
    expect(customer.shares.size).toBe(0);
    expect(customer.shareHistory[0]).toMatchObject({ fromAccess: 'READ', toAccess: null });
    expect((await as(colleague)('GET', contacts)).status).toBe(200);
    // The former owner comes second and is told that somebody was faster; the conflict carries a
    // reason code that a client can act on.
    expect(await as(owner)('POST', `${pool}/claim`, { requestId: 'r3' })).toMatchObject({
      answer: { reason: 'POOL_CLAIMED_BY_OTHER' },
      status: 409,
    });
    // The same requestId as in the successful claim, as after a lost answer. It has to succeed
    // again and not be reported as taken by another.
    expect((await as(colleague)('POST', `${pool}/claim`, { requestId: 'r2' })).status).toBe(204);
  });

  it('stay with their owner, and in use, while business is open', async () => {
    const { as, book, mine } = world;
    const blocked = mine();
    book.belongings.push({
      blocks: (id) => (id === blocked.id ? 'ACTIVE_OPPORTUNITY' : undefined),
      count: () => 1,
      kind: 'opportunities',
      move: () => undefined,
    });
    const path = `/crm-api/v1/accounts/${blocked.id}/pool/recycle`;
    const body = { reason: '长期没有需求', requestId: 'r1' };
    // Even an administrator is held back by open business, and the answer lists the blocking
    // codes.
    expect(await as(administrator)('POST', path, body)).toMatchObject({
      answer: { reason: 'POOL_RELEASE_BLOCKED', reasonItems: ['ACTIVE_OPPORTUNITY'] },
    });
    expect(blocked.ownerUserId).toBe(owner.id);
    // The edit changes name and status together, to show that a refused status does not let the
    // name through.
    const change = { expectedUpdatedAt: blocked.updatedAt, name: '新名称', status: 'INACTIVE' };
    expect(
      await as(owner)('PUT', `/crm-api/v1/customer-records/${blocked.id}`, change),
    ).toMatchObject({
      answer: { message: '客户暂不能停用：存在活跃商机。请先处理相关业务。' },
      status: 400,
    });
    // The stored object is checked, not an answer: the refusal has to come before the first write.
    expect(blocked).toMatchObject({
      name: expect.not.stringContaining('新名称'),
      status: 'ACTIVE',
    });
  });

  it('move everything to the target of a merge', async () => {
    const { as, book, gateway, mine } = world;
    const source = mine();
    const target = book
      .ofTenant('1')
      .find(({ id, status }) => id !== source.id && status === 'ACTIVE');
    // A share on the source that the target has to take over, as its history shows after the
    // merge.
    book.setShare(source, owner, administrator.id, 'READ');
    const files = gateway.part(fileBook);
    const { id: fileId } = await files.add(
      files.shelf('CUSTOMER', source.id),
      new File(['甲方已签字'], '框架协议.txt'),
      owner,
      { reason: '归档', sensitive: false },
    );
    const dataOf = (id = '') => gateway.part(configuredRecordBook).of('CUSTOMER', id);
    // Only the source has a credit_limit, while industry is filled on both sides. After the merge
    // the gap is filled from the source, and the target keeps its own industry.
    dataOf(source.id).values = new Map(Object.entries({ credit_limit: '200', industry: 'old' }));
    dataOf(target?.id).values = new Map([['industry', 'new']]);
    const both = { sourceCustomerId: source.id, targetCustomerId: target?.id };
    const preview = await as(administrator)('POST', '/crm-api/v1/accounts/merge-preview', both);
    expect(preview.answer).toMatchObject({ executable: true });
    // Kept before the merge, because target is the stored object and its updatedAt changes in
    // place.
    const version = target?.updatedAt;
    await as(administrator)('POST', '/crm-api/v1/accounts/merge', {
      ...both,
      reason: '重复建档',
      requestId: 'r1',
    });
    expect(source.status).toBe('INACTIVE');
    expect(target?.updatedAt).not.toBe(version);
    const contacts = `/crm-api/v1/accounts/${source.id}/contacts`;
    expect(await as(administrator)('GET', contacts)).toMatchObject({ answer: [] });
    // Who had chosen it for a new contact before loses nothing there.
    const contact = { businessRole: '', displayName: '周敏', primary: false, requestId: 'r3' };
    expect((await as(owner)('POST', contacts, contact)).status).toBe(400);
    // The newest entry names the merge as the origin of the share, with the access that the source
    // had granted.
    expect(target?.shareHistory[0]).toMatchObject({ action: 'MERGED_IN', toAccess: 'READ' });
    // The file is found on the shelf of the target under its old id, so links to it by id still
    // hold.
    expect(files.find(files.shelf('CUSTOMER', target?.id ?? ''), fileId)).toBeTruthy();
    const merged = Object.fromEntries(dataOf(target?.id).values);
    expect(merged).toEqual({ credit_limit: '200', industry: 'new' });
    // Nor does its owner go on writing where nobody looks any more.
    const { id, name, status, updatedAt: expectedUpdatedAt } = source;
    const edit = { expectedUpdatedAt, name, status };
    // The edit carries the current version, so the refusal cannot come from an outdated one. The
    // source still has its owner, but being merged takes the right to edit from her.
    expect(await as(owner)('PUT', `/crm-api/v1/customer-records/${id}`, edit)).toMatchObject({
      status: 403,
    });

    // Nothing goes into a customer that is out of use.
    const back = { sourceCustomerId: target?.id, targetCustomerId: source.id };
    const merge = { ...back, reason: '合并反了', requestId: 'r2' };
    // The source became INACTIVE through the merge, and mergeConflicts refuses such a target.
    expect(await as(administrator)('POST', '/crm-api/v1/accounts/merge', merge)).toMatchObject({
      status: 409,
    });
  });

  it('have a main contact and number as long as one is in use', async () => {
    const { as, book } = world;
    const draft = { customerNumber: 'KH-1', name: '义乌新客贸易有限公司', ownerUserId: owner.id };
    // Created through the book, so that the customer starts without any contact.
    const { id: customerId } = book.create(owner, draft, { reason: '', requestId: '' });
    const call = as(owner);
    const contacts = `/crm-api/v1/accounts/${customerId}/contacts`;
    // Always asks for primary false. Where the answer says true, the service has decided so
    // itself.
    const create = async (path: string, body: object) =>
      (await call('POST', path, { ...body, primary: false })).answer as Contact;
    const [first, second] = [
      await create(contacts, { businessRole: '', displayName: '周敏', requestId: 'r1' }),
      await create(contacts, { businessRole: '', displayName: '吴悦', requestId: 'r2' }),
    ];
    const points = `/crm-api/v1/contacts/${second.id}/contact-points`;
    const mobile = await create(points, { type: 'MOBILE', value: '13800001234' });
    await create(points, { type: 'MOBILE', value: '13900005678' });
    // The first contact and the first number become the main ones against the request, because
    // something has to be; the second contact does not.
    expect([first, second, mobile].map(({ primary }) => primary)).toEqual([true, false, true]);
    // One that is no longer the main number, or no longer a mobile one, leaves that to the other.
    const change = async (body: object) => {
      await call('PUT', `/crm-api/v1/contact-points/${mobile.id}`, {
        value: '13800001234',
        ...body,
      });
      return ((await call('GET', points)).answer as Contact[]).map(({ primary }) => primary);
    };
    expect(await change({ primary: false, type: 'MOBILE' })).toEqual([false, true]);
    expect(await change({ primary: true, type: 'MOBILE' })).toEqual([true, false]);
    // There is one main number for each type: as a PHONE the first stays main, and the remaining
    // mobile number becomes main among its own.
    expect(await change({ primary: true, type: 'PHONE' })).toEqual([true, true]);

    const { updatedAt: expectedUpdatedAt } = first;
    const leave = { action: 'DEACTIVATE', expectedUpdatedAt };
    await call('POST', `/crm-api/v1/contact-records/${first.id}/actions`, leave);
    await call('POST', `/crm-api/v1/contact-points/${mobile.id}/deactivate`);
    // With the first contact and the first number out of use, the second of each moves up without
    // being asked. The masked value keeps three digits in front and four at the end.
    expect((await call('GET', `/crm-api/v1/contact-records/${second.id}`)).answer).toMatchObject({
      contact: { primary: true },
      primaryContactPoint: { maskedValue: '139****5678' },
    });
    expect((await call('GET', contacts)).answer).toMatchObject([{ primary: false }, {}]);
  });

  it('show a contact value only to those with the right, and write it down', async () => {
    const { as, mine } = world;
    const call = as(owner);
    const account = `/crm-api/v1/accounts/${mine().id}`;
    const created = await call('POST', `${account}/contacts`, {
      businessRole: '',
      displayName: '周敏',
      primary: true,
      requestId: 'r1',
    });
    const { id } = created.answer as { id: string };
    const point = await call('POST', `/crm-api/v1/contacts/${id}/contact-points`, {
      primary: true,
      type: 'MOBILE',
      value: '13800001234',
    });
    expect(point.answer).toMatchObject({ maskedValue: '138****1234' });
    // Searches the whole answer as text, so the full number cannot slip out through some other
    // field.
    expect(JSON.stringify(point.answer)).not.toContain('13800001234');

    const { id: pointId } = point.answer as { id: string };
    const reveal = `/crm-api/v1/contact-points/${pointId}/reveal`;
    expect((await call('POST', reveal, { reason: 'a' })).status).toBe(400);
    expect(await call('POST', reveal, { reason: '核实到货时间' })).toMatchObject({
      answer: { contactId: id, value: '13800001234' },
    });
    const audits = await as(administrator)('GET', `${account}/contact-access-audits`);
    // The array has to match in length as well, so the attempt with the short reason has left no
    // entry.
    expect(audits.answer).toMatchObject([{ accessedByUserId: owner.id, reason: '核实到货时间' }]);
  });
});
