/*
 * Finds the number under which a record is known in the book that holds it. Customers and
 * campaigns are read from their own books; other entities go through the trade book by way of
 * their kind. A missing record and an entity without a kind both give an empty string, not an
 * error.
 */
import type { ConfiguredEntity } from '../../../src/shared/business-configuration';
import type { BusinessRecordKind } from '../../../src/api/sales/trade-records';
import type { Gateway } from '../../core/types';
import { campaignBook } from '../campaigns/campaign-book';
import { customerBook } from '../customers/customer-book';
import { numberOf, tradeKinds } from '../trade/stored-trade';
import { tradeBook } from '../trade/trade-book';

/** The number of a record in its own list; empty for kinds that have none there. */
export function ownNumberOf(gateway: Gateway, entity: ConfiguredEntity, recordId: string): string {
  if (entity === 'CUSTOMER') {
    return gateway.part(customerBook).customers.get(recordId)?.customerNumber ?? '';
  }
  if (entity === 'CAMPAIGN') {
    return gateway.part(campaignBook).records.get(recordId)?.campaign.code ?? '';
  }
  // Trade records are stored by kind, so the entity is first traced back to the kind that declares
  // it.
  const kind = (Object.keys(tradeKinds) as BusinessRecordKind[]).find(
    (known) => tradeKinds[known].entity === entity,
  );
  const record = kind && gateway.part(tradeBook).find(kind, recordId);
  return record ? numberOf(record) : '';
}
