import { watch } from 'vue';
import type { Ref } from 'vue';

import { askToDrop, dropAgreed } from './confirm';
import { useTypedText } from './typed-text';
import { useUnsavedSection } from './unsaved-sections';

/**
 * Asks before text is lost that was typed into a drawer of a form alone: `note` hears `beforeinput`
 * in it, `leave` is for its cross.
 */
export function useTypedDrawer(options: {
  close: () => void;
  /** Whether something was added to the form in a dialog above it */
  filled?: () => boolean;
  /** What was typed is on its way, or kept elsewhere. */
  kept: () => boolean;
  open: Readonly<Ref<boolean>>;
}) {
  const { close, filled = () => false, kept, open } = options;
  const typed = useTypedText();
  const holdsText = () => open.value && !kept() && (typed.holds() || filled());
  const question = useUnsavedSection(holdsText) ?? (['放弃尚未保存的内容？'] as const);
  watch(open, typed.forget);

  return {
    async leave(): Promise<void> {
      if (holdsText() && !(await askToDrop(...question))) return;
      typed.forget();
      if (open.value) dropAgreed(close);
    },
    note: typed.note,
  };
}
