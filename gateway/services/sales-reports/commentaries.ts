import type {
  SalesReportCommentary,
  SalesReportCommentaryCommand,
} from '../../../src/api/agent/sales-reports';
import { conflict, invalid, notFound } from '../../core/error';
import { findReceipt } from '../../core/receipt-answer';
import type { Gateway, RouteOptions } from '../../core/types';
import { salesReportBook } from './report-book';

/** What the author of a report explains before it is confirmed */
export function registerCommentaries(gateway: Gateway, root: string, readers: RouteOptions): void {
  const book = gateway.part(salesReportBook);
  const path = `${root}/:id/commentary`;

  gateway.get<never, SalesReportCommentary>(
    path,
    ({ params, user }) => book.readable(params.id, user).commentary,
    readers,
  );

  gateway.post<SalesReportCommentaryCommand, SalesReportCommentary>(
    path,
    ({ body, params, user }) => {
      const report = book.own(params.id, user);
      const { revision } = report.commentary;
      const [notes, reason] = [body.notes.trim(), body.reason.trim()];
      if (notes.length > 8000) throw invalid({ notes: '人工说明最多8000字。' });
      if (!reason || reason.length > 500) throw invalid({ reason: '请填写500字以内的修改理由。' });
      if (report.status !== 'DRAFT') throw conflict('报告已确认，人工说明不能再修改。');
      if (body.expectedRevision !== revision) throw conflict('人工说明已在别处更新。');
      report.commentary = { notes, reason, revision: revision + 1 };
      return { ...report.commentary, requestId: body.requestId };
    },
    readers,
  );

  gateway.get<never, SalesReportCommentary>(
    `${path}/receipts/:requestId`,
    ({ params, user }) => {
      const wanted = { path: path.replace(':id', params.id ?? ''), requestId: params.requestId };
      const receipt = findReceipt(gateway, user, wanted);
      if (!receipt) throw notFound('没有收到这次请求。');
      return receipt.answer as SalesReportCommentary;
    },
    readers,
  );
}
