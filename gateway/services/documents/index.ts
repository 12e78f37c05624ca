import type { ActiveProduct } from '@/api/sales/sales-documents';
import { asked } from '../../core/asked';
import type { Gateway } from '../../core/types';
import { tradeBook } from '../trade/trade-book';
import { registerContractDocuments } from './contract-documents';
import { registerContractScans } from './contract-scans';
import { registerDocumentMasters } from './document-masters';
import { registerMallOrders } from './mall-orders';
import { registerQuotations } from './quotations';
import { registerRequirementDocuments } from './requirement-documents';
import { registerStageDocuments } from './stage-documents';

/** Documents that the service writes for sales, each a small real file. */
export function registerDocuments(gateway: Gateway): void {
  registerDocumentMasters(gateway);
  registerQuotations(gateway);
  registerStageDocuments(gateway);
  registerContractDocuments(gateway);
  registerMallOrders(gateway);
  registerContractScans(gateway);
  registerRequirementDocuments(gateway);

  gateway.get<never, ActiveProduct[]>('/crm-api/v1/products', ({ query, user }) =>
    gateway
      .part(tradeBook)
      .seenBy(user, 'products')
      .filter(({ status }) => asked(query).is('status', status))
      .map(({ fields, id, status }) => ({
        code: fields.code,
        currency: fields.currency,
        id,
        name: fields.name,
        standardPrice: fields.standardPrice,
        status,
        unitName: fields.unitName,
      })),
  );
}
