/*
 * Resolves user ids to names from three sources: the assignment members, names that callers add,
 * and the people read for the listed leads. One computed map merges them, and describe looks into
 * it, so a name redraws once its source changes. load remembers its ids, which lets reload repeat
 * the same read after a failure.
 */
import { computed, ref, shallowRef } from 'vue';
import type { Ref } from 'vue';

import { fetchRecordPeopleApi } from '@/api/record-people';
import { useUserStore } from '@/framework/stores';
import { formatUserName } from '@/shared/display-format';
import type { AssignmentMembers } from '@/records/sales';
import { useStep } from '@/records/use-step';

type People = Readonly<Record<string, string>>;
type UserId = null | string | undefined;

export type LeadNames = ReturnType<typeof useLeadNames>;

/** Names of the people behind the leads of the page and of the open one. */
export function useLeadNames(members: AssignmentMembers) {
  const user = useUserStore();
  const owners = shallowRef<People>({});
  const others = shallowRef<People>({});
  const { busy: loading, start, stop } = useStep({ describe: String });
  const failed = ref(false);
  let leadIds: readonly string[] = [];

  const self = computed(() => ({
    name: user.userInfo?.realName.trim() || user.userInfo?.username.trim(),
    userId: user.userInfo?.userId,
  }));
  // In a Map the later entry wins, so owners override added names and these override the members.
  // With u1 as A among the members and B among the owners, the lookup gives B.
  const names = computed(
    () =>
      new Map([
        ...members.members.value.map(({ displayName, userId }) => [userId, displayName] as const),
        ...Object.entries(others.value),
        ...Object.entries(owners.value),
      ]),
  );

  return {
    add,
    failed,
    /** Empty when no name is known. */
    knownName: (userId: UserId) => describe(userId, '', ''),
    load,
    loading,
    nameOf: (userId: UserId) => describe(userId, '未分配', '姓名暂不可用', loading),
    owners,
    reload: () => load(leadIds),
  };

  async function load(ids: readonly string[]): Promise<void> {
    leadIds = ids;
    failed.value = false;
    // An empty list sends no request, and the owners read before stay in the map.
    if (ids.length === 0) return stop();
    await start(
      async (isCurrent) => {
        const answer = await fetchRecordPeopleApi('LEAD', ids);
        if (isCurrent()) owners.value = answer ?? {};
      },
      () => {
        // Names from an earlier answer go as well; the members and the added names still serve.
        owners.value = {};
        failed.value = true;
      },
    );
  }

  function add(more: People) {
    // A new object is needed for the shallowRef to notice; for an id added twice the newer name
    // stands.
    others.value = { ...others.value, ...more };
  }

  function describe(
    userId: UserId,
    emptyText: string,
    unavailableText: string,
    waits?: Readonly<Ref<boolean>>,
  ) {
    return formatUserName(userId, (id) => names.value.get(id), {
      emptyText,
      // Asked only where a name is missing: its end draws no row again that has one.
      get loading() {
        return waits?.value;
      },
      self: self.value,
      unavailableText,
    });
  }
}
