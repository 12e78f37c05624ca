/*
 * Fetches one version of the configuration by its number and opens it for reading. `show` does
 * nothing while the page is busy, and an answer that is late or belongs to another tenant leaves
 * the view as it was.
 */
import { ref, shallowRef } from 'vue';

import {
  getConfigurationVersionApi,
  type ConfigurationVersion,
} from '@/api/configuration/tenant-configuration';
import { getSessionTenant } from '@/framework/session/palisk-session';
import { createTurns } from '@/shared/late-answers';

import type { EntryKind } from './entry-rows';
import type { Configuration } from './use-configuration';

export type PublishedVersion = ReturnType<typeof usePublishedVersion>;

/** What an earlier version held, to read. */
export function usePublishedVersion(options: { configuration: () => Configuration }) {
  const open = ref(false);
  const shown = shallowRef<ConfigurationVersion>();
  const tab = ref<EntryKind>('fields');
  const turns = createTurns();

  return { open, show, shown, tab };

  async function show(version: number) {
    const { busy, current, report } = options.configuration();
    if (busy.value) return;
    const isLatest = turns.begin();
    const counts = current();
    // Both must hold: no later `show` has begun and the page's own turn still counts. If version 3
    // and then 5 are asked for, a late answer or failure for 3 is dropped.
    const isCurrent = () => isLatest() && counts();
    try {
      const answer = await getConfigurationVersionApi(version);
      if (!isCurrent() || answer.tenantId !== getSessionTenant()) return;
      shown.value = answer;
      open.value = true;
    } catch (failure) {
      if (isCurrent()) report(failure);
    }
  }
}
