import type { SalesReportHandoff } from '../../../src/api/agent/sales-reports';
import type { Gateway } from '../../core/types';
import { salesReportBook } from './report-book';

const root = '/crm-agent/v1/agent-drafts/sales-reports';

/** Sales reports that are drawn up from the figures, explained, confirmed and handed on. */
export function registerSalesReports(gateway: Gateway): void {
  gateway.get<never, SalesReportHandoff>(
    `${root}/:id/handoff`,
    ({ params, user }) => {
      const book = gateway.part(salesReportBook);
      return book.handoffOf(book.own(params.id, user));
    },
    { pages: ['/office/reports'] },
  );
}
