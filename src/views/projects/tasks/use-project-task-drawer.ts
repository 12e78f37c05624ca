/*
 * Opens one task for viewing or editing, or an empty form for a new one, and saves it. Opening
 * renews the project and reads the dependency candidates along with the task, because the choices
 * for assignee and prerequisites come from them. A save checks the form, remembers the fields sent
 * and writes them with the versions they were based on. If the outcome stays unknown, reread looks
 * at the stored state: by version for an existing task, by content for a new one.
 */
import { computed, ref, shallowRef } from 'vue';
import type { Ref } from 'vue';

import { filterDependencyCandidates, projectLabel } from '@/api/projects/project-rules';
import {
  getProjectTaskApi,
  listProjectDependenciesApi,
  listProjectTasksApi,
  saveProjectTaskApi,
} from '@/api/projects/project-tasks';
import type { ProjectTaskRow, TaskDependencyCandidate } from '@/api/projects/project-tasks';
import type { ProjectRecord } from '@/api/projects/projects';
import { useUserStore } from '@/framework/stores';
import { TOOK_EFFECT } from '@/records/desktop/use-page-work';
import type { PageWork, Reread } from '@/records/desktop/use-page-work';
import { useRecordDrawer } from '@/records/desktop/use-record-drawer';
import { toldAs } from '@/records/desktop/use-record-look';

import { holds, mayActOnTask, PROJECT_TASKS_PATH } from '../project-rights';
import {
  assigneesOf,
  emptyTaskForm,
  holdsFields,
  incompleteText,
  taskFaults,
  taskFieldsOf,
  taskFormOf,
} from './task-form';
import type { TaskFields, TaskForm } from './task-form';

const unread = toldAs('任务资料或依赖未加载，请刷新。');

/** One task of the project to look at or to change, or a new one. */
export function useProjectTaskDrawer(options: {
  context: Readonly<Ref<ProjectRecord | undefined>>;
  /** Reads the project with its members anew. */
  renewContext: () => Promise<ProjectRecord>;
  work: PageWork;
}) {
  const { context, renewContext, work } = options;
  const user = useUserStore();
  /** Every task of the project when the drawer opened */
  const candidates = shallowRef<readonly TaskDependencyCandidate[]>([]);
  /** Faults show once somebody has tried to save. */
  const tried = ref(false);
  const sent = shallowRef<TaskFields>();

  const drawer = useRecordDrawer<ProjectTaskRow, TaskForm>({
    // Looking is open for each row that can be read; the right is asked for when the row is to be
    // edited.
    allows: (row, edit) => !edit || mayActOnTask(row, 'EDIT'),
    emptyForm: emptyTaskForm,
    formOf: taskFormOf,
    given: () => ({ assigneeUserId: ownChoice() }),
    idOf: ({ task }) => task.id,
    labels: { description: '任务说明', title: '任务名称' },
    // The assignee list is computed from the project context, so the members are renewed before a
    // task is shown.
    prepare: () => renewContext().catch(unread),
    read: async (id) => {
      // If either read fails, both are given up with one message, so the form does not open with
      // an outdated list of prerequisites.
      const [row] = await Promise.all([getProjectTaskApi(id), readCandidates()]).catch(unread);
      return row;
    },
    // A change of either version counts as a change. Project version 7 and task version 3 give "7
    // 3"; the space keeps 1 and 23 apart from 12 and 3.
    versionOf: ({ projectVersion, task }) => `${projectVersion} ${task.version}`,
    work,
  });
  const { editable, form, mode, record } = drawer;

  const assignees = computed(() =>
    assigneesOf(context.value, user.userInfo?.userId, record.value?.task),
  );

  return {
    ...drawer,
    assignees,
    candidates,
    clear,
    faults: computed(() => (tried.value ? taskFaults(form) : {})),
    prerequisites: computed(() =>
      filterDependencyCandidates(candidates.value, record.value?.task.id).map(
        ({ id, status, title }) => ({ label: `${title} · ${projectLabel(status)}`, value: id }),
      ),
    ),
    reread,
    save,
    startNew,
  };

  function ownChoice(): string {
    const ownId = user.userInfo?.userId ?? '';
    // The own id is offered only if it is among the assignees. Otherwise the field starts empty
    // and taskFaults asks for a choice.
    return assignees.value.some(({ userId }) => userId === ownId) ? ownId : '';
  }

  function clear() {
    drawer.clear();
    tried.value = false;
    sent.value = undefined;
  }

  async function readCandidates(): Promise<void> {
    const id = context.value?.project.id;
    // Replaces the list in one piece once it has arrived. wasCreated treats its ids as the tasks
    // that existed before the save.
    if (id) candidates.value = await listProjectDependenciesApi(id);
  }

  function startNew(): Promise<void> {
    return work.guarded(async () => {
      // The candidates come first: besides filling the choices, they are the baseline by which
      // wasCreated recognises a new task. If they cannot be read, the form does not open.
      if (await work.read(() => readCandidates().catch(unread))) await drawer.startNew();
    });
  }

  /** The task as it is stored, once the list stands */
  async function save(): Promise<ProjectTaskRow | undefined> {
    const project = context.value?.project;
    if (!project || !editable.value || !holds(PROJECT_TASKS_PATH, 'CRM_PROJECT_TASK_WRITE')) {
      return undefined;
    }
    // Set before the check, so the faults appear beside the fields from the first refused save on
    // and follow the typing until the drawer is cleared.
    tried.value = true;
    const faults = taskFaults(form);
    if (Object.keys(faults).length > 0) {
      work.report(incompleteText(faults));
      return undefined;
    }
    const edited = record.value;
    // The stored task goes along so that times left untouched are sent exactly as they were
    // stored.
    const fields = taskFieldsOf(form, edited?.task);
    // Kept before the write starts, because after an unconfirmed creation these fields are all
    // there is to recognise the task by.
    sent.value = fields;
    // An edit sends the project and task versions it was opened with. A new task has no version of
    // its own, so it sends the project's alone.
    const saved = await work.complete(
      () =>
        edited
          ? saveProjectTaskApi(
              project.id,
              {
                ...fields,
                expectedProjectVersion: edited.projectVersion,
                expectedVersion: edited.task.version,
              },
              edited.task.id,
            )
          : saveProjectTaskApi(project.id, { ...fields, expectedProjectVersion: project.version }),
      '任务已保存。',
    );
    return saved?.answer;
  }

  /** With the members as they are now: one of them may have left meanwhile. */
  async function reread(): ReturnType<Reread> {
    // Has to be taken before renewContext replaces the context, or the comparison below would set
    // the new version against itself.
    const before = context.value?.project.version;
    const fresh = await renewContext();
    // An unconfirmed creation has no id to read again, so the project's tasks are searched for it.
    if (mode.value === 'create' && work.blocked.value) {
      return (await wasCreated(fresh.project.id)) ? TOOK_EFFECT : undefined;
    }
    const changed = mode.value === 'create' ? undefined : await drawer.reread();
    // Undefined means that neither the task nor the project has moved. A new project version alone
    // still goes on, since the members may differ.
    if (changed === undefined && fresh.project.version === before) return undefined;
    return `${typeof changed === 'string' ? changed : ''}${dropLeftAssignee()}`;
  }

  function dropLeftAssignee(): string {
    // Runs after the context was renewed, so the assignees already reflect the present members.
    // Emptying the field makes taskFaults refuse the next save until somebody is chosen.
    if (assignees.value.some(({ userId }) => userId === form.assigneeUserId)) return '';
    form.assigneeUserId = '';
    return '原负责人已不能承担任务，请重新选择。';
  }

  /** New tasks carry no request id: one that says the same and was not there before is this one. */
  async function wasCreated(projectId: string): Promise<boolean> {
    const fields = sent.value;
    if (!fields) return false;
    // The keyword merely narrows the search and is cut to 160 characters; holdsFields afterwards
    // compares the whole title.
    const query = { keyword: fields.title.trim().slice(0, 160), page: 1, size: 100 };
    const { items } = await listProjectTasksApi(projectId, query);
    const known = new Set(candidates.value.map(({ id }) => id));
    // Both conditions are needed. An older task with the same content is ruled out by its known
    // id, and a task someone else added meanwhile by its content.
    return items.some(({ task }) => !known.has(task.id) && holdsFields(task, fields));
  }
}
