/*
 * Loads a workflow into the drawer and then those pages of the member directory that hold its
 * approvers. The second load is not awaited: the workflow shows first, and the names follow with a
 * busy flag of their own.
 */
import { computed, ref, shallowRef } from 'vue';

import { failingWith } from '@/api/failures/failure-text';
import { getWorkflowDefinitionApi } from '@/api/workflow/definitions';
import type { WorkflowDefinition } from '@/api/workflow/definitions';
import { useStep } from '@/records/use-step';

import { useMemberDirectory } from './use-member-directory';
import { approversOf } from './workflow-rules';

/** The workflow in the drawer, with the names of its approvers. */
export function useWorkflowDetail() {
  const openId = ref('');
  const definition = shallowRef<WorkflowDefinition>();
  const directory = useMemberDirectory();
  const {
    busy: loading,
    failure,
    start: read,
    stop,
  } = useStep({ describe: failingWith('流程详情读取失败或没有权限，请关闭后重试。') });

  const names = computed(() => {
    // Directory members come last, and a Map keeps the last entry of a key, so the directory's
    // name wins over one given for an unavailable approver.
    const gone = definition.value?.unavailableApprovers ?? [];
    const known = [...gone, ...directory.members.value];
    return new Map(known.map(({ displayName, userId }) => [userId, displayName]));
  });

  return { close, definition, failure, loading, naming: directory.loading, names, openId, show };

  async function show(id: string): Promise<void> {
    // The former workflow goes first, so it is not shown under the new id while the read runs.
    directory.clear();
    definition.value = undefined;
    openId.value = id;
    await read(async (isCurrent) => {
      const found = await getWorkflowDefinitionApi(id);
      // An answer for another id is treated like a failed read.
      if (found.id !== id) throw new Error('Another workflow');
      if (!isCurrent()) return;
      definition.value = found;
      void directory.load(found.rootDepartmentId, approversOf(found));
    });
  }

  function close() {
    stop();
    directory.clear();
    openId.value = '';
    definition.value = undefined;
  }
}
