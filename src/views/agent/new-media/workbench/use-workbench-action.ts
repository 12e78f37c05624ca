import { ref, shallowRef, watch } from 'vue';
import type { Ref } from 'vue';

import { getNewMediaWorkspaceApi } from '@/api/agent/new-media/workspace';
import { normalizeRequestError, safeServerMessage } from '@/api/failures/request-error';
import { definiteFailureStatus } from '@/api/failures/write-outcome';
import { message } from '@/components/controls';
import { RENEWED_TEXT } from '@/records/writes/keep-typed';
import { usePendingWrite } from '@/records/writes/use-pending-write';
import type { Identified } from '@/records/writes/use-pending-write';
import { useStep } from '@/records/use-step';
import type { Step } from '@/records/use-step';
import { createTurns } from '@/shared/late-answers';

import type { FieldFaults } from './field-faults';
import type { Workbench } from './use-workbench';
import type { WorkbenchForm } from './use-workbench-form';

const CHANGED_TEXT = `刚才有人修改了这份资料，您的修改尚未提交。${RENEWED_TEXT}`;
const UNREAD_TEXT = '未能核对这份资料有没有被他人修改，您的修改尚未提交，请重试。';

const useActionStep = () =>
  useStep({ describe: (error) => safeServerMessage(error, ''), failure: ref('') });

/** For actions that wait for each other, given to each as `step` */
export function useWorkbenchStep(workbench: Pick<Workbench, 'join'>): Step {
  const step = useActionStep();
  workbench.join({ leave: step.stop });
  return step;
}

type SavedForm = Pick<WorkbenchForm<object>, 'catchUp' | 'changesRecord' | 'markSent'>;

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
  workbench: Pick<
    Workbench,
    'isAway' | 'join' | 'pageErrorText' | 'patch' | 'reloadWorkspace' | 'tell' | 'workspace'
  >,
  options: {
    /** Names what it is about, before all that is told while something else is in view. */
    about?: () => string;
    /** What is told on success; nothing when something else is to be said */
    done: (answer: Answer, sent: Identified<C>) => string;
    /** Told when the service gives no reason */
    fallback: string;
    /** The form that it saves */
    fields?: SavedForm;
    /** The service knows it by no id, or does it only once: other content may follow at once. */
    forgets?: boolean;
    /** What the page shows of an open one that took effect after all, in place of its answer */
    found?: (sent: Identified<C>) => Answer | undefined;
    /** It takes minutes and money, so it is still known when somebody returns to the page. */
    lasting?: boolean;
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
  const { fallback, fields, forgets, lasting, onSaved, quiet, send } = options;
  const { step = lasting ? useActionStep() : useWorkbenchStep(workbench) } = options;
  const { pageErrorText, reloadWorkspace } = workbench;
  const forms = createTurns();
  let isShown = forms.current();
  /** What the service says of single fields of the form */
  const faults = shallowRef<FieldFaults>({});
  /** Of a write whose answer was lost, while the page shows that it took effect */
  let lateConclusion: (() => Promise<void>) | undefined;

  const write = usePendingWrite<C, Answer>({
    describe(error) {
      if (definiteFailureStatus(error) !== undefined) return safeServerMessage(error, fallback);
      // What is open has not failed; a second sentence says so.
      const reason = safeServerMessage(error, '');
      return reason
        ? reason.replace(/[。！？]?$/, '。')
        : fallback.replace(/(结果)?(失败|未完成).*$/, '的');
    },
    async onRefused(error) {
      const told = normalizeRequestError(error).fieldErrors;
      faults.value = Object.fromEntries(told.map(({ field = '', message: text }) => [field, text]));
      // Somebody has settled or deleted it meanwhile: the page follows.
      const status = definiteFailureStatus(error);
      if (status === 404 || status === 409) await reloadWorkspace(true);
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
  if (!lasting) workbench.join({ leave: write.discard });
  // What others change appears in the form, unless that has to stay as it was sent.
  watch(workbench.workspace, (read) => {
    const changed = read && !write.unconfirmed.value && fields?.catchUp(read);
    if (changed) pageErrorText.value = `${RENEWED_TEXT}${changed}`;
  });
  // Whatever follows is another request.
  watch(
    () => !step.busy.value && openlyDone() !== undefined,
    (isDone) => isDone && write.discard(),
  );

  return {
    /** Marks fields that need another value before anything is sent. */
    blame: (told: FieldFaults) => {
      faults.value = told;
    },
    busy: step.busy,
    faults: faults as Readonly<Ref<FieldFaults>>,
    /** Nobody knows yet whether it took effect: its fields stay as they are. */
    locked: write.unconfirmed as Readonly<Ref<boolean>>,
    refuse,
    restart,
    submit,
  };

  async function conclude(answer: Answer, sent: Identified<C>): Promise<void> {
    const told = options.done(answer, sent);
    const done = told && named(told);
    workbench.tell(done);
    if (done && options.toasts) void message.success(done);
    if (isShown()) await onSaved?.(answer, sent);
  }

  function named(told: string): string {
    return `${options.about?.() ?? ''}${told}`;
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
    faults.value = {};
    if (!step.busy.value) write.discard();
  }

  /**
   * Records of the workbench carry no version, so whoever saves last would overwrite the others.
   * Tells what keeps this one from being sent.
   */
  async function lookForChanges({ catchUp }: SavedForm): Promise<string> {
    let reason = UNREAD_TEXT;
    const look = async () => {
      const latest = await getNewMediaWorkspaceApi();
      const changed = catchUp(latest);
      reason = changed === undefined ? '' : `${CHANGED_TEXT}${changed}`;
      if (reason) workbench.patch(() => latest);
    };
    await step.run(look, () => undefined);
    return reason;
  }

  /**
   * Whether the form cannot be sent like this, which is then told at its fields. While an outcome is
   * open, the same press only finds out.
   */
  function refuse(told: FieldFaults): boolean {
    const [reason] = Object.values(told).filter(Boolean);
    if (!reason || write.unconfirmed.value) return false;
    faults.value = told;
    fail(reason);
    return true;
  }

  function fail(reason: string): void {
    pageErrorText.value = reason;
    if (!quiet && !workbench.isAway.value) void message.error(reason);
  }

  /** True when it took effect and the page has been read again. */
  async function submit(content: Omit<C, 'requestId'>): Promise<boolean> {
    if (step.busy.value) return false;
    workbench.tell('');
    faults.value = {};
    const isCurrent = step.visit();
    isShown = forms.current();
    fields?.markSent();
    if (fields?.changesRecord(workbench.workspace.value) && !write.unconfirmed.value) {
      const reason = await lookForChanges(fields);
      if (!isCurrent() || !isShown()) return false;
      if (reason) {
        fail(reason);
        return false;
      }
    }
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
    fail(named(failure));
    await options.onFailed?.(failure, open);
    return false;
  }
}
