/*
 * Fetches the project tasks that were started from the followed-up record and keeps them in
 * `tasks`, with `failed` set when the request goes wrong. A watcher on the record and the menu
 * permissions empties the list and loads anew, and callers can run `load` themselves to try again.
 */
import { ref, shallowRef, watch } from 'vue';

import { getSalesOriginProgressApi } from '@/api/projects/sales-origin';
import type { SalesOriginProgressItem } from '@/api/projects/sales-origin';
import type { FollowUpSubject } from '@/api/sales/follow-up-operations';
import { hasMenuPermission } from '@/framework/access/menu-permission';
import { navigationSnapshot } from '@/framework/access/navigation-grant';
import { useStep } from '@/records/use-step';

import { followUpSubjectKey } from './follow-up-subjects';

export type OriginProgress = ReturnType<typeof useOriginProgress>;

/** How far the project tasks are that were started from the record; for those who see projects. */
export function useOriginProgress(subject: () => FollowUpSubject | undefined) {
  const tasks = shallowRef<readonly SalesOriginProgressItem[]>([]);
  const failed = ref(false);
  const { start, stop } = useStep({ describe: String });
  const granted = () =>
    ['/projects/list', '/projects/tasks'].every((path) =>
      hasMenuPermission(navigationSnapshot.value, path),
    );

  watch(
    () => {
      const shown = subject();
      // Without a record or either permission the key is the empty text, so a permission that is
      // lost also triggers the watcher and empties the list.
      return shown && granted() ? followUpSubjectKey(shown) : '';
    },
    () => {
      tasks.value = [];
      void load();
    },
    { immediate: true },
  );

  return { failed, load, tasks };

  async function load(): Promise<void> {
    failed.value = false;
    const origin = subject();
    if (!origin || !granted()) return stop();
    await start(
      async (isCurrent) => {
        const { subjectId: id, subjectType: type } = origin;
        const found = await getSalesOriginProgressApi({ id, type });
        // An outdated answer is dropped; otherwise the tasks of an earlier record could appear
        // under the one now shown.
        if (isCurrent()) tasks.value = found;
      },
      () => {
        tasks.value = [];
        failed.value = true;
      },
    );
  }
}
