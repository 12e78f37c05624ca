/*
 * Connects the leads page to the agent bridge, so that the assistant's commands run through the
 * page's own drawer, form, list and writer. `getState` reports what the page shows; commands that
 * would discard typed input go through `dropping`, and both kinds of save end in `save`, which
 * runs the request inside the shared `work`. `work.busy`, `work.blocked` and `work.scope` decide
 * whether a save may start. A refused command comes back as a result with `ok: false` and a
 * message, not as an exception.
 */
import { nextTick, watch } from 'vue';

import { describeLeadFailure } from '@/api/sales/lead-rules';
import { createLeadApi, updateLeadApi } from '@/api/sales/leads';
import type { LeadFields, LeadRecord } from '@/api/sales/leads';
import { definiteFailureStatus } from '@/api/failures/write-outcome';
import { dropForAgent, useAgentSurface } from '@/records/page-bridge';
import type { SurfaceCommandResult, SurfaceSaveResult } from '@/records/page-bridge';

import type { LeadsPage } from './use-leads-page';
import { LEAD_CREATED_TEXT, LEAD_SAVED_TEXT } from './use-lead-form';

/**
 * The answer whenever `dropping` resolves to false, meaning that the step was not carried out and
 * the typed input is still there.
 */
const KEPT: SurfaceCommandResult = { message: '用户保留当前未保存的线索输入', ok: false };
/**
 * The filters that the assistant may set. `getState` also reports `dataScope` and `ownerUserId`,
 * but `applyQueryFilter` ignores them because they are not listed here.
 */
const FILTERS = ['keyword', 'status', 'sourceType', 'lifecycle'] as const;
/**
 * Serves both as the description sent to the assistant and as the list of keys that
 * `fillFormDraft` accepts, so a field added here becomes writable too. `satisfies` keeps the keys
 * literal while checking them against `LeadFields`.
 */
const FIELDS = [
  { key: 'name', label: '线索名称', required: true },
  { key: 'companyName', label: '客户公司名称' },
  { key: 'contactName', label: '联系人姓名' },
  { key: 'intention', label: '需求意向' },
  { key: 'sourceNote', label: '来源说明' },
] as const satisfies readonly { key: keyof LeadFields; label: string; required?: boolean }[];

/** Lets the assistant filter the list and fill in, create or change a lead; nothing else. */
export function useLeadsSurface({ drawer, form, list, mayCreate, work, writer }: LeadsPage) {
  const { dirty, form: fields, formError, mode, open } = drawer;
  const { filters } = list;

  const surface = useAgentSurface({
    applyQueryFilter,
    fillFormDraft,
    // Form values are spread into a new object and given only while the drawer is open; validation
    // errors appear only while the form can be edited.
    getState: () => ({
      availableToolbarActions: [
        'REFRESH_LIST',
        'RESET_FILTER',
        ...(mayCreate() ? ['OPEN_CREATE_DRAWER'] : []),
      ],
      dirtyDraft: dirty.value,
      drawerOpen: open.value,
      fieldMeta: FIELDS.map((field) => ({ ...field })),
      filterFields: {
        dataScope: filters.dataScope,
        keyword: filters.keyword,
        lifecycle: filters.lifecycle,
        ownerUserId: filters.ownerUserId,
        sourceType: filters.sourceType,
        status: filters.status,
      },
      formFields: open.value ? { ...fields } : {},
      formMode: open.value ? mode.value : 'none',
      validationErrors: isTyping() ? nameErrors() : {},
    }),
    // Without a scope the page counts as busy even when nothing is running.
    isBusy: () => work.busy.value || list.loading.value || !work.scope.value,
    module: 'sales',
    priority: 5,
    routePath: '/sales/leads',
    // Creates and then opens the new lead, whereas the confirmed action below creates without
    // opening it.
    saveNewDraftRecord: (requestId) => saveNew({ opens: true, requestId }),
    submitConfirmedAction: (requestId) =>
      mode.value === 'create' ? saveNew({ opens: false, requestId }) : saveChange(),
    surfaceId: 'sales.leads',
    triggerToolbar,
  });
  // Opening, closing or switching the mode of the drawer starts another form, so marks of fields
  // the assistant touched must not carry over.
  watch([open, mode], surface.clearAgentTouched);

  return surface;

  async function applyQueryFilter(wanted: Record<string, unknown>): Promise<SurfaceCommandResult> {
    const searched = await dropping(() => {
      for (const key of FILTERS) {
        // Values that are not strings are skipped and leave the current filter as it is, while an
        // empty string is written. `{ status: 'NEW', keyword: 5 }` changes the status alone.
        const value = wanted[key];
        if (typeof value === 'string') Object.assign(filters, { [key]: value });
      }
      return list.search();
    });
    return searched ? { message: '已按筛选条件刷新线索列表', ok: true } : KEPT;
  }

  async function triggerToolbar(action: string): Promise<SurfaceCommandResult> {
    if (action === 'OPEN_CREATE_DRAWER') {
      if (!mayCreate()) return { message: '当前账号无新建线索权限', ok: false };
      // Consent to drop the input does not prove that the drawer opened, so its state is looked at
      // afterwards before success is reported.
      if (!(await dropping(form.start))) return KEPT;
      return open.value && mode.value === 'create'
        ? { message: '已打开新建线索抽屉', ok: true }
        : { message: '新建线索抽屉未能打开', ok: false };
    }
    // A reload does not pass through `dropping`, so typed input needs no consent here.
    if (action === 'REFRESH_LIST') {
      await list.load();
      return { message: '已刷新线索列表', ok: true };
    }
    if (action === 'RESET_FILTER') {
      const reset = await dropping(list.resetFilters);
      return reset ? { message: '已重置线索筛选条件', ok: true } : KEPT;
    }
    return { message: `不支持的线索工具栏动作：${action}`, ok: false };
  }

  // Resolves to false when the user keeps the input. The reset sits inside the callback, ahead of
  // the step, so neither happens unless `dropForAgent` runs the callback.
  function dropping(step: () => unknown): Promise<boolean> {
    return dropForAgent(surface.surfaceId, work, () => {
      work.reset();
      return step();
    });
  }

  async function fillFormDraft(values: Record<string, unknown>): Promise<SurfaceCommandResult> {
    if (!isTyping()) {
      return {
        message: '请先打开新建或编辑线索抽屉',
        ok: false,
        validationErrors: { form: '当前未打开可编辑线索表单' },
      };
    }
    // The filter also writes: each string value goes into the form and its key is kept for
    // highlighting. `{ name: 'A', intention: 3 }` fills the name and yields `['name']`.
    const highlightedKeys = FIELDS.map(({ key }) => key).filter((key) => {
      const value = values[key];
      if (typeof value !== 'string') return false;
      fields[key] = value;
      return true;
    });
    // Watchers that react to the new values run before `formError` is read.
    await nextTick();
    // A fault does not take the values back; they stay in the form and are highlighted along with
    // the error.
    return formError.value
      ? { highlightedKeys, message: formError.value, ok: false, validationErrors: nameErrors() }
      : { highlightedKeys, message: '已填入线索草稿字段', ok: true };
  }

  /** The assistant had the new lead confirmed already: no look at those of its name. */
  async function saveNew({
    opens,
    requestId,
  }: {
    opens: boolean;
    requestId?: string;
  }): Promise<SurfaceSaveResult> {
    // The mode is checked before validation, so a form that is closed or edits an existing lead is
    // not reported as an invalid new one.
    if (!open.value || mode.value !== 'create') {
      return { error: '当前不处于新建线索模式', ok: false };
    }
    if (formError.value) return invalid();
    if (!mayCreate() || !isFree()) {
      return { error: '当前账号或页面状态不允许保存新建线索', ok: false };
    }
    // `requestId` is spread last and so wins over one of the same name in the created request.
    return save(() => createLeadApi({ ...form.createRequest(), requestId }), {
      done: LEAD_CREATED_TEXT,
      opens,
      summary: '新建线索草稿：',
      withdrawable: true,
    });
  }

  async function saveChange(): Promise<SurfaceSaveResult> {
    // The request is built only for an open drawer, and its absence means that there is nothing
    // editable to save.
    const request = open.value ? form.changeRequest() : undefined;
    if (!request || !isFree()) return { error: '当前线索不处于可编辑状态', ok: false };
    if (formError.value) return invalid();
    return save(() => updateLeadApi(request.id, request.body), {
      done: LEAD_SAVED_TEXT,
      opens: true,
      summary: '已更新线索：',
      withdrawable: false,
    });
  }

  /** A failure goes back to the assistant; after an open outcome nobody saves before a look. */
  function save(
    send: () => Promise<LeadRecord>,
    told: { done: string; opens: boolean; summary: string; withdrawable: boolean },
  ): Promise<SurfaceSaveResult> {
    // `isHere` guards what touches the page. If it is false after the answer, the page is left
    // alone, but the assistant still gets the result.
    return work.whileSaving(async (isHere) => {
      try {
        const { lead } = await send();
        // An empty id tells the writer that no lead is to be opened after saving.
        if (isHere()) await writer.settle(told.done, told.opens ? lead.id : '');
        return {
          domain: 'sales',
          entityType: 'lead',
          ok: true,
          recordId: lead.id,
          summary: `${told.summary}${lead.name}`,
          targetRoute: `/sales/leads?entityId=${encodeURIComponent(lead.id)}`,
          withdrawable: told.withdrawable,
        };
      } catch (error) {
        // A failure without a definite status leaves open whether the write took effect, so
        // further saves are blocked through `isFree`. `||=` keeps an existing block when a later
        // failure is definite.
        if (isHere()) work.blocked.value ||= definiteFailureStatus(error) === undefined;
        return { error: describeLeadFailure(error), ok: false };
      }
    });
  }

  function isFree(): boolean {
    return !work.busy.value && !work.blocked.value && work.scope.value !== null;
  }

  function isTyping(): boolean {
    return open.value && mode.value !== 'view';
  }

  function invalid(): SurfaceSaveResult {
    return { error: formError.value, ok: false, validationErrors: nameErrors() };
  }

  // The form has one error text, which is reported under `name`.
  function nameErrors(): Record<string, string> {
    return formError.value ? { name: formError.value } : {};
  }
}
