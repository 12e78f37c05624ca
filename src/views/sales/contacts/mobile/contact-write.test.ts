/*
 * Checks how writes without a confirmed answer are looked up afterwards: creations by their
 * receipts, changes by the record's version and name, contact points by their list. The service
 * modules are mocked, so each test queues the answers that submit and verify will take, in the
 * order of the calls.
 */
import { beforeEach, expect, test, vi } from 'vitest';

import { getContactRecordApi } from '@/api/sales/contact-records';
import {
  getContactReceiptApi,
  listContactPointsApi,
  type Contact,
  type ContactPoint,
} from '@/api/sales/contacts';

import { contactPointWrite, type ContactPointFormModel } from './contact-point-write';
import { contactChange, contactCreation } from './contact-write';

// Mocked without a factory, so the functions return undefined until a test gives them an answer; a
// submit therefore succeeds unless told otherwise.
vi.mock('@/api/sales/contact-records');
vi.mock('@/api/sales/contacts');

// Removes queued answers as well as recorded calls, so that an answer left over does not reach the
// next test.
beforeEach(() => void vi.resetAllMocks());

const attempt = { requestId: 'r-1' };
const contact: Contact = {
  businessRole: '',
  customerId: 'first',
  displayName: '张婉清',
  id: 'k-1',
  primary: false,
  status: 'ACTIVE',
  updatedAt: 'v1',
};
const none = { found: false, ...attempt };
/**
 * The record belongs to the customer named first, which makes it a match for only one of the two
 * submits below.
 */
const found = { found: true, receipt: { recordId: contact.id }, record: contact, ...attempt };

/** A creation that went to one customer, and after an unconfirmed answer to another one. */
async function createdTwice() {
  const model = { businessRole: '', customerId: 'first', name: '张婉清', primary: false };
  const write = contactCreation(model);
  await write.submit(attempt);
  // Changes the very object the write was built from, so the write must have noted the first
  // customer when it was submitted.
  model.customerId = 'second';
  await write.submit(attempt);
  return write;
}

test('a creation is looked for at every customer it went to, the latest first', async () => {
  const write = await createdTwice();
  // The first answer goes to the latest customer and finds nothing; the second goes to the earlier
  // one and finds the contact.
  vi.mocked(getContactReceiptApi).mockResolvedValueOnce(none).mockResolvedValueOnce(found);
  expect(await write.verify(attempt)).toBe('saved');
  expect(write.found()).toBe(contact);
  const asked = vi.mocked(getContactReceiptApi).mock.calls.map(([customerId]) => customerId);
  expect(asked).toEqual(['second', 'first']);
});

test('a receipt that names another customer or another request proves nothing', async () => {
  const write = await createdTwice();
  const receipts = vi.mocked(getContactReceiptApi);
  // The latest customer is asked first, but the record found names the other one.
  receipts.mockResolvedValueOnce(found);
  await expect(write.verify(attempt)).rejects.toThrow('回执与本次提交不符');
  // The request id was used for something else at one customer. Finding nothing at the other does
  // not settle the matter, so verify still rejects.
  receipts.mockRejectedValueOnce({ reason: 'POOL_REQUEST_REUSED', status: 409 });
  receipts.mockResolvedValueOnce(none);
  await expect(write.verify(attempt)).rejects.toThrow('回执与本次提交不符');
  // Answers for both customers alike; only when neither has a receipt is the outcome not-saved.
  receipts.mockResolvedValue(none);
  expect(await write.verify(attempt)).toBe('not-saved');
});

test.each([
  ['v1', '张婉青', 'not-saved'],
  ['v2', '张晚晴', 'not-saved'],
  ['v2', '张婉青', 'saved'],
])('a change found as version %s with the name %s is %s', async (updatedAt, name, outcome) => {
  const record = { access: {} as never, canEdit: true, contact, customerName: '云杉' };
  // The name is sent and compared without its outer spaces, so it matches the record found in the
  // third case. In the second case the version is new but the name is someone else's.
  const model = { businessRole: ' ', customerId: '', name: ' 张婉青 ', primary: false };
  const write = contactChange(model, record);
  await write.submit(attempt);
  const now = { ...record, contact: { ...contact, displayName: name, updatedAt } };
  vi.mocked(getContactRecordApi).mockResolvedValue(now);
  expect(await write.verify(attempt)).toBe(outcome);
});

const point: ContactPoint = {
  contactId: contact.id,
  id: 'p-1',
  maskedValue: '138****0000',
  primary: true,
  status: 'ACTIVE',
  type: 'MOBILE',
  updatedAt: 'v1',
};
const value: ContactPointFormModel = {
  action: 'replace',
  confirmed: true,
  primary: true,
  type: 'MOBILE',
  value: '13900001111',
};

// The columns are the case, the point being changed, what differs in the form, the list found
// afterwards and the outcome.
test.each<
  [string, ContactPoint | undefined, Partial<ContactPointFormModel>, ContactPoint[], string]
>([
  ['a new point', undefined, {}, [point, { ...point, id: 'p-2' }], 'saved'],
  ['a new point of another type', undefined, { type: 'EMAIL' }, [point], 'not-saved'],
  ['a replaced value', point, {}, [{ ...point, updatedAt: 'v2' }], 'saved'],
  ['an old value', point, {}, [point], 'not-saved'],
  [
    'a point that went',
    point,
    { action: 'deactivate' },
    [{ ...point, status: 'INACTIVE' }],
    'saved',
  ],
  ['a point that stayed', point, { action: 'deactivate' }, [point], 'not-saved'],
])('%s is recognised in the list', async (_name, changed, part, now, outcome) => {
  const write = contactPointWrite({ ...value, ...part }, contact.id, changed);
  const list = vi.mocked(listContactPointsApi);
  // Only a new value reads the list before it is sent. Queued for a deactivation too, this answer
  // would be taken by verify in place of the later list.
  if (part.action !== 'deactivate') list.mockResolvedValueOnce([point]);
  list.mockResolvedValueOnce(now);
  await write.submit(attempt);
  expect(await write.verify(attempt)).toBe(outcome);
});

test('without the list from before a new value cannot be checked on', async () => {
  const write = contactPointWrite(value, contact.id, undefined);
  // Only the read inside submit fails; the write still goes out, and verify throws before it asks
  // for the list again.
  vi.mocked(listContactPointsApi).mockRejectedValueOnce(new Error('offline'));
  await write.submit(attempt);
  await expect(write.verify(attempt)).rejects.toThrow('缺少写入前的联系方式列表，无法核对');
});
