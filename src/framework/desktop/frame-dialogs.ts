import { reactive, ref, watch } from 'vue';
import type { Ref, WatchSource } from 'vue';

/** The dialogs of the frame that more than one place opens. */
export const frameDialogs = reactive({ lock: false, preferences: false });

/** True from the first opening on: until then a dialog need not even be loaded. */
export function openedOnce(open: WatchSource<boolean>): Readonly<Ref<boolean>> {
  const opened = ref(false);
  watch(
    open,
    (value) => {
      if (value) opened.value = true;
    },
    { immediate: true },
  );
  return opened;
}
