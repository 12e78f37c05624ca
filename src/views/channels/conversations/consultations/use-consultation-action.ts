/*
 * Runs one command at a time on a consultation: opening a new one, closing it, linking a customer
 * or asking for a lead. Starting a command picks the target and fills the form, submitting checks
 * and sends it, and success ends the command and loads the list again. The target is looked up in
 * the shared list each time, so a reload also renews the timestamp that the next request expects.
 * A failure without a definite status blocks further submits until the command is closed; a
 * refusal leaves the form open for another try.
 */
import { computed, onDeactivated, reactive, ref, shallowRef } from 'vue';

import {
  closeConsultationApi,
  linkConsultationCustomerApi,
  openConsultationApi,
  requestConsultationLeadApi,
} from '@/api/channels/channel-consultations';
import type { Consultation } from '@/api/channels/channel-consultations';
import { canRunConsultationAction, checkConsultationForm } from '@/api/channels/consultation-rules';
import type {
  ConsultationAction,
  ConsultationFaults,
  ConsultationForm,
} from '@/api/channels/consultation-rules';
import { NOT_SENT_STATUS } from '@/api/client/failure-marks';
import { CRM_TAKEOVER_CONFIG } from '@/api/request';
import { listAccountsApi } from '@/api/sales/customer-operations';
import { definiteFailureStatus } from '@/api/failures/write-outcome';
import { askToDrop } from '@/components/desktop/confirm';
import { obtainRequestKey } from '@/framework/request-keys';
import { describeChannelWrite, LEAVE_QUESTION } from '@/records/channels/channel-failures';
import { useUnsavedSection } from '@/components/desktop/unsaved-sections';
import { useStep } from '@/records/use-step';
import { sameContent } from '@/shared/same-content';

import type { Consultations } from './use-consultations';

export type ConsultationWork = ReturnType<typeof useConsultationAction>;

const UNCONFIRMED = '提交未确认。请取消并刷新咨询，核对当前状态后再操作；不会自动重发。';
const NO_CUSTOMERS = '无法读取当前有权查看的客户，请取消后重试。';

const emptyForm = (): ConsultationForm => ({ customerId: '', name: '', reason: '', title: '' });

/** A command on the current consultation, or the opening of the next one. */
export function useConsultationAction(conversationId: string, consultations: Consultations) {
  const { current, find, keyScope, list, load } = consultations;
  const action = ref<ConsultationAction>();
  const targetId = ref('');
  const form = reactive(emptyForm());
  // What the form held when the command started. Unsaved work is measured against this, so a name
  // taken over from the consultation's title does not count as typed.
  let base = emptyForm();
  const customers = shallowRef<readonly { label: string; value: string }[]>([]);
  const unconfirmed = ref(false);
  /** What the form was last for, when nobody knows whether it was done: the text comes back. */
  let left = '';
  const step = useStep({ describe: describeChannelWrite });

  /** What is missing is told once the user wants to go on. */
  const tried = ref(false);
  // An empty customer is left to checkConsultationForm. With "c1" chosen and only "c2" and "c3"
  // read this time, the fault about the customer is added, and it wins because it is spread last.
  // If the customer is offered, withdrawn is false, and spreading false adds nothing.
  const faults = computed((): ConsultationFaults => {
    const { customerId } = form;
    if (!tried.value || !action.value) return {};
    const isOffered = !customerId || customers.value.some(({ value }) => value === customerId);
    // One that was chosen before may be out of the user's sight by now.
    const withdrawn = !isOffered && { customerId: '请选择本次读取的可访问客户。' };
    return { ...checkConsultationForm(action.value, form), ...withdrawn };
  });

  // Undefined when nothing has the id, as with the empty id that start sets if there is no current
  // consultation.
  const target = computed(() => find(targetId.value));
  const dirty = computed(() => action.value !== undefined && !sameContent({ ...form }, base));
  useUnsavedSection(() => dirty.value);
  // Leaving the page ends the command without a question and without noting it in left, so a later
  // start fills the form afresh.
  onDeactivated(end);

  return {
    action,
    allowed: (wanted: ConsultationAction, consultation: Consultation | undefined) =>
      canRunConsultationAction(list.value, consultation, wanted),
    close,
    customers,
    failure: step.failure,
    faults,
    form,
    ready: computed(
      () =>
        action.value !== undefined &&
        !unconfirmed.value &&
        canRunConsultationAction(list.value, target.value, action.value) &&
        (action.value !== 'customer' || customers.value.length > 0 || !step.failure.value),
    ),
    saving: step.busy,
    start,
    submit,
    target,
    unconfirmed,
  };

  // The form is refilled unless the same command on the same consultation was closed with its
  // outcome open. If left is "close 7" and closing 7 is started again, the earlier text is still
  // there, because end does not empty the form; closing 8 starts with a fresh one. Either way left
  // is used up, so the text comes back once.
  async function start(wanted: ConsultationAction, consultation = current.value): Promise<void> {
    if (step.busy.value || !canRunConsultationAction(list.value, consultation, wanted)) return;
    step.failure.value = '';
    tried.value = false;
    unconfirmed.value = false;
    targetId.value = consultation?.id ?? '';
    base = { ...emptyForm(), name: consultation?.title ?? '' };
    if (left !== `${wanted} ${targetId.value}`) Object.assign(form, base);
    left = '';
    action.value = wanted;
    if (wanted === 'customer') await readCustomers();
  }

  // The old choices go before the read, so that a customer from an earlier read is not offered
  // while it runs or after it fails.
  async function readCustomers(): Promise<void> {
    customers.value = [];
    await step.run(
      async (isCurrent) => {
        const accounts = await listAccountsApi(CRM_TAKEOVER_CONFIG);
        if (!isCurrent()) return;
        customers.value = accounts
          .filter(({ status }) => status === 'ACTIVE')
          .map(({ id, name }) => ({ label: name, value: id }));
      },
      () => {
        step.failure.value = NO_CUSTOMERS;
      },
    );
  }

  // Setting tried comes before reading faults, since these stay empty until then. The computed
  // value is evaluated anew at once, so a first submit with a missing field stops here and shows
  // why.
  async function submit(): Promise<void> {
    const { value: wanted } = action;
    if (!wanted || !keyScope || step.busy.value || unconfirmed.value) return;
    tried.value = true;
    if (Object.keys(faults.value).length > 0) return;
    const done = await step.run(() => send(wanted), tellFailed);
    if (!done) return;
    end();
    await load();
  }

  // A new consultation is sent with the id and timestamp of the one it follows, or with null for
  // both if there is none. The other commands need a target and send its timestamp, so the server
  // can tell that they were made on an older state.
  async function send(wanted: ConsultationAction): Promise<unknown> {
    const { value: consultation } = target;
    const reason = form.reason.trim();
    if (wanted === 'new') {
      return openConsultationApi(conversationId, {
        expectedCurrentId: consultation?.id ?? null,
        expectedUpdatedAt: consultation?.updatedAt ?? null,
        reason,
        title: form.title.trim(),
      });
    }
    if (!consultation) throw new Error('The consultation is gone');
    const { id, updatedAt: expectedUpdatedAt } = consultation;
    if (wanted === 'close') return closeConsultationApi(id, { expectedUpdatedAt, reason });
    if (wanted === 'customer') {
      const { customerId } = form;
      return linkConsultationCustomerApi(id, { customerId, expectedUpdatedAt, reason });
    }
    const name = form.name.trim();
    // The same lead, however often it is asked for.
    const requestId = await obtainRequestKey(sessionStorage, keyScope, `create:${id}`, { name });
    return requestConsultationLeadApi(id, { expectedUpdatedAt, name, requestId });
  }

  /** After a refusal the list below shows why, and the next try is made on that. */
  async function tellFailed(error: unknown): Promise<void> {
    // Without a definite status nobody knows whether the command was carried out, so it must not
    // be sent again from here: unconfirmed stops submit and makes ready false.
    const status = definiteFailureStatus(error);
    if (status === undefined) {
      unconfirmed.value = true;
      step.failure.value = UNCONFIRMED;
      return;
    }
    // A request that was not sent has changed nothing, so the list need not be read again. After
    // other refusals it is, which gives the target its present timestamp.
    step.failure.value = describeChannelWrite(error);
    if (status !== NOT_SENT_STATUS) await load();
  }

  // With an open outcome there is no question: the command is noted in left and the list is read
  // to show what became of it. Otherwise typed text is dropped only if the user agrees. Both the
  // flag and left are taken before end, which clears action and unconfirmed.
  async function close(): Promise<void> {
    if (step.busy.value) return;
    const isOpen = unconfirmed.value;
    if (isOpen) left = `${action.value} ${targetId.value}`;
    else if (dirty.value && !(await askToDrop(...LEAVE_QUESTION))) return;
    end();
    // What became of it shows in the list.
    if (isOpen) await load();
  }

  // The form keeps its text, on which start relies when the same command is taken up again. With
  // no action it does not count as dirty.
  function end() {
    action.value = undefined;
    unconfirmed.value = false;
    step.failure.value = '';
  }
}
