/*
 * Tests custom data through the real routes, and in one case directly on the book. Before each
 * test a new gateway is opened with two users of one tenant and one customer, which the first user
 * owns and the second may only read. The helpers read the record and save with the versions just
 * read, so a test has to override a version on purpose to cause a conflict. Tests that need
 * another published configuration put one in front of the version list themselves.
 */
import { beforeEach, expect, test } from 'vitest';

import type {
  ConfiguredRecord,
  ConfiguredRecordWrite,
} from '../../../src/api/configuration/configured-records';
import { grant } from '../../core/pages';
import type { GatewayUser } from '../../core/types';
import { openServices } from '../../testing';
import { customerBook } from '../customers/customer-book';
import { tradeBook } from '../trade/trade-book';
import { registerConfiguration } from '.';
import { configurationBook } from './configuration-book';
import { configuredRecordBook } from './configured-record-book';

const owner: GatewayUser = {
  dataScopes: ['SELF'],
  department: '华东销售部',
  id: '1',
  name: '成员一',
  pages: grant(['/sales/customers']),
  roles: [],
  tenantId: '1',
  username: 'one',
};
/**
 * Same tenant, pages and data scope as the owner; the department is what lets this user see other
 * fields.
 */
const director = { ...owner, department: '总经理办公室', id: '2', username: 'two' };

function openCustomer() {
  const { as, gateway } = openServices([registerConfiguration], [owner, director]);
  const customers = gateway.part(customerBook);
  const draft = { customerNumber: '', name: '杭州云栖智能科技有限公司', ownerUserId: owner.id };
  const customer = customers.create(owner, draft, { reason: '建档', requestId: 'seed' });
  customers.setShare(customer, owner, director.id, 'READ');
  const path = `/crm-api/v1/configured-records/CUSTOMER/${customer.id}`;
  const read = async (user = owner) => (await as(user)('GET', path)).answer as ConfiguredRecord;
  // Reads the record first and sends its versions back, always as the owner. What stands in rest
  // comes last in the write and so replaces the fresh versions.
  const save = async (
    values: Record<string, string>,
    rest: Partial<ConfiguredRecordWrite> = {},
  ) => {
    const { baseVersion, configurationVersion, revision } = await read();
    const requestId = crypto.randomUUID();
    const versions = { baseVersion, configurationVersion, expectedRevision: revision };
    const write = { ...versions, reason: '补充资料', requestId, values, ...rest };
    return as(owner)('PUT', path, write);
  };
  return { as, gateway, path, read, save };
}

let world: ReturnType<typeof openCustomer>;
// Saves change revisions and numbers, so no test may inherit the records of another.
beforeEach(() => {
  world = openCustomer();
});

const fieldOf = ({ fields }: ConfiguredRecord, wanted: string) =>
  fields.find(({ key }) => key === wanted);

test('the first save numbers the record; protected values come back masked or not at all', async () => {
  const { gateway, path, read, save } = world;
  expect(await read()).toMatchObject({ businessNumber: '', numberEnabled: true, revision: 0 });
  // Somebody has typed the next number by hand.
  const typed = {
    customerNumber: 'KH-202612-1001',
    name: '宁波东钱湖仪表厂',
    ownerUserId: owner.id,
  };
  // This takes 1001 before the record is saved, so the number issued below has to skip to 1002.
  gateway.part(customerBook).create(owner, typed, { reason: '建档', requestId: '' });
  await save({ finance_phone: '13857161024', industry: 'medical' });
  const saved = await read();
  expect(saved).toMatchObject({ businessNumber: 'KH-202612-1002', revision: 1 });
  // The full number was saved, but the answer keeps only its first three and last four digits.
  expect(fieldOf(saved, 'finance_phone')?.value).toBe('138****1024');
  expect(fieldOf(saved, 'risk_note')?.value).toBeNull();
  // A second save must not draw another number.
  await save({ industry: 'food' });
  expect((await read()).businessNumber).toBe('KH-202612-1002');
  // The list of customers shows the same one.
  const customer = gateway.part(customerBook).customers.get(path.split('/').pop() ?? '');
  expect(customer?.customerNumber).toBe('KH-202612-1002');
});

// The contract has its own number, so the save raises the revision without issuing one.
test('a contract keeps the number that it has', () => {
  const { gateway } = world;
  const [contract] = gateway.part(tradeBook).of('contracts');
  if (!contract) throw new Error('No contract');
  const { recordOf, save } = gateway.part(configuredRecordBook);
  const businessNumber = contract.fields.number;
  // Goes to the book directly, so no route check applies and writable is simply passed in.
  const read = () => recordOf('CONTRACT', contract.id, owner, true);
  const { baseVersion, configurationVersion, revision: expectedRevision } = read();
  const versions = { baseVersion, configurationVersion, expectedRevision };
  save('CONTRACT', contract.id, owner, { ...versions, reason: '', requestId: '', values: {} });
  expect(read()).toMatchObject({ businessNumber, revision: 1 });
});

test('a save is refused whole when a value, a field or a version does not fit', async () => {
  const { gateway, read, save } = world;
  const industry = 'medical';
  // The first case leaves out the required industry. The second and third send a value its field
  // refuses, and the last names a field this user cannot maintain. The third and fourth include a
  // valid industry, so that it cannot be the cause.
  for (const [values, message] of [
    [{ main_products: '影像设备' }, '请填写“所属行业”。'],
    [{ industry: 'tourism' }, '“所属行业”的选项已失效。'],
    [{ annual_demand: '-1', industry }, '“年采购额（万元）”不能小于 0。'],
    [{ industry, risk_note: '无' }, '包含未知或不可维护的字段。'],
  ] as [Record<string, string>, string][]) {
    expect(await save(values)).toMatchObject({ answer: { message }, status: 400 });
  }
  // The record is still at revision 0, so 4 cannot match.
  expect(await save({ industry }, { expectedRevision: 4 })).toMatchObject({ status: 409 });
  const { configurationVersion } = await read();
  const { versions } = gateway.part(configurationBook).of('1');
  // Publishes the same content again as version 3. The content is equal, yet the write still
  // carries the earlier version number and is refused.
  versions.unshift(...versions.slice(0, 1).map((known) => ({ ...known, version: 3 })));
  expect(await save({ industry }, { configurationVersion })).toMatchObject({ status: 409 });
  // None of the refused saves may have moved the revision.
  expect((await read()).revision).toBe(0);
});

test('an option out of use keeps its name on the records that have it, and is no choice elsewhere', async () => {
  const { gateway, read, save } = world;
  await save({ industry: 'medical' });
  const { versions } = gateway.part(configurationBook).of('1');
  // A deep copy, because cutting options from a shared object would remove them from the former
  // version as well, and the old label could not be found.
  const [latest] = structuredClone(versions);
  if (!latest) throw new Error('Nothing published');
  // Drops the first three options of every dictionary, the medical one among them.
  for (const { options } of latest.spec.dictionaries) options.splice(0, 3);
  versions.unshift({ ...latest, version: 3 });

  const medical = { label: '医药与医疗器械', value: 'medical' };
  expect(fieldOf(await read(), 'industry')?.options).toContainEqual(medical);
  // The record still holds the value, so saving it again is allowed.
  expect(await save({ industry: 'medical' })).toMatchObject({ status: 200 });
  expect(await save({ industry: 'food' })).toMatchObject({ status: 200 });
  expect(fieldOf(await read(), 'industry')?.options).not.toContainEqual(medical);
  // Once the record has moved to food, nothing holds the old option any more and it cannot be
  // chosen again.
  expect(await save({ industry: 'medical' })).toMatchObject({ status: 400 });
});

test('a field of a department scope is for its people alone', async () => {
  const { as, path, read } = world;
  expect(fieldOf(await read(), 'credit_limit')).toBeUndefined();
  const seen = await read(director);
  // The customer was shared for reading only, which still shows the department's field.
  expect(seen.writable).toBe(false);
  expect(fieldOf(seen, 'credit_limit')).toBeDefined();
  // The body has no versions or values; the missing write permission is answered before they are
  // looked at.
  expect(await as(director)('PUT', path, { reason: '试' })).toMatchObject({ status: 403 });
});
