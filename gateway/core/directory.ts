import { notFound } from './error';
import { seedDirectory } from './directory-seed';
import type { Gateway } from './types';

export interface Department {
  id: string;
  name: string;
  /** None on the company itself. */
  parentId: null | string;
  tenantId: string;
}

export interface Post {
  code: string;
  id: string;
  name: string;
  remark: string;
  sort: number;
  tenantId: string;
  version: number;
}

export type PostFields = Pick<Post, 'code' | 'name' | 'remark' | 'sort'>;

/** Somebody who works here, with or without an account. */
export interface StaffMember {
  departmentId: string;
  id: string;
  /** No longer works here. */
  left: boolean;
  name: string;
  postId: string;
  /** Other tenants that read the entry; only its own one changes it. */
  sharedWith: readonly string[];
  staffNo: string;
  tenantId: string;
  version: number;
}

/** A platform account. Its own name and department count while it is linked to nobody. */
export interface Account {
  departmentId: string;
  name: string;
  staffId: null | string;
  tenantId: string;
  userId: string;
}

/** An account as colleagues meet it, named as the person behind it is now. */
export interface Member {
  /** Still works here. */
  active: boolean;
  departmentId: string;
  displayName: string;
  staffId: null | string;
  userId: string;
}

/** The one book of departments, posts, staff and accounts; their ids outlast every change. */
export function directory(gateway: Gateway) {
  const { accounts, departments, posts, staff } = seedDirectory(gateway.users);

  return {
    accountsOf,
    addPost,
    addStaff,
    changePost,
    changeStaff,
    departmentName,
    departmentPath,
    departmentsOf,
    isUnder,
    linkAccount,
    member,
    membersOf,
    membersUnder,
    nameOf,
    postsOf,
    staffMember,
    staffOf,
    staffReadBy,
  };

  /** Each after the one that it belongs to. */
  function departmentsOf(tenantId: string): Department[] {
    return [...departments.values()].filter((department) => department.tenantId === tenantId);
  }

  function departmentName(departmentId: string): string | undefined {
    return departments.get(departmentId)?.name;
  }

  /** With all that it belongs to, the company first */
  function departmentPath(departmentId: string): string {
    const department = departments.get(departmentId);
    if (!department) return '';
    const above = departmentPath(department.parentId ?? '');
    return above ? `${above} / ${department.name}` : department.name;
  }

  /** Whether a department is the other one or belongs to it, through however many between. */
  function isUnder(departmentId: string, rootId: string): boolean {
    if (departmentId === rootId) return true;
    const parentId = departments.get(departmentId)?.parentId;
    return parentId ? isUnder(parentId, rootId) : false;
  }

  function postsOf(tenantId: string): Post[] {
    return [...posts.values()].filter((post) => post.tenantId === tenantId);
  }

  function addPost(tenantId: string, fields: PostFields): Post {
    const post = { ...fields, id: crypto.randomUUID(), tenantId, version: 1 };
    posts.set(post.id, post);
    return post;
  }

  function changePost(post: Post, fields: PostFields): Post {
    return Object.assign(post, fields, { version: post.version + 1 });
  }

  /** Also those who left. */
  function staffOf(tenantId: string): StaffMember[] {
    return [...staff.values()].filter((person) => person.tenantId === tenantId);
  }

  function staffMember(staffId: string): StaffMember | undefined {
    return staff.get(staffId);
  }

  /** With the entries that other tenants share */
  function staffReadBy(tenantId: string): StaffMember[] {
    return [...staff.values()].filter(
      (person) => person.tenantId === tenantId || person.sharedWith.includes(tenantId),
    );
  }

  function addStaff(
    tenantId: string,
    fields: Pick<StaffMember, 'departmentId' | 'name' | 'staffNo'>,
  ): StaffMember {
    const id = crypto.randomUUID();
    const person = { ...fields, id, left: false, postId: '', sharedWith: [], tenantId, version: 1 };
    staff.set(id, person);
    return person;
  }

  /** Who stands behind an account; what it may see stays. */
  function linkAccount(userId: string, staffId: string): void {
    const account = accounts.get(userId);
    if (!account) throw notFound();
    account.staffId = staffId;
    changeStaff(staffId, {});
  }

  /** The accounts of those who work here, always in the same order. */
  function membersOf(tenantId: string): Member[] {
    return accountsOf(tenantId).filter(({ active }) => active);
  }

  /** Also of those who left */
  function accountsOf(tenantId: string): Member[] {
    return [...accounts.values()].filter((account) => account.tenantId === tenantId).map(memberOf);
  }

  /** Those of a department and of all below it. */
  function membersUnder(rootId: string): Member[] {
    const tenantId = departments.get(rootId)?.tenantId ?? '';
    return membersOf(tenantId).filter(({ departmentId }) => isUnder(departmentId, rootId));
  }

  /** Anybody with an account, also after leaving. */
  function member(userId: string): Member | undefined {
    const account = accounts.get(userId);
    return account && memberOf(account);
  }

  function nameOf(userId: string): string | undefined {
    return member(userId)?.displayName;
  }

  /** Another name, department or post, or the end of the work here; what the account may see stays. */
  function changeStaff(
    staffId: string,
    change: Partial<Pick<StaffMember, 'departmentId' | 'left' | 'name' | 'postId' | 'staffNo'>>,
  ): StaffMember {
    const person = staff.get(staffId);
    if (!person) throw notFound();
    return Object.assign(person, change, { version: person.version + 1 });
  }

  function memberOf(account: Account): Member {
    const { staffId, userId } = account;
    const person = staff.get(staffId ?? '');
    const displayName = (person ?? account).name;
    // Whom another tenant has lent to this one has no department here but the account's.
    const { departmentId } = person?.tenantId === account.tenantId ? person : account;
    return { active: !person?.left, departmentId, displayName, staffId, userId };
  }
}
