import { shallowRef } from 'vue';
import type { ShallowRef } from 'vue';

import type { MobileIconName } from '@/components/mobile/icons/icon-paths';

type DockSide = 'left' | 'right';

interface DockConfirmButton {
  label: string;
  tone: 'danger' | 'default' | 'primary';
}

export interface DockConfirmRequest {
  content: string;
  icon: MobileIconName;
  left: DockConfirmButton;
  right: DockConfirmButton;
  /** The side that changes nothing. */
  safe: DockSide;
  title: string;
}

export interface DockConfirm {
  ask: (request: DockConfirmRequest) => Promise<DockSide>;
  settle: (side: DockSide) => void;
  state: ShallowRef<DockConfirmRequest | undefined>;
}

/** One question at a time; a newer one answers the older with its safe side. */
export function createDockConfirm(): DockConfirm {
  const state = shallowRef<DockConfirmRequest>();
  let answer: ((side: DockSide) => void) | undefined;
  let opener: Element | null = null;

  function settle(side: DockSide) {
    const request = state.value;
    const resolve = answer;
    if (!request || !resolve) return;
    state.value = undefined;
    answer = undefined;
    // The pressed button goes with the dialog: what comes next may take the focus.
    if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
    resolve(side);
    if (side === request.safe && opener instanceof HTMLElement && opener.isConnected) {
      opener.focus({ preventScroll: true });
    }
  }

  function ask(request: DockConfirmRequest): Promise<DockSide> {
    if (state.value) settle(state.value.safe);
    opener = document.activeElement;
    state.value = request;
    return new Promise((resolve) => {
      answer = resolve;
    });
  }

  return { ask, settle, state };
}
