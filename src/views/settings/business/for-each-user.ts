import { watch } from 'vue';

import { useUserStore } from '@/framework/stores';
import { useIdentityKey } from '@/framework/auth/identity-key';

/** Forgets and loads at the start and whenever another user or tenant works here. */
export function forEachUser(forget: () => void, load: () => unknown): void {
  const user = useUserStore();
  watch(
    useIdentityKey(),
    () => {
      forget();
      // A user who signs out leaves the page a moment later.
      if (user.userInfo) void load();
    },
    { immediate: true },
  );
}
