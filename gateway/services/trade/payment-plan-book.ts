/*
 * Keeps the payment instalments of the contracts in a map and works out what each one still waits
 * for. Amounts are stored as text and reckoned in bigint cents. Paid, overdue and outstanding are
 * not stored but derived on each call from the received payments in the trade book and the clock,
 * so a new payment shows without touching a plan. Changes are checked against the contract's
 * amount, and callers are expected to have settled rights and versions beforehand.
 */
import type {
  PaymentPlanDraft,
  PaymentPlanInstalment,
  PaymentPlanSummary,
} from '../../../src/api/sales/payment-plans';
import { checkMoneyText } from '../../../src/api/sales/trade-form-rules';
import { isDateText, shanghaiToday } from '../../../src/shared/date-range';
import { invalid, notFound } from '../../core/error';
import { centsOf, moneyText, sumOf } from '../../core/money';
import type { Gateway } from '../../core/types';
import { moveVersion } from '../../core/version';
import { seedPlans } from './payment-plan-seed';
import type { StoredTrade } from './stored-trade';
import { tradeBook } from './trade-book';

/**
 * updatedAt serves as the version that the routes compare before a change. A voided plan stays in
 * the map and is told apart by its flag.
 */
export interface StoredPlan extends PaymentPlanDraft {
  contractId: string;
  id: string;
  sequenceNumber: number;
  updatedAt: string;
  voided: boolean;
}

/** The instalments of the contracts. What is paid and overdue follows from payments and clock. */
export function paymentPlanBook(gateway: Gateway) {
  const trade = gateway.part(tradeBook);
  const seeds = seedPlans(trade.of('contracts'), gateway.clock.now());
  const plans = new Map(seeds.map((plan) => [plan.id, plan]));

  // `void` is a reserved word and cannot name a function, though it can name a property.
  return { add, change, find, instalmentOf, of, summaryOf, touch, unpaid, void: voidPlan };

  function of(contractId: string): StoredPlan[] {
    return [...plans.values()].filter((plan) => plan.contractId === contractId);
  }

  /** Without those that were stopped, by themselves or with their contract */
  function inUse(contractId: string): StoredPlan[] {
    if (trade.find('contracts', contractId)?.status === 'VOIDED') return [];
    return of(contractId).filter(({ voided }) => !voided);
  }

  function find(id: string | undefined): StoredPlan {
    const plan = plans.get(id ?? '');
    if (!plan) throw notFound();
    return plan;
  }

  /** Instalments that still wait for money, of approved contracts. */
  function unpaid(): StoredPlan[] {
    // The set makes openOf run once per contract and not once per instalment. Voided instalments
    // are missing from its result, fall back to 0n and drop out.
    const contracts = new Set([...plans.values()].map(({ contractId }) => contractId));
    return [...contracts]
      .filter((id) => trade.find('contracts', id)?.status === 'APPROVED')
      .flatMap((id) => {
        const open = openOf(id);
        return of(id).filter((plan) => (open.get(plan.id) ?? 0n) > 0n);
      });
  }

  /**
   * What each instalment in use still waits for. Money that was paid for none of them, or for one
   * too much, counts for the earliest: together they never wait for more than the contract does.
   */
  function openOf(contractId: string): ReadonlyMap<string, bigint> {
    // Say a contract of 1000.00 has instalments of 300, 600 and 100, and 350 came in, 300 of it
    // for the first. Owed is 650. By themselves the instalments wait for 0, 600 and 100, together
    // 700, so 50 is beyond. The first has nothing open to settle, the second drops to 550 and the
    // third keeps 100, which makes 650 again.
    const total = centsOf(trade.find('contracts', contractId)?.amountText);
    const owed = total - trade.received(contractId);
    const waiting = inUse(contractId)
      .sort((one, other) => one.dueDate.localeCompare(other.dueDate))
      .map(({ id, plannedAmount }) => {
        const open = centsOf(plannedAmount) - trade.received(contractId, id);
        // An overpaid instalment waits for nothing and not for a negative sum. What was paid too
        // much returns through the comparison with the whole contract.
        return { id, open: open > 0n ? open : 0n };
      });
    const asked = waiting.reduce((sum, { open }) => sum + open, 0n);
    // When part of the contract is not planned, the instalments ask for less than is owed and
    // nothing is shifted.
    let beyond = asked > owed ? asked - owed : 0n;
    return new Map(
      waiting.map(({ id, open }) => {
        // Takes no more than the instalment has open and carries the rest to the next due date, so
        // the order sorted above decides who is settled first.
        const settled = beyond < open ? beyond : open;
        beyond -= settled;
        return [id, open - settled];
      }),
    );
  }

  function instalmentOf(plan: StoredPlan): PaymentPlanInstalment {
    return answerOf(plan, openOf(plan.contractId));
  }

  /** `waiting` tells what each instalment of the contract still waits for. */
  function answerOf(plan: StoredPlan, waiting: ReadonlyMap<string, bigint>): PaymentPlanInstalment {
    const { voided, ...instalment } = plan;
    // Missing from the map means stopped, by its own flag or with its contract; that differs from
    // 0n, which means paid.
    const open = waiting.get(plan.id);
    return {
      ...instalment,
      outstandingAmount: moneyText(open ?? 0n),
      status: open === undefined ? 'VOIDED' : statusOf(plan, open),
    };
  }

  function statusOf(plan: StoredPlan, open: bigint): PaymentPlanInstalment['status'] {
    // The order matters: a paid instalment is not overdue however old it is, and a late one that
    // is partly paid shows as overdue. The due day itself is still in time.
    if (open === 0n) return 'PAID';
    if (plan.dueDate < shanghaiToday(gateway.clock.now())) return 'OVERDUE';
    return open < centsOf(plan.plannedAmount) ? 'PARTIALLY_PAID' : 'PENDING';
  }

  function plannedOf(contractId: string): bigint {
    return sumOf(inUse(contractId).map(({ plannedAmount }) => plannedAmount));
  }

  // For an approved contract of 1000.00 with 800 planned and 300 received, 700 is outstanding and
  // 200 unplanned. A rejected or voided contract still shows its full contractAmount, while the
  // two differences start from zero.
  function summaryOf(contract: StoredTrade<'contracts'>): PaymentPlanSummary {
    const { amountText, fields, id, status } = contract;
    const total = centsOf(amountText);
    // Nobody owes anything for a contract that came to nothing.
    const due = status === 'REJECTED' || status === 'VOIDED' ? 0n : total;
    const paid = trade.received(id);
    const planned = plannedOf(id);
    const waiting = openOf(id);
    return {
      plans: of(id).map((plan) => {
        const { contractId, ...instalment } = answerOf(plan, waiting);
        return instalment;
      }),
      summary: {
        activePlannedAmount: moneyText(planned),
        approvedReceivedAmount: moneyText(paid),
        contractAmount: moneyText(total),
        currency: fields.currency,
        outstandingAmount: moneyText(due - paid),
        unplannedAmount: moneyText(due - planned),
      },
    };
  }

  function add(contract: StoredTrade<'contracts'>, drafts: readonly PaymentPlanDraft[]): void {
    if (!Array.isArray(drafts) || drafts.length === 0 || drafts.length > 50) {
      throw invalid({ plans: '一次可新增1至50期计划。' });
    }
    // Every draft and the new total are checked before the first plan is stored, so a batch goes
    // in whole or not at all.
    const checked = drafts.map(checkedDraft);
    const more = sumOf(checked.map(({ plannedAmount }) => plannedAmount));
    expectWithin(contract, plannedOf(contract.id) + more);
    // Counts voided instalments too, so numbers are not given twice: with three instalments, one
    // of them voided, the next is number 4.
    const last = of(contract.id).length;
    checked.forEach((draft, nth) => {
      const id = crypto.randomUUID();
      plans.set(id, {
        ...draft,
        contractId: contract.id,
        id,
        sequenceNumber: last + nth + 1,
        updatedAt: gateway.clock.iso(),
        voided: false,
      });
    });
    trade.touch(contract);
  }

  function change(plan: StoredPlan, contract: StoredTrade<'contracts'>, draft: PaymentPlanDraft) {
    const checked = checkedDraft(draft);
    const planned = centsOf(checked.plannedAmount);
    // The plan's old amount is taken out first. With 900 of 1000 planned, raising an instalment
    // from 300 to 400 gives 900 - 300 + 400 = 1000, which just fits.
    expectWithin(contract, plannedOf(contract.id) - centsOf(plan.plannedAmount) + planned);
    if (planned < trade.received(contract.id, plan.id)) {
      throw invalid({ plannedAmount: '计划金额不能小于该期已收金额。' });
    }
    Object.assign(plan, checked);
    touch(plan);
  }

  /** It stays in the list with its history. */
  function voidPlan(plan: StoredPlan) {
    if (trade.received(plan.contractId, plan.id) > 0n) {
      throw invalid({ planId: '该期计划已有通过审批的回款，不能停用。' });
    }
    // From here on the amount no longer counts as planned, which makes room for new instalments.
    plan.voided = true;
    touch(plan);
  }

  function touch(plan: StoredPlan): void {
    moveVersion(gateway, plan);
  }

  function expectWithin({ amountText }: StoredTrade<'contracts'>, planned: bigint) {
    if (planned > centsOf(amountText)) {
      throw invalid({ plannedAmount: '计划总额不能超出合同金额。' });
    }
  }
}

/**
 * Builds a new object with just these five fields. That matters in change, which assigns the
 * result onto the stored plan: an id or a voided flag sent along does not get through.
 */
function checkedDraft(draft: PaymentPlanDraft): PaymentPlanDraft {
  const { dueDate, paymentMethod, plannedAmount, reminderDays, remark } = draft;
  const fault = checkMoneyText(String(plannedAmount));
  if (fault) throw invalid({ plannedAmount: fault });
  if (!isDateText(dueDate)) throw invalid({ dueDate: '请填写到期日期。' });
  // isInteger refuses text and fractions as well, so the range is compared on real numbers.
  if (!Number.isInteger(reminderDays) || reminderDays < 0 || reminderDays > 365) {
    throw invalid({ reminderDays: '提醒天数须为0至365。' });
  }
  return {
    dueDate,
    paymentMethod: paymentMethod?.trim() || null,
    plannedAmount: moneyText(centsOf(plannedAmount)),
    reminderDays,
    remark: remark?.trim() || null,
  };
}
