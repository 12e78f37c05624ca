import { computed, reactive, ref, shallowRef } from 'vue';

import { failingWith } from '@/api/failure-text';
import {
  createApprovalApi,
  getApprovalDefinitionOptionsApi,
  listApprovalsApi,
} from '@/api/workflow/approvals';
import type {
  ApprovalInstance,
  OfficeRequestCreate,
  WorkflowDefinitionOption,
} from '@/api/workflow/approvals';
import { definiteFailureStatus } from '@/api/write-outcome';
import { message } from '@/components/controls';
import { useStep } from '@/records/use-step';

import { approvalAbilities } from './approval-model';
import { officeRequestBody, officeRequestFaults, wasSubmitted } from './office-request';
import type { SentRequest } from './office-request';
import { useWorkflowCommand } from './use-workflow-command';

export type OfficeRequest = ReturnType<typeof useOfficeRequest>;

/** The form for a new office request; what is typed stays until it was sent. */
export function useOfficeRequest(context: {
  /** Whether the application was on the page before the answer came. */
  isListed: (id: string) => boolean;
  onAnswered: (instance: ApprovalInstance) => Promise<unknown>;
  /** Closed without knowing whether it was submitted. */
  onDoubt: () => unknown;
  selfId: () => string;
}) {
  const command = useWorkflowCommand();
  const open = ref(false);
  const options = shallowRef<readonly WorkflowDefinitionOption[]>([]);
  const form = reactive({ businessId: '', definitionCode: '', summary: '', title: '' });
  const checked = ref(false);
  /** Submitted by an earlier try; what was changed since would be another application. */
  const earlierTitle = ref('');
  let unanswered: undefined | (SentRequest & { content: string });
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
    earlierTitle,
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
    earlierTitle.value = '';
    command.reset();
    open.value = true;
    void load();
  }

  function close() {
    if (command.busy.value || !open.value) return;
    open.value = false;
    if (unanswered) context.onDoubt();
    unanswered = undefined;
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
    earlierTitle.value = '';
    const body = officeRequestBody(form);
    const answer = await command.run('submit', body, (idempotencyKey) =>
      send({ ...body, idempotencyKey }, JSON.stringify(body)),
    );
    if (!answer) return;
    open.value = false;
    unanswered = undefined;
    // An earlier try whose answer got lost: this text has not started anything of its own yet.
    const isNew = !context.isListed(answer.id);
    if (isNew) Object.assign(form, { businessId: '', summary: '', title: '' });
    await context.onAnswered(answer);
    if (isNew) message.success('申请已提交');
  }

  async function send(body: OfficeRequestCreate, content: string) {
    const { title } = body;
    if (unanswered && unanswered.content !== content) {
      const submitted = wasSubmitted(unanswered, await listApprovalsApi(), context.selfId());
      if (submitted) earlierTitle.value = unanswered.title;
      unanswered = undefined;
      if (submitted) return undefined;
    }
    const sent = { at: Date.now(), content, title };
    try {
      return await createApprovalApi(body);
    } catch (error) {
      unanswered = definiteFailureStatus(error) === undefined ? sent : undefined;
      throw error;
    }
  }
}
