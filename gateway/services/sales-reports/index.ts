/*
 * Serves the HTTP routes of sales reports: list, create, look up by request key, confirm, hand off
 * and read. Handlers check the input, let the report book find or write the stored report, and
 * shape the answer with answerOf. Reading is open to the author and to an administrator of the
 * tenant, while confirming and handing off go through the book's stricter owner lookup. A report
 * moves once from DRAFT to CONFIRMED, and only then can it be handed off.
 */
import type {
  SalesReportConfirmation,
  SalesReportDraft,
  SalesReportHandoff,
  SalesReportPage,
  SalesReportRequest,
} from '../../../src/api/agent/sales-reports';
import { reportDateFault } from '../../../src/api/agent/report-date';
import { shanghaiToday } from '../../../src/shared/date-range';
import { conflict, forbidden, invalid, notFound } from '../../core/error';
import { pageOf } from '../../core/paging';
import { findReceipt } from '../../core/receipt-answer';
import { isAdministrator } from '../../core/rights';
import type { Gateway, GatewayUser } from '../../core/types';
import { registerCommentaries } from './commentaries';
import { salesReportBook } from './report-book';
import type { StoredReport } from './report-book';

const root = '/crm-agent/v1/agent-drafts/sales-reports';
const readers = { pages: ['/agent/reports'] };

/** Sales reports that are drawn up from the figures, explained, confirmed and handed on. */
export function registerSalesReports(gateway: Gateway): void {
  const book = gateway.part(salesReportBook);

  gateway.get<never, SalesReportPage>(
    root,
    ({ query, user }) => {
      const scope = checkedScope(query.get('scope'), user);
      const { items, total } = pageOf(book.seenBy(user, scope), query, 0);
      return { items: items.map(answerOf), total };
    },
    readers,
  );

  gateway.post<SalesReportRequest, SalesReportDraft>(
    root,
    ({ body, user }) => {
      const { referenceDate, reportType } = body;
      // The day is checked against today's date in Shanghai, taken from the gateway's clock, so a
      // test can move it.
      const fault = reportDateFault(referenceDate, shanghaiToday(gateway.clock.now()));
      if (fault) throw invalid({ referenceDate: fault }, fault);
      if (reportType !== 'DAILY' && reportType !== 'WEEKLY') {
        throw invalid({ reportType: '请选择日报或周报。' });
      }
      const scope = checkedScope(body.scope, user);
      return answerOf(book.write(user, { referenceDate, reportType, scope }));
    },
    { ...readers, requestId: ({ idempotencyKey }) => idempotencyKey },
  );

  gateway.get<never, SalesReportDraft>(
    `${root}/operation`,
    ({ query, user }) => {
      const requestId = query.get('key') ?? '';
      // The lookup names the creating path, since the key was used there and not under /operation.
      const receipt = findReceipt(gateway, user, { path: root, requestId });
      if (!receipt) throw notFound('没有找到这次生成的报告。');
      // Only the id is taken from the receipt. The report itself is read again, so a later
      // confirmation shows in the answer.
      return answerOf(book.own((receipt.answer as SalesReportDraft).id, user));
    },
    readers,
  );

  registerCommentaries(gateway, root, readers);

  gateway.post<SalesReportConfirmation, SalesReportDraft>(
    `${root}/:id/confirm`,
    ({ body, params, user }) => {
      const report = book.own(params.id, user);
      if (report.status !== 'DRAFT') throw conflict('报告已经确认。');
      // Confirming covers the notes as the author saw them: if revision 1 was saved meanwhile, a
      // request that still expects 0 gets a conflict.
      if (body.expectedRevision !== report.commentary.revision) {
        throw conflict('人工说明已更新，请重新核对后确认。');
      }
      // The book hands out its stored object, so these assignments are the saving.
      report.status = 'CONFIRMED';
      report.confirmedAt = gateway.clock.iso();
      return answerOf(report);
    },
    readers,
  );

  gateway.get<never, SalesReportHandoff>(
    `${root}/:id/handoff`,
    ({ params, user }) => book.handoffOf(book.own(params.id, user)),
    { pages: ['/office/reports'] },
  );

  gateway.get<never, SalesReportDraft>(
    `${root}/:id`,
    ({ params, user }) => answerOf(book.readable(params.id, user)),
    readers,
  );
}

/** Facts of the whole tenant are for its administrators. */
function checkedScope(scope: unknown, user: GatewayUser) {
  // Any value but TENANT, also a missing one, narrows to SELF instead of failing.
  if (scope !== 'TENANT') return 'SELF';
  if (!isAdministrator(user)) throw forbidden();
  return scope;
}

function answerOf({ commentary: _, tenantId: _tenant, ...report }: StoredReport): SalesReportDraft {
  return { ...report };
}
