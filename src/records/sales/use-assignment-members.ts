/*
 * Reads the colleagues for a desktop page and offers them as names and as options for choosing an
 * owner. Nothing is read at setup: the page calls load(), and the computed names and options
 * follow from the list it stores. Each load() begins a turn, and an answer is stored only while
 * that turn is current. clear() ends the turn and empties the list.
 */
import { computed, onScopeDispose, ref, shallowRef } from 'vue';

import { takeOver } from '@/api/client/failure-marks';
import { listSalesAssignmentMembersApi } from '@/api/sales/customer-operations';
import type { SalesAssignmentMember } from '@/api/sales/customer-operations';
import { onSignedInAgain } from '@/framework/session/signed-in-again';
import { useUserStore } from '@/framework/stores';
import { formatUserName } from '@/shared/display-format';
import { createTurns } from '@/shared/late-answers';

import { isAssignable } from './member-picks';

export type AssignmentMembers = ReturnType<typeof useAssignmentMembers>;

const optionsOf = (members: readonly SalesAssignmentMember[]) =>
  members.map(({ displayName, userId }) => ({ label: displayName, value: userId }));

/** The colleagues who may own sales records, read anew with each list of a desktop page. */
export function useAssignmentMembers() {
  const user = useUserStore();
  const turns = createTurns();
  const listed = shallowRef<readonly SalesAssignmentMember[]>([]);
  /** The user's own */
  const rootDepartmentId = ref('');
  const unavailable = ref(false);
  const loading = ref(false);
  // A read still under way when the page goes must not write to its state afterwards.
  onScopeDispose(turns.end);
  onSignedInAgain(() => unavailable.value && void load());

  const names = computed(
    () => new Map(listed.value.map(({ displayName, userId }) => [userId, displayName])),
  );
  /** Those who left are named, but not offered. */
  const members = computed(() => listed.value.filter(isAssignable));
  const options = computed(() => optionsOf(members.value));
  /** For a query, which also finds what they had */
  const everybody = computed(() => optionsOf(listed.value));
  const selfId = computed(() => user.userInfo?.userId ?? '');
  // During a later load the old list still stands, so names stay visible and the loading text
  // appears only when there is nothing to show.
  const unread = computed(() => loading.value && listed.value.length === 0);

  async function load(): Promise<void> {
    const isCurrent = turns.begin();
    loading.value = true;
    try {
      const answer = await listSalesAssignmentMembersApi();
      if (!isCurrent()) return;
      // Thrown inside the try, so a malformed answer ends in the same state as a failed call.
      if (!Array.isArray(answer?.members)) throw new TypeError('The directory lists no members');
      listed.value = answer.members;
      rootDepartmentId.value = answer.rootDepartmentId ?? '';
      unavailable.value = false;
    } catch (error) {
      // Comes before the check of the turn, so the error of an outdated read is taken over as
      // well.
      takeOver(error);
      if (!isCurrent()) return;
      listed.value = [];
      unavailable.value = true;
    } finally {
      // An outdated read leaves loading alone, because it now belongs to the newer read or was
      // reset by clear().
      if (isCurrent()) loading.value = false;
    }
  }

  function clear(): void {
    turns.end();
    listed.value = [];
    unavailable.value = false;
    loading.value = false;
  }

  function nameOf(userId: null | string | undefined): string {
    // The name in the directory wins; the user's own real name only fills in when the list does
    // not have it.
    const own = userId === selfId.value ? user.userInfo?.realName : undefined;
    return formatUserName(userId, (id) => names.value.get(id) ?? own, {
      emptyText: '未分配',
      loading: unread.value,
      unavailableText: '姓名暂不可用',
    });
  }

  /** With the one already chosen, who is shown by name even when the directory does not list him. */
  function optionsWith(userId: string, offered = options.value) {
    // With options for '2' only, a chosen '7' is appended as a disabled entry, so a select can
    // show it but not offer it anew. The offered array itself is not changed.
    if (!userId || offered.some(({ value }) => value === userId)) return offered;
    return [...offered, { disabled: true, label: nameOf(userId), value: userId }];
  }

  return {
    clear,
    everybody,
    load,
    loading,
    members,
    nameOf,
    options,
    optionsWith,
    rootDepartmentId,
    selfId,
    unavailable,
  };
}
