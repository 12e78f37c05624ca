import { computed, ref, shallowRef } from 'vue';

import { markInboxesReadAll } from '@/api/reminder-inboxes';
import { message } from '@/components/controls';
import { useBadgeRefresh } from '@/shell/mobile-shell';

import { readAllFailureDetail, readAllFailureMessage, summarizeReadAll } from './reminder-rows';

/** Marks whole inboxes as read; those that failed can be tried again by themselves. */
export function useReadAll(options: {
  /** Nothing unread is left in an inbox, as far as is known by now. */
  isRead: (path: string) => boolean;
  onDone: () => unknown;
}) {
  const refreshBadges = useBadgeRefresh();
  const running = ref(false);
  const attempted = shallowRef<readonly string[]>([]);
  const failed = shallowRef<readonly string[]>([]);

  return {
    failure: computed(
      () =>
        failed.value.length > 0 && {
          detail: readAllFailureDetail(attempted.value, failed.value),
          message: readAllFailureMessage(failed.value),
        },
    ),
    retry: () => run(failed.value),
    run,
    running,
  };

  /** `markOthers` tells how many more it marked, or nothing once it has told why it could not. */
  async function run(
    paths: readonly string[],
    markOthers: () => Promise<number | undefined> = () => Promise.resolve(0),
  ): Promise<void> {
    if (running.value) return;
    running.value = true;
    attempted.value = paths;
    const [answers, others] = await Promise.all([markInboxesReadAll(paths), markOthers()]);
    const summary = summarizeReadAll(answers);
    const marked = summary.marked + (others ?? 0);
    if (summary.failed.length === 0 && (marked > 0 || others === 0)) {
      void message.success(marked > 0 ? `已将 ${marked} 条通知标为已读` : '没有未读通知');
    }
    refreshBadges();
    running.value = false;
    await options.onDone();
    // An answer that got lost says nothing of its inbox.
    failed.value = summary.failed.filter((path) => !options.isRead(path));
  }
}
