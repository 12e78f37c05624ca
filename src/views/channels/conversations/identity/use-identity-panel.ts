/*
 * Shows who the customer of one conversation is and runs identity operations on it, one at a time.
 * start copies the record into the form, submit sends the form with the record's revision, and
 * finish stores the answer, closes the dialog and tells the caller. On a conflict the dialog
 * stays: the record is read again and what was typed is carried over. With an unknown outcome the
 * request stays pending, and no other operation starts until that one is settled or given up.
 */
import { computed, reactive, ref, shallowRef, watch } from 'vue';

import { haveSameCustomer, OTHER_CUSTOMER_TEXT } from '@/api/channels/identity-rules';
import {
  conversationCommunicationApi,
  identityOperationApi,
  manageConversationIdentityApi,
} from '@/api/channels/manual-communication';
import type {
  ConversationCommunication,
  IdentityAction,
  IdentityOperation,
  IdentityOperationReceipt,
} from '@/api/channels/manual-communication';
import { definiteFailureStatus } from '@/api/failures/write-outcome';
import { askToDrop } from '@/components/desktop/confirm';
import { onReturn } from '@/framework/kept-page';
import {
  describeChannelRead,
  describeChannelWrite,
  LEAVE_QUESTION,
} from '@/records/channels/channel-failures';
import { keepTyped, RENEWED_TEXT } from '@/records/writes/keep-typed';
import { useUnsavedSection } from '@/components/desktop/unsaved-sections';
import { usePendingWrite } from '@/records/writes/use-pending-write';
import { useStep } from '@/records/use-step';
import { sameContent } from '@/shared/same-content';

import { currentValueText } from './identity-texts';
import { useIdentityChoices } from './use-identity-choices';

export type IdentityPanel = ReturnType<typeof useIdentityPanel>;

const emptyForm = () => ({
  agentId: '',
  customerId: '',
  displayName: '',
  reason: '',
  targetConversationId: '',
});

/**
 * A missing agent or customer becomes the empty text, the same value that the options for none
 * carry.
 */
const valuesOf = (record: ConversationCommunication) => ({
  agentId: record.agentId ?? '',
  customerId: record.customerId ?? '',
  displayName: record.displayName,
});

/** Who the customer of one conversation is, and the operations that settle it. */
export function useIdentityPanel(
  conversationId: string,
  onChanged: (record: ConversationCommunication) => void,
) {
  const record = shallowRef<ConversationCommunication>();
  const reads = useStep({ describe: describeChannelRead });
  const step = useStep({ describe: describeChannelRead });
  // The choices share the step of the write, so the dialog also counts as busy while a list is
  // read, and has one failure text for both.
  const choices = useIdentityChoices(conversationId, step, () => record.value);
  const action = ref<IdentityAction>();
  const form = reactive(emptyForm());
  // What the form is measured against, as of its opening or its last renewal.
  let base = emptyForm();

  const write = usePendingWrite<
    IdentityOperation,
    ConversationCommunication,
    IdentityOperationReceipt
  >({
    describe: (error) =>
      definiteFailureStatus(error) === undefined
        ? '操作结果未确认，请核对原请求；不会自动重复提交。'
        : describeChannelWrite(error),
    lookUp: async (sent) => {
      const receipt = await identityOperationApi(conversationId, sent.requestId);
      // The action is compared only if the request was found. A receipt that reports it missing
      // still has to name the right request and conversation.
      const fits =
        receipt.requestId === sent.requestId &&
        receipt.conversationId === conversationId &&
        (!receipt.found || receipt.action === sent.action);
      if (!fits) throw new Error('管理操作回执不匹配');
      return receipt;
    },
    missingText: '未发现原请求，可重试同一请求，或放弃本机等待。',
    onFound: async (_receipt, isCurrent) => {
      // The look-up yields a receipt and not the record, so the record is read before the
      // operation is finished with it.
      const latest = checked(await conversationCommunicationApi(conversationId));
      if (isCurrent()) finish(latest);
    },
    // Only a conflict calls for a newer record. After any other refusal the form stays on the one
    // it has.
    onRefused: (error) => (definiteFailureStatus(error) === 409 ? renew() : undefined),
    onSaved: finish,
    send: async (sent) => checked(await manageConversationIdentityApi(conversationId, sent)),
    step,
  });
  const { pending } = write;

  const customerName = computed(() => {
    const id = record.value?.customerId;
    if (!id) return '无';
    const linked = choices.customers.value?.find((customer) => customer.id === id);
    // The id is the last resort, for when reading is over and the name is still unknown, as when
    // the customer list could not be read.
    return linked?.name ?? (reads.busy.value ? '正在读取客户名称…' : id);
  });
  const dirty = computed(
    () =>
      pending.value !== undefined ||
      (action.value !== undefined && !sameContent({ ...form }, base)),
  );
  /** What keeps the operation from being sent, or the empty text */
  const fault = computed(() => {
    // submit heeds this check but not doubt, which is only told.
    if (action.value === 'MERGE_IDENTITY' && !choices.target.value) return '请选择目标身份。';
    return form.reason.trim() ? '' : '请填写操作理由。';
  });
  /** What speaks against it as far as is known here; the service decides. */
  const doubt = computed(() => {
    switch (action.value) {
      case 'ASSIGN': {
        return isOffered(choices.agentOptions.value, form.agentId)
          ? ''
          : '请选择账号维护范围内的客服。';
      }
      case 'CORRECT_NAME': {
        return form.displayName.trim() ? '' : '请填写客户显示名称。';
      }
      case 'LINK_CUSTOMER': {
        return isOffered(choices.customerOptions.value, form.customerId)
          ? ''
          : '请选择有权查看的启用客户。';
      }
      case 'MERGE_IDENTITY': {
        const { value: target } = choices.target;
        // A missing target raises no doubt here, as fault already asks for it.
        const fits = !target || !record.value || haveSameCustomer(record.value, target);
        return fits ? '' : OTHER_CUSTOMER_TEXT;
      }
      default: {
        return '';
      }
    }
  });

  useUnsavedSection(() => dirty.value);
  // Emptying the form lands here too; readTarget then drops the old target and reads nothing.
  watch(() => form.targetConversationId, choices.readTarget);
  // A form that is open goes on with the record that it began with.
  onReturn(() => {
    if (!action.value && !pending.value) void reads.renew(read);
  });
  void load();

  return {
    action,
    choices,
    close,
    customerName,
    doubt,
    /** Told in the dialog while one is open. */
    failure: step.failure,
    fault,
    form,
    info: write.info,
    load,
    loading: reads.busy,
    readFailure: reads.failure,
    record,
    resume,
    saving: step.busy,
    searchTargets,
    start,
    submit,
    write: { ...write, discard },
  };

  function load(): Promise<boolean> {
    return reads.start(read);
  }

  async function read(isCurrent: () => boolean): Promise<void> {
    const latest = checked(await conversationCommunicationApi(conversationId));
    if (!isCurrent()) return;
    record.value = latest;
    // The page can do without the name, and some may not see the customer.
    if (latest.customerId) await choices.readCustomers(isCurrent).catch(() => undefined);
  }

  function checked(answer: ConversationCommunication): ConversationCommunication {
    // The revision must be a whole number, because it goes out as expectedRevision with the next
    // operation.
    const fits = answer.conversationId === conversationId && Number.isInteger(answer.revision);
    if (!fits) throw new Error('沟通资料与当前会话不符');
    return answer;
  }

  async function start(wanted: IdentityAction): Promise<void> {
    if (!record.value || step.busy.value || pending.value) return;
    write.info.value = '';
    // The values come from the record, while reason and target start empty. Form and base are
    // equal at first, so a dialog just opened isn't dirty.
    base = { ...emptyForm(), ...valuesOf(record.value) };
    Object.assign(form, base);
    action.value = wanted;
    await choices.prepare(wanted);
  }

  function searchTargets(): Promise<void> {
    // The chosen id belongs to the old results and must not outlast them.
    form.targetConversationId = '';
    return choices.search();
  }

  async function submit(): Promise<void> {
    const { value: wanted } = action;
    if (!record.value || !wanted || fault.value) return;
    const { agentId, customerId, displayName, reason, targetConversationId } = form;
    // The record's fields go along with every action; those that the dialog doesn't touch carry
    // the values it began with. No customer is sent as null, not as empty text. Target id and
    // revision are added together, and only when a target is chosen.
    await write.submit({
      action: wanted,
      agentId,
      customerId: customerId || null,
      displayName,
      expectedRevision: record.value.revision,
      reason: reason.trim(),
      ...(targetConversationId && {
        targetConversationId,
        targetRevision: choices.target.value?.revision,
      }),
    });
  }

  function finish(latest: ConversationCommunication) {
    record.value = latest;
    // Before the caller is told, so that it finds the dialog closed and nothing pending.
    end();
    onChanged(latest);
  }

  /** Somebody else was faster: what was typed stays, above the record as it is now. */
  async function renew(): Promise<void> {
    // Taken first, since reading the target again reports to the same failure text and may replace
    // it.
    const reason = step.failure.value;
    const { value: wanted } = action;
    // If the record can't be read, form and message stay as they are.
    if (!(await load()) || !record.value || !wanted) return;
    const latest = valuesOf(record.value);
    // Only the three fields of the record are weighed against base and latest. Reason and target
    // have no counterpart there and stay as typed.
    keepTyped({ base: valuesIn(base), form: form as typeof latest, labels: {}, latest });
    base = { ...base, ...latest };
    // The id is unchanged, so the watcher stays silent; yet the target may have a newer revision,
    // which the merge has to carry.
    if (form.targetConversationId) await choices.readTarget(form.targetConversationId);
    const now = currentValueText(wanted, record.value, customerName.value);
    // The refusal comes first and the present value last: for ASSIGN on a record without an agent
    // it ends in 当前客服：未分配。
    step.failure.value = `${reason}${RENEWED_TEXT}${now}`;
  }

  /** By the user. An open request outlives its dialog, and can be looked up below the table. */
  async function close(): Promise<void> {
    if (step.busy.value) return;
    const drops = dirty.value && !pending.value;
    if (drops && !(await askToDrop(...LEAVE_QUESTION))) return;
    // With a request pending only the dialog is hidden; end would discard the request and empty
    // the form.
    if (pending.value) action.value = undefined;
    else end();
  }

  function resume() {
    // The form was not emptied on closing, so the dialog comes back with its text. Without a
    // pending request it stays closed.
    action.value = pending.value?.action;
  }

  function discard() {
    end();
    // The request given up may have been carried out after all, so the record is read again.
    void load();
  }

  // The one way back to rest: dialog, pending request, failure, choices and form are cleared
  // together, so nothing of one operation slips into the next.
  function end() {
    action.value = undefined;
    write.discard();
    step.failure.value = '';
    choices.clear();
    Object.assign(form, emptyForm());
  }
}

/**
 * A disabled option is the present value that can no longer be chosen. Leaving it selected
 * therefore counts as not offered and raises the doubt.
 */
const isOffered = (options: readonly { disabled?: boolean; value: string }[], chosen: string) =>
  options.some(({ disabled, value }) => value === chosen && !disabled);

const valuesIn = ({ agentId, customerId, displayName }: ReturnType<typeof emptyForm>) => ({
  agentId,
  customerId,
  displayName,
});
