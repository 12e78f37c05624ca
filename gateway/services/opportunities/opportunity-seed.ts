import type { Opportunity, OpportunityStage } from '../../../src/api/sales/opportunity-records';
import { seedId } from '../../core/seed';
import type { Gateway } from '../../core/types';
import type { StoredCustomer } from '../customers/customer-book';

export interface StoredOpportunity extends Opportunity {
  expectedAmountText: string;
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
const day = 24 * 60 * 60 * 1000;

export function seedOpportunities(
  gateway: Gateway,
  customers: readonly StoredCustomer[],
): StoredOpportunity[] {
  const now = gateway.clock.now();
  return customers.flatMap((customer, index) => {
    const { id: customerId, name, ownerUserId } = customer;
    if (!ownerUserId || customer.status !== 'ACTIVE') return [];
    return (stages[index % stages.length] ?? []).map((stage, nth) => {
      const closed = stage === 'WON' || stage === 'LOST';
      const updatedAt = new Date(now - (index * 7 + nth * 30 + 3) * 60 * 60 * 1000).toISOString();
      return {
        closeReason: closed ? (stage === 'WON' ? '已签订供货合同' : '预算推迟到明年') : null,
        closedAt: closed ? updatedAt : null,
        createdAt: new Date(now - (index + nth * 9 + 12) * day).toISOString(),
        currency: index % 17 === 7 ? 'USD' : 'CNY',
        customerId,
        expectedAmountText: amounts[(index + nth) % amounts.length] ?? '',
        expectedCloseDate: new Date(now + (closed ? -nth - 5 : 20 + index) * day)
          .toISOString()
          .slice(0, 10),
        id: seedId('opportunity', index * 4 + nth),
        name: `${name.slice(0, 4)} · ${subjects[(index + nth) % subjects.length]}`,
        ownerUserId,
        primaryContactId: null,
        stage,
        updatedAt,
      };
    });
  });
}
