/*
 * Offers the instalments of a contract over HTTP: reading one, listing them with their totals,
 * adding, changing and voiding. Access hangs on the contract, which has to be readable for the
 * user, while paymentPlanBook holds the plans and the rules on amounts.
 */
import type {
  PaymentPlanDraft,
  PaymentPlanInstalment,
  PaymentPlanSummary,
} from '../../../src/api/sales/payment-plans';
import { expectVersion, notFound } from '../../core/error';
import type { Gateway, GatewayUser } from '../../core/types';
import { paymentPlanBook } from './payment-plan-book';
import { tradeBook } from './trade-book';

/**
 * The version belongs to what is written: the contract's when instalments are added, the
 * instalment's own when one is changed or voided.
 */
interface PlanWrite<Fields> {
  expectedUpdatedAt: string;
  fields: Fields;
}

export function registerPaymentPlans(gateway: Gateway, root: string): void {
  const trade = gateway.part(tradeBook);
  const plans = gateway.part(paymentPlanBook);
  const ofContract = `${root}/contracts/:contractId/payment-plans`;
  const readers = { pages: ['/sales/commercial'] };

  gateway.get<never, PaymentPlanInstalment>(
    `${root}/payment-plans/:id`,
    ({ params, user }) => {
      // The address names no contract, so the plan has to be found first to learn whose reading
      // rights apply. The readable call is there for its refusal; its result is not needed.
      const plan = plans.find(params.id);
      trade.readable('contracts', plan.contractId, user);
      return plans.instalmentOf(plan);
    },
    readers,
  );

  gateway.get<never, PaymentPlanSummary>(
    ofContract,
    ({ params, user }) => plans.summaryOf(trade.readable('contracts', params.contractId, user)),
    readers,
  );

  gateway.post<PlanWrite<{ plans: PaymentPlanDraft[] }>, PaymentPlanSummary>(
    ofContract,
    ({ body, params, user }) => {
      const contract = trade.readable('contracts', params.contractId, user);
      expectVersion(contract.updatedAt, body.expectedUpdatedAt);
      // PLAN is asked of the trade book as an action on the contract, because an instalment has no
      // actions of its own.
      trade.allowed(contract.id, user, 'PLAN');
      plans.add(contract, body.fields.plans);
      return plans.summaryOf(contract);
    },
  );

  gateway.put<PlanWrite<PaymentPlanDraft>, PaymentPlanInstalment>(
    `${ofContract}/:planId`,
    ({ body, params, user }) => {
      const { contract, plan } = open(params, user, body.expectedUpdatedAt);
      plans.change(plan, contract, body.fields);
      return plans.instalmentOf(plan);
    },
  );

  gateway.post<PlanWrite<object>, PaymentPlanInstalment>(
    `${ofContract}/:planId/void`,
    ({ body, params, user }) => {
      const { plan } = open(params, user, body.expectedUpdatedAt);
      plans.void(plan);
      return plans.instalmentOf(plan);
    },
  );

  /** An instalment that is about to be changed. */
  function open(params: Record<string, string>, user: GatewayUser, seen: string) {
    const contract = trade.readable('contracts', params.contractId, user);
    const plan = plans.find(params.planId);
    // Rights were checked on the contract in the address, so a plan of another contract must not
    // slip in under it; it is answered as if it did not exist.
    if (plan.contractId !== contract.id) throw notFound();
    expectVersion(plan.updatedAt, seen);
    trade.allowed(contract.id, user, 'PLAN');
    // Stopped instalments take no more changes, and voiding one twice ends here too.
    if (plan.voided) throw notFound('该期计划已停用。');
    return { contract, plan };
  }
}
