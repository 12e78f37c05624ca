/*
 * Splits the identity key at its colons into tenant and user, each empty where missing.
 */
import { computed } from 'vue';

import { useIdentityKey } from '@/framework/auth/identity-key';

/** Whose sources the schedule pages accept. */
export function useScheduleUser() {
  const identity = useIdentityKey();
  return computed(() => {
    const [tenantId = '', userId = ''] = identity.value.split(':');
    return { tenantId, userId };
  });
}
