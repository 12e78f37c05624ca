import { computed, watch } from 'vue';

import { useUserStore } from '@/framework/stores';
import type { DataScope } from '@/framework/types';

import { userDataScopes, userScopeDepartments } from '@/framework/auth/data-scope-tiers';

/** The signed-in user's tiers and the departments where the department tier applies. */
export function useDataScope() {
  const user = useUserStore();
  return {
    departments: computed(() => userScopeDepartments(user.userInfo)),
    tiers: computed(() => userDataScopes(user.userInfo)),
  };
}

/** Tells a list when its user's tiers changed. */
export function watchDataScopeTiers(
  tiers: () => readonly DataScope[],
  onChange: (tiers: readonly DataScope[]) => void,
): () => void {
  return watch(
    () => tiers().join(','),
    () => onChange(tiers()),
  );
}

type RefreshHook = () => unknown;

let refreshHook: RefreshHook | undefined;

/** Makes the hook the one that re-reads the tiers; the answer takes it back. */
export function registerDataScopeRefresh(hook: RefreshHook): () => void {
  refreshHook = hook;
  return () => {
    if (refreshHook === hook) refreshHook = undefined;
  };
}

/** Re-reads the tiers at once, after an answer that shows a narrowed scope. */
export async function refreshDataScopesNow(): Promise<void> {
  try {
    await refreshHook?.();
  } catch {
    // The caller goes on with the tiers it knows.
  }
}
