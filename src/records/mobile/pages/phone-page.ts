import { defineComponent, h, onBeforeUpdate, ref } from 'vue';

import { usePagePanel } from './phone-panels';
import PhonePage from './PhonePage.vue';

/** Takes what a dialog or drawer takes, and draws it as a page over the list while it is open. */
export const PhonePageOverList = defineComponent({
  inheritAttrs: false,
  props: { open: Boolean },
  setup(props, { attrs, slots }) {
    /** Slots that come and go tell nobody else of it. */
    const drawings = ref(0);
    onBeforeUpdate(() => {
      drawings.value += 1;
    });
    usePagePanel(
      () => props.open,
      () => h(PhonePage, { ...attrs, 'data-drawing': drawings.value }, slots),
    );
    return () => null;
  },
});
