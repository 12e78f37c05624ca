/*
 * Turns what a user sent into the checked fields and amount of one record, or throws on the first
 * fault. `check` reduces the input to trimmed texts, builds contract lines from the catalogue or
 * from earlier lines, runs the form rules, and then hands over to the function of the kind, which
 * looks at customers, contracts, plans and other related records. It stores nothing itself; the
 * caller does that with the result. `expectScan` and `expectWithinContract` are also offered
 * separately, since they are repeated when a draft is submitted, and `tie` is the one function
 * here that changes a stored record.
 */
import {
  OPEN_OPPORTUNITY_NEEDED,
  findOfferFault,
  findScanFault,
  validateTradeForm,
} from '../../../src/api/sales/trade-form-rules';
import type { ContractLine, ContractLineWrite } from '../../../src/api/sales/trade-record-fields';
import type { BusinessRecordKind } from '../../../src/api/sales/trade-records';
import {
  TRADE_FIELD_SCHEMAS,
  VISIT_METHOD_LABELS,
  toFieldText,
} from '../../../src/api/sales/trade-rules';
import { GatewayError, invalid } from '../../core/error';
import { centsOf, groupedAmount, lineAmount, moneyText, sumOf } from '../../core/money';
import type { Gateway, GatewayUser } from '../../core/types';
import { namedContact } from '../customers/contact-book';
import { creatableFor } from '../customers/customer-options';
import { isOpen, opportunityBook } from '../opportunities/opportunity-book';
import { invoiceProfileBook } from './invoice-profile-book';
import { paymentPlanBook } from './payment-plan-book';
import { lineDecimalsOf } from './product-seed';
import type { AnyTrade, StoredTrade, TradeOf } from './stored-trade';
import { tradeBook } from './trade-book';

/** What a write sends; the immutable fields of a stored record come from the record. */
export type SentFields = Record<string, unknown> & { lines?: ContractLineWrite[] };

type Checked<Kind extends BusinessRecordKind> = Pick<StoredTrade<Kind>, 'amountText' | 'fields'>;

interface Write<Kind extends BusinessRecordKind> {
  lines: ContractLine[];
  /** The record that is changed; none for a new one */
  record?: TradeOf<Kind>;
  /**
   * The trimmed text of a field, or an empty string when the schema of the kind has no such key;
   * optional fields turn that into null with `|| null`.
   */
  text: (key: string) => string;
  user: GatewayUser;
}

/**
 * For faults of the form as a whole, which carry a message but no field, unlike those made with
 * `invalid`.
 */
const brokenRule = (message: string) => new GatewayError(400, { code: 'TRADE_RULE', message });

/** The rules of the kinds: of one record by itself, and towards those that it hangs on. */
export function tradeFields(gateway: Gateway) {
  const trade = gateway.part(tradeBook);

  // The mapped type ties each kind to its own fields, so a new kind doesn't compile until it has a
  // check here.
  const checks: {
    [Kind in BusinessRecordKind]: (write: Write<Kind>) => Checked<Kind>;
  } = { contracts, invoices, payments, products, visits };

  return { check, expectScan, expectWithinContract, tie };

  function check<Kind extends BusinessRecordKind>(
    kind: Kind,
    user: GatewayUser,
    sent: SentFields,
    record?: TradeOf<Kind>,
    /** Offered to the customer before: they hold, whatever the catalogue says by now. */
    quoted: readonly ContractLine[] = [],
  ): Checked<Kind> {
    const stored: Readonly<Record<string, unknown>> = { ...record?.fields };
    const schema = TRADE_FIELD_SCHEMAS[kind];
    // Only keys of the schema get through; whatever else was sent is dropped, apart from `lines`,
    // which are handled separately.
    const form = Object.fromEntries(
      schema.map(({ immutable, key }) => {
        // A changed value for an immutable field is ignored without a fault, because the stored
        // one is taken instead. For a new record there is nothing stored, and what was sent
        // counts.
        const value = immutable && record ? stored[key] : sent[key];
        return [key, toFieldText(value).trim()];
      }),
    );
    // Undefined for a new record and for the other kinds, since `find` also compares the kind.
    const contract = trade.find('contracts', record?.id);
    // Lines are built before the form rules run, because those need the product names and
    // precisions. A product that can't be chosen is therefore reported ahead of faults in other
    // fields.
    const lines =
      kind === 'contracts' ? linesOf(sent.lines ?? [], contract, form, user, quoted) : [];
    const fault = validateTradeForm(
      kind,
      form,
      lines.map((line) => ({
        ...line,
        productName: line.productName ?? '',
        quantityPrecision: line.quantityPrecision ?? undefined,
      })),
    );
    if (fault) throw brokenRule(fault);
    return checks[kind]({ lines, record, text: (key) => form[key] ?? '', user });
  }

  function products({ text }: Write<'products'>): Checked<'products'> {
    // Sent as text and stored as a number: `2` becomes 2, while an empty or different text becomes
    // null.
    const precision = text('quantityPrecision');
    // Going through cents gives the price one notation, used both as the field and as the record's
    // amount.
    const standardPrice = moneyText(centsOf(text('standardPrice')));
    return {
      amountText: standardPrice,
      fields: {
        code: text('code'),
        currency: text('currency').toUpperCase(),
        description: text('description') || null,
        name: text('name'),
        quantityPrecision: ['0', '2', '4'].includes(precision) ? Number(precision) : null,
        specification: text('specification') || null,
        standardPrice,
        unitName: text('unitName'),
        validFrom: text('validFrom'),
        validTo: text('validTo') || null,
      },
    };
  }

  function contracts({ lines, record, text, user }: Write<'contracts'>): Checked<'contracts'> {
    const customerId = text('customerId');
    // Asked only for a new contract; an edit goes on without asking again whether something may be
    // created for the customer.
    if (!record) creatableFor(gateway, customerId, user);
    // The total is added up from the line amounts computed here and never taken from the sender:
    // lines of 100.00 and 250.50 make 350.50. The scan status can't be sent either. It starts as
    // `NOT_APPLICABLE`, and `setStatus` makes it `PENDING_SCAN` on approval.
    return {
      amountText: moneyText(sumOf(lines.map((line) => line.lineAmount))),
      fields: {
        complianceStatus: record?.fields.complianceStatus ?? 'NOT_APPLICABLE',
        currency: text('currency').toUpperCase(),
        customerId,
        endDate: text('endDate') || null,
        lines,
        name: text('name'),
        number: text('number'),
        opportunityId: opportunityOf(customerId, text('opportunityId')),
        orderDate: text('orderDate'),
        primaryContactId: namedContact(gateway, customerId, {
          before: record?.fields.primaryContactId,
          field: 'primaryContactId',
          id: text('primaryContactId'),
        }),
        remark: text('remark') || null,
        startDate: text('startDate') || null,
      },
    };
  }

  /** With the product as it is now, or as the contract has known it all along. */
  function linesOf(
    sent: readonly ContractLineWrite[],
    contract: StoredTrade<'contracts'> | undefined,
    form: Readonly<Record<string, string>>,
    { tenantId }: GatewayUser,
    quoted: readonly ContractLine[],
  ): ContractLine[] {
    // A stored contract goes by its own lines, even when it has none; quoted lines count only
    // while there is no contract yet.
    const known = contract?.fields.lines ?? quoted;
    // Pairs each sent line with the earlier line for the same product and with the catalogue
    // entry. A product of another tenant is treated as if it didn't exist, so not even its name
    // gets into a message.
    const lines = sent.map((line) => {
      const { discountRate = '', productId = '', quantity = '', unitPrice = '' } = line;
      const product = trade.find('products', productId);
      return {
        before: known.find((other) => other.productId === productId),
        product: product?.tenantId === tenantId ? product : undefined,
        written: {
          discountRate,
          productId,
          quantity: quantity.trim(),
          unitPrice: unitPrice.trim(),
        },
      };
    });
    // Has to pass before the lines are put together, as the mapping below would accept a missing
    // or inactive product without complaint.
    expectOffered(lines, form, contract?.fields.currency);
    // Names, units and precision of an earlier line win over the catalogue, so renaming a product
    // leaves agreed contracts alone. Quantity, price and discount are those just written, and the
    // order follows the position sent, starting at 1.
    return lines.map(({ before, product, written }, nth) => ({
      ...written,
      displayOrder: nth + 1,
      id: before?.id ?? crypto.randomUUID(),
      lineAmount: lineAmount(written),
      productName: before?.productName ?? product?.fields.name,
      quantityPrecision: before?.quantityPrecision ?? (product ? lineDecimalsOf(product) : null),
      specification: (before ?? product?.fields)?.specification,
      unitName: before?.unitName ?? product?.fields.unitName ?? '',
    }));
  }

  /** What was agreed on holds, but no price is turned into another currency than it was `pricedIn`. */
  function expectOffered(
    lines: readonly {
      before?: ContractLine;
      product?: StoredTrade<'products'>;
      written: ContractLineWrite;
    }[],
    form: Readonly<Record<string, string>>,
    pricedIn: string | undefined,
  ): void {
    const offers = lines.flatMap(({ before, product, written }) => {
      // Carries no validity dates, so an agreed line stays usable after its product has expired or
      // been deactivated. `pricedIn` is undefined when the lines come from a quotation and not
      // from a stored contract.
      if (before) return [{ currency: pricedIn, productName: before.productName }];
      // A line without a product has no catalogue entry to be measured against.
      if (!written.productId) return [];
      // Catches missing products, those of another tenant and inactive ones together; the name is
      // told only when the product was found.
      if (product?.status !== 'ACTIVE') {
        const name = product ? `“${product.fields.name}”` : '所选产品';
        throw invalid({ lines: `${name}已不可选用，请重新选择。` });
      }
      const { currency, name: productName, validFrom, validTo } = product.fields;
      return [{ currency, productName, validFrom, validTo }];
    });
    const fault = findOfferFault(offers, form);
    if (fault) throw invalid({ lines: fault });
  }

  // Customer and currency come from the contract and not from the form, so a payment can't
  // disagree with the contract it belongs to.
  function payments({ record, text, user }: Write<'payments'>): Checked<'payments'> {
    const contract = contractFor(text('contractId'), user);
    const { customerId, currency } = contract.fields;
    expectScan('payments', contract);
    const paymentPlanId = text('paymentPlanId') || null;
    const plan = gateway
      .part(paymentPlanBook)
      .of(contract.id)
      .find(({ id }) => id === paymentPlanId);
    // A payment may keep a plan that was voided after it was chosen, but no payment can newly take
    // a voided one.
    const kept = record?.fields.paymentPlanId === paymentPlanId;
    if (paymentPlanId && (!plan || (plan.voided && !kept))) {
      throw invalid({ paymentPlanId: '回款计划不属于该合同或已停用。' });
    }
    const amount = moneyText(centsOf(text('amount')));
    // The record's own id is passed so that its stored amount isn't counted against its new one.
    expectWithinContract('payments', contract, amount, record?.id);
    return {
      amountText: amount,
      fields: {
        amount,
        contractId: contract.id,
        currency,
        customerId,
        number: text('number'),
        paymentDate: text('paymentDate'),
        paymentMethod: text('paymentMethod'),
        paymentPlanId,
        remark: text('remark') || null,
      },
    };
  }

  function invoices({ record, text, user }: Write<'invoices'>): Checked<'invoices'> {
    const contract = contractFor(text('contractId'), user);
    const { currency, customerId } = contract.fields;
    expectScan('invoices', contract);
    // Searched among the profiles of the contract's customer only. The title is written into the
    // invoice along with the id, so reading the invoice doesn't depend on looking the profile up
    // again.
    const profile = gateway
      .part(invoiceProfileBook)
      .of(customerId)
      .find(({ id }) => id === text('invoiceProfileId'));
    if (!profile) throw invalid({ invoiceProfileId: '开票抬头不属于该客户。' });
    const paymentReceiptId = text('paymentReceiptId') || null;
    const payment = trade.find('payments', paymentReceiptId);
    // Naming a payment is optional, but one that is named must be approved and belong to this same
    // contract.
    const paid = payment?.status === 'APPROVED' && payment.fields.contractId === contract.id;
    if (paymentReceiptId && !paid) {
      throw invalid({ paymentReceiptId: '请选择该合同已通过审批的回款。' });
    }
    const amount = moneyText(centsOf(text('amount')));
    expectWithinContract('invoices', contract, amount, record?.id);
    // Issue data always starts out empty here. That takes nothing from an issued invoice, since
    // `actionsOf` offers `EDIT` for invoices only as drafts and `ISSUE` only once approved.
    return {
      amountText: amount,
      fields: {
        amount,
        applicationDate: text('applicationDate'),
        contractId: contract.id,
        currency,
        customerId,
        invoiceProfileId: profile.id,
        invoiceTitle: profile.invoiceTitle,
        invoiceType: text('invoiceType'),
        issuedInvoiceNumber: null,
        issueStatus: 'NOT_ISSUED',
        number: text('number'),
        paymentReceiptId,
        recipientAddress: text('recipientAddress') || null,
        recipientName: text('recipientName') || null,
        recipientPhone: text('recipientPhone') || null,
        remark: text('remark') || null,
      },
    };
  }

  function visits({ record, text, user }: Write<'visits'>): Checked<'visits'> {
    const customerId = text('customerId');
    if (!record) creatableFor(gateway, customerId, user);
    const contractId = text('contractId') || null;
    // An unknown contract gives undefined, which differs from the customer's id, so it is refused
    // with the same message.
    if (contractId && trade.find('contracts', contractId)?.fields.customerId !== customerId) {
      throw invalid({ contractId: '合同不属于该客户。' });
    }
    // Checked here because `toISOString` below throws a `RangeError` on an invalid date. The time
    // is stored in UTC: 09:00 at +08:00 becomes 01:00.
    const plannedAt = Date.parse(text('plannedAt'));
    if (Number.isNaN(plannedAt)) throw invalid({ plannedAt: '请填写有效的计划时间。' });
    if (!Object.hasOwn(VISIT_METHOD_LABELS, text('method'))) {
      throw invalid({ method: '请选择回访方式。' });
    }
    return {
      amountText: null,
      fields: {
        contactId: namedContact(gateway, customerId, {
          before: record?.fields.contactId,
          field: 'contactId',
          id: text('contactId'),
        }),
        contractId,
        customerId,
        method: text('method'),
        number: text('number'),
        plannedAt: new Date(plannedAt).toISOString(),
        purpose: text('purpose'),
      },
    };
  }

  /** Names the opportunity of an approved contract, once: what has ended would be won no more. */
  function tie({ fields }: StoredTrade<'contracts'>, opportunityId: string): void {
    // Stricter than `opportunityOf`, which also accepts opportunities that have ended, as long as
    // they are the customer's.
    const open = gateway.part(opportunityBook).of(fields.customerId).filter(isOpen);
    if (!open.some(({ id }) => id === opportunityId)) {
      throw invalid({ opportunityId: OPEN_OPPORTUNITY_NEEDED });
    }
    // Writes straight into the stored contract and sets this field only; `updatedAt` and the
    // history stay as they are.
    fields.opportunityId = opportunityId;
  }

  function opportunityOf(customerId: string, opportunityId: string): null | string {
    if (!opportunityId) return null;
    const known = gateway.part(opportunityBook).of(customerId);
    if (known.some(({ id }) => id === opportunityId)) return opportunityId;
    throw invalid({ opportunityId: '商机不属于该客户。' });
  }

  /** The approved contract of a payment or an invoice. */
  function contractFor(contractId: string, user: GatewayUser): StoredTrade<'contracts'> {
    const contract = trade.find('contracts', contractId);
    // The tenant is compared separately because `answersFor` says yes to an administrator without
    // looking at the tenant of the contract.
    const own = contract?.tenantId === user.tenantId && trade.answersFor(contract, user);
    if (!own || contract.status !== 'APPROVED') {
      throw invalid({ contractId: '请选择本人负责且审批已通过的合同。' });
    }
    // Owning the contract isn't enough: its customer must also still be one for whom this user may
    // create records.
    creatableFor(gateway, contract.fields.customerId, user);
    return contract;
  }

  /** Invoices wait for the contract's scan, payments where the tenant wants it so. */
  function expectScan(kind: 'invoices' | 'payments', contract: StoredTrade<'contracts'>): void {
    const { fields, tenantId } = contract;
    // Looked up at each call by the contract's tenant, so a changed setting also holds for drafts
    // that are submitted later.
    const paymentsWait = trade.paymentsWaitForScan.has(tenantId);
    const fault = findScanFault(kind, fields.complianceStatus, paymentsWait);
    if (fault) throw invalid({ contractId: fault });
  }

  /** Drafts may still be too much together; whatever is sent on may not. */
  function expectWithinContract(
    kind: 'invoices' | 'payments',
    contract: StoredTrade<'contracts'>,
    amount: null | string,
    ownId?: string,
  ): void {
    // Approved and pending records take up the contract; drafts, rejected and voided ones don't.
    // Payments and invoices are counted apart, so each kind may reach the full contract amount by
    // itself.
    const others = trade
      .of(kind)
      .filter(
        ({ fields, id, status }: AnyTrade & { kind: 'invoices' | 'payments' }) =>
          fields.contractId === contract.id &&
          id !== ownId &&
          (status === 'APPROVED' || status === 'PENDING_APPROVAL'),
      );
    const taken = sumOf(others.map(({ amountText }) => amountText));
    // With a contract of 1000.00, 400.00 approved and 300.00 pending, 300.00 is left: an amount of
    // 300.00 still passes, 300.01 is refused and the message names 300.00. Counting in whole cents
    // keeps rounding out of the comparison.
    const left = centsOf(contract.amountText) - taken;
    if (centsOf(amount) <= left) return;
    const most = groupedAmount(moneyText(left));
    throw invalid({
      amount:
        kind === 'payments'
          ? `回款金额超出合同未收金额：扣除审批中的回款，还可登记 ${most}。`
          : `申请金额超出合同未开票金额：扣除审批中的申请，还可申请 ${most}。`,
    });
  }
}
