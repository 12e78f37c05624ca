import { computed, nextTick, ref, watch } from 'vue';
import type { Ref } from 'vue';

import { LEAVE_CONFIRM_TEXT, leaveGuardMessage } from '@/shell/leave-guard';
import { useMobileUnsaved } from '@/shell/mobile-unsaved';

import type { SheetCloseReason } from '../sheet/sheet-types';

/**
 * Asks before words typed into a sheet go with it: `mayClose` is for its `MobileSheet`, `question` for
 * the `MobileConfirmSheet` beside it. A link to another record of the page asks as well.
 */
export function useSheetLeave(options: {
  /** Words of the user's that would be lost */
  dirty: () => boolean;
  open: Ref<boolean>;
  saving: () => boolean;
  /** What the sheet is called */
  title: () => string;
}) {
  const { dirty, open, saving, title } = options;
  const asking = ref(false);
  const kind = 'create';
  useMobileUnsaved({
    discard: () => (open.value = false),
    isDirty: () => open.value && dirty(),
    isSaving: () => open.value && saving(),
    kind,
    subject: title,
    waits: true,
  });
  watch(open, () => (asking.value = false));

  return {
    close() {
      if (mayClose()) open.value = false;
    },
    mayClose,
    // Its buttons stand as those of a page that is left: the right one keeps the text.
    question: computed(() => ({
      cancelLabel: LEAVE_CONFIRM_TEXT.discard,
      confirmLabel: LEAVE_CONFIRM_TEXT.keep,
      description: leaveGuardMessage({ kind, subject: title() }),
      onCancel: (reason: SheetCloseReason) => reason === 'cancel' && drop(),
      onConfirm: () => (asking.value = false),
      'onUpdate:open': (now: boolean) => (asking.value = now),
      open: asking.value,
      title: LEAVE_CONFIRM_TEXT.title,
    })),
  };

  function mayClose(): boolean {
    asking.value = dirty();
    return !asking.value;
  }

  /** One after the other, so that the focus finds back to what opened the sheet. */
  async function drop() {
    asking.value = false;
    await nextTick();
    open.value = false;
  }
}
