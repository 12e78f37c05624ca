/*
 * Reads, edits and creates one record of a kind, on top of `useRecordDrawer`, which holds the
 * form, the mode and the open record. Opening a record loads the choices that belong to its
 * customer and contract, and `set` keeps dependent fields in step as these change, so inputs
 * should be changed through it rather than in the form directly. For payments and invoices
 * customer and currency are derived from the contract, for other kinds they are fields of the
 * form. `save` goes by `fault`, and picks creating or updating by whether a record is open.
 */
import { computed, watch } from 'vue';

import {
  findScanFault,
  OPEN_OPPORTUNITY_NEEDED,
  validateTradeForm,
} from '@/api/sales/trade-form-rules';
import {
  getTradeRecordApi,
  queryTradeRecordsApi,
  reserveTradeNumberApi,
  updateTradeRecordApi,
} from '@/api/sales/trade-records';
import type { BusinessRecord, BusinessRecordKind } from '@/api/sales/trade-records';
import { TRADE_FIELD_SCHEMAS, TRADE_KIND_LABELS, toFieldText } from '@/api/sales/trade-rules';
import type { TradeFieldSchema } from '@/api/sales/trade-rules';
import { TOOK_EFFECT } from '@/records/desktop/use-page-work';
import type { PageWork, Reread } from '@/records/desktop/use-page-work';
import { useNumberReservation } from '@/records/desktop/use-number-reservation';
import { useRecordDrawer } from '@/records/desktop/use-record-drawer';
import { offerToMoveEvent } from '@/records/sales/visit-event';
import { formatAmount } from '@/shared/money';
import { formatSalesDateTime } from '@/shared/shanghai-time';

import { createAmountOffer } from './payment-plans';
import { createTradeRecord, holds } from './trade-creation';
import {
  contractLabel,
  fieldOptions,
  filledForm,
  contractLinesOf,
  mergedLines,
  writtenFields,
} from './trade-form';
import type { FilledTradeForm, TradeForm } from './trade-form';
import { useLinkedChoices } from './use-linked-choices';
import type { TradeOptionsState } from './use-trade-options';

export type TradeDrawer = ReturnType<typeof useTradeDrawer>;

/** Chosen of the customer; another one's are none of the new customer's. */
const OF_CUSTOMER = ['contactId', 'invoiceProfileId', 'opportunityId', 'primaryContactId'];
const OF_CONTRACT = ['paymentPlanId', 'paymentReceiptId'];

/** One record: read, edited, or filled in anew. */
export function useTradeDrawer(context: {
  canMaintain: () => boolean;
  kind: BusinessRecordKind;
  options: TradeOptionsState;
  work: PageWork;
}) {
  const { canMaintain, kind, options, work } = context;
  const schema = TRADE_FIELD_SCHEMAS[kind];
  const numberKey = kind === 'products' ? 'code' : 'number';
  const numberLabel = schema.find(({ key }) => key === numberKey)?.label ?? '编号';
  // A visit's contract hangs on its customer. For payments and invoices it is the other way round,
  // and emptying the contract here would undo the very choice that changed the customer.
  const ofCustomer = kind === 'visits' ? [...OF_CUSTOMER, 'contractId'] : OF_CUSTOMER;
  const choices = useLinkedChoices(work.failure);

  const drawer = useRecordDrawer<BusinessRecord, FilledTradeForm>({
    // Reading is open to whoever gets the record; editing needs the right of the user as well as
    // `EDIT` among the actions of the record.
    allows: ({ actions }, edit) => !edit || (canMaintain() && actions.includes('EDIT')),
    emptyForm: () => formOf(),
    findSame,
    formOf,
    idOf: ({ id }) => id,
    labels: {
      ...Object.fromEntries(
        schema.filter(({ type }) => type !== 'select').map(({ key, label }) => [key, label]),
      ),
      lines: '产品明细',
    },
    onOpened: (opened) => opened === 'create' && reservation.reserve(),
    read: (id) => getTradeRecordApi(kind, id),
    versionOf: ({ data }) => toFieldText(data.updatedAt),
    work,
  });
  const { editable, mode, open, record } = drawer;
  /** All but the lines of a contract are texts. */
  const form = drawer.form as object as TradeForm;
  const lines = computed({
    get: () => drawer.form.lines,
    set: (next) => (drawer.form.lines = next),
  });
  const missing = `暂未生成${numberLabel}，请手工填写；管理员可检查编号规则。`;
  const reservation = useNumberReservation({
    hints: {
      disabled: missing,
      failed: missing,
      loading: `正在生成${numberLabel}…`,
      reserved: `已生成${numberLabel}，可保留使用或按业务需要修改。`,
    },
    reserve: () => reserveTradeNumberApi(kind),
    // A number typed meanwhile stays.
    take: (number) => form[numberKey]?.trim() || drawer.fill({ [numberKey]: number }),
  });

  // `clear` makes a new one, so that nothing it keeps passes from one record to the next.
  let offerAmount = createAmountOffer();

  const creating = computed(() => open.value && mode.value === 'create');
  /** Of an approved contract only the opportunity can still be named. */
  const settled = computed(() => kind === 'contracts' && record.value?.data.status === 'APPROVED');
  // The order matters: a record that is only read has no fault, and an approved contract is asked
  // for its opportunity alone, since its other fields can't be corrected any more.
  const fault = computed(() => {
    if (!editable.value) return '';
    if (settled.value) return form.opportunityId ? '' : OPEN_OPPORTUNITY_NEEDED;
    return validateTradeForm(kind, form, lines.value);
  });
  /** What is refused as things stand; a scan may be checked meanwhile. */
  const scanNote = computed(() => {
    const contract = options.contractOf(form.contractId);
    const { paymentsWaitForScan } = options.options.value;
    return contract && findScanFault(kind, contract.data.complianceStatus, paymentsWaitForScan);
  });
  const customerId = computed(() => linked('customerId'));
  const currency = computed(() => linked('currency'));

  // Yields false while closed, an empty text for a new record and the id for a stored one. So the
  // choices are read on opening and on a change of record, but not when the same record is merely
  // read again.
  watch(() => open.value && (record.value?.id ?? ''), readChoices);

  return {
    ...drawer,
    choices,
    clear,
    creating,
    currency,
    customerId,
    fault,
    form,
    isAmount,
    isFixed,
    lines,
    numberKey,
    optionsOf,
    reread,
    reservation,
    save,
    scanNote,
    schema,
    set,
    settled,
    textOf,
  };

  /** Payments and invoices take customer and currency from their contract. */
  function linked(key: 'currency' | 'customerId'): string {
    if (kind !== 'payments' && kind !== 'invoices') return form[key] ?? '';
    const contract = options.contractOf(form.contractId);
    // The contract chosen now goes before the stored record, which serves only when the contract
    // isn't among the options.
    return toFieldText((contract ?? record.value)?.data[key]);
  }

  function formOf(of?: BusinessRecord): FilledTradeForm {
    return { ...filledForm(kind, of), lines: contractLinesOf(of) };
  }

  function isFixed({ immutable, key }: TradeFieldSchema): boolean {
    // Nothing is fixed while creating. Afterwards immutable fields are, and on an approved
    // contract all but `opportunityId`.
    return !creating.value && (immutable || (settled.value && key !== 'opportunityId'));
  }

  function isAmount({ key }: TradeFieldSchema): boolean {
    return key === 'amount' || key === 'standardPrice';
  }

  function optionsOf(field: TradeFieldSchema) {
    return fieldOptions(field, form, {
      creating: creating.value,
      customer: choices.customer.value,
      kind,
      options: options.options.value,
      plans: choices.plans.value,
      settled: editable.value && settled.value,
    });
  }

  /** Of an amount; where the currency is a field of its own, it stands there. */
  function unit(): string {
    return schema.some(({ key }) => key === 'currency') ? '' : currency.value;
  }

  /** A field as it is read. */
  function textOf(field: TradeFieldSchema): string {
    const { key, type } = field;
    const value = form[key] ?? '';
    if (type === 'datetime-local') return formatSalesDateTime(toFieldText(record.value?.data[key]));
    // An empty amount stays empty instead of showing a lone currency, and an empty unit leaves no
    // trailing space.
    if (isAmount(field)) return value && [formatAmount(value), unit()].filter(Boolean).join(' ');
    if (type !== 'select' || !value) return value;
    // An unlisted option only stands in for the value, so better sources of its name are tried
    // first: the contract read by itself, then the names that came with the record.
    const known = optionsOf(field).find((option) => option.value === value && !option.unlisted);
    if (known) return known.label;
    const { value: contract } = choices.contract;
    if (contract?.id === value) return contractLabel(contract);
    if (choices.loading.value) return '正在加载…';
    // Who approves it, or had the customer before, is offered none of the customer's choices.
    const told = {
      contactId: record.value?.contactName,
      contractId: record.value?.contractNumber,
      customerId: record.value?.customerName,
      invoiceProfileId: record.value?.data.invoiceTitle,
      opportunityId: record.value?.opportunityName,
      paymentReceiptId: record.value?.paymentNumber,
      primaryContactId: record.value?.contactName,
    };
    return toFieldText(told[key as keyof typeof told]) || '名称暂不可用';
  }

  function clear() {
    drawer.clear();
    reservation.clear();
    choices.clear();
    offerAmount = createAmountOffer();
  }

  /** What the record that is open now is linked to, by name */
  function readChoices(opened: false | string) {
    // Compared with false exactly, because the empty text of a new record is falsy too and must go
    // on.
    if (opened === false) return;
    void choices.readCustomer(customerId.value);
    const { contractId } = form;
    // An empty id sends no request and just empties the instalments of the contract before.
    if (kind === 'payments') void choices.readPlans(contractId ?? '');
    // Contracts among the options already have their name there; only others are read one by one.
    if (contractId && !options.contractOf(contractId)) void choices.readContract(contractId);
  }

  /** Fields that hang on the changed one are emptied with it, before anything else is filled in. */
  function set(key: string, value: string) {
    // Choosing the same value again must not empty the fields that depend on it.
    if (form[key] === value) return;
    // Taken before the form changes: `customerId` is computed from it and would already show the
    // new customer.
    const customerBefore = customerId.value;
    form[key] = value;
    if (key === 'contractId') {
      // Comes before the amount is offered. With `paymentPlanId` emptied on a new payment, no
      // instalment is found below, and the amount isn't taken from one of the former contract.
      empty(OF_CONTRACT);
      if (kind === 'payments') void choices.readPlans(value);
    }
    const instalmentChanged = key === 'contractId' || key === 'paymentPlanId';
    if (kind === 'payments' && creating.value && instalmentChanged) {
      const plan = choices.plans.value.find(({ id }) => id === form.paymentPlanId);
      form.amount = offerAmount(form.amount ?? '', plan);
    }
    // Going from one contract to another of the same customer ends here, so the contact and the
    // invoice profile stay.
    if (customerId.value === customerBefore) return;
    empty(ofCustomer);
    void choices.readCustomer(customerId.value);
  }

  function empty(keys: readonly string[]) {
    // Stored records keep their links, and keys that this kind doesn't have are not added to the
    // form.
    for (const key of keys) if (creating.value && key in form) form[key] = '';
  }

  /** New records have no request id: whether one arrived shows among those of its number. */
  async function findSame(typed: FilledTradeForm): ReturnType<Reread> {
    const number = toFieldText(typed[numberKey]).trim();
    const { items } = await queryTradeRecordsApi(kind, { keyword: number }, 1, 20);
    // The keyword only narrows the search; a record counts as the same only if its number is
    // exactly equal.
    const same = items.find(({ data }) => data[numberKey] === number);
    if (!same) return undefined;
    const isOwn =
      // Held back for this very record
      number === reservation.reserved.value ||
      holds(same.data, writtenFields(kind, form, typed.lines));
    return isOwn
      ? TOOK_EFFECT
      : `已有${numberLabel}为“${number}”的${TRADE_KIND_LABELS[kind]}，请先核对是否已经建立。`;
  }

  async function reread(): ReturnType<Reread> {
    // The typed lines are kept aside before the drawer rereads, since the form may be filled anew
    // by it.
    const [before, typed] = [record.value, lines.value];
    const changed = await drawer.reread();
    if (before && before.id === record.value?.id) {
      // Three states go into the merge: the lines as first read, as typed, and as stored now. If
      // another record is open by then, its lines are left alone.
      const [base, latest] = [before, record.value].map(contractLinesOf);
      lines.value = mergedLines(base ?? [], typed, latest ?? []);
    }
    return changed;
  }

  /** The record as saved, or nothing. */
  async function save(): Promise<BusinessRecord | undefined> {
    if (!editable.value || fault.value) return undefined;
    // Decides between update and creation, and keeps the old version and time at hand after the
    // drawer has taken the saved record.
    const before = record.value;
    const fields = writtenFields(kind, form, lines.value, before);
    const saved = await drawer.save(
      (): Promise<BusinessRecord> =>
        before
          ? updateTradeRecordApi(kind, before.id, fields, toFieldText(before.data.updatedAt))
          : createTradeRecord(kind, fields, reservation.reservationId.value),
      '资料已保存。',
    );
    // After a failed save this compares undefined with the old time and can come out true, which
    // is why the next line asks for `saved` too. New visits have no `before` and so no event to
    // move.
    const moved = before && saved?.answer.data.plannedAt !== before.data.plannedAt;
    if (saved && moved && kind === 'visits') void offerToMoveEvent(before.id);
    return saved?.answer;
  }
}
