/*
 * Serves the attachments of a record over HTTP: list, audit, receipt of an earlier request,
 * download, upload and change of state. Every route first goes through open, which settles whether
 * the user may see the record and only then fetches its shelf from the file book. Writes add
 * openForWrite, which also wants the right to edit, a reason and the version of the list the
 * caller last saw. That version comes from the list route as baseVersion.
 */
import { RECORD_FILE_MENU_PATHS } from '../../../src/api/record-file-pages';
import type {
  RecordEntity,
  RecordFileAuditEntry,
  RecordFileChange,
  RecordFilePage,
  RecordFileReceipt,
} from '../../../src/api/record-files';
import { checkAttachmentFile } from '../../../src/shared/attachment-rules';
import { asked } from '../../core/asked';
import { checkedReason } from '../../core/checked-reason';
import { conflict, expectVersion, forbidden, invalid } from '../../core/error';
import { pageOf } from '../../core/paging';
import type { Gateway, GatewayCall } from '../../core/types';
import { fileBook } from './file-book';
import { openHost } from './file-hosts';

const base = '/crm-api/v1/record-files/:entity/:recordId';

/** Their files are shown beside their follow-ups, too. */
const followedUp: readonly RecordEntity[] = ['CUSTOMER', 'LEAD', 'OPPORTUNITY'];

/**
 * Form fields arrive as text, so the flag is compared with 'true' and the version may be a string.
 */
type UploadFields = Record<'baseVersion' | 'reason' | 'sensitive', string>;

export function registerRecordFiles(gateway: Gateway): void {
  const book = gateway.part(fileBook);

  // The cast of entity checks nothing; openHost answers "not found" for a kind that has no host.
  function open({ params, user }: GatewayCall<unknown>) {
    const entity = params.entity as RecordEntity;
    const recordId = params.recordId ?? '';
    const further = followedUp.includes(entity) ? ['/sales/follow-ups'] : [];
    // editable has to stay ahead of shelf: openHost throws for a record the user may not read, and
    // no shelf is created for it.
    return {
      editable: openHost(gateway, entity, recordId, user, further),
      entity,
      shelf: book.shelf(entity, recordId),
    };
  }

  function openForWrite(call: GatewayCall<{ baseVersion: unknown; reason: string }>) {
    const opened = open(call);
    if (!opened.editable) throw forbidden('当前账号不能修改该记录的附件。');
    checkedReason(call.body.reason);
    expectVersion(opened.shelf.version, call.body.baseVersion);
    return opened;
  }

  gateway.get<never, RecordFilePage>(base, (call) => {
    const { editable, shelf } = open(call);
    const { names } = asked(call.query);
    const found = shelf.files.filter(({ filename }) => names(filename));
    // total counts the files that match the name, while baseVersion stands for the whole shelf.
    const { items, total } = pageOf(found, call.query);
    return { baseVersion: shelf.version, editable, items: items.map(book.recordOf), total };
  });

  gateway.get<never, RecordFileAuditEntry[]>(`${base}/audit`, (call) => open(call).shelf.audit);

  gateway.get<never, RecordFileReceipt>(`${base}/requests/:requestId`, (call) => {
    open(call);
    const { params, request, user } = call;
    const receipt = gateway.receipts.find(user.id, params.requestId ?? '');
    if (!receipt) return { found: false };
    const [recordPath = ''] = new URL(request.url).pathname.split('/requests/');
    // The slashes keep CUSTOMER/12 from matching a receipt of CUSTOMER/123, and still let the path
    // of an upload, which ends with the record id, match.
    if (!`${receipt.path}/`.startsWith(`${recordPath}/`)) {
      throw conflict('请求编号已用于另一项操作。', 'POOL_REQUEST_REUSED');
    }
    return { found: true, receipt: receipt.answer as { fileId: string } };
  });

  gateway.get(`${base}/:fileId/download`, (call) => {
    const { entity, shelf } = open(call);
    const file = book.find(shelf, call.params.fileId);
    const reason = checkedReason(call.query.get('reason'));
    // The right must be held on the page of this kind of record; a user who got in through the
    // follow-ups page alone does not have it.
    const readsSensitive =
      call.user.pages[RECORD_FILE_MENU_PATHS[entity]]?.includes('CRM_SENSITIVE_READ');
    if (file.sensitive && !readsSensitive) throw forbidden('下载敏感附件需要敏感查看权限。');
    if (file.state !== 'ACTIVE') throw conflict('附件已不可用，不能下载。');
    // Noted only once nothing can refuse the download any more, so refused attempts do not appear
    // in the audit.
    book.note(shelf, 'DOWNLOAD_PREPARED', call.user, reason);
    return new Response(file.content, { headers: { 'Content-Type': file.type } });
  });

  gateway.post<UploadFields, { fileId: string }>(base, async (call) => {
    const { entity, shelf } = openForWrite(call);
    const { body, files, user } = call;
    const file = files.get('file');
    if (!file) throw invalid({ file: '请选择文件。' });
    const check = checkAttachmentFile(file, 'file');
    if (!check.ok) throw invalid({ file: check.reason });
    // Files of contacts are sensitive whatever the form says.
    const sensitive = entity === 'CONTACT' || body.sensitive === 'true';
    const stored = await book.add(shelf, file, user, { reason: body.reason, sensitive });
    return { fileId: stored.id };
  });

  gateway.put<RecordFileChange, { fileId: string }>(`${base}/:fileId`, (call) => {
    const { shelf } = openForWrite(call);
    return { fileId: book.change(shelf, call.params.fileId, call.user, call.body).id };
  });
}
