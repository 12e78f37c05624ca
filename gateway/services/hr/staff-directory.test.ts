/*
 * Calls the staff, directory and contact routes as different users, and checks that a change made
 * in one place shows in the others and only to those entitled. The HR and office services are
 * opened together, because one test compares their lists. Most steps read an entry first and send
 * its version back with the change, so reads and writes cannot be freely reordered.
 */
import { beforeEach, expect, test } from 'vitest';

import type { HrPost, HrStaff } from '../../../src/api/hr/master';
import type { HrDirectoryEntry, HrRecordPage } from '../../../src/api/hr/records';
import type {
  ColleagueContact,
  DirectoryStaff,
  WorkContact,
  WorkSite,
} from '../../../src/api/hr/work-contacts';
import type { ColleagueEntry } from '../../../src/api/office/office-content';
import { directory } from '../../core/directory';
import { staff } from '../../core/people';
import type { GatewayUser } from '../../core/types';
import { openServices } from '../../testing';
import { registerOfficeContent } from '../office-content';
import { registerHr } from '.';

const { colleague, hrClerk, hrManager, newcomer, sales } = staff;
const master = '/crm-hr/v1/hr/master';
const contacts = '/foundation-api/admin/hr-master/work-contacts';

let world: ReturnType<typeof openServices>;
// The tests rename and link the same sample staff, so each one starts from a newly opened world.
beforeEach(() => {
  world = openServices([registerHr, registerOfficeContent]);
});

async function call<T>(user: GatewayUser, method: string, path: string, body?: object) {
  const { answer, status } = await world.as(user)(method, path, body);
  // The user centre wraps what it answers.
  const { code, data } = (answer ?? {}) as { code?: number; data?: T };
  // Only an answer with code 0 is unwrapped; a refusal comes through whole, so that a test can
  // read its message.
  return { answer: (code === 0 ? data : answer) as T, status };
}

async function entryOf(user: GatewayUser, name: string): Promise<HrStaff> {
  type Page = { items: HrStaff[] };
  const path = `${master}/staff-page?keyword=${encodeURIComponent(name)}`;
  // Takes the first hit of the search, so the name has to single out one person. The page gives
  // only the id; the fields are read from the entry itself.
  const { id = '' } = (await call<Page>(user, 'GET', path)).answer.items[0] ?? {};
  return (await call<HrStaff>(user, 'GET', `${master}/staffs/${id}`)).answer;
}

/**
 * Sends the version of the entry passed in, so a second save needs an entry that was read again.
 */
const save = ({ id, version }: HrStaff, user: GatewayUser, fields: object) =>
  call<HrStaff>(user, 'PUT', `${master}/staffs/${id}`, { fields, requestId: 'r', version });

/**
 * Counts instead of looking for one, so that somebody listed twice is noticed.
 */
const newcomersIn = (entries: { displayName: string }[]) =>
  entries.filter(({ displayName }) => displayName === newcomer.name).length;

test('a new name and place show wherever colleagues are chosen; sensitive values stay', async () => {
  const before = await entryOf(hrManager, '陈思远');
  expect(before.fields.identificationNo).toBeTruthy();
  // The clerk may not see the identification number. This entry also supplies the version for the
  // save below.
  const seen = await entryOf(hrClerk, '陈思远');
  expect(seen.fields.identificationNo).toBeUndefined();
  const people = world.gateway.part(directory);
  const deptId = people.departmentsOf('1001').at(-1)?.id;
  // The clerk sends null for a value hidden from them. The save has to succeed and still leave the
  // number as it was, which the manager's next reading proves.
  const fields = { deptId, identificationNo: null, staffName: '陈思源', staffNo: 'CH00002' };
  expect((await save(seen, hrClerk, fields)).status).toBe(200);

  // Finding the entry under the new name already shows that the search follows the change.
  const after = await entryOf(hrManager, '陈思源');
  expect(after.fields).toMatchObject({ identificationNo: before.fields.identificationNo });
  const path = '/crm-hr/v1/hr/directory?kind=EMPLOYEE';
  const { answer } = await call<HrDirectoryEntry[]>(hrClerk, 'GET', path);
  expect(answer).toContainEqual({
    departmentName: people.departmentName(deptId ?? ''),
    displayName: '陈思源',
    staffId: after.id,
    userId: colleague.id,
  });
  // This person can be read here but is kept by another tenant, so the save is forbidden with 403
  // and not answered as missing.
  const lent = await entryOf(hrManager, '邵明远');
  expect(lent.fields.sharedMasterEditable).toBe(false);
  expect((await save(lent, hrManager, { ...fields, staffNo: 'X' })).status).toBe(403);
  // For a user limited to their own entry, someone else's is answered as not found.
  expect((await call(sales, 'GET', `${master}/staffs/${after.id}`)).status).toBe(404);
});

test('an account is linked once; the directory then lists its owner once', async () => {
  const everybody = async () => {
    const [members, others] = await Promise.all([
      call<{ members: ColleagueEntry[] }>(sales, 'GET', '/crm-office/v1/office-content/directory'),
      call<DirectoryStaff[]>(sales, 'GET', `${contacts}/directory/staffs`),
    ]);
    // The first count is from the office directory, the second from the staff in the contact
    // directory.
    return [newcomersIn(members.answer.members), newcomersIn(others.answer)];
  };
  expect(await everybody()).toEqual([1, 1]);
  const link = async (name: string) => {
    const { id, version } = await entryOf(hrManager, name);
    const body = { expectedStaffId: '', userId: newcomer.id, version };
    return (await call(hrManager, 'POST', `${master}/staffs/${id}/account`, body)).status;
  };
  expect(await link(newcomer.name)).toBe(204);
  expect(await link('邵明远')).toBe(409);
  // Once linked, the newcomer is listed through the account alone, so the second count falls from
  // 1 to 0.
  expect(await everybody()).toEqual([1, 0]);
});

test('an extension needs a house with a switchboard, and shows only to whom it is meant for', async () => {
  const person = await entryOf(hrManager, newcomer.name);
  const own = `${contacts}/staffs/${person.id}`;
  const { answer: contact } = await call<WorkContact>(hrManager, 'GET', own);
  const [site] = (await call<WorkSite[]>(hrManager, 'GET', `${contacts}/sites`)).answer;
  // The version defaults to the one read at the start. It still fits the second write, because the
  // refused first one changes nothing.
  const write = (siteId: null | string | undefined, scope = 'TENANT', version = contact.version) =>
    call(hrManager, 'PUT', own, {
      fields: { ...contact.fields, extension: '8123', siteId },
      scope,
      staffId: person.id,
      version,
    });
  expect((await write(null)).status).toBe(400);
  expect((await write(site?.id)).status).toBe(200);

  const shown = `${contacts}/directory/staffs/${person.id}`;
  const see = async (user: GatewayUser) =>
    (await call<ColleagueContact>(user, 'GET', shown)).answer;
  // The phone shown is the switchboard of the site; only the extension belongs to the person.
  const values = { extension: '8123', phone: site?.switchboard };
  expect(await see(sales)).toMatchObject(values);
  expect(await see(sales)).not.toHaveProperty('editor');
  // One write has succeeded so far, so the contact is at version 2, and this one brings it to 3,
  // as the editor part confirms.
  await write(site?.id, 'DEPARTMENT', 2);
  expect(await see(sales)).toMatchObject(values);
  // With the narrower scope the colleague in sales still sees the number, while the tenant
  // administrator no longer does.
  expect(await see(staff.tenantAdmin)).not.toHaveProperty('phone');
  expect(await see(hrManager)).toMatchObject({ editor: { version: 3 }, ...values });

  const emptied = { ...site, switchboard: '' };
  // The site is in use by an extension, so its switchboard cannot be emptied.
  expect((await call(hrManager, 'PUT', `${contacts}/sites/${site?.id}`, emptied)).status).toBe(400);
  // The staff entry has a version of its own.
  expect((await entryOf(hrManager, newcomer.name)).version).toBe(person.version);
});

test('no two posts have the same code; a new name shows in the profiles of those who hold one', async () => {
  const { answer } = await call<HrPost[]>(hrManager, 'GET', `${master}/posts`);
  const [first, second] = answer;
  // The second post with the code of the first, and with the id taken out for the path.
  const { postId, ...fields } = { ...second, postCode: first?.postCode };
  const path = `${master}/posts/${postId}`;
  const write = { fields, requestId: 'r', version: second?.version };
  expect(await call(hrManager, 'PUT', path, write)).toMatchObject({
    answer: { message: '岗位编码重复' },
    status: 409,
  });
  // The version is still good after the refusal. The post now sends its own code, which must not
  // count as a duplicate of itself.
  const renamed = { ...write, fields: { ...second, postName: '大客户经理' } };
  expect((await call(hrManager, 'PUT', path, renamed)).status).toBe(200);
  const profiles = '/crm-hr/v1/hr/records?kind=EMPLOYEE';
  const { answer: own } = await call<HrRecordPage>(sales, 'GET', profiles);
  // The profile was not saved again, so the new title has to come from the post.
  expect(own.items.map(({ data }) => data.jobTitle)).toEqual(['大客户经理']);
});
