/*
 * Runs the task page of one project: its list, filters, project context and the panels that act on
 * a task. The project id in the address leads: a change of it resets the work and loads the list,
 * and each load reads the project and its tasks together. All panels share one work object, which
 * tracks reads, writes and whether an unconfirmed write blocks the page. After a load that block
 * is kept only while a panel that can write is still open.
 */
import { computed, ref, shallowRef } from 'vue';

import { failingWith } from '@/api/failures/failure-text';
import { projectWriteFailure } from '@/api/projects/failures';
import {
  getProjectTaskApi,
  listProjectTasksApi,
  listTaskHistoryApi,
} from '@/api/projects/project-tasks';
import type { ProjectTaskRow, ProjectTaskStatus } from '@/api/projects/project-tasks';
import { getProjectApi, getProjectStatisticsApi } from '@/api/projects/projects';
import type { ProjectRecord } from '@/api/projects/projects';
import { useListLink } from '@/records/desktop/use-list-link';
import { useRecordLink } from '@/records/desktop/use-record-link';
import { useQueriedList } from '@/records/desktop/use-queried-list';
import { usePageWork } from '@/records/desktop/use-page-work';
import { toldAs, useRecordLook } from '@/records/desktop/use-record-look';
import { usePageTools } from '@/records/use-page-tools';

import { holds, PROJECT_TASKS_PATH } from '../project-rights';
import type { ShownLook } from '../shown-look';
import { useProjectPicker } from './use-project-picker';
import { useProjectReminders } from './use-project-reminders';
import { useProjectTaskDrawer } from './use-project-task-drawer';
import { useTaskComments } from './use-task-comments';
import { useTaskFiles } from './use-task-files';
import { useTaskStep } from './use-task-step';

const DROP_QUESTION: [string] = ['任务资料尚未保存，确定放弃修改？'];
const describeList = failingWith('项目或任务未加载，请核对成员资格、菜单授权和服务状态。');

export interface TaskFilters {
  assignee: string;
  keyword: string;
  /** None until one is chosen */
  projectId: string;
  /** All but the recycle bin while empty */
  status: '' | ProjectTaskStatus;
}

export type ProjectTasksPage = ReturnType<typeof useProjectTasksPage>;

/** The tasks of the project in the address, and everything that is done with them. */
export function useProjectTasksPage(loadPanels: () => Promise<unknown>) {
  const page = usePageTools(PROJECT_TASKS_PATH);
  const { route, router, single } = page;
  const projectId = ref(single(route.query.projectId));
  /** The project with its members, as the page of tasks sees it */
  const context = shallowRef<ProjectRecord>();
  const view = ref<'BOARD' | 'TABLE'>('TABLE');

  const work = usePageWork({
    describeWrite: projectWriteFailure('操作结果未确认，请刷新核对最新状态；不会自动重发。'),
    // Given as a function, like the parts below, because the list and the panels are created later
    // and themselves need this work object.
    list: () => list,
    loadPanels,
    parts: () => [drawer, step, comments, files, reminders, picker, look],
    questions: { drop: DROP_QUESTION, leave: DROP_QUESTION },
    recordKeys: ['projectId', 'taskId'],
  });
  const list = useQueriedList({
    emptyFilters,
    fetch: read,
    // Without a context mayCreate turns false, so no task can be started on a project that could
    // not be read.
    onFailed: () => (context.value = undefined),
    onLoaded: () => (work.blocked.value = stillOpen()),
    work: { ...work, reportRead: (error) => work.report(describeList(error)) },
  });
  const drawer = useProjectTaskDrawer({ context, renewContext, work });
  const step = useTaskStep(work);
  const comments = useTaskComments(work);
  const files = useTaskFiles(work);
  const reminders = useProjectReminders({ projectId: () => projectId.value, work });
  const picker = useProjectPicker(work);
  const look = useRecordLook<ShownLook>(work);

  const mayCreate = computed(() => {
    // Before the project has loaded, both values are undefined and the result is false.
    const { project, role } = context.value ?? {};
    const underWay = project?.status === 'ACTIVE' || project?.status === 'PLANNING';
    return underWay && role !== 'VIEWER' && holds(PROJECT_TASKS_PATH, 'CRM_PROJECT_TASK_WRITE');
  });

  /** When the list was asked for */
  let wasBlocked = false;

  useListLink({ follow, keys: ['projectId'] });
  // Placed below wasBlocked because read assigns it, and a let variable cannot be touched before
  // its declaration has run. The promise is kept so that a task in the address waits for its
  // project; follow replaces it when the project changes.
  let standing = list.load(1);
  useRecordLink({
    key: 'taskId',
    open: work.open,
    page,
    // Its project is read with the list.
    show: async (id) => (await standing) && drawer.show(id, false),
  });

  return {
    act,
    comments,
    context,
    drawer,
    files,
    list,
    look,
    mayCreate,
    picker,
    projectId,
    reminders,
    showStatistics,
    step,
    turnTo,
    view,
    work,
  };

  function emptyFilters(): TaskFilters {
    return { assignee: '', keyword: '', projectId: projectId.value, status: '' };
  }

  /** A tab that is seen again still shows its project. */
  function follow() {
    const asked = single(route.query.projectId);
    // An unchanged project keeps its list, filters and open panels.
    if (asked === projectId.value) return;
    // Has to be set before the filters are applied: emptyFilters takes the id from here, and read
    // compares with it before it stores the context.
    projectId.value = asked;
    work.restart();
    list.clear();
    context.value = undefined;
    standing = list.apply(emptyFilters());
  }

  async function read({ projectId: id, ...asked }: TaskFilters & { page: number; size: number }) {
    const { assignee, keyword, page, size, status } = asked;
    // Noted at the start of the read, so that stillOpen goes by the state in which the list was
    // asked for and not by one that arose while waiting.
    wasBlocked = work.blocked.value;
    // With no project chosen the list is simply empty, and nothing is requested.
    if (!id) return { items: [], page: 1, size, total: 0 };
    const query = {
      assignee: assignee || undefined,
      keyword: keyword.trim(),
      page,
      size,
      status: status || undefined,
    };
    const [found, tasks] = await Promise.all([
      getProjectApi(id, true),
      listProjectTasksApi(id, query),
    ]);
    // An answer that arrives after the user has turned to another project must not replace that
    // project's context.
    if (id === projectId.value) context.value = found;
    return { ...tasks, page, size };
  }

  /** Most writes here carry no request id: what may have been saved is looked for where it stands. */
  function stillOpen(): boolean {
    // The picker and the look are left out, since they hold no write whose result could be in
    // doubt.
    return wasBlocked && [drawer, step, comments, files, reminders].some(({ open }) => open.value);
  }

  async function renewContext(): Promise<ProjectRecord> {
    const id = projectId.value;
    const found = await getProjectApi(id, true);
    // The caller gets what was read in either case; the shared context takes it only if the
    // project is still the one shown.
    if (id === projectId.value) context.value = found;
    return found;
  }

  /** Shows the tasks of a project, without the conditions that were about another one. */
  async function turnTo(id: string): Promise<void> {
    work.reset();
    // For the project already shown the address would not change and follow would have nothing to
    // do, so the list is applied directly. For another one, the new address also drops a task id
    // left in it.
    if (id === projectId.value) void list.apply(emptyFilters());
    else await router.replace({ query: { projectId: id } });
  }

  function act(row: ProjectTaskRow, key: string): Promise<void> {
    const { id } = row.task;
    switch (key) {
      case 'edit':
      case 'view':
        return drawer.show(id, key === 'edit');
      case 'COMMENTS':
        return comments.start(id);
      case 'FILES':
        return files.start(id);
      case 'HISTORY':
        return look.start(() => readHistory(id));
      default:
        // Each other key is taken as a step in the life of the task and goes to the step dialog.
        return step.start(id, key);
    }
  }

  function showStatistics(): Promise<void> {
    // The properties are evaluated in order, so the project name is taken after the statistics
    // have arrived.
    return look.start(async () => ({
      statistics: await getProjectStatisticsApi(projectId.value, true).catch(
        toldAs('统计未加载，请刷新。'),
      ),
      subject: context.value?.project.name ?? '',
    }));
  }
}

async function readHistory(id: string): Promise<ShownLook> {
  // The task is read along with its history because the heading needs its title. One failed read
  // fails both with the same message.
  const [{ task }, history] = await Promise.all([
    getProjectTaskApi(id),
    listTaskHistoryApi(id),
  ]).catch(toldAs('详细资料未加载，请刷新重试。'));
  return { history, subject: task.title };
}
