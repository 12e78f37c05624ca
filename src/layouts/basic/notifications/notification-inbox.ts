import { defineStore } from 'pinia';
import { computed, ref } from 'vue';

import { listSiteNotificationsApi } from '@/api/notifications';
import { getSessionTenant } from '@/framework/session/palisk-session';
import { useUserStore } from '@/framework/stores';
import { createTurns } from '@/shared/late-answers';

const fresh = 20_000;

/** Whose notifications are shown: tenant and user, or empty while nobody is known. */
export function useNotificationOwner() {
  const users = useUserStore();
  return computed(() => {
    const userId = users.userInfo?.userId;
    return userId ? `${getSessionTenant() ?? ''}:${userId}` : '';
  });
}

/** The unread count of the site notifications, for the bell. */
export const useNotificationInboxStore = defineStore('crm-notification-inbox', () => {
  const owner = ref('');
  const unread = ref<null | number>(null);
  const unavailable = ref(false);
  const partial = ref(false);
  /** How often reminders were counted outside of the bell, which then counts its own anew */
  const reminderCounts = ref(0);
  const turns = createTurns();
  let reading = false;
  let observedAt = Number.NEGATIVE_INFINITY;

  /** Forgets the count of another owner. */
  function scope(next: string) {
    if (next !== owner.value) restart(next);
  }

  function observed(of: string, count: number, partialSources = false) {
    if (of !== owner.value || !Number.isSafeInteger(count) || count < 0) return;
    unread.value = count;
    partial.value = partialSources;
    unavailable.value = false;
    observedAt = Date.now();
  }

  async function refresh(of: string, force = false) {
    scope(of);
    if (!of || reading || document.hidden) return;
    // The device's clock may have been set back since.
    if (!force && Math.abs(Date.now() - observedAt) < fresh) return;
    const isCurrent = turns.current();
    reading = true;
    try {
      const { partialSources, unreadCount } = await listSiteNotificationsApi(0, 1);
      if (isCurrent()) observed(of, unreadCount, partialSources);
    } catch {
      if (!isCurrent()) return;
      unread.value = null;
      unavailable.value = true;
      observedAt = Number.NEGATIVE_INFINITY;
    } finally {
      if (isCurrent()) reading = false;
    }
  }

  function restart(next: string) {
    turns.end();
    owner.value = next;
    unread.value = null;
    unavailable.value = false;
    partial.value = false;
    reading = false;
    observedAt = Number.NEGATIVE_INFINITY;
  }

  return {
    $reset: () => restart(''),
    observed,
    owner,
    partial,
    refresh,
    reminderCounts,
    scope,
    unavailable,
    unread,
  };
});
