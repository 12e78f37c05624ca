/*
 * Carries trade records into the texts of a form and back into the fields of a write. filledForm
 * and contractLinesOf fill the inputs, fieldOptions supplies the choices of a select, and
 * writtenFields builds what is sent. The field schemas of a kind decide which keys take part in
 * both directions, so reading and writing must treat a key alike. When others changed a contract
 * meanwhile, mergedLines joins their lines with the typed ones, using the lines the edit began
 * from.
 */
import type { PaymentPlanInstalment } from '@/api/sales/payment-plans';
import type { ContractLineForm } from '@/api/sales/trade-form-rules';
import type { ContractLine } from '@/api/sales/trade-record-fields';
import type {
  BusinessRecord,
  BusinessRecordKind,
  CustomerTradeOptions,
  TradeOptions,
} from '@/api/sales/trade-records';
import { TRADE_FIELD_SCHEMAS, toFieldText } from '@/api/sales/trade-rules';
import type { TradeFieldSchema, TradeOption } from '@/api/sales/trade-rules';
import { shanghaiToday } from '@/shared/date-range';
import { localInputToIso, toLocalDateTimeInput } from '@/shared/date-time-input';
import { sameContent } from '@/shared/same-content';

/** What the inputs show, by field key. */
export type TradeForm = Record<string, string>;

/** The same with the lines of a contract */
export interface FilledTradeForm {
  /**
   * The index signature has to admit arrays as well, since TypeScript requires `lines` to fit it.
   */
  [key: string]: ContractLineForm[] | string;
  lines: ContractLineForm[];
}

const DAY = 24 * 60 * 60 * 1000;
/**
 * Stands in the input for a precision that is not set, and is written back as null.
 */
const AUTO = 'AUTO';

/** What the inputs of a record show, or those of a new one. */
export function filledForm(kind: BusinessRecordKind, record?: BusinessRecord): TradeForm {
  // Defaults serve new records only; an empty field of an existing one stays empty instead of
  // being filled by an edit.
  const defaults = record ? {} : newRecordDefaults();
  return Object.fromEntries(
    TRADE_FIELD_SCHEMAS[kind].map(({ key, type }) => {
      const value = record?.data[key];
      if (!record) return [key, defaults[key] ?? ''];
      if (key === 'quantityPrecision') return [key, toFieldText(value) || AUTO];
      return [
        key,
        type === 'datetime-local' ? toLocalDateTimeInput(toFieldText(value)) : toFieldText(value),
      ];
    }),
  );
}

/**
 * One set serves all kinds, as filledForm picks only the keys in the schema of the kind at hand. A
 * visit is planned 24 hours from now.
 */
function newRecordDefaults(): TradeForm {
  const today = shanghaiToday();
  return {
    applicationDate: today,
    currency: 'CNY',
    invoiceType: 'VAT_GENERAL',
    method: 'PHONE',
    orderDate: today,
    paymentDate: today,
    plannedAt: toLocalDateTimeInput(new Date(Date.now() + DAY)),
    quantityPrecision: AUTO,
    standardPrice: '0.00',
    unitName: '项',
    validFrom: today,
  };
}

export function contractLinesOf(record: BusinessRecord | undefined): ContractLineForm[] {
  const lines = record?.data.lines;
  if (!Array.isArray(lines)) return [];
  // A missing discount becomes 0 and a missing precision 4, but a precision of 0 is kept because
  // `??` replaces only null and undefined.
  return (lines as ContractLine[]).map(
    ({ discountRate, name, productId, productName, quantity, quantityPrecision, unitPrice }) => ({
      currency: toFieldText(record?.data.currency),
      discountRate: toFieldText(discountRate) || '0',
      productId: toFieldText(productId),
      productName: productName ?? name ?? '',
      quantity: toFieldText(quantity),
      quantityPrecision: quantityPrecision ?? 4,
      unitPrice: toFieldText(unitPrice),
    }),
  );
}

/** What is kept with a product that is put on a contract, to tell when it no longer goes with that */
export const offerOf = ({ data }: BusinessRecord<'products'>) => ({
  currency: data.currency,
  validFrom: data.validFrom,
  validTo: data.validTo,
});

/** The lines as others left them, with what was typed into each since `base`. */
export function mergedLines(
  base: readonly ContractLineForm[],
  typed: readonly ContractLineForm[],
  latest: readonly ContractLineForm[],
): ContractLineForm[] {
  // Lines are matched by product, and the first match counts, so a product is expected once in a
  // list.
  const lineIn = (lines: readonly ContractLineForm[], { productId }: ContractLineForm) =>
    lines.find((line) => line.productId === productId);
  const stored = latest.flatMap((line): ContractLineForm | [] => {
    const [before, own] = [lineIn(base, line), lineIn(typed, line)];
    // A line missing from the typed ones was taken out here if the base had it, and is dropped; if
    // not, somebody else added it, and it stays.
    if (!own) return before ? [] : line;
    // Only values that differ from the base are laid over the latest line. With discount 5 typed
    // here and quantity 10 stored by others, the result has both. Without a base line all typed
    // values count as changes.
    const changes = Object.entries(own).filter(
      ([key, value]) => value !== before?.[key as keyof ContractLineForm],
    );
    return { ...line, ...Object.fromEntries(changes) };
  });
  // Typed lines that the latest list lacks are kept if they are new or were changed here. An
  // untouched one was taken out by others and stays out.
  const others = typed.filter(
    (line) => !lineIn(latest, line) && !sameContent(line, lineIn(base, line)),
  );
  return [...stored, ...others];
}

/** The fields of a create, or with the record those of its change. */
export function writtenFields(
  kind: BusinessRecordKind,
  form: TradeForm,
  lines: readonly ContractLineForm[],
  record?: BusinessRecord,
): Record<string, unknown> {
  // A change leaves out immutable fields, which only a create may set.
  const written = TRADE_FIELD_SCHEMAS[kind].filter(({ immutable }) => !record || !immutable);
  const fields: Record<string, unknown> = Object.fromEntries(
    written.map((field) => [field.key, writtenValue(field, form[field.key] ?? '', record)]),
  );
  if (kind !== 'contracts') return fields;
  // Name, currency and precision serve the form alone and are not sent with a line.
  const sent = lines.map(({ discountRate, productId, quantity, unitPrice }) => ({
    discountRate,
    productId,
    quantity,
    unitPrice,
  }));
  return { ...fields, lines: sent };
}

function writtenValue({ key, type }: TradeFieldSchema, typed: string, record?: BusinessRecord) {
  const text = typed.trim();
  if (type === 'datetime-local') {
    // The input knows no seconds: a time that nobody touched goes back as it came.
    const stored = record?.data[key];
    // A stored time with 30 seconds shows without them, so converting the untouched input would
    // lose them. Comparing it with the stored time in input form tells whether it was edited.
    return stored && text === toLocalDateTimeInput(toFieldText(stored))
      ? stored
      : localInputToIso(text);
  }
  // The text 0 is a real precision and becomes the number 0; only AUTO and an empty input become
  // null.
  if (key === 'quantityPrecision') return text === AUTO || !text ? null : Number(text);
  if (key === 'currency') return text.toUpperCase() || null;
  return text || null;
}

interface FieldOption extends TradeOption {
  /** Only shown because it is what the record holds. */
  unlisted?: boolean;
}

/** The options of a select. A chosen one stays in view, also when it could not be chosen anew. */
export function fieldOptions(
  { key, options, required }: TradeFieldSchema,
  form: TradeForm,
  known: {
    /**
     * Limits the customers to those for whom a record may be created.
     */
    creating: boolean;
    customer: CustomerTradeOptions | undefined;
    kind: BusinessRecordKind;
    options: TradeOptions;
    plans: readonly PaymentPlanInstalment[];
    /** An approved contract, of which only the opportunity can still be named */
    settled: boolean;
  },
): FieldOption[] {
  // A schema with fixed options uses a copy of these; otherwise the list starts with an empty
  // choice and the linked records follow.
  const offered: FieldOption[] = options
    ? [...options]
    : [{ label: required ? '请选择' : '不关联', value: '' }, ...linkedOptions(key, form, known)];
  const chosen = form[key] ?? '';
  // A linked contact that is no longer offered, for example, is added at the end as unlisted, so
  // the select still shows the value the form holds.
  return offered.some(({ value }) => value === chosen)
    ? offered
    : [...offered, { label: '当前关联（不可新选）', unlisted: true, value: chosen }];
}

function linkedOptions(
  key: string,
  form: TradeForm,
  { creating, customer, kind, options, plans, settled }: Parameters<typeof fieldOptions>[2],
): TradeOption[] {
  switch (key) {
    case 'contactId':
    case 'primaryContactId':
      return (customer?.contacts ?? []).map(({ displayName, id }) => option(id, displayName));
    case 'contractId':
      // A visit may go with a contract in any status as long as it is the chosen customer's; the
      // other kinds need an approved one.
      return options.contracts
        .filter(({ data }) =>
          kind === 'visits' ? data.customerId === form.customerId : data.status === 'APPROVED',
        )
        .map((contract) => option(contract.id, contractLabel(contract)));
    case 'customerId':
      return options.customers
        .filter(({ canCreate }) => !creating || canCreate)
        .map(({ id, name }) => option(id, name));
    case 'invoiceProfileId':
      return (customer?.profiles ?? []).map(({ id, invoiceTitle }) => option(id, invoiceTitle));
    case 'opportunityId':
      // Ended opportunities are left out only for a settled contract.
      return (customer?.opportunities ?? [])
        .filter(({ ended }) => !settled || !ended)
        .map(({ id, name }) => option(id, name));
    case 'paymentPlanId':
      return plans
        .filter(({ status }) => status !== 'VOIDED')
        .map(({ dueDate, id, plannedAmount, sequenceNumber }) =>
          option(id, `第${sequenceNumber}期 · ${plannedAmount} · ${dueDate}`),
        );
    case 'paymentReceiptId':
      // Depends on the contract chosen in the form, so the list changes with that choice.
      return (customer?.payments ?? [])
        .filter(({ data }) => data.contractId === form.contractId)
        .map(({ amountText, data, id }) =>
          option(id, `${data.number} · ${toFieldText(amountText)} ${data.currency}`),
        );
    default:
      return [];
  }
}

export const contractLabel = ({ data }: BusinessRecord<'contracts'>): string =>
  `${data.number} · ${data.name}`;

const option = (value: string, label: string): TradeOption => ({ label, value });
