/*
 * Loads a badge snapshot, keeps it in a ref and plans the next load by a single timer. A new
 * identity, grant or choice of tabs empties the snapshot and loads after a pause; a change of
 * `allowed` or a `refresh` loads at once. Each load cancels the timer, and only a result without
 * failures sets it again.
 */
import { computed, onScopeDispose, shallowRef, watch } from 'vue';
import type { Ref } from 'vue';

import { navigationSnapshot } from '@/framework/access/navigation-grant';
import { useAccessStore, useScreenLockStore, useUserStore } from '@/framework/stores';
import { useIdentityKey } from '@/framework/auth/identity-key';
import { createTurns } from '@/shared/late-answers';

import { createBadgeSource, type BadgeSource } from './badge-source';
import { needsAttention, tabBadges, type BadgeSnapshot } from './tab-badges';

/** The page's own first reads go before. */
const firstPause = 1000;
const everyMinute = 60_000;

interface TabBadgesOptions {
  include: Readonly<Ref<{ message: boolean; todo: boolean }>>;
  online: Readonly<Ref<boolean>>;
  source?: BadgeSource;
  visible: Readonly<Ref<boolean>>;
}

/** Keeps the tab badges fresh while somebody can see them. */
export function useTabBadges(options: TabBadgesOptions) {
  const { include, online, source = createBadgeSource(), visible } = options;
  const access = useAccessStore();
  const lock = useScreenLockStore();
  const user = useUserStore();
  const identity = useIdentityKey();

  const snapshot = shallowRef<BadgeSnapshot>();
  const turns = createTurns();
  let alive = true;
  let timer: ReturnType<typeof setTimeout> | undefined;

  const signedIn = computed(() => Boolean(access.accessToken) && !access.loginExpired);
  const wanted = computed(() => include.value.message || include.value.todo);
  // Being offline, hidden or locked merely pauses loading: the last snapshot stays, while signing
  // out or wanting no tab clears it in `load`.
  const allowed = computed(
    () => signedIn.value && wanted.value && !lock.locked && online.value && visible.value,
  );

  async function load() {
    clearTimeout(timer);
    if (!alive) return;
    const isCurrent = turns.begin();
    if (!signedIn.value || !wanted.value) snapshot.value = undefined;
    if (!allowed.value) return;

    let next: BadgeSnapshot | undefined;
    try {
      next = await source.load({
        grant: navigationSnapshot.value,
        include: include.value,
        userId: String(user.userInfo?.userId ?? ''),
      });
    } catch {
      // No badge is better than a wrong one.
    }
    // The wait may outlast the scope or a newer load, whose answer counts instead.
    if (!alive || !isCurrent()) return;
    snapshot.value = next;
    // After a failure no timer runs; the next load needs a watched change or `refresh`.
    if (next && !needsAttention(next) && allowed.value) timer = setTimeout(load, everyMinute);
  }

  watch(
    [identity, navigationSnapshot, () => include.value.message, () => include.value.todo],
    () => {
      snapshot.value = undefined;
      clearTimeout(timer);
      // Changes in quick succession restart the pause and so share one load.
      timer = setTimeout(load, firstPause);
    },
    { immediate: true },
  );
  watch(allowed, load);
  onScopeDispose(() => {
    // Clearing the timer isn't enough, as a load still waiting would set a new one.
    alive = false;
    clearTimeout(timer);
  });

  return {
    badges: computed(() => tabBadges(snapshot.value)),
    refresh: () => void load(),
    snapshot,
  };
}
