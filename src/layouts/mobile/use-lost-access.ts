import { nextTick, watch } from 'vue';
import type { Ref } from 'vue';
import type { Router } from 'vue-router';

import { message } from '@/components/controls';
import { allowedDestination } from '@/framework/access/palisk-routes';
import { useAccessStore } from '@/framework/stores';
import { entryRootLocation } from '@/shell/back-planner';
import type { MobileNavigation } from '@/shell/navigation';

/** Leads to the first tab when the page in view is no longer granted. */
export function useLostAccess(navigation: Readonly<Ref<MobileNavigation>>, router: Router): void {
  const access = useAccessStore();

  watch(
    () => navigation.value.entries.map((entry) => entry.key).join(),
    async (_keys, before) => {
      const { path } = router.currentRoute.value;
      if (!before || !access.isAccessChecked) return;
      if (allowedDestination(path, access.accessRoutes)) return;
      const entry = navigation.value.entries[0];
      const location = entry && entryRootLocation(navigation.value, entry.key);
      if (!location) return;
      // Whoever renewed the grant explains a closed page by then; this way out takes its place.
      await nextTick();
      const failure = await router.replace(location).catch((error: unknown) => error ?? true);
      if (!failure) void message.info(`部分功能已调整，已为您回到${entry.label}`);
    },
  );
}
