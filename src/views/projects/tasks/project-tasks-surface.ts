/*
 * Opens the tasks page to the assistant as a set of commands over the page's own list, drawer and
 * form, so both the user and the assistant work on the same draft. A new task takes several
 * commands in order: choose a project, open the drawer, fill the fields, save. Opening, filling
 * and saving check the state they rely on and answer with a message when it is missing. Steps that
 * could discard typed input go through `dropping`, which lets the user keep it.
 */
import { watch } from 'vue';

import { listProjectsApi } from '@/api/projects/projects';
import {
  chooseCandidate,
  dropForAgent,
  navigateForAgent,
  useAgentSurface,
} from '@/records/page-bridge';
import type {
  AgentFieldMeta,
  EntityRefSelection,
  SurfaceCommandResult,
  SurfaceSaveResult,
} from '@/records/page-bridge';

import { PROJECT_TASKS_PATH } from '../project-rights';
import { taskFaults } from './task-form';
import type { TaskForm } from './task-form';
import type { ProjectTasksPage } from './use-project-tasks-page';

const KEPT_TEXT = '用户保留当前未保存的任务输入';
const FIELDS: readonly AgentFieldMeta[] = [
  { key: 'title', label: '任务名称', required: true, type: 'text' },
  { key: 'description', label: '任务说明', type: 'textarea' },
  { key: 'assigneeUserId', label: '负责人', required: true, type: 'entity_ref' },
  { key: 'priority', label: '优先级', type: 'select' },
  { key: 'startAt', label: '计划开始', type: 'datetime' },
  { key: 'dueAt', label: '到期时刻', type: 'datetime' },
];
const PRIORITIES: readonly TaskForm['priority'][] = ['HIGH', 'LOW', 'NORMAL', 'URGENT'];

/** Lets the assistant choose a project, look through its tasks and draft new ones. */
export function useProjectTasksSurface(page: ProjectTasksPage) {
  const { drawer, list, mayCreate, projectId, turnTo, work } = page;
  const { assignees, dirty, editable, form, mode, open } = drawer;
  const { filters } = list;

  const surface = useAgentSurface({
    applyQueryFilter,
    fillFormDraft,
    // Read anew at each call, so it reflects the refs as they are then. Fields and filters are
    // copied, which keeps the caller from changing the originals.
    getState: () => ({
      availableToolbarActions: ['REFRESH', ...(mayCreate.value ? ['OPEN_CREATE_DRAWER'] : [])],
      dirtyDraft: dirty.value,
      drawerOpen: open.value,
      fieldMeta: FIELDS.map((field) => ({ ...field })),
      filterFields: { ...filters },
      formFields: open.value ? shownFields() : {},
      formMode: open.value ? mode.value : 'none',
      validationErrors: {
        ...(editable.value && !form.title.trim() && { title: '请填写任务名称' }),
      },
    }),
    // Covers the list too, because filtering and choosing a project can return while rows are
    // still loading.
    isBusy: () => work.busy.value || list.loading.value,
    module: 'project',
    routePath: PROJECT_TASKS_PATH,
    saveNewDraftRecord,
    selectEntityRef,
    surfaceId: 'projects.tasks',
    triggerToolbar,
  });
  // What was marked as filled in belongs to one opening of the drawer, so it is cleared on
  // opening, closing and a change of mode.
  watch([open, mode], surface.clearAgentTouched);

  return surface;

  function shownFields() {
    const { assigneeUserId, description, dueAt, priority, startAt, title } = form;
    return { assigneeUserId, description, dueAt, priority, startAt, title };
  }

  /** An open drawer stays as it is. */
  function applyQueryFilter(wanted: Record<string, unknown>): SurfaceCommandResult {
    // Only strings are taken. A filter that is not mentioned keeps its value, and an empty string
    // is needed to clear it.
    const { assignee, keyword, status } = wanted;
    if (typeof keyword === 'string') filters.keyword = keyword.slice(0, 160);
    if (typeof status === 'string') filters.status = status as typeof filters.status;
    if (typeof assignee === 'string') filters.assignee = assignee;
    // Not awaited, so the answer says that the filters were applied, not that the rows have
    // arrived.
    void list.apply();
    return { message: '已应用项目任务筛选条件', ok: true };
  }

  async function triggerToolbar(action: string): Promise<SurfaceCommandResult> {
    if (action === 'REFRESH') {
      await list.load();
      return { message: '已刷新项目任务列表', ok: true };
    }
    if (action !== 'OPEN_CREATE_DRAWER') {
      return { message: `不支持的工具栏动作 ${action}`, ok: false };
    }
    if (!mayCreate.value) return { message: '请先选择有权维护任务的项目', ok: false };
    // The reset belongs to the step handed over; done beforehand, it would also happen when the
    // user decides to keep the input.
    const dropped = await dropping(() => {
      work.reset();
      return drawer.startNew();
    });
    if (!dropped) return { message: KEPT_TEXT, ok: false };
    // Permission to drop the old input does not prove that the new drawer opened, so its state is
    // read again.
    return open.value && mode.value === 'create'
      ? { message: '已打开新增项目任务抽屉', ok: true }
      : { message: '新增项目任务抽屉未能打开', ok: false };
  }

  function dropping(step: () => unknown): Promise<boolean> {
    return dropForAgent(surface.surfaceId, work, step);
  }

  async function selectEntityRef(
    selector: string,
    keyword: string,
    targetId?: string,
  ): Promise<EntityRefSelection> {
    if (selector === 'assigneeUserId' && open.value) return selectAssignee(keyword, targetId);
    // With a `targetId` the keyword is left out of the query, so a name that is worded differently
    // cannot hide the wanted project. The id is then looked for among the first 100 active
    // projects.
    const query = { keyword: targetId ? '' : keyword, page: 1, size: 100 };
    const { items } = await listProjectsApi({ ...query, scope: 'ACTIVE' }, true);
    const projects = items.map(({ project: { id, name } }) => ({ id, label: name }));
    const missingText = '未找到有权项目：';
    const selection = chooseCandidate(projects, keyword, { missingText, targetId });
    const { selected } = selection;
    // Nothing is turned to without a single chosen project; the selection itself tells the caller
    // why.
    if (!selected) return selection;
    // Not as if the user had left: that would end the plan.
    const chosen = await navigateForAgent(() => dropping(() => turnTo(selected.id)));
    // If the user keeps their input the page stays where it is, so the found project must not be
    // reported as selected.
    return chosen ? selection : { message: KEPT_TEXT, status: 'NOT_FOUND' };
  }

  // Searches the members already loaded with the drawer, without a request. The form changes only
  // while it is editable.
  function selectAssignee(keyword: string, targetId?: string): EntityRefSelection {
    const members = assignees.value.map(({ name, userId }) => ({ id: userId, label: name }));
    const missingText = '未找到可指派的项目成员：';
    const selection = chooseCandidate(members, keyword, { missingText, targetId });
    if (selection.selected && editable.value) form.assigneeUserId = selection.selected.id;
    return selection;
  }

  function fillFormDraft(values: Record<string, unknown>): SurfaceCommandResult {
    if (!editable.value) {
      return { message: '请先选定项目并打开新增项目任务抽屉', ok: false };
    }
    const taken = takenFields(values);
    // Values are written before they are checked, so a faulty draft stays visible and can be
    // corrected field by field. The whole form is judged, not just the new values: a `dueAt` that
    // is fine alone can fail against an earlier `startAt`.
    Object.assign(form, taken);
    const highlightedKeys = Object.keys(taken);
    const validationErrors = taskFaults(form);
    const message = Object.values(validationErrors).join('；');
    return message
      ? { highlightedKeys, message, ok: false, validationErrors }
      : { highlightedKeys, message: '已填入项目任务草稿字段', ok: true };
  }

  /** The plan had the user confirm it already. */
  async function saveNewDraftRecord(): Promise<SurfaceSaveResult> {
    // The right to create is checked again, as it may have changed since the drawer opened.
    if (!open.value || mode.value !== 'create' || !mayCreate.value) {
      return { error: '当前未处于新建项目任务草稿状态或无权限', ok: false };
    }
    const faults = taskFaults(form);
    if (faults.title || faults.assigneeUserId) {
      const error = '请填写任务名称和负责人';
      return { error, ok: false, validationErrors: { title: error } };
    }
    // Takes the first remaining fault; with none, `error` is undefined and the save goes ahead.
    const [error] = Object.values(faults);
    if (error) return { error, ok: false, validationErrors: faults };
    const saved = await drawer.save();
    if (!saved) {
      // A blocked page means the outcome of the write is unknown. The report has to come before
      // `failure` is read, as it supplies the text that is returned. A further save is refused
      // until the user refreshes.
      if (work.blocked.value) work.report('项目任务保存未确认，请刷新核对');
      return { error: work.failure.value || '任务未保存。', ok: false };
    }
    // Id and title come from the saved task, not from the form.
    const { id, title } = saved.task;
    return {
      domain: 'project',
      entityType: 'project_task',
      ok: true,
      recordId: id,
      summary: `已新建项目任务草稿：${title}`,
      targetRoute: `${PROJECT_TASKS_PATH}?projectId=${projectId.value}`,
      withdrawable: false,
    };
  }
}

/**
 * Keeps only known fields of the right type; spreading false or an empty string adds nothing. For
 * example { title: 5, priority: 'high', startAt: ' ' } gives just { startAt: '' }. An empty start
 * or due time thus clears the field, while an empty assignee is ignored and leaves the chosen one
 * in place. Long titles and descriptions are cut, not refused.
 */
function takenFields(values: Record<string, unknown>): Partial<TaskForm> {
  const { assigneeUserId, description, dueAt, startAt, title } = values;
  const priority = PRIORITIES.find((known) => known === values.priority);
  return {
    ...(typeof title === 'string' && { title: title.slice(0, 200) }),
    ...(typeof description === 'string' && { description: description.slice(0, 4000) }),
    ...(priority && { priority }),
    ...(typeof assigneeUserId === 'string' && assigneeUserId && { assigneeUserId }),
    ...(typeof startAt === 'string' && { startAt: startAt.trim() }),
    ...(typeof dueAt === 'string' && { dueAt: dueAt.trim() }),
  };
}
