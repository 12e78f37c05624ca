/*
 * Answers the HR calls about the staff, posts and departments of one tenant from two shared parts,
 * the staff archive and the directory. Staff go through the archive, which is handed the calling
 * user each time; posts, departments and account links go straight to the directory. Calls that
 * change an existing entry carry the version the caller last saw, so that an outdated form can be
 * refused. Posts pass one common check whether they are added or changed, and leave under the
 * field names of the HR API.
 */
import type { HrDepartment, HrPost, HrStaff } from '../../../src/api/hr/master';
import { asked } from '../../core/asked';
import { directory } from '../../core/directory';
import type { Post } from '../../core/directory';
import { conflict, expectVersion, notFound } from '../../core/error';
import { pageOf } from '../../core/paging';
import { textOf } from '../../core/text-of';
import type { Gateway } from '../../core/types';
import { staffArchive } from './staff-archive';
import { refused } from './stored-record';

const root = '/crm-hr/v1/hr/master';
const pages = ['/hr/employees'];
/**
 * Goes with the routes that ask for the button as well as the page; the others hand over the pages
 * alone or a button of their own.
 */
const keeping = { buttons: ['CRM_HR_EMPLOYEE_MANAGE'], pages };

interface Write {
  fields: Record<string, unknown>;
  version?: number;
}

/** Staff, posts and departments of the user centre, as HR keeps them. */
export function registerHrMaster(gateway: Gateway): void {
  const archive = gateway.part(staffArchive);
  const people = gateway.part(directory);

  gateway.get<never, HrStaff[]>(
    `${root}/staffs`,
    ({ tenantId, user }) =>
      people
        .staffOf(tenantId)
        .filter(({ left }) => !left)
        .map((person) => archive.entryOf(person, user)),
    keeping,
  );

  gateway.get<never, { items: HrStaff[]; total: number }>(
    `${root}/staff-page`,
    ({ query, user }) => {
      // Names and numbers are matched within what seenBy gives for this user, and paging comes
      // last, so total counts the matches and not the whole staff.
      const found = archive
        .seenBy(user)
        .filter(({ name, staffNo }) => asked(query).names(name, staffNo));
      const { items, total } = pageOf(found, query);
      return { items: items.map((person) => archive.answerOf(person, user)), total };
    },
    keeping,
  );

  // An account without a staff member gets an empty staffId and no error.
  gateway.get<never, { staffId: string }>(
    `${root}/context`,
    ({ user }) => ({ staffId: people.member(user.id)?.staffId ?? '' }),
    { pages },
  );

  gateway.get<never, HrStaff>(
    `${root}/staffs/:id`,
    ({ params, user }) => archive.answerOf(archive.readable(params.id, user), user),
    { pages },
  );

  gateway.post<Write, HrStaff>(
    `${root}/staffs`,
    ({ body, user }) => archive.answerOf(archive.add(user, body.fields), user),
    keeping,
  );

  gateway.put<Write, HrStaff>(
    `${root}/staffs/:id`,
    ({ body: { fields, version }, params, user }) =>
      archive.answerOf(archive.change(params.id, user, version, fields), user),
    keeping,
  );

  gateway.post<{ expectedStaffId: string; userId: string; version: number }, undefined>(
    `${root}/staffs/:id/account`,
    ({ body: { expectedStaffId, userId, version }, params, tenantId, user }) => {
      const person = archive.readable(params.id, user);
      expectVersion(person.version, version);
      // Looked for among the members of the caller's tenant, so an account of another tenant
      // counts as not found.
      const account = people.membersOf(tenantId).find((member) => member.userId === userId);
      if (!account) throw refused('请选择本企业的有效账号。');
      const linked = account.staffId ?? '';
      // Passes only if the account has no staff member and the caller expected none: '' with ''
      // goes on, while '' with 'S1' and 'S1' with 'S1' both end in a conflict. An existing link is
      // therefore not replaced here.
      if (linked !== expectedStaffId || linked) throw conflict('该账号已关联员工，未作更改。');
      people.linkAccount(userId, person.id);
      return undefined;
    },
    { buttons: ['CRM_HR_EMPLOYEE_BIND_ACCOUNT'], pages },
  );

  gateway.get<never, HrPost[]>(
    `${root}/posts`,
    ({ tenantId }) =>
      people
        .postsOf(tenantId)
        .sort((one, other) => one.sort - other.sort)
        .map(postAnswer),
    { pages },
  );

  gateway.post<Write, HrPost>(
    `${root}/posts`,
    ({ body, tenantId }) => postAnswer(people.addPost(tenantId, postFields(body.fields, tenantId))),
    keeping,
  );

  gateway.put<Write, HrPost>(
    `${root}/posts/:id`,
    ({ body, params, tenantId }) => {
      const post = people.postsOf(tenantId).find(({ id }) => id === params.id);
      if (!post) throw notFound();
      expectVersion(post.version, body.version);
      return postAnswer(people.changePost(post, postFields(body.fields, tenantId, post)));
    },
    keeping,
  );

  gateway.get<never, HrDepartment[]>(
    `${root}/departments`,
    ({ tenantId }) => people.departmentsOf(tenantId).map(({ id, name }) => ({ id, name })),
    { pages },
  );

  function postFields(sent: Write['fields'], tenantId: string, post?: Post) {
    const [code = '', name = '', remark = ''] = ['postCode', 'postName', 'remark'].map((key) =>
      textOf(sent[key]),
    );
    // '3' becomes 3, while a postSort that was not sent becomes NaN and is refused below, as 1.5
    // is.
    const sort = Number(sent.postSort);
    if (!code || !name || !Number.isInteger(sort)) throw refused('请填写岗位编码、名称和排序。');
    const taken = people.postsOf(tenantId).find((known) => known.code === code);
    // Compared by reference: the post being changed may keep its own code. When a post is added
    // there is nothing to compare with, so whoever holds the code is a conflict.
    if (taken && taken !== post) throw conflict('岗位编码重复');
    return { code, name, remark, sort };
  }
}

function postAnswer({ code, id, name, remark, sort, version }: Post): HrPost {
  return { postCode: code, postId: id, postName: name, postSort: sort, remark, version };
}
