import { watch } from 'vue';
import { onBeforeRouteLeave, onBeforeRouteUpdate } from 'vue-router';

import { askToDrop } from '@/components/desktop/confirm';
import type { DropQuestion } from '@/components/desktop/confirm';
import { provideUnsavedSections } from '@/components/desktop/unsaved-sections';
import { askBeforeUnload } from '@/framework/before-unload';
import { progressDuring } from '@/framework/progress-bar';
import { useSheetBackGuard } from '@/shell/sheet-back-guard';
import { createTurns } from '@/shared/late-answers';

import { onBackFromLink } from './on-back-from-link';

/**
 * For a page that opens no record of its own: asks before it is left with what was typed into its
 * dialogs and sections.
 */
export function useLeaveGuard(question: DropQuestion = ['放弃尚未保存的内容并离开？']): void {
  const holdsInput = provideUnsavedSections();
  useSheetBackGuard();
  onBeforeRouteLeave(() => !holdsInput() || askToDrop(...question));
}

/** Asks before the input in the open record of a desktop page is dropped. */
export function useDropGuard(options: {
  /** Nothing drops the record meanwhile. */
  busy: () => boolean;
  dirty: () => boolean;
  /** Whether a record is shown, with whatever sections it has. */
  open: () => boolean;
  /** For a step on the page and for leaving it. */
  questions: { drop: DropQuestion; leave: DropQuestion };
  /** The query keys that name the record, `entityId` unless given. */
  recordKeys?: readonly string[];
  reset: () => void;
}) {
  const { recordKeys = ['entityId'] } = options;
  const sections = provideUnsavedSections(options.questions.drop);
  const sectionsHoldInput = () => options.open() && sections();
  const holdsInput = () => options.dirty() || sectionsHoldInput();

  const links = createTurns();

  askBeforeUnload(options.dirty);
  useSheetBackGuard();

  onBeforeRouteLeave(() => mayFollow(options.questions.leave));
  // The same page opened on another record drops the open one as well.
  onBeforeRouteUpdate((to, from) => {
    const changed = (key: string) => to.query[key] !== from.query[key];
    const opensAnother = recordKeys.some(changed) || (to.query.focus && changed('focus'));
    return !opensAnother || mayFollow(options.questions.leave);
  });
  onBackFromLink(recordKeys, options.reset);

  return {
    guarded,
    mayFollow,
    /** Whether a part of the open record that is saved on its own still holds typed input. */
    sectionsHoldInput,
  };

  /** Every step of the user that drops the open record goes through here. */
  async function guarded(
    step: () => unknown,
    question: DropQuestion = options.questions.drop,
  ): Promise<void> {
    if (options.busy() || !(await mayDrop(question))) return;
    await step();
  }

  /** For a link, which waits until what is being saved is saved; of several the last one counts. */
  async function mayFollow(question: DropQuestion = options.questions.drop): Promise<boolean> {
    const isLast = links.begin();
    if (options.busy()) await progressDuring(idle());
    return isLast() && mayDrop(question);
  }

  function idle(): Promise<void> {
    return new Promise((resolve) => {
      const stop = watch(options.busy, (busy) => {
        if (busy) return;
        stop();
        resolve();
      });
    });
  }

  async function mayDrop(question: DropQuestion): Promise<boolean> {
    if (!holdsInput()) return true;
    // The record may be gone by the time of the answer, and with it what the step was for.
    const agreed = (await askToDrop(...question)) && holdsInput();
    if (agreed) options.reset();
    return agreed;
  }
}
