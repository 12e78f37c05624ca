import { computed } from 'vue';
import type { ComputedRef } from 'vue';

import { getSessionTenant } from '../session/palisk-session';
import { useUserStore } from '../stores';

/** Tenant and user, the key under which screens remember what is theirs alone. */
export function useIdentityKey(separator = ':'): ComputedRef<string> {
  const user = useUserStore();
  // The stored tenant is not reactive, but it never changes without the user record.
  return computed(() => {
    const userId = user.userInfo?.userId ?? '';
    return `${getSessionTenant() ?? ''}${separator}${userId}`;
  });
}
