import { ref, watch } from 'vue';
import type { Ref } from 'vue';

import { safeServerMessage } from '@/api/request-error';
import { definiteFailureStatus } from '@/api/write-outcome';
import { message } from '@/components/controls';
import { usePendingWrite } from '@/records/use-pending-write';
import type { Identified } from '@/records/use-pending-write';
import { useStep } from '@/records/use-step';
import type { Step } from '@/records/use-step';
import { createTurns } from '@/shared/late-answers';

import type { Workbench } from './use-workbench';

/** For actions that wait for each other, given to each as `step` */
export function useWorkbenchStep(workbench: Pick<Workbench, 'join'>): Step {
  const step = useStep({ describe: (error) => safeServerMessage(error, ''), failure: ref('') });
  workbench.join({ leave: step.stop });
  return step;
}

/**
 * How every write of the workbench goes out: told on the page, and followed by a new read. While
 * its outcome is open, the same request goes out again under the same id.
 *
 *     const saving = useWorkbenchAction(workbench, {
 *       done: ({ title }) => `《${title}》已入库。`, fallback: '保存失败', onSaved: close, send: saveApi,
 *     });
 *     saving.restart() when its form opens · saving.submit(body) · :disabled="saving.locked"
 */
export function useWorkbenchAction<C extends object, Answer>(
  workbench: Pick<Workbench, 'join' | 'pageErrorText' | 'reloadWorkspace' | 'tell'>,
  options: {
    /** What is told on success; nothing when something else is to be said */
    done: (answer: Answer, sent: Identified<C>) => string;
    /** Told when the service gives no reason */
    fallback: string;
    /** The service knows it by no id, or does it only once: other content may follow at once. */
    forgets?: boolean;
    /** What the page shows of an open one that took effect after all, in place of its answer */
    found?: (sent: Identified<C>) => Answer | undefined;
    /** The page tells it; `open`: it may have taken effect all the same. */
    onFailed?: (failure: string, open: boolean) => unknown;
    /** The page shows it by now. */
    onReloaded?: (answer: Answer, sent: Identified<C>) => unknown;
    /** For its form, which may have been closed or opened anew meanwhile: then it is not called. */
    onSaved?: (answer: Answer, sent: Identified<C>) => unknown;
    /** Failures show on the page alone, without a notice. */
    quiet?: boolean;
    send: (write: Identified<C>) => Promise<Answer>;
    step?: Step;
    /** Success is worth a notice, too. */
    toasts?: boolean;
  },
) {
  const { fallback, forgets, onSaved, quiet, send, step = useWorkbenchStep(workbench) } = options;
  const { pageErrorText, reloadWorkspace } = workbench;
  const forms = createTurns();
  let isShown = forms.current();
  /** Of a write whose answer was lost, while the page shows that it took effect */
  let lateConclusion: (() => Promise<void>) | undefined;

  const write = usePendingWrite<C, Answer>({
    describe(error) {
      const text = safeServerMessage(error, fallback);
      // What is open gets a second sentence.
      const open = definiteFailureStatus(error) === undefined;
      return open && !/[。！？]$/.test(text) ? `${text}。` : text;
    },
    async onSaved(answer, sent) {
      await conclude(answer, sent);
      await reloadWorkspace(true);
      await options.onReloaded?.(answer, sent);
    },
    reread: async () => {
      await reloadWorkspace(true);
      const answer = openlyDone();
      const sent = write.pending.value;
      if (answer !== undefined && sent) lateConclusion = () => conclude(answer, sent);
      return forgets === true;
    },
    send,
    step,
  });
  workbench.join({ leave: write.discard });
  // Whatever follows is another request.
  watch(
    () => !step.busy.value && openlyDone() !== undefined,
    (isDone) => isDone && write.discard(),
  );

  return {
    busy: step.busy,
    /** Nobody knows yet whether it took effect: its fields stay as they are. */
    locked: write.unconfirmed as Readonly<Ref<boolean>>,
    restart,
    submit,
  };

  async function conclude(answer: Answer, sent: Identified<C>): Promise<void> {
    const done = options.done(answer, sent);
    workbench.tell(done);
    if (done && options.toasts) void message.success(done);
    if (isShown()) await onSaved?.(answer, sent);
  }

  function takeConclusion() {
    const conclusion = lateConclusion;
    lateConclusion = undefined;
    return conclusion;
  }

  function openlyDone(): Answer | undefined {
    const sent = write.pending.value;
    return sent && options.found?.(sent);
  }

  /** A form that is opened anew sends a request of its own. */
  function restart(): void {
    forms.end();
    if (!step.busy.value) write.discard();
  }

  /** True when it took effect and the page has been read again. */
  async function submit(content: Omit<C, 'requestId'>): Promise<boolean> {
    if (step.busy.value) return false;
    workbench.tell('');
    const isCurrent = step.visit();
    isShown = forms.current();
    const done = await write.submit(content);
    const conclusion = takeConclusion();
    if (conclusion && isCurrent()) {
      write.discard();
      await conclusion();
      return true;
    }
    const open = write.pending.value !== undefined;
    if (!isShown()) write.discard();
    const failure = step.failure.value;
    if (done || !isCurrent() || !failure) return done;
    pageErrorText.value = failure;
    if (!quiet) void message.error(failure);
    await options.onFailed?.(failure, open);
    return false;
  }
}
