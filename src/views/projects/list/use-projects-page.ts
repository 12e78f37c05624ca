/*
 * Ties the projects page together around one `work` object, which the list, drawer, step, members
 * and look all receive. `work` is made first and reaches back to them through functions, since
 * they are built from it. The first page of the list is asked for during setup, and `act` passes
 * the key of a chosen action to the part that deals with it.
 */
import { projectWriteFailure } from '@/api/projects/failures';
import {
  getProjectApi,
  getProjectStatisticsApi,
  listProjectHistoryApi,
  listProjectsApi,
} from '@/api/projects/projects';
import type { ProjectRecord, ProjectScope } from '@/api/projects/projects';
import { failingWith } from '@/api/failures/failure-text';
import { useQueriedList } from '@/records/desktop/use-queried-list';
import { usePageWork } from '@/records/desktop/use-page-work';
import { toldAs, useRecordLook } from '@/records/desktop/use-record-look';
import { usePageTools } from '@/records/use-page-tools';

import type { ShownLook } from '../shown-look';
import { PROJECT_TASKS_PATH, PROJECTS_PATH } from '../project-rights';
import { useProjectDrawer } from './use-project-drawer';
import { useProjectMembers } from './use-project-members';
import { useProjectStep } from './use-project-step';

const DROP_QUESTION: [string] = ['资料尚未保存，确定放弃修改？'];
const describeList = failingWith('项目列表未加载，请核对菜单授权和项目服务状态。');
const unread = toldAs('详细资料未加载，请刷新重试。');

export interface ProjectFilters {
  keyword: string;
  owned: 'ALL' | 'OWNED';
  scope: ProjectScope;
}

export type ProjectsPage = ReturnType<typeof useProjectsPage>;

/** Everything on the projects page: the list, the open project, and what is done with it. */
export function useProjectsPage(loadPanels: () => Promise<unknown>) {
  const { open: openPage } = usePageTools(PROJECTS_PATH);

  const work = usePageWork({
    describeWrite: projectWriteFailure('操作结果未确认，请刷新核对版本和最新状态；不会自动重发。'),
    // `list` and the parts are constants declared further down, so they are handed over as
    // functions; reading them directly here would throw. Neither function may be called before
    // those lines have run.
    list: () => list,
    loadPanels,
    parts: () => [drawer, step, members, look],
    questions: { drop: DROP_QUESTION, leave: DROP_QUESTION },
  });
  const list = useQueriedList({
    emptyFilters: (): ProjectFilters => ({ keyword: '', owned: 'ALL', scope: 'ACTIVE' }),
    async fetch({ keyword, owned, page, scope, size }) {
      const query = { keyword: keyword.trim(), owned: owned === 'OWNED', page, scope, size };
      // The page and size asked for are added to the answer after the spread, so they win over
      // fields of the same name.
      return { ...(await listProjectsApi(query)), page, size };
    },
    work: { ...work, reportRead: (error) => work.report(describeList(error)) },
  });
  const drawer = useProjectDrawer(work);
  const step = useProjectStep(work);
  const members = useProjectMembers({ onSaved: () => void list.load(), work });
  const look = useRecordLook<ShownLook>(work);

  void list.load(1);

  return { act, drawer, list, look, members, step, work };

  function act(record: ProjectRecord, key: string): Promise<void> {
    const { id } = record.project;
    switch (key) {
      case 'edit':
      case 'view':
        return drawer.show(id, key === 'edit');
      case 'HISTORY':
      case 'STATISTICS':
        return look.start(() => readLook(id, key));
      case 'MEMBERS':
        return members.start(id);
      case 'TASKS':
        return work.guarded(() => {
          work.reset();
          return openPage({ path: PROJECT_TASKS_PATH, query: { projectId: id } });
        });
      // Every other key is taken for a step in the project's life, so a new menu entry that is no
      // step needs a case of its own above.
      default:
        return step.start(id, key);
    }
  }
}

/**
 * The project is read as well, for its name as the subject. Both reads run at once, and a failure
 * of either ends in `unread`.
 */
async function readLook(id: string, kind: 'HISTORY' | 'STATISTICS'): Promise<ShownLook> {
  const [{ project }, found] = await Promise.all([
    getProjectApi(id),
    kind === 'HISTORY' ? listProjectHistoryApi(id) : getProjectStatisticsApi(id),
  ]).catch(unread);
  // History comes as an array and statistics as a single object, so the shape alone tells which
  // field to fill.
  return Array.isArray(found)
    ? { history: found, subject: project.name }
    : { statistics: found, subject: project.name };
}
