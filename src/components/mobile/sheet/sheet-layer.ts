import { computed, nextTick, onBeforeUnmount, ref, watch } from 'vue';

import { useKeyboardInset } from '@/shell/keyboard-inset';
import { useSheetBackGuard } from '@/shell/sheet-back-guard';
import { useShellSlot } from '@/shell/shell-slot';
import { openSheetCount, pushSheet, removeSheet } from '@/shell/sheet-stack';

interface SheetLayerOptions {
  /** Asked by Escape and by a history back; answers whether the sheet closed. */
  close: (reason: 'back' | 'escape') => boolean;
  focusInitial: () => void;
  open: () => boolean;
  returnFocus?: () => boolean;
  root: () => HTMLElement | null;
}

/** The time a layer takes to rise above the keyboard. */
const RISE = 300;

/** What floats starts at this layer, `--z-popup`. */
const POPUP_LAYER = 1000;

/** What every sheet does as a layer above the page: stack, focus, kept-alive pages, keyboard. */
export function useSheetLayer(options: SheetLayerOptions) {
  const id = Symbol('crm-mobile-sheet');
  const { active } = useShellSlot();
  const zIndex = ref(POPUP_LAYER);
  const drawn = ref(false);
  const keyboardInset = useKeyboardInset(computed(options.open));
  let stacked = false;
  let opener: HTMLElement | null = null;
  let focusTimer: ReturnType<typeof setTimeout> | undefined;
  let riseTimer: ReturnType<typeof setTimeout> | undefined;

  useSheetBackGuard();

  watch(options.open, (open) => (open ? enter() : leave()), { immediate: true });
  // Some web views cover the layer with the keyboard, others make the whole page lower.
  window.visualViewport?.addEventListener('resize', showFocusedLater);
  watch(active, (now) => {
    if (!now) unstack();
    else if (options.open() && !stacked) stack();
  });
  onBeforeUnmount(() => {
    window.visualViewport?.removeEventListener('resize', showFocusedLater);
    clearTimeout(riseTimer);
    unstack();
  });

  return {
    /** From the first opening on: most sheets of a page are never opened. */
    drawn,
    keyboardInset,
    leave,
    scheduleFocus,
    /** Drawers lie outside the page, so they would outlive what they belong to. */
    shown: computed(() => options.open() && active.value),
    zIndex,
  };

  function enter() {
    const focused = document.activeElement;
    if (focused instanceof HTMLElement && !options.root()?.contains(focused)) opener = focused;
    drawn.value = true;
    stack();
    scheduleFocus();
  }

  /** Also called ahead of the owner's own closing, so a second call must find nothing to do. */
  function leave() {
    unstack();
    const target = opener;
    opener = null;
    if (target?.isConnected && options.returnFocus?.() !== false) {
      target.focus({ preventScroll: true });
    }
  }

  function stack() {
    stacked = true;
    pushSheet({ id, root: options.root, close: options.close });
    zIndex.value = POPUP_LAYER + openSheetCount();
  }

  function unstack() {
    clearTimeout(focusTimer);
    if (!stacked) return;
    stacked = false;
    removeSheet(id);
  }

  function showFocusedLater() {
    clearTimeout(riseTimer);
    if (stacked) riseTimer = setTimeout(showFocused, RISE);
  }

  /** Above the keyboard less of the layer is left to see. */
  function showFocused() {
    const { activeElement } = document;
    if (stacked && options.root()?.contains(activeElement)) {
      activeElement?.scrollIntoView({ block: 'nearest' });
    }
  }

  function scheduleFocus() {
    clearTimeout(focusTimer);
    void nextTick(() => {
      clearTimeout(focusTimer);
      if (stacked) focusTimer = setTimeout(options.focusInitial);
    });
  }
}
