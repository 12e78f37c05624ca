import { ref, watch } from 'vue';

/** The dialog of a gate opens by itself once; put off, it waits for the user to open it again. */
export function useGateDialog(options: {
  /** Empty while there is nothing to answer */
  gateId: () => string;
  paused: () => boolean;
  /** Changes when a session is put on show. */
  visit: () => number;
}) {
  const { gateId, paused, visit } = options;
  const open = ref(false);
  let dismissed = '';

  watch(
    [gateId, paused, visit],
    ([id, isPaused, at], [, , before]) => {
      if (!id || at !== before) dismissed = '';
      open.value = id !== '' && !isPaused && id !== dismissed;
    },
    { immediate: true },
  );

  return { dismiss, open, show };

  function dismiss(): void {
    dismissed = gateId();
    open.value = false;
  }

  function show(): void {
    dismissed = '';
    open.value = gateId() !== '';
  }
}
