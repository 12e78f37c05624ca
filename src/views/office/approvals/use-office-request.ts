import { message } from 'ant-design-vue';
import { computed, reactive, ref, shallowRef } from 'vue';

import { failingWith } from '@/api/failure-text';
import { createApprovalApi, getApprovalDefinitionOptionsApi } from '@/api/workflow/approvals';
import type { ApprovalInstance, WorkflowDefinitionOption } from '@/api/workflow/approvals';
import { useStep } from '@/records/use-step';

import { approvalAbilities } from './approval-model';
import { officeRequestBody, officeRequestFaults } from './office-request';
import { useWorkflowCommand } from './use-workflow-command';

export type OfficeRequest = ReturnType<typeof useOfficeRequest>;

/** The form for a new office request; what is typed stays until it was sent. */
export function useOfficeRequest(context: {
  /** Whether the application was on the page before the answer came. */
  isListed: (id: string) => boolean;
  onAnswered: (instance: ApprovalInstance, isNew: boolean) => Promise<unknown>;
}) {
  const command = useWorkflowCommand();
  const open = ref(false);
  const options = shallowRef<readonly WorkflowDefinitionOption[]>([]);
  const form = reactive({ businessId: '', definitionCode: '', summary: '', title: '' });
  const checked = ref(false);
  const {
    busy: loading,
    failure: optionsFailure,
    start: read,
  } = useStep({ describe: failingWith('活动流程读取失败，请重新加载。') });

  const faults = computed(() => (checked.value ? officeRequestFaults(form, options.value) : {}));

  return {
    ...command,
    ask,
    close,
    faults,
    form,
    load,
    loading,
    open,
    options,
    optionsFailure,
    submit,
  };

  function ask() {
    if (!approvalAbilities().submit || command.busy.value) return;
    checked.value = false;
    command.reset();
    open.value = true;
    void load();
  }

  function close() {
    if (!command.busy.value) open.value = false;
  }

  function load() {
    return read(async (isCurrent) => {
      const offered = await getApprovalDefinitionOptionsApi();
      if (!isCurrent()) return;
      options.value = offered;
      if (!offered.some(({ definitionCode }) => definitionCode === form.definitionCode)) {
        form.definitionCode = offered[0]?.definitionCode ?? '';
      }
    });
  }

  async function submit(): Promise<void> {
    if (!open.value || !approvalAbilities().submit || command.busy.value) return;
    checked.value = true;
    if (Object.keys(faults.value).length > 0) return;
    const body = officeRequestBody(form);
    const answer = await command.run('submit', body, (idempotencyKey) =>
      createApprovalApi({ ...body, idempotencyKey }),
    );
    if (!answer) return;
    open.value = false;
    // An earlier try whose answer got lost: this text has not started anything of its own yet.
    const isNew = !context.isListed(answer.id);
    if (isNew) Object.assign(form, { businessId: '', summary: '', title: '' });
    await context.onAnswered(answer, isNew);
    if (isNew) message.success('申请已提交');
  }
}
