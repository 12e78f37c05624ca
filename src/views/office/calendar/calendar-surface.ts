/*
 * Exposes the calendar page to the assistant as a set of commands and a snapshot of its state.
 * Commands change the same refs and the same form that the user works with, so both see one draft.
 * A new event takes three steps in order: open the form, fill it, save it. Each command answers
 * with ok and a message instead of throwing for a refusal, and the page's own checks decide
 * whether a draft can be saved.
 */
import { nextTick, watch } from 'vue';

import { dropForAgent, useAgentSurface } from '@/records/page-bridge';
import type {
  AgentFieldMeta,
  SurfaceCommandResult,
  SurfaceSaveResult,
} from '@/records/page-bridge';

import { CALENDAR_PATH } from './use-calendar-page';
import type { CalendarPage } from './use-calendar-page';

const KEPT: SurfaceCommandResult = { message: '用户保留当前未保存的日程输入', ok: false };

/** With the most that the assistant may write into each. */
const FIELDS: readonly (AgentFieldMeta & {
  key: keyof CalendarPage['panel']['form'];
  most: number;
})[] = [
  { key: 'title', label: '标题', most: 200, required: true, type: 'text' },
  { key: 'startAt', label: '开始时间', most: 16, required: true, type: 'datetime' },
  { key: 'endAt', label: '结束时间', most: 16, required: true, type: 'datetime' },
  { key: 'location', label: '地点', most: 300, type: 'text' },
  { key: 'description', label: '说明', most: 4000, type: 'textarea' },
];

/** Lets the assistant look through the calendar and draft new events. */
export function useCalendarSurface(page: CalendarPage) {
  const { canWrite, day, includeCancelled, list, month, panel, work } = page;

  // The functions handed over are declared further down and hoisted; they may use surface because
  // they run only after it is assigned.
  const surface = useAgentSurface({
    applyQueryFilter,
    fillFormDraft,
    getState: () => ({
      availableToolbarActions: ['REFRESH', ...(canWrite.value ? ['OPEN_CREATE_DRAWER'] : [])],
      dirtyDraft: panel.dirty.value,
      drawerOpen: panel.open.value,
      fieldMeta: FIELDS.map(({ most: _, ...field }) => field),
      filterFields: {
        day: day.value,
        includeCancelled: includeCancelled.value,
        month: month.value,
      },
      formFields: panel.open.value ? { ...panel.form } : {},
      formMode: formMode(),
      validationErrors: faults(),
    }),
    isBusy: () => work.busy.value || list.loading.value,
    module: 'office',
    routePath: CALENDAR_PATH,
    saveNewDraftRecord,
    surfaceId: 'office.calendar',
    triggerToolbar,
  });
  // Marks of what the assistant filled in belong to one form, so they go when it opens, closes or
  // turns to another event.
  watch([panel.open, panel.event], surface.clearAgentTouched);

  return surface;

  function formMode() {
    // The order matters: a closed form is none whatever event it held, and an open one without an
    // event is a new draft.
    if (!panel.open.value) return 'none';
    if (!panel.event.value) return 'create';
    return panel.editable.value ? 'edit' : 'view';
  }

  function faults(): Record<string, string> {
    return panel.fault.value ? { form: panel.fault.value } : {};
  }

  async function applyQueryFilter(wanted: Record<string, unknown>): Promise<SurfaceCommandResult> {
    const wantedMonth = typeof wanted.month === 'string' ? wanted.month.trim() : '';
    // A month in another shape, such as 2035-3, is ignored and the one on show stays; the answer
    // is ok all the same.
    if (/^\d{4}-\d{2}$/.test(wantedMonth)) month.value = wantedMonth;
    if (typeof wanted.day === 'string') day.value = wanted.day.trim();
    if (typeof wanted.includeCancelled === 'boolean') {
      includeCancelled.value = wanted.includeCancelled;
    }
    // Another month begins without a chosen day.
    await nextTick();
    // Starts at page 1, since the page on show may not exist under the new filter.
    await list.load(1);
    return { message: '已应用日程查询条件', ok: true };
  }

  async function triggerToolbar(action: string): Promise<SurfaceCommandResult> {
    if (action === 'REFRESH') {
      await list.load();
      return { message: '已刷新日程列表', ok: true };
    }
    if (action !== 'OPEN_CREATE_DRAWER') {
      return { message: `不支持的工具栏动作 ${action}`, ok: false };
    }
    if (!canWrite.value) return { message: '当前账号无日程维护权限', ok: false };
    // The form is opened by the callback, so unsaved input can be asked about first. If the user
    // keeps it, nothing is opened and KEPT is the answer.
    const opened = await dropForAgent(surface.surfaceId, work, () => panel.startNew());
    return opened ? { message: '已打开新建日程面板', ok: true } : KEPT;
  }

  function fillFormDraft(values: Record<string, unknown>): SurfaceCommandResult {
    if (!panel.open.value || !panel.editable.value) {
      return { message: '请先打开新建日程面板', ok: false };
    }
    // Goes through FIELDS and not through the values, so unknown keys never reach the form. Fields
    // that are missing or not strings keep what they hold.
    const highlightedKeys = FIELDS.flatMap(({ key, most, type }) => {
      const value = values[key];
      if (typeof value !== 'string') return [];
      // Text is cut to its limit, but times are only trimmed: cutting 2035-03-01T09:00:00Z to 16
      // characters would turn it into a different, plausible local time.
      panel.form[key] = type === 'datetime' ? value.trim() : value.slice(0, most);
      return key;
    });
    // Read after the fields are written, so a refusal does not undo them; a later call can send
    // just the field to correct.
    const fault = panel.fault.value;
    return fault
      ? { highlightedKeys, message: fault, ok: false, validationErrors: faults() }
      : { highlightedKeys, message: '已填入日程草稿字段', ok: true };
  }

  async function saveNewDraftRecord(): Promise<SurfaceSaveResult> {
    // Only a new draft is saved this way; an event open for editing can be filled in but is left
    // for the user to save.
    if (formMode() !== 'create' || !canWrite.value) {
      return { error: '当前未处于新建日程草稿状态', ok: false };
    }
    const fault = panel.fault.value;
    if (fault) return { error: fault, ok: false, validationErrors: faults() };
    const saved = await page.save();
    if (!saved) return { error: work.failure.value, ok: false };
    return {
      domain: 'office',
      entityType: 'schedule',
      ok: true,
      recordId: saved.id,
      summary: `已新建个人日程：${saved.title}`,
      targetRoute: CALENDAR_PATH,
      withdrawable: true,
    };
  }
}
