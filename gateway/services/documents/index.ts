/*
 * Binds the document services to the pages that use them and serves one product list of its own.
 * Each registrar is handed a gateway made by forPages for a set of page paths, so the binding
 * chosen here, not the registrar, says which pages its routes belong to. The product route starts
 * from what the asking user may see, narrows it by the status in the query and by availability on
 * today's Shanghai date, and sends a flat record in place of the stored one.
 */
import type { ActiveProduct } from '../../../src/api/sales/sales-documents';
import { shanghaiToday } from '../../../src/shared/date-range';
import { asked } from '../../core/asked';
import { forPages } from '../../core/page-rights';
import type { Gateway } from '../../core/types';
import { lineDecimalsOf } from '../trade/product-seed';
import { availabilityOf, tradeBook } from '../trade/trade-book';
import { registerContractDocuments } from './contract-documents';
import { registerContractScans } from './contract-scans';
import { registerDocumentMasters } from './document-masters';
import { registerMallOrders } from './mall-orders';
import { registerQuotations } from './quotations';
import { registerRequirementDocuments } from './requirement-documents';
import { registerStageDocuments } from './stage-documents';

/** Documents that the service writes for sales, each a small real file. */
export function registerDocuments(gateway: Gateway): void {
  const opportunities = forPages(gateway, ['/sales/opportunities']);
  // Used for both keys below, so that the list of papers and their preview stay under one path and
  // get the same extra page.
  const papers = '/crm-api/v1/contracts/:id/generated-documents';
  // An invoice takes its buyer from the contract's paper.
  const contracts = forPages(gateway, ['/sales/commercial'], {
    [papers]: ['/sales/invoices'],
    [`${papers}/:documentId/preview`]: ['/sales/invoices'],
  });
  const both = forPages(gateway, ['/sales/commercial', '/sales/opportunities']);
  registerDocumentMasters(both);
  registerQuotations(opportunities);
  registerStageDocuments(opportunities);
  registerContractDocuments(contracts);
  registerMallOrders(contracts);
  registerContractScans(contracts);
  registerRequirementDocuments(forPages(gateway, ['/sales/customers', '/sales/follow-ups']));

  // For quotations, which take only what is sold today.
  both.get<never, ActiveProduct[]>('/crm-api/v1/products', ({ query, user }) =>
    gateway
      .part(tradeBook)
      .seenBy(user, 'products')
      .filter(({ status }) => asked(query).is('status', status))
      .filter((it) => availabilityOf(it, shanghaiToday(gateway.clock.now())) === 'AVAILABLE')
      .map((product) => {
        const { fields, id, status } = product;
        const { code, currency, name, standardPrice, unitName } = fields;
        // Derived from the whole product, while its neighbours are copied from the fields.
        const quantityPrecision = lineDecimalsOf(product);
        return { code, currency, id, name, quantityPrecision, standardPrice, status, unitName };
      }),
  );
}
