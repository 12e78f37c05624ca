/*
 * Holds what a form for starting an approval needs: whether it is open, the typed fields, the
 * workflows on offer and the faults found. Opening it starts a read of the workflows; submitting
 * first switches the checks on and sends only when they find nothing. Reading and writing run in
 * separate steps, so each has its own busy flag and failure text. A saved answer arrives in
 * `finish`, which closes the form before the caller gets the instance.
 */
import { computed, reactive, ref, shallowRef } from 'vue';

import { failingWith } from '@/api/failures/failure-text';
import { describeWriteFailure } from '@/api/failures/write-outcome';
import { createApprovalApi, getApprovalDefinitionOptionsApi } from '@/api/workflow/approvals';
import type {
  ApprovalInstance,
  OfficeRequestCreate,
  WorkflowDefinitionOption,
} from '@/api/workflow/approvals';
import { message } from '@/components/controls';
import { usePendingWrite } from '@/records/writes/use-pending-write';
import type { Identified } from '@/records/writes/use-pending-write';
import { useStep } from '@/records/use-step';

import { approvalAbilities, chosenWorkflow } from './approval-model';
import { officeRequestBody, officeRequestFaults } from './office-request';

type OfficeRequestBody = Omit<OfficeRequestCreate, 'idempotencyKey'>;

export type OfficeRequest = ReturnType<typeof useOfficeRequest>;

/** The form for a new office request; what is typed stays until it was sent. */
export function useOfficeRequest(context: {
  /** Whether the application was on the page before the answer came. */
  isListed: (id: string) => boolean;
  onAnswered: (instance: ApprovalInstance) => Promise<unknown>;
  /** Closed without knowing whether it was submitted. */
  onDoubt: () => unknown;
}) {
  const step = useStep({ describe: (error) => describeWriteFailure(error, '申请没有提交。') });
  const { busy, failure } = step;
  const { release, submit, unconfirmed } = usePendingWrite({
    onSaved: (answer: ApprovalInstance) => void finish(answer),
    send: ({ requestId, ...body }: Identified<OfficeRequestBody>) =>
      createApprovalApi({ ...body, idempotencyKey: requestId }),
    step,
  });
  const open = ref(false);
  const options = shallowRef<readonly WorkflowDefinitionOption[]>([]);
  const form = reactive({ businessId: '', definitionCode: '', summary: '', title: '' });
  const checked = ref(false);
  const {
    busy: loading,
    failure: optionsFailure,
    start: read,
  } = useStep({ describe: failingWith('活动流程读取失败，请重新加载。') });

  // Nothing is marked until the first attempt to submit; from then on the faults follow the form
  // and the options, until `ask` hides them again.
  const faults = computed(() => (checked.value ? officeRequestFaults(form, options.value) : {}));

  return {
    ask,
    busy,
    close,
    failure,
    faults,
    form,
    load,
    loading,
    open,
    options,
    optionsFailure,
    start,
    unconfirmed,
  };

  function ask() {
    if (!approvalAbilities().submit || busy.value) return;
    checked.value = false;
    failure.value = '';
    open.value = true;
    void load();
  }

  function close() {
    if (busy.value || !open.value) return;
    open.value = false;
    // The doubt is read and passed on before `release`, so the report does not depend on what that
    // call leaves in `unconfirmed`.
    if (unconfirmed.value) context.onDoubt();
    release();
  }

  function load() {
    return read(async (isCurrent) => {
      const offered = await getApprovalDefinitionOptionsApi();
      // An overtaken read must replace neither the options nor the choice.
      if (!isCurrent()) return;
      options.value = offered;
      form.definitionCode = chosenWorkflow(offered, form.definitionCode);
    });
  }

  async function start(): Promise<void> {
    if (!open.value || !approvalAbilities().submit || busy.value) return;
    // Has to come before the faults are read: while `checked` is false they are an empty object,
    // and an incomplete form would be sent.
    checked.value = true;
    if (Object.keys(faults.value).length === 0) await submit(officeRequestBody(form));
  }

  async function finish(answer: ApprovalInstance): Promise<void> {
    open.value = false;
    // An earlier try that was left: this text has not started anything of its own yet.
    const isNew = !context.isListed(answer.id);
    // `definitionCode` is left out on purpose of the reset, so the chosen workflow carries over to
    // the next request. When the answer was listed already, the typed text stays and no success is
    // announced.
    if (isNew) Object.assign(form, { businessId: '', summary: '', title: '' });
    await context.onAnswered(answer);
    if (isNew) message.success('申请已提交');
  }
}
