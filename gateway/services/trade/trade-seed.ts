/*
 * Builds the sample products, contracts, receipts and visits of the gateway out of its users,
 * customers and opportunities. Products come first, because contract lines are priced from them;
 * the finished contracts are then handed on to the receipt and visit seeds. The inner functions
 * share one clock reading and one product list, and vary their samples by the position of the
 * opportunity instead of by chance, so the same input at the same time gives the same contract
 * statuses, quantities and amounts.
 */
import type { ContractComplianceStatus } from '../../../src/api/sales/trade-record-fields';
import { addDays, shanghaiToday } from '../../../src/shared/date-range';
import { shanghaiDayOf } from '../../../src/shared/shanghai-time';
import { lineAmount, moneyText, sumOf } from '../../core/money';
import { seedId } from '../../core/seed';
import type { Gateway } from '../../core/types';
import { customerBook } from '../customers/customer-book';
import { isOpen, opportunityBook } from '../opportunities/opportunity-book';
import type { StoredOpportunity } from '../opportunities/opportunity-seed';
import { lineDecimalsOf, productsFor, seedProducts } from './product-seed';
import { laterDay, seedReceipts } from './receipt-seed';
import type { AnyTrade, StoredTrade } from './stored-trade';
import { historyTo } from './trade-history';
import { seedVisits } from './visit-seed';

const hour = 60 * 60 * 1000;

/** Of the approved contracts, one after the other. */
const scanStates: readonly ContractComplianceStatus[] = [
  'VERIFIED_EFFECTIVE',
  'PENDING_SCAN',
  'MANUAL_REVIEW_REQUIRED',
  'VERIFIED_EFFECTIVE',
  'NON_COMPLIANT_BLOCK',
  'NOT_APPLICABLE',
];

const signedDaysAgo = [20, 8, 44, 56, 68];

/** Under way beside the approved contract of an opportunity that is being negotiated. */
const supplements = ['PENDING_APPROVAL', 'DRAFT', 'REJECTED'] as const;

/** Contracts of the opportunities that are won or nearly so, and all that follows from them. */
export function seedTrade(gateway: Gateway): AnyTrade[] {
  const now = gateway.clock.now();
  const { customers } = gateway.part(customerBook);
  const nameOf = (customerId: string) => customers.get(customerId)?.name ?? '';
  // Users without a tenant drop out through the empty array, and the set keeps two users of one
  // tenant from seeding its products twice.
  const tenants = new Set(gateway.users.flatMap(({ tenantId }) => tenantId ?? []));
  const products = [...tenants].flatMap((tenantId) => seedProducts(tenantId, now));
  const opportunities = [...gateway.part(opportunityBook).opportunities.values()];
  const unsettled = new Set(opportunities.filter(isOpen).map(({ customerId }) => customerId));
  // Filtering comes before numbering, so `index` counts just the chosen opportunities; ids,
  // numbers, dates and statuses below all hang on it.
  const contracts = opportunities
    .filter(({ stage }) => stage === 'WON' || stage === 'NEGOTIATION')
    .flatMap((opportunity, index) => contractsOf(opportunity, index));
  return [
    ...products,
    ...contracts,
    ...seedReceipts(contracts, unsettled, nameOf, now),
    ...seedVisits(gateway, contracts),
  ];

  function contractsOf(opportunity: StoredOpportunity, index: number) {
    const approved = contractOf(opportunity, index, 'APPROVED', `${opportunity.name}合同`);
    if (opportunity.stage === 'WON') return [approved];
    // `index` also counts won opportunities, which get no supplement, so the three statuses need
    // not come up in turn.
    const status = supplements[index % supplements.length] ?? 'DRAFT';
    return [approved, contractOf(opportunity, index, status, `${opportunity.name}补充协议`)];
  }

  function contractOf(
    opportunity: StoredOpportunity,
    index: number,
    status: StoredTrade<'contracts'>['status'],
    name: string,
  ): StoredTrade<'contracts'> {
    const first = status === 'APPROVED';
    const tenantId = gateway.users.find(({ id }) => id === opportunity.ownerUserId)?.tenantId ?? '';
    const age = first ? (signedDaysAgo[index % signedDaysAgo.length] ?? 0) : 2;
    const begun = shanghaiDayOf(opportunity.createdAt);
    const orderDate = laterDay(begun, addDays(shanghaiToday(now), -age));
    // The approved contract and its supplement share an index; the different prefix keeps their
    // ids apart.
    const id = seedId(first ? 'contract' : 'contract-supplement', index);
    const lines = productsFor(opportunity, products, tenantId).map((product, nth) => {
      // With index 1 the approved contract has quantities 2, 3, 1 and so on, a supplement 1
      // throughout; just the first line gets 5 percent off.
      const line = {
        discountRate: nth === 0 ? '5' : '0',
        productId: product.id,
        quantity: String(first ? 1 + ((index + nth) % 3) : 1),
        unitPrice: product.fields.standardPrice,
      };
      return {
        ...line,
        displayOrder: nth + 1,
        id: seedId(`${id} line`, nth),
        lineAmount: lineAmount(line),
        productName: product.fields.name,
        quantityPrecision: lineDecimalsOf(product),
        unitName: product.fields.unitName,
      };
    });
    // Index 0 was changed 30 hours ago if approved and 2 hours ago if a supplement; each further
    // index adds 5 hours.
    const updatedAt = new Date(now - (index * 5 + (first ? 30 : 2)) * hour).toISOString();
    // One in four is about to end.
    const endDate = addDays(shanghaiToday(now), index % 4 === 0 ? 9 + index : 300 + index);
    // The total is summed from the line amounts, so the two agree. The number ends in an odd
    // figure for the approved contract and an even one for the supplement: index 3 gives 0007 and
    // 0008, so none repeats.
    return {
      amountText: moneyText(sumOf(lines.map((line) => line.lineAmount))),
      fields: {
        complianceStatus: first
          ? (scanStates[index % scanStates.length] ?? 'PENDING_SCAN')
          : 'NOT_APPLICABLE',
        currency: opportunity.currency,
        customerId: opportunity.customerId,
        endDate,
        lines,
        name,
        number: `HT-${orderDate.slice(0, 7).replace('-', '')}-${String(index * 2 + (first ? 1 : 2)).padStart(4, '0')}`,
        opportunityId: opportunity.id,
        orderDate,
        primaryContactId: null,
        remark: first ? '按双方盖章版本执行，质保自验收之日起计算。' : null,
        startDate: orderDate,
      },
      history: historyTo(status, updatedAt),
      id,
      kind: 'contracts',
      ownerUserId: opportunity.ownerUserId,
      status,
      tenantId,
      updatedAt,
    };
  }
}
