import { defineComponent, h, ref, shallowRef } from 'vue';
import type { Component } from 'vue';

import { PANEL_MISSING_TEXT } from '@/framework/late-panel';

import FailureBlock from './FailureBlock.vue';
import MobileSkeleton from './MobileSkeleton.vue';

/**
 * A part of a page whose script is fetched when it is first shown. One that cannot be had says so in
 * its place and is asked for again there; the rest of the page stays as it is.
 *
 *     const StudioTab = lateSection(() => import('./studio/StudioTab.vue'));
 */
export function lateSection<T extends Component>(load: () => Promise<{ default: T }>): T {
  const section = shallowRef<T>();
  return defineComponent({
    name: 'LateSection',
    inheritAttrs: false,
    setup(_props, { attrs, slots }) {
      const busy = ref(false);
      const missing = ref(false);
      void fetch();
      return () => {
        if (section.value) return h(section.value, attrs, slots);
        return missing.value
          ? h(FailureBlock, { message: PANEL_MISSING_TEXT, onRetry: fetch, retrying: busy.value })
          : h(MobileSkeleton, { variant: 'lines' });
      };

      async function fetch(): Promise<void> {
        if (section.value || busy.value) return;
        busy.value = true;
        try {
          section.value = (await load()).default;
        } catch {
          missing.value = true;
        } finally {
          busy.value = false;
        }
      }
    },
  }) as Component as T;
}
