/*
 * Connects the throttled refresher to the running app. Route changes and a return to the window
 * trigger a throttled read, while the registered hook lets other code demand one at once. An
 * accepted snapshot is merged into the user record in the store, and from there it reaches
 * whatever computes from that record. A changed identity resets the refresher, and disposal undoes
 * each of these connections.
 */
import { onScopeDispose, watch } from 'vue';
import type { Router } from 'vue-router';

import { normalizeDataScopes, normalizeScopeDepartments } from '@/framework/auth/data-scopes';
import { fetchDataScopeSnapshot, type DataScopeSnapshot } from '@/framework/auth/user-info';
import { getSessionTenant } from '@/framework/session/palisk-session';
import { useAccessStore, useUserStore } from '@/framework/stores';
import type { CrmUserInfo } from '@/framework/types';

import { createThrottledRefresher, type DataScopeRefresher } from './throttled-refresher';
import { registerDataScopeRefresh } from './use-data-scope';

/** Keeps the tiers of the signed-in user current; each layout root calls it once. */
export function useDataScopeRefresher(
  router: Router,
  loader: (signal: AbortSignal) => Promise<DataScopeSnapshot> = fetchDataScopeSnapshot,
): { dispose: () => void; refresher: DataScopeRefresher } {
  const access = useAccessStore();
  const user = useUserStore();

  const tenantId = () => getSessionTenant() ?? '';
  const userId = () => String(user.userInfo?.userId ?? '');
  // Tenant 1 and user 7 give "1|7"; without a user id the text is empty, which blocks reading.
  const identity = () => (userId() ? `${tenantId()}|${userId()}` : '');

  const refresher = createThrottledRefresher({
    apply: (snapshot) => {
      applyDataScopeSnapshot(user.userInfo, snapshot);
    },
    canRead: () => Boolean(access.accessToken) && !access.loginExpired,
    identity,
    load: loader,
    // An unknown tenant is passed as undefined, so that the answer is then compared by user alone.
    owner: () => ({ tenantId: tenantId() || undefined, userId: userId() }),
  });

  const unregister = registerDataScopeRefresh(refresher.refreshNow);
  const stopIdentityWatch = watch(identity, refresher.reset);
  const removeHook = router.afterEach((_to, _from, failure) => {
    // A failed or cancelled navigation leaves the user where they were and triggers nothing.
    if (!failure) void refresher.trigger();
  });
  const onReturn = () => {
    if (document.visibilityState === 'visible') void refresher.trigger();
  };
  document.addEventListener('visibilitychange', onReturn);
  // Coming back may fire both events; the second joins the running read or falls within its
  // window.
  window.addEventListener('focus', onReturn);

  function dispose() {
    stopIdentityWatch();
    removeHook();
    document.removeEventListener('visibilitychange', onReturn);
    window.removeEventListener('focus', onReturn);
    refresher.dispose();
    unregister();
  }

  onScopeDispose(dispose);
  return { dispose, refresher };
}

/** Writes changed tiers and departments into the record; true when anything changed. */
export function applyDataScopeSnapshot(
  record: CrmUserInfo | null | undefined,
  snapshot: Pick<DataScopeSnapshot, 'dataScopes' | 'scopeDepartments'>,
): boolean {
  if (!record) return false;
  const dataScopes = normalizeDataScopes(snapshot.dataScopes);
  const departments = normalizeScopeDepartments(snapshot.scopeDepartments);
  // A record without a list of tiers counts as changed even against an empty snapshot, so it holds
  // an array afterwards.
  const scopesChanged =
    !Array.isArray(record.dataScopes) ||
    !sameList(normalizeDataScopes(record.dataScopes), dataScopes);
  const departmentsChanged = !sameList(heldDepartments(record), departments);
  // An equal list is not assigned, which keeps its identity and does not wake what depends on it.
  if (scopesChanged) record.dataScopes = dataScopes;
  if (departmentsChanged) record.scopeDepartments = departments;
  return scopesChanged || departmentsChanged;
}

function heldDepartments({ scopeDepartments }: CrmUserInfo): string[] {
  if (!Array.isArray(scopeDepartments)) return [];
  return scopeDepartments.filter((name) => typeof name === 'string');
}

function sameList(a: readonly string[], b: readonly string[]): boolean {
  // Order counts: the same names in another sequence are a change.
  return a.length === b.length && a.every((entry, index) => entry === b[index]);
}
