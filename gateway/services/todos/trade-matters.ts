import type { RecordEntityType, ReminderItemType } from '../../../src/shared/reminder-items';
import { addDays, shanghaiToday } from '../../../src/shared/date-range';
import type { Gateway } from '../../core/types';
import { customerBook } from '../customers/customer-book';
import { paymentPlanBook } from '../trade/payment-plan-book';
import { numberOf } from '../trade/stored-trade';
import { tradeBook } from '../trade/trade-book';

/** A trade record that falls due, or that waits for somebody's approval. */
export interface TradeMatter {
  /** The instant at which it falls due, or was submitted. */
  at: string;
  entityId: string;
  entityType: RecordEntityType;
  label: string;
  ownerUserId: string;
  /** How early to remind of it, where the record says so. */
  remindDays?: number;
  tenantId: string;
  type: ReminderItemType;
}

const submittable = {
  contracts: ['CONTRACT', 'CONTRACT_APPROVAL_PENDING'],
  invoices: ['INVOICE_APPLICATION', 'INVOICE_APPROVAL_PENDING'],
  payments: ['PAYMENT_RECEIPT', 'PAYMENT_APPROVAL_PENDING'],
} as const;

/** Days for which a contract that has run out still asks to be renewed; nothing else ends that. */
const renewable = 30;

/** What the trade records want done, as they are now. */
export function tradeMatters(gateway: Gateway) {
  const customers = gateway.part(customerBook);
  const plans = gateway.part(paymentPlanBook);
  const trade = gateway.part(tradeBook);

  return { due, submitted };

  function due(): TradeMatter[] {
    return [...endingContracts(), ...unpaidPlans(), ...plannedVisits()];
  }

  function submitted(): TradeMatter[] {
    return (['contracts', 'invoices', 'payments'] as const).flatMap((kind) =>
      trade
        .of(kind)
        .filter(({ status }) => status === 'PENDING_APPROVAL')
        .map((record) => {
          const [entityType, type] = submittable[kind];
          const customer = customers.customers.get(record.fields.customerId);
          const label =
            record.kind === 'contracts'
              ? record.fields.name
              : `${customer?.name} · ${numberOf(record)}`;
          const at = record.history[0]?.changedAt ?? record.updatedAt;
          return { ...whose(record), at, entityType, label, type };
        }),
    );
  }

  function endingContracts(): TradeMatter[] {
    const since = addDays(shanghaiToday(gateway.clock.now()), -renewable);
    return trade.of('contracts').flatMap((contract) => {
      const { endDate, name: label } = contract.fields;
      if (contract.status !== 'APPROVED' || !endDate || endDate < since) return [];
      const type = 'CONTRACT_EXPIRING' as const;
      return { ...whose(contract), at: noonOf(endDate), entityType: 'CONTRACT', label, type };
    });
  }

  function unpaidPlans(): TradeMatter[] {
    return plans.unpaid().flatMap(({ contractId, dueDate, id, reminderDays, sequenceNumber }) => {
      const contract = trade.find('contracts', contractId);
      if (!contract) return [];
      return {
        ...whose(contract),
        at: noonOf(dueDate),
        entityId: id,
        entityType: 'PAYMENT_PLAN',
        label: `${contract.fields.name} · 第 ${sequenceNumber} 期`,
        // From the morning of that day on; it falls due at noon.
        remindDays: reminderDays + 0.5,
        type: 'PAYMENT_PLAN_DUE',
      };
    });
  }

  function plannedVisits(): TradeMatter[] {
    return trade.plannedVisits().map((visit) => {
      const customer = customers.customers.get(visit.fields.customerId);
      return {
        ...whose(visit),
        at: visit.fields.plannedAt,
        entityType: 'CUSTOMER_VISIT',
        label: `${customer?.name} · ${visit.fields.purpose}`,
        type: 'CUSTOMER_VISIT_DUE',
      };
    });
  }
}

const whose = (record: { id: string; ownerUserId: string; tenantId: string }) => ({
  entityId: record.id,
  ownerUserId: record.ownerUserId,
  tenantId: record.tenantId,
});

const noonOf = (day: string) => new Date(`${day}T12:00:00+08:00`).toISOString();
