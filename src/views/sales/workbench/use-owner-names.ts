import { computed } from 'vue';

import { useUserStore } from '@/framework/stores';
import { useAssignmentMembers } from '@/records/sales';

/** Names of the people who own the records; the user's own name needs no directory. */
export function useOwnerNames() {
  const user = useUserStore();
  const { load, members, nameOf, selfId, unavailable } = useAssignmentMembers();
  const own = computed(() => {
    const { realName, username } = user.userInfo ?? {};
    return realName?.trim() || username?.trim() || '当前用户';
  });

  return {
    failed: unavailable,
    known: computed(() => members.value.length > 0),
    load,
    ownerName: (userId: null | string | undefined) =>
      userId && userId === selfId.value ? own.value : nameOf(userId),
  };
}
