/*
 * Keeps the sales colleagues of the signed-in user and turns user ids into names and departments
 * for the components that share it. A directory reads its members when it is created and again on
 * reload(), which first empties everything it knew. Departments of people outside that list are
 * fetched on request by describeDepartments(), and department() then reads them from the same
 * state. Answers are checked against their turn before they are stored, so a read that a later
 * reload() overtook changes nothing.
 */
import { computed, inject, provide, reactive, ref, shallowReactive, shallowRef } from 'vue';
import type { InjectionKey } from 'vue';

import {
  listSalesAssignmentMemberDepartmentsApi,
  listSalesAssignmentMembersApi,
  type SalesAssignmentMember,
} from '@/api/sales/customer-operations';
import { onSignedInAgain } from '@/framework/session/signed-in-again';
import { useUserStore } from '@/framework/stores';
import { useIdentityKey } from '@/framework/auth/identity-key';
import { formatUserName } from '@/shared/display-format';
import { createTurns } from '@/shared/late-answers';

import { isAssignable } from './member-picks';
import { DEPARTMENT_UNAVAILABLE_TEXT } from './sales-labels';

type UserId = null | string | undefined;

export type SalesDirectory = ReturnType<typeof createSalesDirectory>;

const DIRECTORY_KEY: InjectionKey<SalesDirectory> | string = 'crm-sales-directory';
const MAX_IDS = 50;

/** One directory for a list page and the record panels above it. */
export function provideSalesDirectory(): SalesDirectory {
  const directory = createSalesDirectory();
  provide(DIRECTORY_KEY, directory);
  // Only a directory whose last read failed is read again; one that has its members keeps them.
  onSignedInAgain(() => directory.unavailable && void directory.reload());
  return directory;
}

export function useSalesDirectory(): SalesDirectory {
  // Vue's inject() looks at the ancestors, not at what the calling component itself provides, so a
  // second call in the component that fell back here would create a second directory.
  return inject<SalesDirectory | undefined>(DIRECTORY_KEY, undefined) ?? provideSalesDirectory();
}

/** Names and departments of the colleagues who own records; a raw id is never shown. */
export function createSalesDirectory() {
  const user = useUserStore();
  const identity = useIdentityKey();
  const members = shallowRef<readonly SalesAssignmentMember[]>([]);
  const loading = ref(false);
  const unavailable = ref(false);
  const departments = shallowReactive(new Map<string, string>());
  const asking = shallowReactive(new Set<string>());
  const turns = createTurns();

  const selfId = computed(() => String(user.userInfo?.userId ?? ''));
  // A blank real name gives way to the username, so users can be named before the members arrive
  // or when they are not listed.
  const self = computed(() => ({
    name: user.userInfo?.realName.trim() || user.userInfo?.username.trim(),
    userId: selfId.value,
  }));
  const byId = computed(() => new Map(members.value.map((member) => [member.userId, member])));
  const displayName = (userId: string) => byId.value.get(userId)?.displayName;

  // Runs up to its first await before the directory is returned, so callers already see loading as
  // true when a user is signed in. It must stay below the state and computed values that it uses.
  void reload();

  // reactive() unwraps the refs, so callers read directory.loading without .value.
  return reactive({
    department,
    describeDepartments,
    identity,
    knownName: (userId: UserId) =>
      formatUserName(userId, displayName, { emptyText: '', self: self.value, unavailableText: '' }),
    loading,
    /** To choose from; those who left are only named. */
    members: computed(() => members.value.filter(isAssignable)),
    name: (userId: UserId, emptyText = '未分配') =>
      formatUserName(userId, displayName, {
        emptyText,
        loading: loading.value,
        self: self.value,
        unavailableText: '姓名暂不可用',
      }),
    reload,
    roles: computed(() => user.userInfo?.roles ?? []),
    selfId,
    unavailable,
  });

  async function reload(): Promise<void> {
    // The turn begins before the check for a user, so a read still under way is outdated even when
    // nobody is signed in now.
    const isCurrent = turns.begin();
    members.value = [];
    unavailable.value = false;
    departments.clear();
    asking.clear();
    loading.value = selfId.value !== '';
    if (!loading.value) return;
    try {
      const answer = await listSalesAssignmentMembersApi({
        includeDepartmentNames: true,
      });
      // An answer without a list counts as an empty directory; only a failed call makes it
      // unavailable.
      if (isCurrent()) members.value = Array.isArray(answer?.members) ? answer.members : [];
    } catch {
      if (isCurrent()) unavailable.value = true;
    } finally {
      if (isCurrent()) loading.value = false;
    }
  }

  function department(userId: UserId): string {
    const id = userId?.trim();
    // Empty text means that there is nobody to describe or that the answer is still awaited; the
    // text for a missing department appears only once no read of it is pending.
    if (!id || loading.value) return '';
    const member = byId.value.get(id);
    if (!member && asking.has(id)) return '';
    const name = member ? member.departmentName?.trim() : departments.get(id);
    return name || DEPARTMENT_UNAVAILABLE_TEXT;
  }

  /** Asks for the departments of people who are no members, such as former colleagues. */
  async function describeDepartments(userIds: readonly UserId[]): Promise<void> {
    if (loading.value || unavailable.value || !selfId.value) return;
    // Ids are trimmed and made unique first, then those that are known or already on their way are
    // left out, so repeated calls from a list cost no further requests.
    const wanted = [...new Set(userIds.map((id) => id?.trim() ?? ''))].filter(
      (id) => id && !byId.value.has(id) && !departments.has(id) && !asking.has(id),
    );
    if (wanted.length === 0) return;
    const isCurrent = turns.current();
    for (const id of wanted) asking.add(id);
    // readDepartments() turns a failure into an empty list, so one failed batch does not reject
    // the others.
    const answers = await Promise.all(inBatches(wanted, MAX_IDS).map(readDepartments));
    // The reload() that ended this turn has cleared both collections, and the ids in them may by
    // now belong to a newer request.
    if (!isCurrent()) return;
    for (const [id, name] of answers.flat()) departments.set(id, name);
    // Ids of a failed batch leave here without an entry in departments, so a later call asks for
    // them again.
    for (const id of wanted) asking.delete(id);
  }
}

/** An id that the answer leaves out has no department; a failed batch says nothing of its ids. */
async function readDepartments(ids: readonly string[]): Promise<[string, string][]> {
  try {
    const { members } = await listSalesAssignmentMemberDepartmentsApi(ids);
    const names = new Map(members.map((member) => [member.userId, member.departmentName?.trim()]));
    return ids.map((id) => [id, names.get(id) ?? '']);
  } catch {
    return [];
  }
}

function inBatches<T>(items: readonly T[], size: number): T[][] {
  // The last batch may be shorter: 120 items by 50 give three batches, of 50, 50 and 20.
  return Array.from({ length: Math.ceil(items.length / size) }, (_, index) =>
    items.slice(index * size, (index + 1) * size),
  );
}
