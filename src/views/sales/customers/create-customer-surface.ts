/*
 * Registers the create drawer with the assistant bridge and turns commands into changes of the
 * same form that a user types into. The drawer must be open before a draft can be filled or saved,
 * so the usual path is toolbar action, owner selection, text fields, save. The state lives in the
 * passed CreateCustomer object, and none is kept here. Opening and saving check permission and
 * busyness themselves and answer a refusal as a result with a message.
 */
import { watch } from 'vue';

import { agentTouchedSurfaces, useAgentSurface } from '@/records/page-bridge';
import { matchesKeyword } from '@/shared/search-text';
import type {
  EntityRefSelection,
  SurfaceCommandResult,
  SurfaceSaveResult,
} from '@/records/page-bridge';

import { customerSaved } from './customer-saved';
import type { CreateCustomer } from './use-create-customer';

/** Lets the assistant file a customer in the creation drawer. */
export function useCreateCustomerSurface(create: CreateCustomer, disabled: () => boolean) {
  const { administrator, busy, directory, dirty, form, formErrors, granted, open } = create;

  const surface = useAgentSurface({
    fillFormDraft,
    getState: () => ({
      availableToolbarActions: granted.value ? ['OPEN_CREATE_DRAWER'] : [],
      dirtyDraft: dirty.value,
      drawerOpen: open.value,
      fieldMeta: [
        { key: 'customerNumber', label: '客户编号' },
        { key: 'name', label: '客户名称', required: true },
        { key: 'ownerUserId', label: '负责人', readonly: !administrator.value, required: true },
        { key: 'reason', label: '建档依据', required: true },
      ],
      filterFields: {},
      formFields: open.value ? { ...form } : {},
      formMode: open.value ? 'create' : 'none',
      validationErrors: open.value ? textErrors() : {},
    }),
    isBusy: () => disabled() || busy.value,
    module: 'sales',
    priority: 10,
    routePath: '/sales/customers',
    saveNewDraftRecord,
    selectEntityRef,
    surfaceId: 'sales.customers.create',
    triggerToolbar,
  });
  // Runs on opening as well as on closing, so a touched mark from one draft does not carry over to
  // the next.
  watch(open, surface.clearAgentTouched);

  return surface;

  async function triggerToolbar(action: string): Promise<SurfaceCommandResult> {
    if (action !== 'OPEN_CREATE_DRAWER') {
      return { message: `不支持的新增客户动作：${action}`, ok: false };
    }
    if (!granted.value || disabled() || busy.value) {
      return { message: '当前账号无新增客户权限或页面繁忙', ok: false };
    }
    // Without the mark the input counts as the user's own, and mayDrop has to agree before a
    // restart discards it. A draft that carries the mark is restarted without that question.
    const typedByUser = !agentTouchedSurfaces.has(surface.surfaceId);
    if (open.value && typedByUser && !(await create.mayDrop())) {
      return { message: '用户保留当前未保存的建档输入，未重新打开建档抽屉', ok: false };
    }
    await create.start();
    // The result is read from the drawer itself after start has finished, because start's return
    // value is not used here.
    return open.value
      ? { message: '已打开新增客户建档抽屉', ok: true }
      : { message: '新增客户建档抽屉未能打开', ok: false };
  }

  function selectEntityRef(_selector: string, keyword: string, id?: string): EntityRefSelection {
    // A given id must match exactly and the keyword is then ignored. Without an id, a label match
    // or a value equal to the keyword is enough.
    const found = directory.options.value.filter(({ label, value }) =>
      id ? value === id : matchesKeyword([label], keyword) || value === keyword,
    );
    const candidates = found.map(({ label, value }) => ({ id: value, label }));
    const [selected] = candidates;
    if (!selected) return { message: `未找到负责人“${keyword}”`, status: 'NOT_FOUND' };
    if (candidates.length > 1) return { candidates, status: 'AMBIGUOUS' };
    // For anybody but an administrator the owner field is readonly, so the match is reported while
    // the form keeps its owner.
    if (administrator.value) form.ownerUserId = selected.id;
    return { selected, status: 'SELECTED' };
  }

  function fillFormDraft(fields: Record<string, unknown>): SurfaceCommandResult {
    if (!open.value) {
      return {
        message: '请先触发 OPEN_CREATE_DRAWER 打开新增客户抽屉',
        ok: false,
        validationErrors: { form: '新增客户抽屉尚未打开' },
      };
    }
    const { customerNumber: number, name, reason } = fields;
    const wanted = {
      customerNumber: typeof number === 'number' ? String(number) : number,
      name,
      reason,
    };
    const highlightedKeys = (['name', 'reason', 'customerNumber'] as const).filter((key) => {
      const value = wanted[key];
      // A blank customer number is skipped so that it cannot wipe a number already in the form,
      // while a blank name or reason is written and then shows up as an error. A numeric 42
      // arrives here as '42'.
      if (typeof value !== 'string' || (key === 'customerNumber' && !value.trim())) return false;
      form[key] = value;
      return true;
    });
    const validationErrors = textErrors();
    const message = Object.values(validationErrors).join('；');
    return message
      ? { highlightedKeys, message, ok: false, validationErrors }
      : { highlightedKeys, message: '已填入新增客户草稿字段', ok: true };
  }

  async function saveNewDraftRecord(): Promise<SurfaceSaveResult> {
    if (!open.value || !granted.value || busy.value) {
      return { error: '新增客户抽屉未就绪或无权限', ok: false };
    }
    // Unlike the check after filling, this one includes the owner, since a save needs the whole
    // form to be valid.
    const validationErrors = formErrors.value;
    const error = Object.values(validationErrors).join('；');
    if (error) return { error, ok: false, validationErrors };
    const saved = await create.saveAtOnce();
    // A string from saveAtOnce is the text of a failure; anything else carries the saved customer.
    if (typeof saved === 'string') return { error: saved, ok: false };
    const { id, name } = saved.customer;
    return customerSaved(id, `新建客户档案：${name}`);
  }

  /** The owner is never filled in as text. */
  function textErrors() {
    const { ownerUserId: _owner, ...errors } = formErrors.value;
    return errors;
  }
}
