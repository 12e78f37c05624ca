/*
 * Makes the opportunities the book starts with, worked out from each customer's position in the
 * list and the current time. Stage, amount, subject and dates all follow from that position, so
 * the same customers in the same order get the same set, with dates that move along with the
 * clock. The history is built first from the steps leading to a stage, and the evidence is then
 * drawn from that history, which keeps the two consistent.
 */
import type { Opportunity, OpportunityStage } from '../../../src/api/sales/opportunity-records';
import type { RecordedStageEvidence, StageHistoryEntry } from '../../../src/api/sales/stage-gates';
import { seedId } from '../../core/seed';
import type { Gateway } from '../../core/types';
import { contactBook } from '../customers/contact-book';
import type { StoredCustomer } from '../customers/customer-book';

export interface StoredOpportunity extends Opportunity {
  /** Newest first, as is the history. */
  evidence: RecordedStageEvidence[];
  /**
   * Decimal text such as 365000.50, not a number.
   */
  expectedAmountText: string;
  history: StageHistoryEntry[];
}

const subjects = ['三坐标测量设备', '年度耗材框架协议', '产线视觉检测改造', '冷链温度监控系统'];
const amounts = ['1280000.00', '365000.50', '842000.00', '97500.00', '2160000.00'];
/** Customer by customer; a customer without a letter here has nothing under way. */
const stages: readonly (readonly OpportunityStage[])[] = [
  ['PROPOSAL', 'WON'],
  [],
  ['LOST'],
  ['NEGOTIATION', 'PROSPECTING'],
  [],
  ['WON'],
  [],
  ['QUALIFICATION'],
];
/** The steps that led to each stage. */
const ways: Readonly<Record<OpportunityStage, readonly OpportunityStage[]>> = {
  PROSPECTING: ['PROSPECTING'],
  QUALIFICATION: ['PROSPECTING', 'QUALIFICATION'],
  PROPOSAL: ['PROSPECTING', 'QUALIFICATION', 'PROPOSAL'],
  NEGOTIATION: ['PROSPECTING', 'QUALIFICATION', 'PROPOSAL', 'NEGOTIATION'],
  WON: ['PROSPECTING', 'QUALIFICATION', 'PROPOSAL', 'NEGOTIATION', 'WON'],
  LOST: ['PROSPECTING', 'QUALIFICATION', 'PROPOSAL', 'LOST'],
};
/**
 * A stage without a text here gets a null reason in the history.
 */
const reasons: Readonly<Partial<Record<OpportunityStage, string>>> = {
  QUALIFICATION: '对方技术部确认立项',
  WON: '已签订供货合同',
  LOST: '预算推迟到明年',
};
const day = 24 * 60 * 60 * 1000;

export function seedOpportunities(
  gateway: Gateway,
  customers: readonly StoredCustomer[],
): StoredOpportunity[] {
  const now = gateway.clock.now();
  const contacts = gateway.part(contactBook);
  // The index also counts customers that are skipped, so one without an owner still uses up its
  // row of stages and does not shift those after it.
  return customers.flatMap((customer, index) => {
    const { id: customerId, name, ownerUserId } = customer;
    if (!ownerUserId || customer.status !== 'ACTIVE') return [];
    const primary = contacts.ofCustomer(customerId).find((contact) => contact.primary);
    // Rows repeat by remainder: with eight rows, index 8 gets the first again, a proposal and a
    // won one.
    return (stages[index % stages.length] ?? []).map((stage, nth) => {
      const closed = stage === 'WON' || stage === 'LOST';
      // Each customer has four numbers to itself, so index 3 with nth 1 gives 13. A row of more
      // than four stages would run into the next customer's numbers.
      const id = seedId('opportunity', index * 4 + nth);
      // For index 3 and nth 1 this is 21 + 30 + 3 = 54 hours ago, and creation lies 3 + 9 + 12 =
      // 24 days before that. Neither can fall in the future.
      const updated = now - (index * 7 + nth * 30 + 3) * 60 * 60 * 1000;
      const updatedAt = new Date(updated).toISOString();
      const created = updated - (index + nth * 9 + 12) * day;
      const history = historyOf(id, stage, ownerUserId, { created, updated });
      return {
        closeReason: closed ? (reasons[stage] ?? null) : null,
        closedAt: closed ? updatedAt : null,
        createdAt: new Date(created).toISOString(),
        currency: index % 17 === 7 ? 'USD' : 'CNY',
        customerId,
        evidence: history.flatMap(evidenceOf),
        expectedAmountText: amounts[(index + nth) % amounts.length] ?? '',
        expectedCloseDate: new Date(now + (closed ? -nth - 5 : 20 + index) * day)
          .toISOString()
          .slice(0, 10),
        history,
        id,
        name: `${name.slice(0, 4)} · ${subjects[(index + nth) % subjects.length]}`,
        ownerUserId,
        primaryContactId: nth === 0 && primary ? primary.id : null,
        stage,
        updatedAt,
      };
    });
  });
}

function historyOf(
  id: string,
  stage: OpportunityStage,
  changedByUserId: string,
  { created, updated }: { created: number; updated: number },
): StageHistoryEntry[] {
  const way = ways[stage];
  // Spreads the steps evenly from creation to the last change: the three of a proposal fall at the
  // start, the middle and the end. PROSPECTING has a single step, and the 1 avoids dividing by
  // zero.
  const step = (updated - created) / Math.max(1, way.length - 1);
  // Ids are numbered from the oldest step, before the list is turned round to put the newest
  // first, as changeStage does. The first step has none before it, hence its null fromStage.
  return way
    .map((toStage, nth) => ({
      changedAt: new Date(created + Math.round(nth * step)).toISOString(),
      changedByUserId,
      fromStage: way[nth - 1] ?? null,
      id: seedId(`stage-change ${id}`, nth),
      reason: reasons[toStage] ?? null,
      toStage,
    }))
    .reverse();
}

/**
 * Returns a list so that flatMap drops stages without evidence. A won opportunity yields two
 * entries, negotiation before qualification, in the order of its history.
 */
function evidenceOf({ changedAt, toStage }: StageHistoryEntry): RecordedStageEvidence[] {
  if (toStage === 'QUALIFICATION') {
    return [
      {
        changedAt,
        demandDetails: '两台设备，含安装调试与操作培训；对方要求明年一季度交付并验收。',
      },
    ];
  }
  if (toStage === 'NEGOTIATION') {
    return [{ changedAt, negotiationDetails: '总价下调 4%，预付 40%；质保延长到 24 个月。' }];
  }
  return [];
}
