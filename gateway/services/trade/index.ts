/*
 * Serves the business records over HTTP: paging, reading, creating, editing and acting on them,
 * together with the choices their forms offer and new invoice profiles. A request about a record
 * goes through kindOf, which settles that the kind exists and that the user has a page for it, and
 * then to the trade book, which has to yield the record for that user. Writes go through rights
 * and field or version checks before stored data changes, and the answer is built by recordOf for
 * the asking user. The state lives in the gateway's parts, which the handlers share.
 */
import type {
  BusinessRecord,
  BusinessRecordAction,
  BusinessRecordKind,
  BusinessRecordPage,
  BusinessRecordStatus,
  CustomerTradeOptions,
  InvoiceProfile,
  InvoiceProfileDraft,
  TradeOptions,
  TradeStatusChange,
} from '../../../src/api/sales/trade-records';
import { toFieldText } from '../../../src/api/sales/trade-rules';
import type { NumberReservation } from '../../../src/api/sales/customer-records';
import { shanghaiToday } from '../../../src/shared/date-range';
import { asked } from '../../core/asked';
import { expectVersion, forbidden, notFound } from '../../core/error';
import { pageOf } from '../../core/paging';
import { expectPage, forPages, holdsPage } from '../../core/page-rights';
import { holdsButton, isAdministrator } from '../../core/rights';
import { inDataScope } from '../../core/scope';
import type { Gateway, GatewayCall, GatewayUser } from '../../core/types';
import { contactBook } from '../customers/contact-book';
import { customerBook } from '../customers/customer-book';
import { customerOptions } from '../customers/customer-options';
import { isOpen, opportunityBook } from '../opportunities/opportunity-book';
import { recordFileHosts } from '../record-files/file-hosts';
import { joinTradeToCustomers } from './customer-trade';
import { invoiceProfileBook } from './invoice-profile-book';
import { registerPaymentPlans } from './payment-plans';
import { lineDecimalsOf } from './product-seed';
import type { AnyTrade } from './stored-trade';
import { customerIdOf, isTradeKind, numberOf, readingPages, tradeKinds } from './stored-trade';
import { tradeActions } from './trade-actions';
import { availabilityOf, tradeBook } from './trade-book';
import { tradeFields, type SentFields } from './trade-fields';
import { tradeNumbers } from './trade-numbers';

const root = '/crm-api/v1/business-records';
/**
 * Named with the two routes that feed forms, the options and the product selections, because these
 * forms sit on several pages and not just on the one that lists the chosen kind.
 */
const formPages = {
  pages: ['/sales/commercial', '/sales/invoices', '/sales/visits', '/sales/opportunities'],
};

/**
 * A kind that is missing here starts as DRAFT, so a new kind needs an entry only if it skips the
 * draft stage.
 */
const firstStatus: Partial<Record<BusinessRecordKind, BusinessRecordStatus>> = {
  products: 'ACTIVE',
  visits: 'PLANNED',
};

/**
 * One body shape for creating, editing and acting. Creating reads numberReservationId and ignores
 * expectedUpdatedAt; editing and acting do the reverse. An action passes its fields on to
 * tradeActions.
 */
interface RecordWrite {
  expectedUpdatedAt?: string;
  fields: SentFields;
  numberReservationId?: string;
}

export function registerTrade(gateway: Gateway): void {
  const { customers } = gateway.part(customerBook);
  const trade = gateway.part(tradeBook);
  const numbers = gateway.part(tradeNumbers);
  const rules = gateway.part(tradeFields);
  const act = gateway.part(tradeActions);

  joinTradeToCustomers(gateway);
  for (const kind of Object.keys(tradeKinds) as BusinessRecordKind[]) {
    // True while the record is not approved and EDIT is offered to this user. EDIT alone would not
    // do: the edit route also has a branch for approved contracts, which may still be tied to an
    // opportunity, and they must not count as open here.
    gateway.part(recordFileHosts).set(tradeKinds[kind].entity, (id, user) => {
      const record = trade.readable(kind, id, user);
      return record.status !== 'APPROVED' && trade.actionsOf(record, user).EDIT;
    });
  }
  registerOptions(gateway);
  registerPaymentPlans(forPages(gateway, ['/sales/commercial']), root);

  gateway.get<never, BusinessRecordPage>(`${root}/:kind/page`, ({ params, query, user }) => {
    const found = trade
      .seenBy(user, kindOf(params, user))
      .filter((record: AnyTrade) => matches(record, query, user));
    // A number that is asked for in full comes first.
    const exact = (record: AnyTrade) => numberOf(record) === query.get('keyword')?.trim();
    // Both filters keep the order of the list, so only the exact hits move. This has to happen
    // before pageOf, or a number typed in full could land on a later page. Without a keyword the
    // comparison is with undefined, nothing is exact and the order stays as it was.
    const sorted = [...found.filter(exact), ...found.filter((record) => !exact(record))];
    const { items, total } = pageOf(sorted, query);
    return { items: items.map((record) => trade.recordOf(record, user)), total };
  });

  // Decides whether a record stays in the list, for every kind with one set of filters. A filter
  // on a field that the kind lacks is compared with empty text or undefined, so kinds need no
  // branches of their own except for products and visits.
  function matches(record: AnyTrade, query: URLSearchParams, user: GatewayUser): boolean {
    const { among, is, names } = asked(query);
    const today = shanghaiToday(gateway.clock.now());
    // Availability depends on the day and is worked out on each request, with the day taken in
    // Shanghai time from the gateway's clock.
    const availability = record.kind === 'products' ? availabilityOf(record, today) : undefined;
    const customerName = customers.get(customerIdOf(record))?.name;
    const fields: Readonly<Record<string, unknown>> = { ...record.fields };
    // A missing or null field turns into empty text. Plain String() would give "null" or
    // "undefined", and a keyword could then hit those words.
    const text = (key: string) => String(fields[key] ?? '');
    // The fields a keyword is looked for in, besides the record's number and the customer's name.
    // The lookup needs an entry for each kind, because the result is mapped further down without a
    // fallback.
    const searched = {
      contracts: ['name'],
      invoices: ['invoiceTitle', 'issuedInvoiceNumber'],
      payments: ['paymentMethod'],
      products: ['name'],
      visits: ['purpose'],
    }[record.kind];
    // The conditions are joined, so a record has to meet them all. The date range looks at
    // plannedAt and therefore applies to visits alone; other kinds pass it untouched.
    return (
      is('id', record.id) &&
      is('status', record.status) &&
      is('availability', availability) &&
      is('customerId', customerIdOf(record)) &&
      is('contractId', text('contractId')) &&
      is('issueStatus', text('issueStatus')) &&
      (record.kind !== 'visits' || among(record.fields.plannedAt)) &&
      inDataScope(query.get('dataScope'), record.ownerUserId, user, gateway.users) &&
      names(numberOf(record), customerName, ...searched.map(text))
    );
  }

  gateway.post<never, NumberReservation>(
    `${root}/:kind/number-reservations`,
    ({ params, tenantId, user }) => {
      // Reserving asks for the same rights as creating, so nobody can hold numbers for a kind they
      // cannot write.
      const kind = kindOf(params, user);
      expectWriter(kind, user);
      return numbers.reserve(tenantId, kind);
    },
  );

  gateway.get<never, TradeStatusChange[]>(`${root}/:kind/:id/history`, ({ params, user }) =>
    trade.historyOf(trade.readable(kindOf(params, user), params.id, user), user),
  );

  gateway.get<never, BusinessRecord>(`${root}/:kind/:id`, ({ params, user }) =>
    trade.recordOf(trade.readable(kindOf(params, user), params.id, user), user),
  );

  // The fields and the number are both checked before trade.add runs, so a refused request stores
  // nothing.
  gateway.post<RecordWrite, BusinessRecord>(`${root}/:kind`, ({ body, params, tenantId, user }) => {
    const kind = kindOf(params, user);
    expectWriter(kind, user);
    const checked = rules.check(kind, user, body.fields);
    // Products carry their number in `code`, the other kinds in `number`. It is read from the sent
    // fields and not from the checked ones, hence the trimming here.
    const number = String(body.fields[kind === 'products' ? 'code' : 'number']).trim();
    numbers.check(tenantId, kind, number, body.numberReservationId);
    const status = firstStatus[kind] ?? 'DRAFT';
    // The status comes after the spread so that it wins over a status among the checked fields.
    return trade.recordOf(trade.add(user, kind, { ...checked, status }), user);
  });

  gateway.put<RecordWrite, BusinessRecord>(`${root}/:kind/:id`, ({ body, params, user }) => {
    const kind = kindOf(params, user);
    const record = trade.readable(kind, params.id, user);
    // Compares the version the form was opened with to the stored one, so that an edit based on an
    // outdated copy does not overwrite a newer one.
    expectVersion(record.updatedAt, body.expectedUpdatedAt);
    trade.allowed(record.id, user, 'EDIT');
    // An approved contract keeps its content: of the sent fields just opportunityId is used and
    // the rest is ignored. In the other case rules.check runs to its end before Object.assign
    // starts, so a field it refuses leaves the record unchanged.
    if (record.kind === 'contracts' && record.status === 'APPROVED') {
      rules.tie(record, toFieldText(body.fields.opportunityId));
    } else Object.assign(record, rules.check(kind, user, body.fields, record));
    // Comes after the change and before the answer, so that the form gets back the record as it
    // stands after touch.
    trade.touch(record);
    return trade.recordOf(record, user);
  });

  gateway.post<RecordWrite, BusinessRecord>(
    `${root}/:kind/:id/actions/:action`,
    ({ body, params, user }) => {
      const record = trade.readable(kindOf(params, user), params.id, user);
      expectVersion(record.updatedAt, body.expectedUpdatedAt);
      const offered = trade.actionsOf(record, user);
      const action = params.action as BusinessRecordAction;
      // The action name comes from the URL. Without hasOwn, a name such as "toString" would find
      // an inherited function, which is truthy, and would count as offered.
      if (!Object.hasOwn(offered, action) || !offered[action])
        throw forbidden('当前账号或当前状态不能执行此操作。');
      act(record, action, body.fields, user);
      return trade.recordOf(record, user);
    },
  );
}

/** Refuses whoever has no page that shows such records. */
function kindOf({ kind }: GatewayCall['params'], user: GatewayUser): BusinessRecordKind {
  // The kind has to be known before the page check, because readingPages is looked up by it. An
  // unknown kind is answered as not found, a known one without its page is refused by expectPage.
  if (!isTradeKind(kind)) throw notFound();
  expectPage(user, readingPages[kind]);
  return kind;
}

function expectWriter(kind: BusinessRecordKind, user: GatewayUser) {
  // One of the kind's buttons is enough. Products ask for more: the user must be an administrator
  // as well as hold a button.
  const writes = tradeKinds[kind].buttons.some((code) => holdsButton(user, code));
  if (!writes || (kind === 'products' && !isAdministrator(user))) throw forbidden();
}

/** What the forms offer. */
function registerOptions(gateway: Gateway): void {
  const trade = gateway.part(tradeBook);
  const profiles = gateway.part(invoiceProfileBook);
  const customers = gateway.part(customerBook);

  /** What the user has no page for is not offered either. */
  const seenBy = <Kind extends BusinessRecordKind>(user: GatewayUser, kind: Kind) =>
    holdsPage(user, readingPages[kind]) ? trade.seenBy(user, kind) : [];
  // Contracts a new record may refer to: visible to the user, not voided, and accepted by
  // answersFor. Whoever lacks the page for contracts gets an empty list and no error, so the rest
  // of the form still works.
  const contractsOf = (user: GatewayUser) =>
    seenBy(user, 'contracts').filter(
      (contract) => contract.status !== 'VOIDED' && trade.answersFor(contract, user),
    );

  gateway.get<never, CustomerTradeOptions | TradeOptions>(
    `${root}/options`,
    ({ query, user }) => {
      const customerId = query.get('customerId');
      // With a customerId the answer is the smaller set for that one customer; an empty one counts
      // as absent and gives the general options.
      if (customerId) return optionsOf(customerId, user);
      return {
        canManageProducts: isAdministrator(user) && holdsButton(user, 'CRM_TRADE_WRITE'),
        contracts: contractsOf(user).map((contract) => trade.recordOf(contract, user)),
        customers: customerOptions(gateway, user),
        paymentsWaitForScan: trade.paymentsWaitForScan.has(user.tenantId ?? ''),
      };
    },
    formPages,
  );

  // Gathers the choices for one customer. Losing the right to read the customer empties contacts
  // and profiles but does not refuse the request; contracts, opportunities and payments are
  // filtered by their own rights. Payments are limited to approved ones, and profiles also need a
  // page for invoices. The profiles drop customerId, which belongs to the stored form only.
  function optionsOf(customerId: string, user: GatewayUser): CustomerTradeOptions {
    // Records outlast the right to their customer, and are still looked at.
    const readable = customers.accessOf(customers.inTenant(customerId, user), user).canRead;
    const belongs = (record: AnyTrade) => customerIdOf(record) === customerId;
    return {
      contacts: gateway
        .part(contactBook)
        .ofCustomer(customerId)
        .filter(({ status }) => readable && status === 'ACTIVE')
        .map(({ displayName, id }) => ({ displayName, id })),
      contracts: contractsOf(user)
        .filter(belongs)
        .map((contract) => trade.recordOf(contract, user)),
      opportunities: gateway
        .part(opportunityBook)
        .readableBy(user)
        .filter((opportunity) => opportunity.customerId === customerId)
        .map((known) => ({ ended: !isOpen(known), id: known.id, name: known.name })),
      payments: seenBy(user, 'payments')
        .filter((payment) => payment.status === 'APPROVED' && belongs(payment))
        .map((payment) => trade.recordOf(payment, user)),
      profiles: (readable && holdsPage(user, readingPages.invoices)
        ? profiles.of(customerId)
        : []
      ).map(({ customerId: _, ...profile }) => profile),
    };
  }

  // Products that can be chosen for a given day and currency. The currency is upper-cased before
  // comparing, so "usd" finds products in USD; without a currency the comparison is with undefined
  // and no product that has one matches.
  gateway.get<never, BusinessRecord<'products'>[]>(
    `${root}/products/selections`,
    ({ query, user }) =>
      trade
        .seenBy(user, 'products')
        .filter(
          (product) =>
            availabilityOf(product, query.get('onDate') ?? '') === 'AVAILABLE' &&
            product.fields.currency === query.get('currency')?.toUpperCase(),
        )
        .map((product) => {
          // The stored setting may be null, which lineDecimalsOf turns into 2, so a form gets a
          // number and needs no default of its own.
          const record = trade.recordOf(product, user);
          // Whoever counts a product has to know what its unit takes.
          record.data.quantityPrecision = lineDecimalsOf(product);
          return record;
        }),
    formPages,
  );

  gateway.post<InvoiceProfileDraft, InvoiceProfile>(
    `${root}/customers/:customerId/profiles`,
    ({ body, params, user }) => {
      const customer = customers.readable(params.customerId, user);
      // Being able to read the customer is not enough to add a profile, and the button named below
      // is asked for besides the right to edit.
      if (!customers.accessOf(customer, user).canEdit) throw forbidden();
      return profiles.add(customer.id, body);
    },
    { buttons: ['CRM_INVOICE_WRITE'] },
  );
}
