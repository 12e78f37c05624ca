/*
 * Puts a question before a workflow is activated or retired, and runs the command once it is
 * confirmed. When the command fails without a clear answer, the status of the workflow decides
 * whether it was done after all. On success the question closes and the page catches up before the
 * message appears. On failure the question stays open with the reason, and the same command can be
 * confirmed again.
 */
import { ref, shallowRef } from 'vue';

import { takeOver } from '@/api/client/failure-marks';
import { definiteFailureStatus } from '@/api/failures/write-outcome';
import {
  getWorkflowDefinitionApi,
  runWorkflowDefinitionActionApi,
} from '@/api/workflow/definitions';
import type { WorkflowDefinition, WorkflowDefinitionAction } from '@/api/workflow/definitions';
import { message } from '@/components/controls';
import { refusalOr } from '@/records/writes/open-outcome';

import { allowsCommand } from './workflow-rules';

const describe = refusalOr('结果未确认，流程可能已经变化。', '流程没有变化。');

export type WorkflowAction = ReturnType<typeof useWorkflowAction>;

/** Publishing or retiring a workflow, after a question. */
export function useWorkflowAction(context: {
  canManage: () => boolean;
  /** Resolves when the page shows the workflow as it is now. */
  onChanged: (id: string) => Promise<unknown>;
}) {
  const { canManage, onChanged } = context;
  const open = ref(false);
  const action = ref<WorkflowDefinitionAction>('activate');
  const target = shallowRef<WorkflowDefinition>();
  const running = ref(false);
  const failure = ref('');
  /** A try without an answer: it may have taken effect. */
  let unanswered = false;

  return { action, ask, close, confirm, failure, open, running, target };

  function ask(definition: WorkflowDefinition, wanted: WorkflowDefinitionAction) {
    // Refused while a command runs, as run() still reads the action after its request and a new
    // question would replace it.
    if (!canManage() || running.value || !allowsCommand(definition.status, wanted)) return;
    action.value = wanted;
    target.value = definition;
    failure.value = '';
    unanswered = false;
    open.value = true;
  }

  function close() {
    if (running.value || !open.value) return;
    open.value = false;
    // The workflow may have changed since the question was asked.
    if (failure.value && target.value) void onChanged(target.value.id);
  }

  async function confirm(): Promise<void> {
    const asked = target.value;
    if (!open.value || !asked || !canManage() || running.value) return;
    running.value = true;
    failure.value = '';
    try {
      await run(asked);
      // The question goes away before the page is brought up to date, so it does not stay open
      // during that wait.
      open.value = false;
      running.value = false;
      await onChanged(asked.id);
      message.success(action.value === 'activate' ? '流程已发布' : '流程已停用，已有申请继续办理');
    } catch (error) {
      failure.value = describe(error);
    } finally {
      running.value = false;
    }
  }

  /** Where no answer came, the workflow itself shows whether it was done. */
  async function run(asked: WorkflowDefinition): Promise<void> {
    try {
      await runWorkflowDefinitionActionApi(asked, action.value);
    } catch (error) {
      takeOver(error);
      // Stays set for further tries of the same question. If the first activation took effect
      // without an answer, the second may be refused; the status ACTIVE then still counts as
      // success.
      unanswered ||= definiteFailureStatus(error) === undefined;
      const now = unanswered && (await getWorkflowDefinitionApi(asked.id).catch(takeOver));
      const wanted = action.value === 'activate' ? 'ACTIVE' : 'RETIRED';
      // Without a status, or with one other than the wanted, the first error is passed on, so the
      // message tells of the command and not of the extra read.
      if (!now || now.status !== wanted) throw error;
    }
  }
}
