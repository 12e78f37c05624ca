import { computed, watch } from 'vue';

import { useAccountJump } from '@/shell/account-jump';

/** Leads from a dialog of the personal page to a page of the sign-in platform. */
export function useHandOff(options: {
  close: () => void;
  /** What the button says before the first try. */
  label: string;
  open: () => boolean;
  /** Address of the account page; asked for once the platform answered. */
  target: () => () => string;
}) {
  const { go, reset, status } = useAccountJump();
  watch(options.open, (open) => open && reset());

  const probing = computed(() => status.value === 'probing');
  const label = computed(() => {
    if (probing.value) return '正在前往……';
    return status.value === 'failed' ? '重试' : options.label;
  });

  function start() {
    void go(options.target(), { onExternalOpened: options.close });
  }

  return { failed: computed(() => status.value === 'failed'), label, probing, start };
}
