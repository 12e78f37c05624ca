import { computed, reactive, ref, shallowRef } from 'vue';

import { describeRecordWriteFailure } from '@/api/record-failure';
import type { ContractLineForm } from '@/api/sales/trade-form-rules';
import { validateTradeForm } from '@/api/sales/trade-form-rules';
import {
  createTradeRecordApi,
  getTradeRecordApi,
  reserveTradeNumberApi,
  updateTradeRecordApi,
} from '@/api/sales/trade-records';
import type { BusinessRecord, BusinessRecordKind } from '@/api/sales/trade-records';
import { TRADE_FIELD_SCHEMAS, toFieldText } from '@/api/sales/trade-records-ui';
import type { TradeFieldSchema } from '@/api/sales/trade-records-ui';
import { keepTyped } from '@/records/keep-typed';
import { formatSalesDateTime } from '@/shared/shanghai-time';
import type { PageWork } from '@/records/use-page-work';

import { openFresh } from './open-fresh';
import { contractLabel, fieldOptions, filledForm, filledLines, writtenFields } from './trade-form';
import type { TradeForm } from './trade-form';
import { useLinkedChoices } from './use-linked-choices';
import type { TradeOptionsState } from './use-trade-options';
import type { TradeWriter } from './use-trade-writer';

export type TradeDrawer = ReturnType<typeof useTradeDrawer>;
type NumberState = 'idle' | 'loading' | 'ready' | 'unavailable';

/** Chosen of the customer; another one's are none of the new customer's. */
const OF_CUSTOMER = ['contactId', 'invoiceProfileId', 'opportunityId', 'primaryContactId'];
const OF_CONTRACT = ['paymentPlanId', 'paymentReceiptId'];

/** One record: read, edited, or filled in anew. */
export function useTradeDrawer(context: {
  canCreate: () => boolean;
  canMaintain: () => boolean;
  kind: BusinessRecordKind;
  options: TradeOptionsState;
  work: PageWork;
  writer: TradeWriter;
}) {
  const { canCreate, canMaintain, kind, options, work, writer } = context;
  const schema = TRADE_FIELD_SCHEMAS[kind];
  const numberKey = kind === 'products' ? 'code' : 'number';
  const ofCustomer = kind === 'visits' ? [...OF_CUSTOMER, 'contractId'] : OF_CUSTOMER;

  const mode = ref<'create' | 'edit' | 'none' | 'view'>('none');
  const record = shallowRef<BusinessRecord>();
  const form = reactive<TradeForm>({});
  const lines = ref<ContractLineForm[]>([]);
  const numberState = ref<NumberState>('idle');
  const choices = useLinkedChoices(work.failure);
  const saved = ref('');
  let reservationId = '';

  const open = computed(() => mode.value !== 'none');
  const creating = computed(() => mode.value === 'create');
  const editing = computed(() => creating.value || mode.value === 'edit');
  const typed = computed(() => JSON.stringify([form, lines.value]));
  const dirty = computed(() => editing.value && typed.value !== saved.value);
  const fault = computed(() => (editing.value ? validateTradeForm(kind, form, lines.value) : ''));
  const customerId = computed(() => linked('customerId'));
  const currency = computed(() => linked('currency'));

  return {
    choices,
    clear,
    create,
    creating,
    currency,
    customerId,
    dirty,
    editing,
    fault,
    form,
    isFixed,
    lines,
    mode,
    numberKey,
    numberState,
    open,
    optionsOf,
    record,
    reread,
    save,
    schema,
    set,
    show,
    textOf,
  };

  /** Payments and invoices take customer and currency from their contract. */
  function linked(key: 'currency' | 'customerId'): string {
    if (kind !== 'payments' && kind !== 'invoices') return form[key] ?? '';
    const contract = options.contractOf(form.contractId);
    return toFieldText((contract ?? record.value)?.data[key]);
  }

  function isFixed({ immutable }: TradeFieldSchema): boolean {
    return immutable && !creating.value;
  }

  function optionsOf(field: TradeFieldSchema) {
    return fieldOptions(field, form, {
      creating: creating.value,
      customer: choices.customer.value,
      kind,
      options: options.options.value,
      plans: choices.plans.value,
    });
  }

  /** A field as it is read. */
  function textOf(field: TradeFieldSchema): string {
    const { key, type } = field;
    const value = form[key] ?? '';
    if (type === 'datetime-local') return formatSalesDateTime(toFieldText(record.value?.data[key]));
    if (type !== 'select' || !value) return value;
    const known = optionsOf(field).find((option) => option.value === value && !option.unlisted);
    if (known) return known.label;
    const { value: contract } = choices.contract;
    if (contract?.id === value) return contractLabel(contract);
    return choices.loading.value ? '正在加载…' : '名称暂不可用';
  }

  function clear() {
    mode.value = 'none';
    record.value = undefined;
    numberState.value = 'idle';
    reservationId = '';
    choices.clear();
    fill({}, []);
  }

  function fill(next: TradeForm, nextLines: ContractLineForm[]) {
    for (const key of Object.keys(form)) delete form[key];
    Object.assign(form, next);
    lines.value = nextLines;
    saved.value = typed.value;
  }

  function hold(next: BusinessRecord | undefined, nextMode: 'create' | 'edit' | 'view') {
    record.value = next;
    mode.value = nextMode;
    fill(filledForm(kind, next), filledLines(next));
    void choices.readCustomer(customerId.value);
    const { contractId } = form;
    if (kind === 'payments') void choices.readPlans(contractId ?? '');
    if (contractId && !options.contractOf(contractId)) void choices.readContract(contractId);
  }

  function show(row: BusinessRecord, edit: boolean): Promise<void> {
    return openFresh(work, kind, row, (fresh) => {
      const editable = canMaintain() && fresh.actions.includes('EDIT');
      if (edit && !editable) throw new Error('No longer to be edited');
      hold(fresh, edit ? 'edit' : 'view');
    });
  }

  function create(): Promise<void> {
    return work.guarded(async () => {
      if (!canCreate() || work.busy.value || work.blocked.value) return;
      work.reset();
      work.report('');
      if (!(await work.panelsReady())) return;
      hold(undefined, 'create');
      void reserveNumber();
    });
  }

  /** A number typed meanwhile stays; the reservation goes along in any case. */
  async function reserveNumber() {
    const isCurrent = work.isCurrent();
    numberState.value = 'loading';
    try {
      const reserved = await reserveTradeNumberApi(kind);
      if (!isCurrent()) return;
      const { enabled, number } = reserved;
      if (!enabled || !number || !reserved.reservationId) {
        numberState.value = 'unavailable';
        return;
      }
      const untouched = !dirty.value;
      reservationId = reserved.reservationId;
      if (!form[numberKey]?.trim()) form[numberKey] = number;
      if (untouched) saved.value = typed.value;
      numberState.value = 'ready';
    } catch (error) {
      if (!isCurrent()) return;
      numberState.value = 'unavailable';
      work.report(describeRecordWriteFailure(error));
    }
  }

  /** Fields that hang on the changed one are emptied with it, before anything else is filled in. */
  function set(key: string, value: string) {
    if (form[key] === value) return;
    const customerBefore = customerId.value;
    form[key] = value;
    if (key === 'contractId') {
      empty(OF_CONTRACT);
      if (kind === 'payments') void choices.readPlans(value);
    }
    if (customerId.value === customerBefore) return;
    empty(ofCustomer);
    void choices.readCustomer(customerId.value);
  }

  function empty(keys: readonly string[]) {
    for (const key of keys) if (creating.value && key in form) form[key] = '';
  }

  /** Somebody else has changed the record that is being edited; what was typed stays. */
  async function reread(): Promise<string | undefined> {
    const before = record.value;
    if (!before || !editing.value) return undefined;
    const fresh = await getTradeRecordApi(kind, before.id);
    const same = fresh.data.updatedAt === before.data.updatedAt;
    if (same || record.value !== before) return undefined;
    const latest = filledForm(kind, fresh);
    const latestLines = filledLines(fresh);
    const linesTyped = JSON.stringify(lines.value) !== JSON.stringify(filledLines(before));
    const base = filledForm(kind, before);
    const labels = Object.fromEntries(
      schema.filter(({ type }) => type !== 'select').map(({ key, label }) => [key, label]),
    );
    record.value = fresh;
    const changed = keepTyped({ base, form, labels, latest });
    if (!linesTyped) lines.value = latestLines;
    saved.value = JSON.stringify([latest, latestLines]);
    return changed;
  }

  /** The record as saved, or nothing. */
  async function save(): Promise<BusinessRecord | undefined> {
    if (!editing.value || fault.value) return undefined;
    const before = record.value;
    const fields = writtenFields(kind, form, lines.value, before);
    return writer.run(
      (): Promise<BusinessRecord> =>
        before
          ? updateTradeRecordApi(kind, before.id, fields, before.data.updatedAt)
          : createTradeRecordApi(kind, fields, reservationId),
      '资料已保存。',
      (answer) => {
        // Custom fields are saved on their own: typed ones must stay in reach.
        if (!before || !work.sectionsHoldInput()) return false;
        hold(answer, 'edit');
        return true;
      },
    );
  }
}
