/*
 * Exercises the attachment routes through a test gateway with three users: the owner of a
 * customer, a colleague with whom it is shared for reading, and someone of another tenant. Before
 * each test a fresh world is opened, whose helpers send requests as the owner and read the list
 * back. The tests follow versions and receipts of uploads, the life of a deleted file along the
 * clock, and the rights to read, write and download.
 */
import { beforeEach, expect, test } from 'vitest';

import type { RecordFile, RecordFileChange, RecordFilePage } from '../../../src/api/record-files';
import { grant } from '../../core/pages';
import type { GatewayUser } from '../../core/types';
import { openServices } from '../../testing';
import { contactBook } from '../customers/contact-book';
import { customerBook } from '../customers/customer-book';
import { registerRecordFiles } from '.';

/**
 * Fields in rest replace the defaults whole: giving pages drops both default pages instead of
 * adding to them.
 */
const person = (id: string, rest: Partial<GatewayUser> = {}): GatewayUser => ({
  dataScopes: ['SELF'],
  department: '华东销售部',
  id,
  name: `成员${id}`,
  pages: grant(['/sales/customers', '/sales/contacts']),
  roles: [],
  tenantId: '1',
  username: id,
  ...rest,
});
const owner = person('1');
/**
 * Has the customers page but no rights on it, hence no sensitive read.
 */
const reader = person('2', { pages: { '/sales/customers': [] } });
const stranger = person('3', { tenantId: '2' });

function openCustomer() {
  const { as, gateway } = openServices([registerRecordFiles], [owner, reader, stranger]);
  const customers = gateway.part(customerBook);
  const draft = { customerNumber: 'KH-1', name: '杭州云栖智能科技有限公司', ownerUserId: owner.id };
  const customer = customers.create(owner, draft, { reason: '建档', requestId: 'seed' });
  customers.setShare(customer, owner, reader.id, 'READ');
  const path = `/crm-api/v1/record-files/CUSTOMER/${customer.id}`;
  const list = async () => (await as(owner)('GET', path)).answer as RecordFilePage;

  // fields override the defaults, so a test names only what matters to it. The default baseVersion
  // of 1 fits only a shelf that nothing was written to.
  const upload = (requestId: string, fields: Record<string, string> = {}, at = path) => {
    const form = new FormData();
    form.append('file', new File(['合同正文'], fields.name ?? '合同.txt', { type: 'text/plain' }));
    const texts = { baseVersion: '1', reason: '补充客户资料', requestId, sensitive: 'false' };
    for (const [name, text] of Object.entries({ ...texts, ...fields })) form.append(name, text);
    return as(owner)('POST', at, form);
  };
  // Fetches the current baseVersion itself but takes the revision from the given file, so callers
  // must pass one they have just read. The revision also keeps request ids apart: the two
  // deletions below are sent as DELETE-1 and DELETE-3.
  const change = async (action: RecordFileChange['action'], file: RecordFile) =>
    as(owner)('PUT', `${path}/${file.id}`, {
      action,
      baseVersion: (await list()).baseVersion,
      expectedRevision: file.revision,
      reason: '资料过期',
      requestId: `${action}-${file.revision}`,
    });
  return { as, change, customer, gateway, list, path, upload };
}

let world: ReturnType<typeof openCustomer>;
// Keeps stored files, request ids and an advanced clock from reaching the next test.
beforeEach(() => {
  world = openCustomer();
});

test('an upload is stored once and moves the list on; its receipt names the file', async () => {
  const { as, list, path, upload } = world;
  const first = await upload('r1');
  // The same request id gets the first answer again; the total of 1 below shows that no second
  // file was stored.
  expect(await upload('r1')).toEqual(first);
  const { baseVersion, editable, items, total } = await list();
  expect({ baseVersion, editable, total }).toEqual({ baseVersion: 2, editable: true, total: 1 });
  // The size is in bytes: four Chinese characters of three bytes each in UTF-8 make 12.
  expect(items[0]).toMatchObject({ filename: '合同.txt', size: 12, state: 'ACTIVE' });
  expect((await as(owner)('GET', `${path}/requests/r1`)).answer).toEqual({
    found: true,
    receipt: { fileId: items[0]?.id },
  });
  expect((await as(owner)('GET', `${path}/requests/r2`)).answer).toEqual({ found: false });
  // A new request that still says version 1, while the first upload has moved the list to 2.
  expect(await upload('r2')).toMatchObject({ status: 409 });
  // Sends the current version, so that the refusal comes from the file name and not from a
  // conflict.
  expect(await upload('r3', { baseVersion: '2', name: '合同.zip' })).toMatchObject({ status: 400 });
});

test('a deleted file can be restored until its retention ends, and purged only after', async () => {
  const { change, gateway, list, upload } = world;
  await upload('r1');
  // Read anew for every step, because each successful change raises the revision that the next one
  // must name.
  const file = async () => (await list()).items[0] as RecordFile;
  await change('DELETE', await file());
  // The date follows from the test clock's start and the retention days of the policy; changing
  // either changes it.
  expect(await file()).toMatchObject({
    purgeAfter: expect.stringMatching(/^2027-12-18T/),
    restorable: true,
    state: 'DELETED',
  });
  // Refused while the file is retained, and without raising the revision, so the restore that
  // follows still fits.
  expect(await change('PURGE', await file())).toMatchObject({ status: 409 });
  await change('RESTORE', await file());
  expect(await file()).toMatchObject({ purgeAfter: null, state: 'ACTIVE' });
  await change('DELETE', await file());
  // Counted from the second deletion, as restoring cleared the first purge date; it has to exceed
  // the retention of the policy.
  gateway.clock.advance(366 * 24 * 60 * 60 * 1000);
  expect((await file()).restorable).toBe(false);
  expect((await change('RESTORE', await file())).answer).toMatchObject({
    reason: 'RESTORE_RETENTION_EXPIRED',
  });
  await change('PURGE', await file());
  expect((await file()).state).toBe('PURGED');
});

test('rights: readers write nothing, sensitive files need their own right, others see nothing', async () => {
  const { as, customer, gateway, list, path, upload } = world;
  await upload('r1', { sensitive: 'true' });
  const download = `${path}/${(await list()).items[0]?.id}/download?reason=${encodeURI('核对')}`;
  // A reader does see the sensitive file in the list; only its download is refused.
  expect((await as(reader)('GET', path)).answer).toMatchObject({ editable: false, total: 1 });
  expect(await as(reader)('GET', download)).toMatchObject({ status: 403 });
  // Answered as not found rather than forbidden, which does not reveal that the record exists.
  expect(await as(stranger)('GET', path)).toMatchObject({ status: 404 });
  const mayRead = await as(owner)('GET', `${path}/audit`);
  // Matching an array also checks its length, so this shows that the refused download left no
  // entry.
  expect(mayRead.answer).toMatchObject([{ action_type: 'UPLOAD', reason: '补充客户资料' }]);

  const contacts = gateway.part(contactBook);
  const draft = { businessRole: '', customerId: customer.id, displayName: '周敏' };
  const contactPath = path.replace(/CUSTOMER.*/, `CONTACT/${contacts.create(draft).id}`);
  // Sent with sensitive as 'false', yet stored as sensitive because it belongs to a contact.
  // Version 1 fits, since the contact has a shelf of its own.
  await upload('r2', {}, contactPath);
  const ofContact = (await as(owner)('GET', contactPath)).answer as RecordFilePage;
  expect(ofContact.items[0]?.sensitive).toBe(true);
});
