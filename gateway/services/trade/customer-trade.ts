/*
 * Registers the trade records with the customer book, so that customer operations can count them,
 * move them to another customer, pass them to a new owner or be blocked by them. Contracts,
 * payments, invoices and visits share the same handlers through join; payment plans are reached
 * through their contracts. The handlers read the trade book when they are called, so they see its
 * state at that moment.
 */
import { shanghaiToday } from '../../../src/shared/date-range';
import { centsOf } from '../../core/money';
import type { Gateway } from '../../core/types';
import { approvalBook } from '../approvals/approval-book';
import { customerBook } from '../customers/customer-book';
import { invoiceProfileBook } from './invoice-profile-book';
import { paymentPlanBook } from './payment-plan-book';
import type { AnyTrade } from './stored-trade';
import { customerIdOf } from './stored-trade';
import { tradeBook } from './trade-book';

const inProgress = ({ status }: AnyTrade) => status === 'DRAFT' || status === 'PENDING_APPROVAL';
/**
 * An approved invoice still counts as long as it has not been issued.
 */
const isToBeIssued = (record: AnyTrade) =>
  inProgress(record) ||
  (record.kind === 'invoices' &&
    record.status === 'APPROVED' &&
    record.fields.issueStatus === 'NOT_ISSUED');

/** Trade goes along when customers are merged, and keeps them out of the pool while it is under way. */
export function joinTradeToCustomers(gateway: Gateway): void {
  const trade = gateway.part(tradeBook);
  const plans = gateway.part(paymentPlanBook);
  const { belongings } = gateway.part(customerBook);
  gateway.part(invoiceProfileBook);

  // goesOn decides which records follow a change of owner, while blocker is the code reported when
  // one is in progress. Without a blocker, as for visits, the kind does not block.
  const join = (
    kind: string,
    records: 'contracts' | 'invoices' | 'payments' | 'visits',
    goesOn: (record: AnyTrade) => boolean,
    blocker?: string,
  ) => {
    const of = (customerId: string) =>
      trade.of(records).filter((record: AnyTrade) => customerIdOf(record) === customerId);
    belongings.push({
      blocks: (id) => (blocker && of(id).some(inProgress) ? blocker : undefined),
      count: (id) => of(id).length,
      handOver(id, from, to) {
        // Records of other owners stay as they are. The filter gives a list of its own, so
        // changing the owner in the loop skips nothing.
        const going = of(id).filter((record) => record.ownerUserId === from && goesOn(record));
        for (const record of going) {
          record.ownerUserId = to;
          trade.touch(record);
          // Tells the approval book who held the record before, after the new owner is set.
          gateway.part(approvalBook).handedOver(record.id, from);
        }
        return going.length;
      },
      kind,
      // Changes the customer and leaves the owner alone, in contrast to handOver.
      move(from, to) {
        for (const record of of(from)) record.fields.customerId = to;
      },
    });
  };
  // Blocking tests inProgress for all kinds, while the rule for handing over differs: an approved
  // contract that still runs goes to the new owner but does not block.
  join('contracts', 'contracts', isRunning, 'IN_PROGRESS_CONTRACT');
  join('paymentReceipts', 'payments', isUnasked, 'IN_PROGRESS_PAYMENT_RECEIPT');
  join('invoiceApplications', 'invoices', isToBeIssued, 'IN_PROGRESS_INVOICE');
  join('customerVisits', 'visits', ({ status }) => status === 'PLANNED');

  const contractsOf = (customerId: string) =>
    trade.of('contracts').filter(({ fields }) => fields.customerId === customerId);
  belongings.push({
    // One unpaid plan on one of the customer's contracts is enough to block.
    blocks(customerId) {
      const open = plans.unpaid().map(({ contractId }) => contractId);
      return contractsOf(customerId).some(({ id }) => open.includes(id))
        ? 'OUTSTANDING_PAYMENT_PLAN'
        : undefined;
    },
    contracted: (customerId) => contractsOf(customerId).some(({ status }) => status === 'APPROVED'),
    count: (customerId) => contractsOf(customerId).flatMap(({ id }) => plans.of(id)).length,
    kind: 'paymentPlans',
    /** They hang on their contracts. */
    move: () => undefined,
  });

  /** Only its owner can have it approved. */
  function isUnasked(record: AnyTrade): boolean {
    // Once an approval exists for the payment, it stays with its old owner.
    return inProgress(record) && !gateway.part(approvalBook).find(record.id);
  }

  /** What is paid and over stays with whoever earned it. */
  function isRunning(record: AnyTrade): boolean {
    if (record.kind !== 'contracts' || record.status !== 'APPROVED') return inProgress(record);
    const { amountText, fields, id } = record;
    // The last day still counts. A contract without an end date does not last by this test and
    // goes on only while money is owed.
    const lasts = (fields.endDate ?? '') >= shanghaiToday(gateway.clock.now());
    // Compared in cents: with an amount of 1000.00 and 600.00 received, 60000 is less than 100000,
    // so an expired contract still goes on.
    return lasts || trade.received(id) < centsOf(amountText);
  }
}
