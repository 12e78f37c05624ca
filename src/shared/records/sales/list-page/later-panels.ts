import { computed, defineAsyncComponent, h, onScopeDispose, ref, watch, type Component } from 'vue';

import { MobileSkeleton } from '@/components/crm/state';
import { MobileAlert } from '@/components/mobile/detail';
import { MOBILE_COPY } from '@/shared/mobile-copy';

/** How long a list stands before its panels are fetched. */
const PAUSE = 1000;

/** The panels of a list page, as a chunk that the list does not wait for. */
export function laterPanels<T extends Component>(load: () => Promise<{ default: T }>): T {
  return defineAsyncComponent({
    errorComponent: () =>
      h(MobileAlert, {
        actionLabel: MOBILE_COPY.reload,
        message: MOBILE_COPY.loadFailed,
        onAction: () => window.location.reload(),
      }),
    loader: load,
    loadingComponent: () => h(MobileSkeleton, { variant: 'detail' }),
  }) as T;
}

/** True once the panels belong on the page: when they are at hand, at the latest when one opens. */
export function usePanelsDue(options: {
  listStands: () => boolean;
  load: () => Promise<unknown>;
  open: () => boolean;
}) {
  const loaded = ref(false);
  let timer: ReturnType<typeof setTimeout> | undefined;

  const stop = watch(
    options.listStands,
    (stands) => {
      if (!stands || timer) return;
      timer = setTimeout(async () => {
        // Without a network they are asked for again when one opens.
        loaded.value = await options.load().then(
          () => true,
          () => false,
        );
      }, PAUSE);
    },
    { immediate: true },
  );
  onScopeDispose(() => {
    stop();
    clearTimeout(timer);
  });

  return computed(() => loaded.value || options.open());
}
