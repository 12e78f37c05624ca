/*
 * Exposes one trade list and its drawer to the assistant: a snapshot of their state, and commands
 * that search, refresh, open a new draft, fill it in, link a customer or contract, and save. The
 * commands write to the page's own filters and drawer, so the user sees their effect. Steps that
 * would discard typed input pass through dropForAgent, and a refusal comes back as KEPT. A draft
 * takes three calls in order, opening, filling in and saving; the later ones answer with ok false
 * when no suitable form is open.
 */
import { watch } from 'vue';

import { TRADE_KIND_LABELS, toFieldText } from '@/api/sales/trade-rules';
import type { TradeFieldSchema } from '@/api/sales/trade-rules';
import { dropForAgent, useAgentSurface } from '@/records/page-bridge';
import type {
  AgentFieldType,
  EntityCandidate,
  EntityRefSelection,
  SurfaceCommandResult,
  SurfaceSaveResult,
} from '@/records/page-bridge';
import { matchesKeyword } from '@/shared/search-text';

import { TRADE_KINDS } from './trade-kinds';
import type { TradeCondition } from './trade-query';
import type { TradePage } from './use-trade-page';

const CONDITIONS: readonly TradeCondition[] = [
  'keyword',
  'status',
  'customerId',
  'issueStatus',
  'availability',
];
/**
 * Limits only what is reported: of 12 matches 8 are returned, and the answer is still AMBIGUOUS.
 */
const MOST_CANDIDATES = 8;

/** Lets the assistant search the list and fill in, save and link new drafts. */
export function useTradeSurface(page: TradePage) {
  const { canCreate, createNotice, drawer, kind, list, options, work } = page;
  const { dirty, editable, fault, form, isFixed, mode, open, optionsOf, reservation, schema } =
    drawer;
  const { filters } = list;
  const { path } = TRADE_KINDS[kind];
  const label = TRADE_KIND_LABELS[kind];
  const KEPT: SurfaceCommandResult = { message: `用户保留当前未保存的${label}输入`, ok: false };

  const surface = useAgentSurface({
    applyQueryFilter,
    fillFormDraft,
    // Reads the refs on every call and hands out copies of the filters and the form, so writing to
    // a snapshot does not change the page.
    getState: () => ({
      availableToolbarActions: ['REFRESH', ...(canCreate() ? ['OPEN_CREATE_DRAWER'] : [])],
      dirtyDraft: dirty.value,
      drawerOpen: open.value,
      fieldMeta: schema.map((field) => ({
        key: field.key,
        label: field.label,
        readonly: isFixed(field),
        required: field.required,
        type: fieldType(field),
      })),
      filterFields: { ...filters },
      formFields: open.value ? { ...form } : {},
      formMode: open.value ? mode.value : 'none',
      validationErrors: faults(),
    }),
    // Busy while any of the four is under way. Callers wait for false before they rely on the list
    // or the form.
    isBusy: () =>
      [work.busy, list.loading, options.loading, reservation.reserving].some(({ value }) => value),
    module: 'sales',
    routePath: path,
    saveNewDraftRecord,
    selectEntityRef,
    surfaceId: `sales.${kind}`,
    triggerToolbar,
  });
  // The marks on fields the assistant has filled belong to one form, so they go when the drawer
  // opens, closes or changes its mode.
  watch([open, mode], surface.clearAgentTouched);

  return surface;

  // The drawer has one fault text for the whole form, hence the single key instead of one per
  // field.
  function faults(): Record<string, string> {
    return fault.value ? { form: fault.value } : {};
  }

  // Runs the step only after the page's work has been given up and reset. Callers read false as
  // the user having kept the input.
  function dropping(step: () => unknown): Promise<boolean> {
    return dropForAgent(surface.surfaceId, work, () => {
      work.reset();
      return step();
    });
  }

  async function applyQueryFilter(wanted: Record<string, unknown>): Promise<SurfaceCommandResult> {
    const searched = await dropping(() => {
      for (const key of CONDITIONS) {
        const value = wanted[key];
        // A key that is missing or not a string leaves its condition as it was, while an empty
        // string clears it.
        if (typeof value === 'string') filters[key] = value.slice(0, 160);
      }
      return list.search();
    });
    return searched ? { message: `已应用${label}查询条件`, ok: true } : KEPT;
  }

  async function triggerToolbar(action: string): Promise<SurfaceCommandResult> {
    if (action === 'OPEN_CREATE_DRAWER') {
      if (!canCreate()) {
        return { message: createNotice.value || '当前账号暂不能新增此项记录。', ok: false };
      }
      if (!(await dropping(() => drawer.startNew()))) return KEPT;
      // That the step ran does not prove that the drawer opened, so its state is read again.
      return open.value && mode.value === 'create'
        ? { message: `已打开新增${label}抽屉`, ok: true }
        : { message: `新增${label}抽屉未能打开`, ok: false };
    }
    if (action === 'REFRESH') {
      // Does not wait for the list: the answer says that the refresh has begun, and isBusy covers
      // the loading.
      const refreshed = await dropping(() => void list.refresh());
      return refreshed ? { message: `已刷新${label}列表`, ok: true } : KEPT;
    }
    return { message: `不支持的工具栏动作 ${action}`, ok: false };
  }

  function fillFormDraft(values: Record<string, unknown>): SurfaceCommandResult {
    // Undefined values and fixed fields are skipped and missing from highlightedKeys, so a caller
    // can tell what was really written.
    if (!editable.value) return { message: `请先打开${label}编辑抽屉`, ok: false };
    // In the order of the form: a contract comes before the instalment that belongs to it.
    const written = schema.filter((field) => values[field.key] !== undefined && !isFixed(field));
    for (const { key } of written) drawer.set(key, toFieldText(values[key]));
    const highlightedKeys = written.map(({ key }) => key);
    // A fault does not undo anything: the values stay in the form, and the keys are reported along
    // with it.
    return fault.value
      ? { highlightedKeys, message: fault.value, ok: false, validationErrors: faults() }
      : { highlightedKeys, message: `已填入${label}草稿字段`, ok: true };
  }

  // Any selector but contractId counts as the customer. The choice goes into the open form, or
  // into the list's customer condition when nothing is editable.
  function selectEntityRef(
    selector: string,
    keyword: string,
    targetId?: string,
  ): EntityRefSelection {
    const byContract = selector === 'contractId';
    const key = byContract ? 'contractId' : 'customerId';
    const missing: EntityRefSelection = {
      message: byContract ? `未找到关联交易合同：${keyword}` : `未找到有权客户：${keyword}`,
      status: 'NOT_FOUND',
    };
    const field = schema.find((known) => known.key === key && !isFixed(known));
    // Products have no customer condition, so for them a customer cannot be chosen for the list.
    const asksQuery = !byContract && !editable.value && kind !== 'products';
    if (!asksQuery && !(editable.value && field)) return missing;

    const candidates: EntityCandidate[] =
      editable.value && field
        ? optionsOf(field)
            .filter(({ unlisted, value }) => value && !unlisted)
            .map(({ label: name, value }) => ({ id: value, label: name }))
        : options.options.value.customers.map(({ id, name }) => ({ id, label: name }));
    // A targetId outweighs the keyword and must match exactly. Otherwise a label such as "A · B"
    // is compared as "A B".
    const found = candidates.filter((candidate) =>
      targetId
        ? candidate.id === targetId
        : matchesKeyword([candidate.label.replace(' · ', ' ')], keyword),
    );
    const [selected] = found;
    if (!selected) return missing;
    // Several matches select nothing; the caller has to come back with one candidate's id as
    // targetId.
    if (found.length > 1) {
      return { candidates: found.slice(0, MOST_CANDIDATES), status: 'AMBIGUOUS' };
    }
    if (editable.value) drawer.set(key, selected.id);
    else filters.customerId = selected.id;
    return { selected, status: 'SELECTED' };
  }

  async function saveNewDraftRecord(): Promise<SurfaceSaveResult> {
    // Saves new drafts only; an existing record that is open for editing is refused.
    if (!open.value || mode.value !== 'create')
      return { error: `当前未处于新建${label}草稿状态`, ok: false };
    if (fault.value) return { error: fault.value, ok: false, validationErrors: faults() };
    const saved = await drawer.save();
    if (!saved)
      return { error: work.failure.value || '资料未保存，请刷新核对后再操作。', ok: false };
    return {
      domain: 'sales',
      entityType: kind,
      ok: true,
      recordId: saved.id,
      summary: `已新建${label}草稿`,
      targetRoute: path,
      withdrawable: false,
    };
  }
}

function fieldType({ type }: TradeFieldSchema): AgentFieldType | undefined {
  return type === 'datetime-local' ? 'datetime' : type;
}
