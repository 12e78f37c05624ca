import { computed, onScopeDispose, ref } from 'vue';

import {
  classifyRecordFailure,
  describeRecordReadFailure,
  describeRecordWriteFailure,
} from '@/api/record-failure';
import { createTurns } from '@/shared/late-answers';

import { useDropGuard } from './use-drop-guard';

export type RecordWork = ReturnType<typeof useRecordWork>;

/**
 * The work on the one record that a desktop page has open, in its drawer or in a dialog: whether
 * it reads or saves, which answers still count, and what is asked before typed input is dropped.
 */
export function useRecordWork(options: {
  dirty: () => boolean;
  /** Closes the record and forgets everything about it. */
  onReset: () => void;
  /** Whether the drawer shows a record, with whatever sections it has. */
  open: () => boolean;
  /** Asked before input is dropped, on the page and on leaving it. */
  questions: { drop: string; leave: string };
  /** Shows what went wrong; the empty text takes it back. */
  report: (failure: string) => void;
}) {
  const turns = createTurns();
  const reading = ref(false);
  const saving = ref(false);
  /** Whether the last change arrived is not known: no further one until the record is closed. */
  const unconfirmed = ref(false);
  const busy = computed(() => reading.value || saving.value);

  const { guarded, sectionsHoldInput } = useDropGuard({
    busy: () => busy.value,
    dirty: options.dirty,
    open: options.open,
    questions: { drop: [options.questions.drop], leave: [options.questions.leave] },
    reset,
  });
  onScopeDispose(reset);

  function reset(): void {
    turns.end();
    reading.value = false;
    saving.value = false;
    unconfirmed.value = false;
    options.onReset();
  }

  /** True when everything was read in time. */
  async function read(job: (isCurrent: () => boolean) => Promise<void>): Promise<boolean> {
    const isCurrent = turns.current();
    reading.value = true;
    try {
      await job(isCurrent);
      return isCurrent();
    } catch (error) {
      if (isCurrent()) options.report(describeRecordReadFailure(error));
      return false;
    } finally {
      if (isCurrent()) reading.value = false;
    }
  }

  /** The answer, or nothing when the change was refused, is not confirmed or came too late. */
  async function write<T>(
    send: (isCurrent: () => boolean) => Promise<T>,
  ): Promise<undefined | { answer: T }> {
    if (busy.value || unconfirmed.value) return undefined;
    const isCurrent = turns.current();
    saving.value = true;
    options.report('');
    try {
      const answer = await send(isCurrent);
      return isCurrent() ? { answer } : undefined;
    } catch (error) {
      if (!isCurrent()) return undefined;
      unconfirmed.value = classifyRecordFailure(error).unknown;
      options.report(describeRecordWriteFailure(error));
      return undefined;
    } finally {
      if (isCurrent()) saving.value = false;
    }
  }

  return {
    busy,
    guarded,
    read,
    reading,
    reset,
    saving,
    sectionsHoldInput,
    unconfirmed,
    write,
  };
}
