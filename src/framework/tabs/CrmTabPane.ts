import { defineComponent } from 'vue';
import type { SlotsType } from 'vue';

/** One page of `CrmTabs`; its key tells it apart. */
export default defineComponent({
  name: 'CrmTabPane',
  props: { tab: { type: String, default: '' } },
  slots: Object as SlotsType<{
    default: Record<string, never>;
    /** In place of the text `tab` */
    tab: Record<string, never>;
  }>,
  setup:
    (_props, { slots }) =>
    () =>
      slots.default?.({}),
});
