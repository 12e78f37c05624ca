/*
 * Makes payments and invoice applications for the approved contracts, in a spread of states and
 * dates up to today. Records are chained by derived ids: payments name an instalment through
 * planIdOf, invoices a profile through profileIdOf. Two counters run across the contracts and feed
 * ids, numbers and some variations, so the result depends on the order of the contracts and of the
 * calls.
 */
import { addDays, daysBetween, shanghaiToday } from '../../../src/shared/date-range';
import { centsOf, moneyText } from '../../core/money';
import { seedId } from '../../core/seed';
import { profileIdOf } from './invoice-profile-book';
import { planIdOf } from './payment-plan-seed';
import { hasSoundScan } from './stored-trade';
import type { StoredTrade } from './stored-trade';
import { historyTo } from './trade-history';

type Contract = StoredTrade<'contracts'>;
type Status = Contract['status'];

const hour = 60 * 60 * 1000;
/** The first contract is paid for in many small sums. */
const MANY_PAYMENTS = 25;

/** Nothing is signed before it is offered, nor paid before it is signed. */
export const laterDay = (one: string, other: string): string => (one > other ? one : other);

/**
 * Cut down to whole cents in bigint, without floating point: 30 per cent of 100.01 is 30.00.
 */
const shareOf = ({ amountText }: Contract, percent: number) =>
  moneyText((centsOf(amountText) * BigInt(percent)) / 100n);

/** Payments and invoice applications on the approved contracts. */
export function seedReceipts(
  contracts: readonly Contract[],
  /** Customers with more under way; the others have paid for everything. */
  unsettled: ReadonlySet<string>,
  nameOf: (customerId: string) => string,
  now: number,
): (StoredTrade<'invoices'> | StoredTrade<'payments'>)[] {
  const today = shanghaiToday(now);
  // Shared by the functions below and raised before use, so serials start at 1. One more payment
  // or invoice in the middle shifts the ids of those after it.
  let payments = 0;
  let invoices = 0;

  return contracts
    .filter(({ status }) => status === 'APPROVED')
    .flatMap((contract, index) => [...paymentsOf(contract, index), ...invoicesOf(contract, index)]);

  function paymentsOf(contract: Contract, index: number) {
    // 25 payments of 1 per cent, one for each day back from today, against a first instalment of
    // 30 per cent. The newest waits for approval, so 24 per cent counts as approved and the
    // instalment stays partly open.
    if (index === 0) {
      return Array.from({ length: MANY_PAYMENTS }, (_, nth) =>
        paymentOf(contract, 0, 1, nth === 0 ? 'PENDING_APPROVAL' : 'APPROVED', nth),
      );
    }
    // Keeps the first payment from lying further back than the order: for a contract signed 12
    // days ago it is 12 days old, not 30.
    const age = daysBetween(contract.fields.orderDate, today) ?? 0;
    // Made before the others and so given the lower serial, though it is listed last, since the
    // lists run from newest to oldest.
    const first = paymentOf(contract, 0, 30, 'APPROVED', Math.min(30, age));
    if (!unsettled.has(contract.fields.customerId)) {
      return [
        paymentOf(contract, 2, 10, 'APPROVED', 2),
        paymentOf(contract, 1, 60, 'APPROVED', 9),
        first,
      ];
    }
    // Index 0 returned above, so the round starts at index 1 with PENDING_APPROVAL, followed by
    // APPROVED, REJECTED and then DRAFT.
    const next = (['DRAFT', 'PENDING_APPROVAL', 'APPROVED', 'REJECTED'] as const)[index % 4];
    return [paymentOf(contract, 1, 20, next ?? 'DRAFT', 1), first];
  }

  function paymentOf(
    contract: Contract,
    instalment: number,
    percent: number,
    status: Status,
    daysAgo: number,
  ): StoredTrade<'payments'> {
    payments += 1;
    const amount = shareOf(contract, percent);
    const { currency, customerId } = contract.fields;
    // The day is also what the number is built from, so it has to be settled first.
    const paymentDate = laterDay(contract.fields.orderDate, addDays(today, -daysAgo));
    return {
      ...common(contract, status, daysAgo),
      amountText: amount,
      fields: {
        amount,
        contractId: contract.id,
        currency,
        customerId,
        number: numberOf('HK', paymentDate, payments),
        paymentDate,
        paymentMethod: payments % 5 === 0 ? '银行承兑汇票' : '银行转账',
        paymentPlanId: planIdOf(contract.id, instalment),
        remark: null,
      },
      id: seedId('payment', payments),
      kind: 'payments',
    };
  }

  function invoicesOf(contract: Contract, index: number): StoredTrade<'invoices'>[] {
    // Contracts without a sound scan get no invoices.
    if (!hasSoundScan(contract)) return [];
    const { currency, customerId } = contract.fields;
    const states = ['APPROVED', 'PENDING_APPROVAL', 'DRAFT'] as const;
    // Two for each contract: a newer one for 20 per cent that is not issued yet, and one for 30
    // per cent issued 12 days ago. An issued one has to be APPROVED, so the varying state goes to
    // the first alone.
    return [0, 1].map((nth) => {
      invoices += 1;
      const issued = nth === 1;
      // The state changes after every three contracts: indexes 0 to 2 are approved, 3 to 5
      // pending, 6 to 8 drafts, then it starts over. The invoice type alternates with each
      // contract.
      const status = issued
        ? 'APPROVED'
        : (states[Math.floor(index / 3) % states.length] ?? 'DRAFT');
      const amount = shareOf(contract, issued ? 30 : 20);
      const applicationDate = laterDay(
        contract.fields.orderDate,
        addDays(today, issued ? -12 : -1),
      );
      return {
        ...common(contract, status, issued ? 12 : 1),
        amountText: amount,
        fields: {
          amount,
          applicationDate,
          contractId: contract.id,
          currency,
          customerId,
          invoiceProfileId: profileIdOf(customerId),
          invoiceTitle: nameOf(customerId),
          invoiceType: index % 2 === 0 ? 'VAT_SPECIAL' : 'VAT_GENERAL',
          issuedDate: issued ? applicationDate : null,
          issuedInvoiceNumber: issued ? String(26_312_000_000_000 + invoices * 7919) : null,
          issueStatus: issued ? 'ISSUED' : 'NOT_ISSUED',
          number: numberOf('KP', applicationDate, invoices),
          paymentReceiptId: null,
          recipientAddress: null,
          recipientName: null,
          recipientPhone: null,
          remark: null,
        },
        id: seedId('invoice', invoices),
        kind: 'invoices',
      };
    });
  }

  // What both kinds take over from the contract, owner and tenant included. The history is built
  // from the same status and time as the record, so the two agree.
  function common({ ownerUserId, tenantId }: Contract, status: Status, daysAgo: number) {
    const updatedAt = new Date(now - (daysAgo * 24 + 3) * hour).toISOString();
    return { history: historyTo(status, updatedAt), ownerUserId, status, tenantId, updatedAt };
  }
}

/**
 * Serial 7 on a day in March 2025 gives HK-202503-0007. The serial does not start again with a new
 * month, and beyond 9999 it just grows longer.
 */
const numberOf = (prefix: string, day: string, serial: number) =>
  `${prefix}-${day.slice(0, 7).replace('-', '')}-${String(serial).padStart(4, '0')}`;
