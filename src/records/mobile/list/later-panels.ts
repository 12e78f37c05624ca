import { defineAsyncComponent, h, type Component } from 'vue';

import MobileAlert from '@/components/mobile/detail/MobileAlert.vue';
import { MobileSkeleton } from '@/components/state';
import { MOBILE_COPY } from '@/shared/mobile-copy';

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
