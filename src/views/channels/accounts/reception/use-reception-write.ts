import { computed, onScopeDispose, reactive, ref } from 'vue';
import type { Ref } from 'vue';

import { channelSecurityReceiptApi } from '@/api/channels/channel-management';
import type { ChannelSecurityReceipt } from '@/api/channels/channel-management';
import { definiteFailureStatus } from '@/api/failures/write-outcome';
import { askToDrop } from '@/components/desktop/confirm';
import { useUnsavedSection } from '@/components/desktop/unsaved-sections';
import { RENEWED_TEXT } from '@/records/writes/keep-typed';
import { usePendingWrite } from '@/records/writes/use-pending-write';
import type { Identified, OpenWrite } from '@/records/writes/use-pending-write';
import { useStep } from '@/records/use-step';
import { sameContent } from '@/shared/same-content';

import { describeChannelWrite, LEAVE_QUESTION } from '@/records/channels/channel-failures';

/** What `ReceptionDialog.vue` shows. */
export interface ReceptionWrite {
  close: () => unknown;
  failure: Readonly<Ref<string>>;
  info: Readonly<Ref<string>>;
  locked: Readonly<Ref<boolean>>;
  open: Readonly<Ref<boolean>>;
  saving: Readonly<Ref<boolean>>;
  submit: () => unknown;
  write: OpenWrite;
}

/** A change to what an application receives: typed into a dialog, and settled by its receipt. */
export function useReceptionWrite<F extends { reason: string }, C extends object, Answer>(options: {
  /** The command that a receipt has to name. */
  action: string;
  contentOf: (form: F) => C | undefined;
  discardedText: string;
  /** After a conflict: told in place of the form when what it asks for stands by now. */
  doneByOthers?: () => string;
  emptyForm: () => F;
  /** What keeps the form from being sent */
  fault: (form: F) => string;
  foundText: string;
  onSaved: (answer: Answer, write: Identified<C>) => string | undefined;
  /** Reads application and configuration again; true when both are up to date. */
  reread: () => Promise<boolean>;
  /** Told while nothing is sure yet. */
  runningText?: string;
  send: (write: Identified<C>) => Promise<Answer>;
}) {
  const { emptyForm, reread } = options;
  const open = ref(false);
  const form = reactive(emptyForm()) as F;
  const failure = ref('');
  const info = ref('');
  const step = useStep({ describe: describeChannelWrite, failure });
  const write = usePendingWrite<C, Answer, ChannelSecurityReceipt>({
    describe: describeChannelWrite,
    info,
    lookUp: ({ requestId }) => channelSecurityReceiptApi(requestId),
    missingText: '尚未发现原请求，可明确重试同一请求或放弃本机草稿。',
    onFound: () => {
      clear();
      info.value = options.foundText;
      void reread();
    },
    onRefused: async (error) => {
      const reason = failure.value;
      if (definiteFailureStatus(error) !== 409 || !(await reread())) return;
      const done = options.doneByOthers?.() ?? '';
      if (done) clear();
      info.value = done;
      failure.value = done ? '' : `${reason}${RENEWED_TEXT}`;
    },
    onSaved: (answer, sent) => {
      clear();
      info.value = options.onSaved(answer, sent) ?? '';
      void reread();
    },
    progressOfReceipt: ({ action, found, state }) => {
      if (!found) return 'absent';
      return state === 'DONE' && action === options.action ? 'done' : 'foreign';
    },
    runningText: options.runningText ?? '原请求结果尚未确认，请稍后再核对。',
    send: options.send,
    step,
  });
  const { pending, unconfirmed } = write;

  const locked = computed(() => step.busy.value || unconfirmed.value);
  const dirty = () =>
    open.value && (pending.value !== undefined || !sameContent({ ...form }, emptyForm()));
  useUnsavedSection(dirty);
  onScopeDispose(clear);

  return {
    clear,
    close,
    failure,
    fault: computed(() => options.fault(form)),
    form,
    info,
    locked,
    open,
    saving: step.busy,
    start,
    submit,
    write: { ...write, discard },
  };

  function start() {
    if (locked.value) return;
    clear();
    failure.value = '';
    info.value = '';
    open.value = true;
  }

  async function submit(): Promise<void> {
    const content = options.fault(form) ? undefined : options.contentOf(form);
    if (content) await write.submit(content as Omit<C, 'requestId'>);
  }

  /** By the user: not while the outcome of what was sent is open. */
  async function close(): Promise<void> {
    if (locked.value || (dirty() && !(await askToDrop(...LEAVE_QUESTION)))) return;
    clear();
    failure.value = '';
  }

  function discard() {
    clear();
    info.value = options.discardedText;
  }

  /** Secrets go with the dialog. */
  function clear() {
    open.value = false;
    write.discard();
    Object.assign(form, emptyForm());
  }
}
