import {
  MOBILE_ENTRY_DEFINITIONS,
  MOBILE_NOTICE_MERGE_KEY,
  type MobileEntry,
} from '@/shell/navigation';

import type { MobileChipItem } from '@/components/mobile/chips';

const NOTICE_PAGES = new Set(
  MOBILE_ENTRY_DEFINITIONS.flatMap((entry) => entry.routes)
    .filter((route) => route.mergeKey === MOBILE_NOTICE_MERGE_KEY)
    .map((route) => route.name),
);

/** The pages of a tab as chips; reminders and conversations carry their unread count. */
export function headerChips(
  entry: MobileEntry | undefined,
  current: string | undefined,
  counts: { conversations?: string; notices?: string },
): MobileChipItem[] {
  return (entry?.pages ?? []).map(({ chip, name }) => {
    const count = NOTICE_PAGES.has(name)
      ? counts.notices
      : name === 'ChannelConversations' && counts.conversations;
    return { current: name === current, label: count ? `${chip} ${count}` : chip, name };
  });
}
