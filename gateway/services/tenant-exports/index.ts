/*
 * Registers the routes by which administrators ask for exports, list them and download their
 * files. The handlers check rights and input and leave states, numbers and tickets to exportBook.
 * A download needs two calls: a POST for a file of a READY export returns an address with a
 * ticket, and a GET on that address spends it.
 */
import type {
  TenantExportJob,
  TenantExportOptions,
  TenantExportRequest,
  TenantExportTicket,
} from '../../../src/api/tenant-exports';
import { GatewayError, invalid, notFound } from '../../core/error';
import { pageOf } from '../../core/paging';
import { isAdministrator } from '../../core/rights';
import type { Gateway, GatewayUser } from '../../core/types';
import { exportBook, sizeText } from './export-book';
import { exportContent } from './export-content';

const service = '/crm-billing';
const path = `${service}/v1/tenant-exports`;
const downloads = `${service}/v1/tenant-export-downloads`;

/** The tenant's administrators fetch the enterprise's data of sales and trade. */
export function registerTenantExports(gateway: Gateway): void {
  const book = gateway.part(exportBook);
  const content = gateway.part(exportContent);

  gateway.get<never, TenantExportOptions>(`${path}/options`, ({ tenantId, user }) => {
    expectAdministrator(user);
    const active = book.activeOf(tenantId);
    // Counted from the records as they are now, before anything is packed, so the size is the sum
    // of the single files and not that of the archive.
    const attachments = content.attachmentsOf(tenantId);
    return {
      activeRequestId: active?.id ?? null,
      attachmentsAvailable: attachments.length > 0,
      attachmentSizeText: sizeText(attachments.reduce((sum, { size }) => sum + size, 0)),
      businessAvailable: true,
      canRequest: !active,
    };
  });

  gateway.get(path, async ({ query, tenantId, user }) => {
    expectAdministrator(user);
    const page = pageOf(book.of(tenantId), query);
    // Jobs are built after paging, so only the files of the page shown are waited for.
    const items: TenantExportJob[] = await Promise.all(page.items.map(book.jobOf));
    return { ...page, items };
  });

  gateway.post<TenantExportRequest>(path, ({ body, user }) => {
    expectAdministrator(user);
    // The length is taken after trimming: a single letter among spaces counts as 1 and is refused.
    const reason = body.reason.trim();
    if (reason.length < 2 || reason.length > 200) {
      throw invalid({ reason: '请填写2至200字的导出原因。' });
    }
    if (body.businessScope !== 'ALL') throw invalid({ businessScope: '请选择要导出的记录。' });
    // This throws a conflict while another export of the tenant is queued or running.
    book.add(user, { attachments: body.includeAttachments, reason });
  });

  gateway.post<never, TenantExportTicket>(
    `${path}/:exportId/files/:fileId/download-tickets`,
    ({ params, tenantId, user }) => {
      expectAdministrator(user);
      const part = book.partOf(tenantId, params.exportId, params.fileId);
      // An unknown export, one of another tenant, one not ready and an unknown file all get this
      // same answer.
      if (!part) throw notFound('文件已过期或不存在，请重新申请导出。');
      return {
        downloadUrl: `${downloads}/${book.ticketFor(part)}`,
        fileName: part.file.fileName,
      };
    },
  );

  gateway.get(`${downloads}/:ticket`, async ({ params, user }) => {
    // The check comes before redeem, so a refused request does not use up the ticket.
    expectAdministrator(user);
    const file = await book.redeem(params.ticket);
    if (!file) throw notFound('下载凭据已使用或已失效，请重新下载。');
    return new Response(file, { headers: { 'Content-Type': 'application/zip' } });
  });
}

/**
 * Returns nothing and throws on refusal, so it has to run before a handler reads or changes
 * anything.
 */
function expectAdministrator(user: GatewayUser): void {
  if (isAdministrator(user)) return;
  throw new GatewayError(403, {
    code: 'FORBIDDEN',
    message: '只有系统管理员可以执行该操作。',
    reason: 'SYSTEM_ADMIN_REQUIRED',
  });
}
