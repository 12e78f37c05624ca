/*
 * Keeps the draft of a workflow, be it new, a copy or a change, and stores it. Opening the editor
 * loads the departments and members, and save() waits for them because it checks the draft against
 * both. A save that gets no answer is remembered, and the next one first looks for what it left
 * behind. If that is found, the editor goes on from the stored workflow instead of creating a
 * second one.
 */
import { computed, ref, shallowRef, watch } from 'vue';

import { failingWith } from '@/api/failures/failure-text';
import {
  definiteFailureStatus,
  describeWriteFailure,
  SENT_AGAIN_TEXT,
} from '@/api/failures/write-outcome';
import {
  createWorkflowDefinitionApi,
  getWorkflowDefinitionApi,
  listWorkflowDefinitionsApi,
  listWorkflowDirectoryDepartmentsApi,
  updateWorkflowDefinitionApi,
} from '@/api/workflow/definitions';
import type {
  WorkflowDefinition,
  WorkflowDefinitionCreate,
  WorkflowDirectoryDepartment,
} from '@/api/workflow/definitions';
import { message } from '@/components/controls';
import { useStep } from '@/records/use-step';

import { useMemberDirectory } from './use-member-directory';
import {
  allowsCommand,
  approversOf,
  findDraftFault,
  isSameWorkflow,
  moveNode,
  MOST_NODES,
  newDraft,
  newNode,
  trimmedDraft,
} from './workflow-rules';
import type { DraftFault, DraftNode } from './workflow-rules';

export type WorkflowEditor = ReturnType<typeof useWorkflowEditor>;

/** The draft of a new or a changed workflow. */
export function useWorkflowEditor(context: {
  canManage: () => boolean;
  /** The codes that are taken, as far as the page knows them. */
  codes: () => ReadonlySet<string>;
  /** Resolves when the page shows the saved workflow. */
  onSaved: (id: string) => Promise<unknown>;
}) {
  const { canManage, codes, onSaved } = context;
  const open = ref(false);
  /** None for a new one and for a copy */
  const editing = shallowRef<WorkflowDefinition>();
  const draft = ref(newDraft());
  const began = ref('');
  const fault = ref<DraftFault>();
  const search = ref('');
  const saving = ref(false);
  const failure = ref<{ reason: string }>();
  /** Sent without an answer: it may be stored by now. */
  let unconfirmed: undefined | WorkflowDefinitionCreate;

  const canAdd = computed(() => draft.value.nodes.length < MOST_NODES);
  const directory = useMemberDirectory();
  const departments = shallowRef<readonly WorkflowDirectoryDepartment[]>([]);
  const {
    busy: departmentsLoading,
    failure: departmentsFailure,
    start: readDepartments,
  } = useStep({
    describe: failingWith('部门目录不可用，无法保存；请检查账号的部门查询权限后重试。'),
  });
  const reading = computed(() => departmentsLoading.value || directory.loading.value);

  return {
    addNode,
    canAdd,
    chooseRoot,
    close,
    departments,
    departmentsFailure,
    departmentsLoading,
    directory,
    // Both sides are trimmed before they are compared, so whatever trimming removes does not count
    // as a change.
    dirty: () => open.value && began.value !== JSON.stringify(trimmedDraft(draft.value)),
    draft,
    editing,
    failure,
    fault,
    loadDepartments,
    loadMembers,
    move,
    open,
    removeNode,
    save,
    saving,
    search,
    start,
  };

  function start(from?: WorkflowDefinition, copy = false) {
    if (!canManage() || saving.value) return;
    // A copy can be made whatever the status is, since it becomes a workflow of its own and leaves
    // the source alone.
    if (from && !copy && !allowsCommand(from.status, 'edit')) return;
    editing.value = copy ? undefined : from;
    draft.value = newDraft(from, copy);
    began.value = JSON.stringify(trimmedDraft(draft.value));
    search.value = '';
    fault.value = undefined;
    failure.value = undefined;
    // An unanswered save belongs to the former draft and must not be looked up for this one.
    unconfirmed = undefined;
    open.value = true;
    void loadDepartments();
    void loadMembers();
  }

  function close() {
    // A refused draft may have been changed by somebody else.
    const refused = open.value && failure.value && editing.value;
    // The refusal is worked out above while the editor still counts as open. After a successful
    // save there is no failure, so the callback below does not run a second time.
    open.value = false;
    directory.clear();
    if (refused) void onSaved(refused.id);
  }

  function loadDepartments() {
    return readDepartments(async (isCurrent) => {
      const known = await listWorkflowDirectoryDepartmentsApi();
      if (isCurrent()) departments.value = known;
    });
  }

  /** Approvers belong to the department that they were chosen in. */
  function chooseRoot(departmentId: string) {
    draft.value.rootDepartmentId = departmentId;
    for (const node of draft.value.nodes) node.approverUserId = '';
    search.value = '';
    // With no approver left to look for, this reads the first page only, and none if the
    // department is empty.
    void loadMembers();
  }

  /** Whoever approves already has to be among them, or the draft could not be saved. */
  function loadMembers() {
    return directory.load(draft.value.rootDepartmentId, approversOf(draft.value));
  }

  function addNode() {
    if (canAdd.value) draft.value.nodes.push(newNode());
  }

  function move(node: DraftNode, step: -1 | 1) {
    const { nodes } = draft.value;
    const from = nodes.findIndex(({ key }) => key === node.key);
    draft.value.nodes = moveNode(nodes, from, from + step);
  }

  function removeNode(node: DraftNode) {
    const rest = draft.value.nodes.filter(({ key }) => key !== node.key);
    // The last step cannot be removed: a draft keeps at least one.
    if (rest.length > 0) draft.value.nodes = rest;
  }

  async function save(): Promise<void> {
    if (!open.value || !canManage() || saving.value) return;
    if (reading.value) {
      // The draft is checked against the departments and members that are still on their way.
      saving.value = true;
      // The value is true at this point, so its next change means that both loads have ended. The
      // saving flag keeps a second save out meanwhile.
      await new Promise((resolve) => watch(reading, resolve, { flush: 'sync', once: true }));
      saving.value = false;
      // The editor may have been closed during the wait, and then nothing is to be sent.
      if (!open.value) return;
    }
    // A directory that failed to load leaves its set empty or incomplete here, which the check
    // gets to see like any other.
    fault.value = findDraftFault(draft.value, {
      // An earlier try may have taken the code for this very draft.
      codes: unconfirmed ? new Set() : codes(),
      departments: new Set(departments.value.map(({ departmentId }) => departmentId)),
      isNew: editing.value === undefined,
      members: new Set(directory.members.value.map(({ userId }) => userId)),
    });
    if (fault.value) return;
    saving.value = true;
    failure.value = undefined;
    const sent = trimmedDraft(draft.value);
    try {
      const { id } = await send(sent);
      close();
      saving.value = false;
      await onSaved(id);
      message.success('草稿已保存');
    } catch (error) {
      const refused = definiteFailureStatus(error) !== undefined;
      // Remembers exactly what this try sent. After a definite refusal an older value is left
      // alone: if the look-up in send() was what got refused, the earlier try is still unsettled.
      if (!refused) unconfirmed = sent;
      const told = describeWriteFailure(error, '草稿没有保存。');
      failure.value = { reason: refused ? told : SENT_AGAIN_TEXT };
    } finally {
      saving.value = false;
    }
  }

  async function send(sent: WorkflowDefinitionCreate): Promise<WorkflowDefinition> {
    // Comes before the value is reset below: if the look-up fails, it is kept and the next save
    // looks again.
    const earlier = unconfirmed && (await findStored(unconfirmed));
    // From here on the draft counts as a change to the stored workflow and uses its revision. A
    // new draft whose first save got no answer is thus updated, not created again.
    if (earlier) editing.value = earlier;
    unconfirmed = undefined;
    // Nothing was changed since the earlier try, so there is nothing left to send. If the user has
    // edited the draft meanwhile, the difference goes out as an update.
    if (earlier && isSameWorkflow(earlier, sent)) return earlier;
    if (!editing.value) return createWorkflowDefinitionApi(sent);
    // The code is taken out, as an update is sent without it.
    const { definitionCode: _, ...changes } = sent;
    const { id, revision } = editing.value;
    return updateWorkflowDefinitionApi(id, { ...changes, expectedRevision: revision });
  }

  /** What an earlier try without an answer has left behind, unless somebody changed it since. */
  async function findStored(earlier: WorkflowDefinitionCreate) {
    // A changed workflow is read by its id; a new one has no id here yet and is found by its code.
    const stored = editing.value
      ? await getWorkflowDefinitionApi(editing.value.id)
      : (await listWorkflowDefinitionsApi()).find(
          ({ definitionCode }) => definitionCode === earlier.definitionCode,
        );
    // With other content it is not taken for the earlier try. send() then goes on with the
    // workflow and revision it already had, or creates a new one.
    return stored && isSameWorkflow(stored, earlier) ? stored : undefined;
  }
}
