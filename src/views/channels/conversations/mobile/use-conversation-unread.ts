import { shallowRef } from 'vue';

import { CRM_SILENT_CONFIG } from '@/api/request';
import { conversationUnread } from '@/api/unread-counts';
import type { ConversationUnread } from '@/api/unread-counts';
import { useBadgeRefresh } from '@/shell/mobile-shell';

/** How many messages of each conversation the user has not seen. Without an answer none is marked. */
export function useConversationUnread() {
  const unread = shallowRef<ConversationUnread['conversations']>([]);
  const refreshBadges = useBadgeRefresh();
  let latest = 0;

  return {
    countOf: (id: string) =>
      unread.value.find(({ conversationId }) => conversationId === id)?.unread ?? 0,
    markRead,
    read,
  };

  async function read(): Promise<void> {
    latest += 1;
    const own = latest;
    const answer = await conversationUnread(CRM_SILENT_CONFIG).catch(() => undefined);
    if (own === latest) unread.value = answer?.conversations ?? [];
  }

  /** Its badge goes at once, as do those of the tabs. */
  function markRead(id: string) {
    latest += 1;
    unread.value = unread.value.filter(({ conversationId }) => conversationId !== id);
    refreshBadges();
  }
}
