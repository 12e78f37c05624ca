/*
 * Keeps the stack of task details and forms that lie over the mobile list, adding typed ways to
 * open them to the general list panels. A form carries the task it edits or the parent of a new
 * subtask, and saved reads the same panel again to tell what was written.
 */
import type { OfficeTask } from '@/api/office/office-tasks';
import { message } from '@/components/controls';
import { useListPanels } from '@/records/mobile/list';
import { nextPanelKey } from '@/records/mobile/use-panel-stack';
import { useBadgeRefresh } from '@/shell/mobile-shell';

interface PanelOf<Kind extends string> {
  detailKey?: string;
  key: string;
  kind: Kind;
  version?: number;
}
interface DetailPanel extends PanelOf<'detail'> {
  taskId: string;
  title: string;
}
interface FormPanel extends PanelOf<'form'> {
  /** Of a new subtask */
  parent?: OfficeTask;
  /** None for a new one */
  task?: OfficeTask;
}

export type TaskPanelStack = ReturnType<typeof useTaskPanels>;

/** Tasks and their forms over the list; what they cover reads itself again. */
export function useTaskPanels(options: { onCreated: () => unknown }) {
  const panels = useListPanels<DetailPanel | FormPanel>();
  const refreshBadges = useBadgeRefresh();

  return { ...panels, openDetail, openForm, refreshBadges, saved };

  function openDetail(taskId: string, title = '任务详情') {
    // Each push takes a fresh key, so the same task can lie on the stack more than once.
    panels.push({ key: nextPanelKey('task-detail'), kind: 'detail', taskId, title });
  }

  function openForm(about: Pick<FormPanel, 'detailKey' | 'parent' | 'task'> = {}) {
    panels.push({ ...about, key: nextPanelKey('task-form'), kind: 'form' });
  }

  function saved(panel: FormPanel) {
    panels.finish(panel);
    // Only a new top-level task reports here; edits and new subtasks do not call onCreated.
    if (!panel.task && !panel.parent) options.onCreated();
    void message.success('任务已保存');
    refreshBadges();
  }
}
