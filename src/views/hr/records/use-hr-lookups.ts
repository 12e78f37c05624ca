/*
 * Loads the choice lists that the form of one kind needs and leaves the others empty. `load` sends
 * the required requests in parallel and rejects if one of them fails, although lists that did
 * arrive stay filled. `loadDirectory` can also be called by itself.
 */
import { shallowRef } from 'vue';

import { listHrDepartmentsApi, listHrPostsApi, listHrStaffsApi } from '@/api/hr/master';
import type { HrDepartment, HrPost, HrStaff } from '@/api/hr/master';
import type { HrRecordKind } from '@/api/hr/record-kinds';
import { hrDomainOf } from '@/api/hr/record-rights';
import { listHrChoicesApi, listHrDirectoryApi } from '@/api/hr/records';
import type { HrDirectoryEntry, HrRecord } from '@/api/hr/records';

const PAGE_SIZE = 100;

export type HrLookups = ReturnType<typeof useHrLookups>;

/** People, departments and posts that the form of a kind offers. */
export function useHrLookups(kind: HrRecordKind) {
  const directory = shallowRef<readonly HrDirectoryEntry[]>([]);
  const staffs = shallowRef<readonly HrStaff[]>([]);
  const posts = shallowRef<readonly HrPost[]>([]);
  const departments = shallowRef<readonly HrDepartment[]>([]);
  /** Who can be put on a shift, with or without an account */
  const profiles = shallowRef<readonly HrRecord[]>([]);

  return { departments, directory, load, loadDirectory, posts, profiles, staffs };

  /** Anew each time: a colleague may have joined meanwhile. */
  async function load(): Promise<void> {
    // Decided by the domain's path, so the staff lists come with each kind that belongs to it.
    const ofStaff = hrDomainOf(kind).path === '/hr/employees';
    // Requests that are not needed appear as false, which `Promise.all` accepts as already
    // settled.
    await Promise.all([
      kind !== 'EMPLOYEE' && loadDirectory(),
      kind === 'SHIFT' && readProfiles().then((found) => (profiles.value = found)),
      ofStaff && listHrStaffsApi().then((found) => (staffs.value = found)),
      ofStaff && listHrPostsApi().then((found) => (posts.value = found)),
      ofStaff && listHrDepartmentsApi().then((found) => (departments.value = found)),
    ]);
  }

  async function loadDirectory(): Promise<void> {
    directory.value = await listHrDirectoryApi(kind);
  }
}

async function readProfiles(): Promise<HrRecord[]> {
  const pageAt = (page: number) =>
    listHrChoicesApi('SHIFT', 'EMPLOYEE', { keyword: '', page, size: PAGE_SIZE });
  const { items, total } = await pageAt(1);
  // The first page tells the total: 250 profiles give ceil(2.5) - 1 = 2 further pages, numbered 2
  // and 3. A total of 0 gives length -1, which `Array.from` treats as empty.
  const rest = Array.from({ length: Math.ceil(total / PAGE_SIZE) - 1 }, (_, nth) => nth + 2);
  // Results keep the page order, whichever request finishes first.
  const pages = await Promise.all(rest.map(pageAt));
  return [...items, ...pages.flatMap((page) => page.items)];
}
