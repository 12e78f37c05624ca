/*
 * Connects a list page and its record drawer to the assistant: it reports their state and carries
 * out commands to filter, refresh, open a new form, choose a customer, fill in a draft and save
 * it. Commands work on the same filters and form as the page itself, so the user sees their
 * effect. A new record normally goes through triggerToolbar(), selectEntityRef(), fillFormDraft()
 * and saveNewDraftRecord(), and each of these checks the drawer's state for itself. Refusals come
 * back as results with ok set to false and a text.
 */
import { watch } from 'vue';

import { UNCONFIRMED_WRITE_TEXT } from '@/api/failures/record-failure';

import { chooseCandidate, dropForAgent, useAgentSurface } from '../../page-bridge';
import type {
  AgentFieldMeta,
  EntityRefSelection,
  SurfaceCommandResult,
  SurfaceSaveResult,
} from '../../page-bridge';
import type { PageWork } from '@/records/desktop/use-page-work';
import type { RecordDrawer } from '@/records/desktop/use-record-drawer';
import type { SubrecordKind } from './subrecord-filters';
import type { SubrecordList } from './use-subrecord-list';

const FILTERS = ['keyword', 'status', 'customerId'] as const;

interface SubrecordForm {
  customerId: string;
  name: string;
}

/** Lets the assistant search the list, and fill in and create a record; nothing else. */
export function useSubrecordSurface<F extends SubrecordForm>(options: {
  chooseCustomer: (customerId: string) => unknown;
  /** Sends the new record and tells its id and name. */
  create: () => Promise<{ id: string; name: string }>;
  drawer: Pick<
    RecordDrawer<unknown, F>,
    'dirty' | 'editable' | 'form' | 'mode' | 'open' | 'startNew'
  >;
  /** What is wrong with the form. */
  fault: () => string;
  fields: readonly AgentFieldMeta[];
  /** Takes over what fits and names the fields. */
  fill: (values: Record<string, unknown>) => string[];
  /** The one filter that only this page has. */
  filter: 'ownerUserId' | 'primary';
  kind: SubrecordKind;
  list: SubrecordList;
  noun: string;
  /** Finds something else than a customer by name. */
  select?: (field: string, keyword: string, targetId?: string) => EntityRefSelection | undefined;
  work: PageWork;
}) {
  const { chooseCustomer, drawer, fault, kind, list, noun, work } = options;
  const { creatable, customers, filters } = list;
  const { dirty, editable, form, mode, open } = drawer;

  const surface = useAgentSurface({
    applyQueryFilter,
    fillFormDraft,
    // The form and the field descriptions are copied, so assigning to a key of the snapshot does
    // not write to the live form.
    getState: () => ({
      availableToolbarActions: [
        'REFRESH',
        ...(creatable.value.length > 0 ? ['OPEN_CREATE_DRAWER'] : []),
      ],
      dirtyDraft: dirty.value,
      drawerOpen: open.value,
      fieldMeta: options.fields.map((field) => ({ ...field })),
      filterFields: {
        customerId: filters.customerId,
        keyword: filters.keyword,
        ownerUserId: filters.ownerUserId,
        primary: filters.primary,
        status: filters.status,
      },
      formFields: open.value ? { ...form } : {},
      formMode: open.value ? mode.value : 'none',
      validationErrors: editable.value ? errorsOf('请选择所属客户') : {},
    }),
    isBusy: () => work.busy.value || list.loading.value,
    module: 'sales',
    routePath: `/sales/${kind}`,
    saveNewDraftRecord,
    selectEntityRef,
    surfaceId: `sales.${kind}`,
    triggerToolbar,
  });
  // Runs when the drawer opens, closes or changes its mode, but not at setup, since watch() waits
  // for a change.
  watch([open, mode], surface.clearAgentTouched);

  return surface;

  function errorsOf(customerText: string): Record<string, string> {
    // Only a new record needs a customer that the user may create for; an existing one keeps its
    // customer even when that right is missing.
    const unknown = mode.value === 'create' && !list.isCreatable(form.customerId);
    return {
      ...(unknown && { customerId: customerText }),
      ...(fault() && { form: fault() }),
    };
  }

  /** Answers at once: unsaved changes may first wait for the user. */
  function applyQueryFilter(wanted: Record<string, unknown>): SurfaceCommandResult {
    // A filter that is absent or not a string stays as it is, while an empty string clears it.
    for (const key of [...FILTERS, options.filter]) {
      const value = wanted[key];
      if (typeof value !== 'string') continue;
      Object.assign(filters, { [key]: key === 'keyword' ? value.slice(0, 160) : value });
    }
    // The search is not awaited, so the result below says that the filters were set, not that the
    // list has arrived.
    void list.search();
    return { message: `已应用${noun}筛选条件`, ok: true };
  }

  async function triggerToolbar(action: string): Promise<SurfaceCommandResult> {
    const kept = { message: `用户保留当前未保存的${noun}输入`, ok: false };
    if (action === 'OPEN_CREATE_DRAWER') {
      // Both refusals come before dropping(), so a command that cannot succeed does not cost the
      // user unsaved input.
      if (creatable.value.length === 0) return { message: `当前账号无${noun}新增权限`, ok: false };
      if (work.blocked.value) return { message: UNCONFIRMED_WRITE_TEXT, ok: false };
      if (!(await dropping(() => drawer.startNew()))) return kept;
      // startNew() may end without an open form, so success is read from the drawer itself.
      return open.value && mode.value === 'create'
        ? { message: `已打开新增${noun}抽屉`, ok: true }
        : { message: `新增${noun}抽屉未能打开`, ok: false };
    }
    if (action === 'REFRESH') {
      // list.refresh also marks the customer options as due, so they are read again together with
      // the records.
      return (await dropping(list.refresh)) ? { message: `已刷新${noun}列表`, ok: true } : kept;
    }
    return { message: `不支持的工具栏动作 ${action}`, ok: false };
  }

  function dropping(step: () => unknown): Promise<boolean> {
    // The step runs only when dropForAgent() calls back, and unsaved input is discarded just
    // before it. Callers take false to mean that the user kept the input.
    return dropForAgent(surface.surfaceId, work, () => {
      if (dirty.value) work.reset();
      return step();
    });
  }

  async function selectEntityRef(
    field: string,
    keyword: string,
    targetId?: string,
  ): Promise<EntityRefSelection> {
    // The page's own lookup goes first; when it returns nothing, the keyword is matched against
    // customers.
    const other = options.select?.(field, keyword, targetId);
    if (other) return other;
    const creating = editable.value && mode.value === 'create';
    // A new record can only go to a customer that allows creation, whereas the filter may name any
    // customer of the list.
    const found = (creating ? creatable : customers).value.map(({ id, name }) => ({
      id,
      label: name,
    }));
    const selection = chooseCandidate(found, keyword, {
      missingText: '未找到匹配的有权客户：',
      targetId,
    });
    if (!selection.selected) return selection;
    // Outside a new form the choice only sets the filter; the list is not searched until a command
    // or the user asks for it.
    if (creating) await chooseCustomer(selection.selected.id);
    else filters.customerId = selection.selected.id;
    return selection;
  }

  async function fillFormDraft(values: Record<string, unknown>): Promise<SurfaceCommandResult> {
    if (!editable.value) return { message: `请先打开${noun}新增或编辑抽屉`, ok: false };
    const { customerId, name } = values;
    const highlightedKeys: string[] = [];
    if (typeof name === 'string') {
      form.name = name.slice(0, 160);
      highlightedKeys.push('name');
    }
    // The customer can be set only while creating; when editing, a customerId is ignored and not
    // reported as filled.
    if (mode.value === 'create' && typeof customerId === 'string' && customerId) {
      await chooseCustomer(customerId);
      highlightedKeys.push('customerId');
    }
    highlightedKeys.push(...options.fill(values));
    // What was filled in stays in the form even when the check fails, so the assistant can correct
    // single fields and the highlighted keys are returned either way.
    const validationErrors = errorsOf('请先通过 SELECT_ENTITY_REF 选择一个有权建立记录的所属客户');
    const message = Object.values(validationErrors).join('；');
    return message
      ? { highlightedKeys, message, ok: false, validationErrors }
      : { highlightedKeys, message: `已填入${noun}草稿字段`, ok: true };
  }

  async function saveNewDraftRecord(): Promise<SurfaceSaveResult> {
    if (!editable.value || mode.value !== 'create') {
      return { error: `当前未处于新建${noun}草稿模式`, ok: false };
    }
    const validationErrors = errorsOf('请选择有权新建记录的所属客户');
    // errorsOf() puts the customer first, so a missing customer is reported before a fault of the
    // form.
    const [error] = Object.values(validationErrors);
    if (error) return { error, ok: false, validationErrors };
    if (work.blocked.value) return { error: UNCONFIRMED_WRITE_TEXT, ok: false };
    // A falsy result means that nothing was confirmed as saved; the form is then not reset, and
    // the text of the failure is passed on when there is one.
    const saved = await work.write(options.create);
    if (!saved) return { error: work.failure.value || `${noun}未保存。`, ok: false };
    const { id, name } = saved.answer;
    work.reset();
    // The list is awaited, so it has been asked for the new record before success is reported.
    await list.load();
    return {
      domain: 'sales',
      entityType: kind === 'contacts' ? 'contact' : 'opportunity',
      ok: true,
      recordId: id,
      summary: `已新建${noun}草稿：${name}`,
      targetRoute: `/sales/${kind}`,
      withdrawable: false,
    };
  }
}
