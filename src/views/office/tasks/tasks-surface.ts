/*
 * Connects the desktop tasks page to the assistant: it reports the page's state and carries out
 * filter, toolbar, fill and save commands on the page's own refs and form. Drafting runs in order,
 * with the form opened first, then filled, then saved, and each command answers with ok false when
 * its precondition is not met. Validation goes through the same payload builder as the desktop's
 * rules, so the state, the filling and the saving report the same fault.
 */
import { nextTick, watch } from 'vue';

import type { OfficeTaskPriority, OfficeTaskStatus } from '@/api/office/office-tasks';
import { dropForAgent, useAgentSurface } from '@/records/page-bridge';
import type {
  AgentFieldMeta,
  SurfaceCommandResult,
  SurfaceSaveResult,
} from '@/records/page-bridge';

import {
  buildOfficeTaskPayload,
  describeOfficeTaskFailure,
  OFFICE_TASK_PRIORITY_LABELS,
  OFFICE_TASKS_PATH,
} from './task-rules';
import type { TasksPage } from './use-tasks-page';

const KEPT: SurfaceCommandResult = { message: '用户保留当前未保存的任务输入', ok: false };

const FIELDS: readonly AgentFieldMeta[] = [
  { key: 'title', label: '任务标题', required: true, type: 'text' },
  { key: 'description', label: '任务说明', type: 'textarea' },
  { key: 'priority', label: '优先级', type: 'select' },
  { key: 'dueAt', label: '截止时间', type: 'datetime' },
];

/** Lets the assistant look through the tasks and draft new ones. */
export function useTasksSurface(page: TasksPage) {
  const { canWrite, detail, form, list, priority, saving, status } = page;
  const { form: model, mode, open, task } = form;

  const surface = useAgentSurface({
    applyQueryFilter,
    fillFormDraft,
    // Built anew on each call, with the model and field list copied, so that a caller's changes to
    // the result do not reach the form.
    getState: () => ({
      availableToolbarActions: ['REFRESH', ...(canWrite.value ? ['OPEN_CREATE_DRAWER'] : [])],
      dirtyDraft: open.value && !task.value && `${model.title}${model.description}`.trim() !== '',
      drawerOpen: open.value || detail.openId.value !== '',
      fieldMeta: [...FIELDS],
      filterFields: { priority: priority.value, status: status.value },
      formFields: open.value ? { ...model } : {},
      formMode: formMode(),
      validationErrors: faults(),
    }),
    isBusy: () =>
      saving.value ||
      list.loading.value ||
      detail.loading.value ||
      (open.value && !form.ready.value),
    module: 'office',
    routePath: OFFICE_TASKS_PATH,
    saveNewDraftRecord,
    surfaceId: 'office.tasks',
    triggerToolbar,
  });
  // Opening or closing the form, or switching its task, makes the marks on fields the assistant
  // filled obsolete.
  watch([open, task], surface.clearAgentTouched);

  return surface;

  function formMode() {
    // An open form wins over an open detail, so the mode is 'edit' or 'create' even with a task
    // shown beneath it.
    if (open.value) return task.value ? 'edit' : 'create';
    return detail.openId.value ? 'view' : 'none';
  }

  function faultOfForm(): string {
    try {
      // Called only for its check: it throws on the first fault, and the payload is discarded.
      buildOfficeTaskPayload(model, task.value);
      return '';
    } catch (error) {
      return describeOfficeTaskFailure(error);
    }
  }

  function faults(): Record<string, string> {
    const fault = open.value ? faultOfForm() : '';
    return fault ? { form: fault } : {};
  }

  async function applyQueryFilter(wanted: Record<string, unknown>): Promise<SurfaceCommandResult> {
    if (typeof wanted.status === 'string') status.value = wanted.status as OfficeTaskStatus;
    if (typeof wanted.priority === 'string') priority.value = wanted.priority as OfficeTaskPriority;
    // A change has the list read by itself.
    await nextTick();
    // Loading explicitly also covers a call that changes neither filter, and lets the answer wait
    // until a read has finished.
    await list.load(1);
    return { message: '已应用任务筛选条件', ok: true };
  }

  async function triggerToolbar(action: string): Promise<SurfaceCommandResult> {
    if (action === 'REFRESH') {
      await list.load();
      return { message: '已刷新任务列表', ok: true };
    }
    if (action !== 'OPEN_CREATE_DRAWER') {
      return { message: `不支持的工具栏动作 ${action}`, ok: false };
    }
    if (!canWrite.value) return { message: '当前账号无个人任务维护权限', ok: false };
    // The callback replaces what is open with an empty form. When the user chooses to keep unsaved
    // input, the result is falsy and the command answers with KEPT.
    const opened = await dropForAgent(surface.surfaceId, page, () => {
      page.closeAll();
      form.startNew();
    });
    return opened ? { message: '已打开新建任务抽屉', ok: true } : KEPT;
  }

  function fillFormDraft(values: Record<string, unknown>): SurfaceCommandResult {
    if (!open.value) return { message: '请先打开新建任务抽屉', ok: false };
    // A missing key or a value that is not a string becomes undefined and is filtered out below,
    // so that field of the form keeps what it had.
    const text = (key: string) => (typeof values[key] === 'string' ? values[key] : undefined);
    const wanted = text('priority');
    // Texts are cut to the limits of the task rules, so a title of 205 characters arrives as its
    // first 200. An unknown priority is left out instead of failing the whole call.
    const taken = Object.entries({
      description: text('description')?.slice(0, 4000),
      dueAt: text('dueAt')?.trim(),
      priority: wanted && Object.hasOwn(OFFICE_TASK_PRIORITY_LABELS, wanted) ? wanted : undefined,
      title: text('title')?.slice(0, 200),
    }).filter(([, value]) => value !== undefined);
    // Assigned before the check, so a faulty value stays visible in the form: a due time of 30
    // February is filled in, highlighted and reported with ok false.
    Object.assign(model, Object.fromEntries(taken));
    const highlightedKeys = taken.map(([key]) => key);
    const fault = faultOfForm();
    return fault
      ? { highlightedKeys, message: fault, ok: false, validationErrors: faults() }
      : { highlightedKeys, message: '已填入个人任务草稿字段', ok: true };
  }

  async function saveNewDraftRecord(requestId?: string): Promise<SurfaceSaveResult> {
    // The mode is checked as well, because an open form may be editing an existing task, which
    // this command must not save.
    if (!open.value || mode.value !== 'create' || !canWrite.value) {
      return { error: '当前未处于新建个人任务草稿模式', ok: false };
    }
    const fault = faultOfForm();
    if (fault) return { error: fault, ok: false, validationErrors: faults() };
    // The request id is handed on so that a repeated call can be recognised as the same save. A
    // failed save gives nothing back, and its text is then in form.failure.
    const saved = await form.save(requestId);
    if (!saved) return { error: form.failure.value, ok: false };
    return {
      domain: 'office',
      entityType: 'office_task',
      ok: true,
      recordId: saved.id,
      summary: `已新建个人待办任务：${saved.title}`,
      targetRoute: OFFICE_TASKS_PATH,
      withdrawable: true,
    };
  }
}
