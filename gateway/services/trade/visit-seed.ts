/*
 * Derives sample visits from contracts. Each begins as a planned visit, and `close` then turns
 * some of them in place into cancelled or completed ones, changing status, history and `updatedAt`
 * together. Completed visits take their time, result and visibility from a follow-up already in
 * the book, so a customer without a fitting one gets none. All times count from a single reading
 * of the clock.
 */
import { seedId } from '../../core/seed';
import type { Gateway } from '../../core/types';
import { followUpBook } from '../follow-ups';
import type { StoredTrade } from './stored-trade';

const hour = 60 * 60 * 1000;

/** Planned for: soon, missed, later; in hours from now. */
const plannedIn = [26, -20, 74, 150, 4];
const purposes = [
  '了解设备交付后的使用情况，核对校准证书',
  '回访耗材用量，确认下季度补货计划',
  '收集验收意见，约定尾款时间',
];
const methods = ['PHONE', 'IN_PERSON', 'WECOM', 'EMAIL'];

/** A planned visit for each customer with an approved contract, some made and some cancelled. */
export function seedVisits(
  gateway: Gateway,
  contracts: readonly StoredTrade<'contracts'>[],
): StoredTrade<'visits'>[] {
  const now = gateway.clock.now();
  const followUps = gateway.part(followUpBook);

  return contracts
    .filter(({ status }) => status === 'APPROVED')
    .flatMap((contract, index) => {
      // Three indexes are set aside for each contract, used or not, so ids and numbers cannot
      // collide: contract 1 has 3, 4 and 5.
      const planned = visitOf(contract, index * 3, plannedIn[index % plannedIn.length] ?? 0);
      const cancelled = visitOf(contract, index * 3 + 1, -120);
      // Holds for contracts 3, 7, 11 and so on; for the others the cancelled visit is dropped
      // again.
      if (index % 4 === 3) {
        const reason = '客户临时外出，改为下月回访';
        cancelled.fields.cancelReason = reason;
        close(cancelled, 'CANCELLED', reason);
      }
      return [planned, ...(index % 4 === 3 ? [cancelled] : []), ...made(contract, index)];
    });

  /** What was learned on it stands among the customer's follow-ups. */
  function made(contract: StoredTrade<'contracts'>, index: number): StoredTrade<'visits'>[] {
    const { customerId } = contract.fields;
    const [talk] = followUps
      .of({ subjectId: customerId, subjectType: 'CUSTOMER' })
      .filter(({ ownerUserId }) => ownerUserId === contract.ownerUserId);
    if (!talk) return [];
    const visit = visitOf(contract, index * 3 + 2, 0);
    // Has to come before `close`, which takes `completedAt` as the time of the change and would
    // otherwise fall back to 100 hours ago.
    Object.assign(visit.fields, {
      completedAt: talk.occurredAt,
      completionFollowUpId: talk.id,
      nextFollowUpAt: talk.nextContactAt ?? null,
      plannedAt: new Date(Date.parse(talk.occurredAt) - hour).toISOString(),
      result: talk.content,
      satisfaction: index % 3 === 0 ? 'VERY_SATISFIED' : 'SATISFIED',
      visibility: talk.visibility,
    });
    close(visit, 'COMPLETED', talk.content);
    return [visit];
  }

  function visitOf(
    { fields, id: contractId, ownerUserId, tenantId }: StoredTrade<'contracts'>,
    index: number,
    inHours: number,
  ): StoredTrade<'visits'> {
    // Index 0 was created 20 hours ago, index 10 already 50.
    const createdAt = new Date(now - (20 + index * 3) * hour).toISOString();
    return {
      amountText: null,
      fields: {
        contactId: null,
        contractId,
        customerId: fields.customerId,
        method: methods[index % methods.length] ?? 'PHONE',
        number: `HF-${createdAt.slice(0, 7).replace('-', '')}-${String(index + 1).padStart(4, '0')}`,
        plannedAt: new Date(Math.floor(now / hour + inHours) * hour).toISOString(),
        purpose: purposes[index % purposes.length] ?? '',
      },
      history: [{ changedAt: createdAt, fromStatus: null, reason: null, toStatus: 'PLANNED' }],
      id: seedId('visit', index),
      kind: 'visits',
      ownerUserId,
      status: 'PLANNED',
      tenantId,
      updatedAt: createdAt,
    };
  }

  function close(
    visit: StoredTrade<'visits'>,
    status: 'CANCELLED' | 'COMPLETED',
    reason: string,
  ): void {
    const changedAt = visit.fields.completedAt ?? new Date(now - 100 * hour).toISOString();
    // Moves the creation back to 48 hours before the end. The cancelled visit of contract 3 has
    // index 10 and so was created 50 hours ago, which would be after its cancellation 100 hours
    // ago.
    const plannedAt = new Date(Date.parse(changedAt) - 48 * hour).toISOString();
    visit.history = [
      { changedAt, fromStatus: 'PLANNED', reason, toStatus: status },
      ...visit.history.map((change) => ({ ...change, changedAt: plannedAt })),
    ];
    visit.status = status;
    visit.updatedAt = changedAt;
  }
}
