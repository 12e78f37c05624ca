import { computed } from 'vue';

/** For `useLatePanel`: open while something is asked for; what could not be had is asked for again. */
export const asked = <T>(asking: { value: T | undefined }) =>
  computed({
    get: () => asking.value !== undefined,
    set: () => {
      asking.value = undefined;
    },
  });
