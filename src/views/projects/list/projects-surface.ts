/*
 * Connects the projects page to the assistant: it describes the filters, the drawer and the form,
 * and carries out commands to filter, refresh, open a new draft, fill it and save it. It works on
 * the page's own filters and form, so the user sees what the assistant enters. A new project takes
 * three commands in order: open the drawer, fill the form, save. Filling and saving check for
 * themselves that the drawer is in the right state and answer with ok false if it is not.
 */
import { watch } from 'vue';

import { dropForAgent, useAgentSurface } from '@/records/page-bridge';
import type {
  AgentFieldMeta,
  SurfaceCommandResult,
  SurfaceSaveResult,
} from '@/records/page-bridge';

import { PROJECTS_PATH } from '../project-rights';
import { mayCreateProject, projectFaults } from './use-project-drawer';
import type { ProjectForm } from './use-project-drawer';
import type { ProjectFilters, ProjectsPage } from './use-projects-page';

const KEPT: SurfaceCommandResult = { message: '用户保留当前未保存的项目输入', ok: false };
const FIELDS: readonly AgentFieldMeta[] = [
  { key: 'name', label: '项目名称', required: true, type: 'text' },
  { key: 'description', label: '目标与说明', type: 'textarea' },
  { key: 'startDate', label: '计划开始日期', type: 'date' },
  { key: 'endDate', label: '计划结束日期', type: 'date' },
];
/**
 * The types tie these values to the filters at compile time; the lists are needed as well, since
 * the assistant's values arrive as unknown.
 */
const CHOICES: Readonly<Record<'owned' | 'scope', readonly string[]>> = {
  owned: ['ALL', 'OWNED'] satisfies ProjectFilters['owned'][],
  scope: ['ACTIVE', 'ARCHIVED', 'TRASHED'] satisfies ProjectFilters['scope'][],
};

/** Lets the assistant look through the projects and draft new ones. */
export function useProjectsSurface({ drawer, list, work }: ProjectsPage) {
  const { dirty, editable, form, mode, open } = drawer;
  const { filters } = list;
  // A form that cannot be edited reports no faults, whatever it holds.
  const faults = () => (editable.value ? projectFaults(form) : {});

  const surface = useAgentSurface({
    applyQueryFilter,
    fillFormDraft,
    // Filters, form and field descriptions are handed out as copies, so changing the answer does
    // not change the page. A closed drawer shows no form fields.
    getState: () => ({
      availableToolbarActions: ['REFRESH', ...(mayCreateProject() ? ['OPEN_CREATE_DRAWER'] : [])],
      dirtyDraft: dirty.value,
      drawerOpen: open.value,
      fieldMeta: FIELDS.map((field) => ({ ...field })),
      filterFields: { ...filters },
      formFields: open.value ? { ...form } : {},
      formMode: open.value ? mode.value : 'none',
      validationErrors: faults(),
    }),
    isBusy: () => work.busy.value || list.loading.value,
    module: 'project',
    routePath: PROJECTS_PATH,
    saveNewDraftRecord,
    surfaceId: 'projects.list',
    triggerToolbar,
  });
  // The marks belong to one draft, so they go when the drawer opens, closes or changes its mode.
  watch([open, mode], surface.clearAgentTouched);

  return surface;

  /** An open drawer stays as it is. */
  function applyQueryFilter(wanted: Record<string, unknown>): SurfaceCommandResult {
    const { keyword } = wanted;
    if (typeof keyword === 'string') filters.keyword = keyword.slice(0, 160);
    // A value outside CHOICES leaves its filter as it was, while the others still apply.
    for (const key of ['owned', 'scope'] as const) {
      const value = wanted[key];
      if (typeof value === 'string' && CHOICES[key].includes(value)) {
        Object.assign(filters, { [key]: value });
      }
    }
    // Not waited for, so the answer can be out before the list is.
    void list.apply();
    return { message: '已应用项目查询筛选条件', ok: true };
  }

  async function triggerToolbar(action: string): Promise<SurfaceCommandResult> {
    if (action === 'REFRESH') {
      await list.load();
      return { message: '已刷新项目列表', ok: true };
    }
    if (action !== 'OPEN_CREATE_DRAWER') {
      return { message: `不支持的工具栏动作 ${action}`, ok: false };
    }
    if (!mayCreateProject()) return { message: '当前账号无新建项目权限', ok: false };
    // A false result means that the user kept the unsaved input, and the command ends there.
    const dropped = await dropForAgent(surface.surfaceId, work, () => {
      work.reset();
      return drawer.startNew();
    });
    if (!dropped) return KEPT;
    // Looked up afterwards, because startNew can end without an open drawer.
    return open.value && mode.value === 'create'
      ? { message: '已打开新增项目抽屉', ok: true }
      : { message: '新增项目抽屉未能打开', ok: false };
  }

  function fillFormDraft(values: Record<string, unknown>): SurfaceCommandResult {
    if (!editable.value) return { message: '请先打开新增或编辑项目抽屉', ok: false };
    // Only the fields that were given are assigned; the rest keep what the user typed. Faulty
    // values stay in the form too: an end before the start is filled in, and the answer has ok
    // false with the fault and the keys to highlight.
    const taken = takenFields(values);
    Object.assign(form, taken);
    const highlightedKeys = Object.keys(taken);
    const validationErrors = faults();
    const message = Object.values(validationErrors).join('；');
    return message
      ? { highlightedKeys, message, ok: false, validationErrors }
      : { highlightedKeys, message: '已填入项目草稿字段', ok: true };
  }

  /** The plan had the user confirm it already. */
  async function saveNewDraftRecord(): Promise<SurfaceSaveResult> {
    if (!open.value || mode.value !== 'create' || !mayCreateProject()) {
      return { error: '当前未处于新建项目草稿状态或无创建权限', ok: false };
    }
    if (Object.keys(faults()).length > 0) {
      const error = '请填写项目名称，并核对日期先后';
      return { error, ok: false, validationErrors: { name: error } };
    }
    const saved = await drawer.save();
    if (!saved) {
      // While the work is blocked the outcome is open, so the text asks the user to check instead
      // of calling it a failure.
      if (work.blocked.value) work.report('项目创建未确认，请刷新核对最新状态');
      return { error: work.failure.value || '项目未保存。', ok: false };
    }
    const { id, name } = saved.project;
    return {
      domain: 'project',
      entityType: 'project',
      ok: true,
      recordId: id,
      summary: `已新建项目草稿：${name}`,
      targetRoute: PROJECTS_PATH,
      withdrawable: false,
    };
  }
}

/**
 * Keeps strings and drops other types: spreading false adds no key, so such a field is left
 * untouched rather than emptied. Long texts are cut, not refused.
 */
function takenFields({
  description,
  endDate,
  name,
  startDate,
}: Record<string, unknown>): Partial<ProjectForm> {
  return {
    ...(typeof name === 'string' && { name: name.slice(0, 200) }),
    ...(typeof description === 'string' && { description: description.slice(0, 4000) }),
    ...(typeof startDate === 'string' && { startDate: startDate.trim() }),
    ...(typeof endDate === 'string' && { endDate: endDate.trim() }),
  };
}
