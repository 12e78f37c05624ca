/*
 * Composes the state behind the workflows list: one array of definitions, two filters over it, and
 * the detail, editor and action parts. A save in the editor or a change by an action comes back
 * through showAnew, which reloads the list and the detail side by side. Both ways of reading the
 * list run in one step, so they share its busy flag and failure text. The list is read for an
 * administrator only.
 */
import { computed, onDeactivated, ref, shallowRef } from 'vue';

import { failingWith } from '@/api/failures/failure-text';
import { listWorkflowDefinitionsApi } from '@/api/workflow/definitions';
import type { WorkflowDefinition } from '@/api/workflow/definitions';
import { hasOfficeMenuButton } from '@/framework/access/office-menu-policy';
import { onReturn, useLastingPage } from '@/framework/kept-page';
import { useUserStore } from '@/framework/stores';
import { hasAdminRole } from '@/framework/access/admin-role';
import { useDropGuard } from '@/records/desktop/use-drop-guard';
import { useStep } from '@/records/use-step';
import { matchesKeyword } from '@/shared/search-text';

import { useWorkflowAction } from './use-workflow-action';
import { useWorkflowDetail } from './use-workflow-detail';
import { useWorkflowEditor } from './use-workflow-editor';

/** Everything on the page of the tenant's workflows. */
export function useWorkflowsPage() {
  const user = useUserStore();
  const definitions = shallowRef<readonly WorkflowDefinition[]>([]);
  const keyword = ref('');
  const status = ref('');
  const {
    busy: loading,
    failure,
    renew,
    start: read,
  } = useStep({ describe: failingWith('流程读取失败，请刷新重试。') });

  const administrator = computed(() => hasAdminRole(user.userInfo?.roles));
  const canManage = computed(
    () => administrator.value && hasOfficeMenuButton('/office/definitions', 'CRM_WORKFLOW_MANAGE'),
  );
  // An empty status lets every status through. The filter works on what is loaded, so changing it
  // reads nothing.
  const found = computed(() =>
    definitions.value.filter(
      (definition) =>
        (!status.value || definition.status === status.value) &&
        matchesKeyword([`${definition.name} ${definition.definitionCode}`], keyword.value),
    ),
  );

  const detail = useWorkflowDetail();
  const showAnew = (id: string) => Promise.all([load(), detail.show(id)]);
  const editor = useWorkflowEditor({
    canManage: () => canManage.value,
    // Taken from the unfiltered definitions, so a code that the filters hide still counts as used.
    codes: () => new Set(definitions.value.map(({ definitionCode }) => definitionCode)),
    onSaved: showAnew,
  });
  const action = useWorkflowAction({ canManage: () => canManage.value, onChanged: showAnew });
  const { guarded } = useDropGuard({
    busy: () => editor.saving.value || action.running.value,
    dirty: editor.dirty,
    open: () => editor.open.value,
    questions: { drop: ['放弃尚未保存的流程？'], leave: ['放弃尚未保存的流程并离开？'] },
    reset: editor.close,
  });

  void load();
  useLastingPage();
  // A kept page is not unmounted when it is left, so its dialogs would still be open on return.
  onDeactivated(closeAll);
  onReturn(() => administrator.value && void renew(readAll));

  return {
    action,
    administrator,
    canManage,
    closeAll,
    definitions: found,
    detail,
    editor,
    failure,
    guarded,
    keyword,
    load,
    loading,
    status,
  };

  function closeAll() {
    action.close();
    editor.close();
    detail.close();
  }

  async function load(): Promise<void> {
    if (administrator.value) await read(readAll);
  }

  async function readAll(isCurrent: () => boolean) {
    const known = await listWorkflowDefinitionsApi();
    // Asked after the await, so that a slow answer does not overwrite the list of a later reading.
    if (isCurrent()) definitions.value = known;
  }
}
