import { ref, shallowRef } from 'vue';

import { runWorkflowDefinitionActionApi } from '@/api/workflow/definitions';
import type { WorkflowDefinition, WorkflowDefinitionAction } from '@/api/workflow/definitions';
import { message } from '@/components/controls';

import { allowsCommand } from './workflow-rules';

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
  const failed = ref(false);

  return { action, ask, close, confirm, failed, open, running, target };

  function ask(definition: WorkflowDefinition, wanted: WorkflowDefinitionAction) {
    if (!canManage() || running.value || !allowsCommand(definition.status, wanted)) return;
    action.value = wanted;
    target.value = definition;
    failed.value = false;
    open.value = true;
  }

  function close() {
    if (running.value || !open.value) return;
    open.value = false;
    // The workflow may have changed since the question was asked.
    if (failed.value && target.value) void onChanged(target.value.id);
  }

  async function confirm(): Promise<void> {
    const asked = target.value;
    if (!open.value || !asked || !canManage() || running.value) return;
    running.value = true;
    failed.value = false;
    try {
      const { id } = await runWorkflowDefinitionActionApi(asked, action.value);
      open.value = false;
      running.value = false;
      await onChanged(id);
      message.success(action.value === 'activate' ? '流程已发布' : '流程已停用，已有申请继续办理');
    } catch {
      failed.value = true;
    } finally {
      running.value = false;
    }
  }
}
