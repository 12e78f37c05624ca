/*
 * Connects the customer list and its edit drawer to the assistant bridge. Filter and toolbar
 * commands change the list's own filters or reload it, while drafts go into the drawer's form and
 * are saved by the drawer's save. Editing requires an open drawer in edit mode, which no command
 * here brings about; someone has to open it first. Validation rests on the drawer's nameError,
 * which is read again after a change and before saving.
 */
import { watch } from 'vue';

import { useAgentSurface } from '@/records/page-bridge';
import type { SurfaceCommandResult, SurfaceSaveResult } from '@/records/page-bridge';

import { customerSaved } from './customer-saved';
import type { CustomersPage } from './use-customers-page';

/** Lets the assistant search the list and edit the open customer. */
export function useCustomersSurface({ drawer, list, work }: CustomersPage) {
  const { dirty, editable: editing, form, nameError, open, record, save } = drawer;
  const { filters } = list;

  const surface = useAgentSurface({
    applyQueryFilter,
    fillFormDraft,
    getState: () => ({
      availableToolbarActions: ['REFRESH_LIST', 'RESET_FILTER'],
      dirtyDraft: dirty.value,
      drawerOpen: open.value,
      fieldMeta: [
        { key: 'name', label: '客户名称', required: true },
        { key: 'status', label: '业务状态', required: true },
      ],
      filterFields: { ...filters },
      formFields: open.value ? { ...form } : {},
      formMode: !open.value ? 'none' : editing.value ? 'edit' : 'view',
      validationErrors: isEditing() ? nameErrors() : {},
    }),
    isBusy: () => list.loading.value || work.busy.value,
    module: 'sales',
    priority: 2,
    routePath: '/sales/customers',
    submitConfirmedAction,
    surfaceId: 'sales.customers',
    triggerToolbar,
  });
  // Switching between viewing and editing also clears the mark, not just opening or closing the
  // drawer.
  watch([open, editing], surface.clearAgentTouched);

  return surface;

  /** Answers at once: unsaved changes may first wait for the user. */
  function applyQueryFilter(wanted: Record<string, unknown>): SurfaceCommandResult {
    // Copies string values of these three keys into the shared filters object. Other keys, such as
    // page, and values of other types are ignored and still lead to a successful answer.
    for (const key of ['keyword', 'status', 'scope'] as const) {
      const value = wanted[key];
      if (typeof value === 'string') Object.assign(filters, { [key]: value });
    }
    void list.search();
    return { message: '已应用客户列表查询条件', ok: true };
  }

  function triggerToolbar(action: string): SurfaceCommandResult {
    if (action === 'REFRESH_LIST') {
      void list.refresh();
      return { message: '已刷新客户列表', ok: true };
    }
    if (action === 'RESET_FILTER') {
      void list.resetFilters();
      return { message: '已重置客户筛选条件', ok: true };
    }
    return { message: `不支持的客户列表工具栏动作：${action}`, ok: false };
  }

  function fillFormDraft({ name, status }: Record<string, unknown>): SurfaceCommandResult {
    if (!isEditing()) {
      return {
        message: '请先打开客户新建或编辑抽屉',
        ok: false,
        validationErrors: { form: '当前未打开可编辑客户表单' },
      };
    }
    const highlightedKeys: string[] = [];
    if (typeof name === 'string') {
      form.name = name;
      highlightedKeys.push('name');
    }
    // An unknown status leaves the form as it was and is missing from highlightedKeys, which is
    // how the caller can notice it.
    if (status === 'ACTIVE' || status === 'INACTIVE') {
      form.status = status;
      highlightedKeys.push('status');
    }
    // The values stay in the form even when the name is refused. The error may also stem from a
    // name that was there before, if this call changed just the status.
    return nameError.value
      ? { highlightedKeys, message: nameError.value, ok: false, validationErrors: nameErrors() }
      : { highlightedKeys, message: '已填入客户编辑草稿', ok: true };
  }

  async function submitConfirmedAction(): Promise<SurfaceSaveResult> {
    const customer = record.value?.customer;
    if (!customer || !isEditing()) return { error: '当前未打开可编辑的客户详情', ok: false };
    if (nameError.value) {
      return { error: nameError.value, ok: false, validationErrors: nameErrors() };
    }
    // Read before the save is awaited, so the summary does not depend on what the form holds
    // afterwards.
    const name = form.name.trim();
    // A save can fail without leaving a failure text, and the fixed sentence then stands in for
    // it.
    if (!(await save())) return { error: work.failure.value || '客户资料未保存。', ok: false };
    return customerSaved(customer.id, `已更新客户资料：${name}`);
  }

  // Both flags are needed, since the edit flag alone does not prove that the drawer is open.
  function isEditing(): boolean {
    return open.value && editing.value;
  }

  function nameErrors(): Record<string, string> {
    return nameError.value ? { name: nameError.value } : {};
  }
}
