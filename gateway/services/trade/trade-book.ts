import type {
  BusinessRecord,
  BusinessRecordAction,
  BusinessRecordKind,
  BusinessRecordStatus,
  ProductAvailability,
  TradeStatusChange,
} from '../../../src/api/sales/trade-records';
import { shanghaiToday } from '../../../src/shared/date-range';
import { notFound } from '../../core/error';
import { sumOf } from '../../core/money';
import { holdsButton, isAdministrator } from '../../core/rights';
import { shelf } from '../../core/shelf';
import type { Gateway, GatewayUser } from '../../core/types';
import { contactBook } from '../customers/contact-book';
import { customerBook, stayOf } from '../customers/customer-book';
import { isOpen, opportunityBook } from '../opportunities/opportunity-book';
import type { AnyTrade, StoredTrade, TradeOf } from './stored-trade';
import { customerIdOf, isOf, tradeKinds } from './stored-trade';
import { seedTrade } from './trade-seed';

export type { AnyTrade, StoredTrade } from './stored-trade';

const actionNames: readonly BusinessRecordAction[] = [
  ...(['EDIT', 'SUBMIT', 'PLAN', 'ISSUE', 'COMPLETE'] as const),
  ...(['CANCEL', 'DEACTIVATE', 'VOID'] as const),
];

/**
 * All products, contracts, payments, invoice applications and return visits. Whoever needs one
 * reads and changes it here; payment plans stand in `paymentPlanBook`.
 */
export function tradeBook(gateway: Gateway) {
  const customers = gateway.part(customerBook);
  const records = shelf<AnyTrade, BusinessRecordAction>(gateway, {
    actionsOf,
    canRead,
    recordOf: (record) => record,
    refusal: '当前账号或当前状态不能执行此操作。',
    seeds: seedTrade(gateway),
  });
  /** Tenants whose payments wait for the contract's scan, too. */
  const paymentsWaitForScan = new Set<string>();
  /** Who else has to see a record: whoever is asked to approve it. */
  const readers: ((record: AnyTrade, user: GatewayUser) => boolean)[] = [];

  return {
    actionsOf,
    add,
    allowed: records.allowed,
    answersFor,
    approvedContractsOf,
    find,
    historyOf,
    isInUse,
    of,
    paymentsWaitForScan,
    plannedVisits,
    readable,
    readers,
    received,
    recordOf,
    seenBy,
    setStatus,
    touch: records.touch,
  };

  /** Every record of a kind, of all tenants. */
  function of<Kind extends BusinessRecordKind>(kind: Kind): TradeOf<Kind>[] {
    return [...records.records.values()].filter(isOf(kind));
  }

  function find<Kind extends BusinessRecordKind>(
    kind: Kind,
    id: null | string | undefined,
  ): TradeOf<Kind> | undefined {
    const record = records.records.get(id ?? '');
    return record && isOf(kind)(record) ? record : undefined;
  }

  /** A record that the user may read; any other does not exist for the call. */
  function readable<Kind extends BusinessRecordKind>(
    kind: Kind,
    id: null | string | undefined,
    user: GatewayUser,
  ): TradeOf<Kind> {
    const record = records.readable(id ?? '', user);
    if (!isOf(kind)(record)) throw notFound();
    return record;
  }

  /** What a user may read of a kind, last changed first. */
  function seenBy<Kind extends BusinessRecordKind>(user: GatewayUser, kind: Kind): TradeOf<Kind>[] {
    return records
      .ofTenant(user.tenantId)
      .filter(isOf(kind))
      .filter((record) => canRead(record, user))
      .sort((a, b) => b.updatedAt.localeCompare(a.updatedAt));
  }

  /** A new record of the user's; the fields were checked before. */
  function add<Kind extends BusinessRecordKind>(
    user: GatewayUser,
    kind: Kind,
    draft: Pick<StoredTrade<Kind>, 'amountText' | 'fields' | 'status'>,
  ): TradeOf<Kind> {
    const now = gateway.clock.iso();
    const record = {
      ...draft,
      history: [{ changedAt: now, fromStatus: null, reason: null, toStatus: draft.status }],
      id: crypto.randomUUID(),
      kind,
      ownerUserId: user.id,
      tenantId: user.tenantId ?? '',
      updatedAt: now,
    } as unknown as TradeOf<Kind>;
    records.add(record);
    return record;
  }

  /** Also how an approval writes its result back. */
  function setStatus(record: AnyTrade, status: BusinessRecordStatus, reason?: string): void {
    records.touch(record);
    record.history.unshift({
      changedAt: record.updatedAt,
      fromStatus: record.status,
      reason: reason ?? null,
      toStatus: status,
    });
    record.status = status;
    if (record.kind !== 'contracts' || status !== 'APPROVED') return;
    if (record.fields.complianceStatus === 'NOT_APPLICABLE') {
      record.fields.complianceStatus = 'PENDING_SCAN';
    }
  }

  /** Those that can be made: of a customer in the pool they wait for whoever claims it. */
  function plannedVisits(): StoredTrade<'visits'>[] {
    return of('visits').filter(({ fields, status }) => {
      const customer = customers.customers.get(fields.customerId);
      return status === 'PLANNED' && customer?.status === 'ACTIVE' && !stayOf(customer);
    });
  }

  /** What approved payments have brought in, for a contract or for one of its instalments. */
  function received(contractId: string, planId?: string): bigint {
    const approved = of('payments').filter(
      ({ fields, status }) =>
        status === 'APPROVED' &&
        fields.contractId === contractId &&
        (!planId || fields.paymentPlanId === planId),
    );
    return sumOf(approved.map(({ amountText }) => amountText));
  }

  /** Contracts on which payments, invoices and a won opportunity can rest. */
  function approvedContractsOf(opportunityId: string): StoredTrade<'contracts'>[] {
    return of('contracts').filter(
      ({ fields, status }) => status === 'APPROVED' && fields.opportunityId === opportunityId,
    );
  }

  function answersFor(record: Pick<AnyTrade, 'ownerUserId'>, user: GatewayUser): boolean {
    return record.ownerUserId === user.id || isAdministrator(user);
  }

  /** Products are the tenant's; everything else is read with its customer, or as one's own. */
  function canRead(record: AnyTrade, user: GatewayUser): boolean {
    if (record.kind === 'products' || answersFor(record, user)) return true;
    const customer = customers.customers.get(customerIdOf(record));
    if (customer?.ownerUserId && customers.accessOf(customer, user).canRead) return true;
    return readers.some((reads) => reads(record, user));
  }

  function actionsOf(record: AnyTrade, user: GatewayUser): Record<BusinessRecordAction, boolean> {
    const { status } = record;
    const writes = tradeKinds[record.kind].buttons.some((code) => holdsButton(user, code));
    const product = record.kind === 'products';
    const manages = writes && (product ? isAdministrator(user) : answersFor(record, user));
    const works = manages && (product || worksWith(customerIdOf(record), user));
    const approvable = !product && record.kind !== 'visits';
    const voids = manages || (writes && answersForContractOf(record, user));
    return {
      CANCEL: manages && status === 'PLANNED',
      COMPLETE: works && status === 'PLANNED',
      DEACTIVATE: manages && status === 'ACTIVE',
      EDIT: works && (['ACTIVE', 'DRAFT', 'PLANNED'].includes(status) || lacksOpportunity(record)),
      ISSUE:
        manages &&
        status === 'APPROVED' &&
        record.kind === 'invoices' &&
        record.fields.issueStatus === 'NOT_ISSUED',
      PLAN: manages && status === 'APPROVED' && record.kind === 'contracts',
      SUBMIT: works && status === 'DRAFT',
      VOID: voids && approvable && ['APPROVED', 'DRAFT', 'REJECTED'].includes(status),
    };
  }

  /** An approved contract can still be tied, once, to an opportunity that it lets be won. */
  function lacksOpportunity(record: AnyTrade): boolean {
    if (record.kind !== 'contracts' || record.status !== 'APPROVED') return false;
    const { customerId, opportunityId } = record.fields;
    return !opportunityId && gateway.part(opportunityBook).of(customerId).some(isOpen);
  }

  /** What a former owner left on a contract has to be voided before the contract itself. */
  function answersForContractOf(record: AnyTrade, user: GatewayUser): boolean {
    if (record.kind !== 'payments' && record.kind !== 'invoices') return false;
    const contract = find('contracts', record.fields.contractId);
    return contract !== undefined && answersFor(contract, user);
  }

  /** Payments and invoices go before their contract, and invoices before the payment that they are for. */
  function isInUse({ id, kind }: AnyTrade): boolean {
    const isLive = ({ status }: AnyTrade) => status !== 'VOIDED' && status !== 'REJECTED';
    const rests = (other: TradeOf<'invoices' | 'payments'>) =>
      isLive(other) &&
      (kind === 'contracts'
        ? other.fields.contractId === id
        : other.kind === 'invoices' && other.fields.paymentReceiptId === id);
    if (kind !== 'contracts' && kind !== 'payments') return false;
    return of('invoices').some(rests) || (kind === 'contracts' && of('payments').some(rests));
  }

  /** Whether business may be done with the customer, and by this user. */
  function worksWith(customerId: string, user: GatewayUser): boolean {
    const customer = customers.customers.get(customerId);
    return customer?.status === 'ACTIVE' && customers.accessOf(customer, user).canEdit;
  }

  function recordOf<T extends AnyTrade>(record: T, user: GatewayUser): BusinessRecord<T['kind']> {
    const { amountText, fields, id, ownerUserId, status, updatedAt } = record;
    const offered = actionsOf(record, user);
    const inUse = offered.VOID && isInUse(record);
    const data = { ...fields, ...hiddenResult(record, user), ownerUserId, status, updatedAt };
    return {
      actions: actionNames.filter((action) => offered[action] && !(inUse && action === 'VOID')),
      amountText,
      data: data as unknown as BusinessRecord<T['kind']>['data'],
      id,
      ...(record.kind === 'products'
        ? { availability: availabilityOf(record, shanghaiToday(gateway.clock.now())) }
        : { customerName: customers.customers.get(customerIdOf(record))?.name }),
      // Told also to whoever can't open the contract, or not any more.
      ...('contractId' in fields && {
        contractNumber: find('contracts', fields.contractId)?.fields.number,
      }),
      ...('paymentReceiptId' in fields && {
        paymentNumber: find('payments', fields.paymentReceiptId)?.fields.number,
      }),
      ...('opportunityId' in fields && {
        opportunityName: gateway.part(opportunityBook).opportunities.get(fields.opportunityId ?? '')
          ?.name,
      }),
      contactName: contactNameOf(record, user),
      ...(inUse && { inUse }),
    };
  }

  /** Also of one who is out of use by now, and no longer among the choices */
  function contactNameOf(record: AnyTrade, user: GatewayUser): string | undefined {
    const id =
      record.kind === 'visits'
        ? record.fields.contactId
        : record.kind === 'contracts' && record.fields.primaryContactId;
    const contact = id ? gateway.part(contactBook).contacts.get(id) : undefined;
    const customer = customers.customers.get(contact?.customerId ?? '');
    return customer && customers.accessOf(customer, user).canRead
      ? contact?.displayName
      : undefined;
  }

  function historyOf(record: AnyTrade, user: GatewayUser): TradeStatusChange[] {
    if (record.kind !== 'visits' || !isResultHidden(record, user)) return record.history;
    return record.history.map((change) =>
      change.toStatus === 'COMPLETED' ? { ...change, reason: null, reasonHidden: true } : change,
    );
  }

  /** What a visit brought is kept from the team when its owner wanted it so. */
  function hiddenResult(record: AnyTrade, user: GatewayUser) {
    if (record.kind !== 'visits' || !isResultHidden(record, user)) return {};
    return { result: null, resultHidden: true };
  }

  function isResultHidden(visit: StoredTrade<'visits'>, user: GatewayUser): boolean {
    return visit.fields.visibility === 'OWNER_ONLY' && !answersFor(visit, user);
  }
}

export function availabilityOf(
  { fields, status }: StoredTrade<'products'>,
  day: string,
): ProductAvailability {
  if (status === 'INACTIVE') return 'INACTIVE';
  if (fields.validFrom > day) return 'NOT_STARTED';
  return fields.validTo && fields.validTo < day ? 'EXPIRED' : 'AVAILABLE';
}
