/*
 * Serves the custom data of one record: reading it, saving it, and asking whether an earlier save
 * went through. Every route first opens the host record for the calling user, which also tells
 * whether that user may write. The record book does the actual work, and a save answers with the
 * record as it reads afterwards.
 */
import type {
  ConfiguredRecord,
  ConfiguredRecordReceipt,
  ConfiguredRecordWrite,
} from '../../../src/api/configuration/configured-records';
import type { RecordEntity } from '../../../src/api/record-files';
import type { ConfiguredEntity } from '../../../src/shared/business-configuration';
import { checkedReason } from '../../core/checked-reason';
import { conflict, forbidden } from '../../core/error';
import type { Gateway, GatewayCall } from '../../core/types';
import { openHost } from '../record-files/file-hosts';
import { configuredRecordBook } from './configured-record-book';

const base = '/crm-api/v1/configured-records/:entity/:recordId';

export function registerConfiguredRecords(gateway: Gateway): void {
  const book = gateway.part(configuredRecordBook);

  function open({ params, user }: GatewayCall<unknown>) {
    const entity = params.entity as ConfiguredEntity;
    const recordId = params.recordId ?? '';
    const writable = openHost(gateway, entity as RecordEntity, recordId, user);
    return { entity, recordId, writable };
  }

  gateway.get<never, ConfiguredRecord>(base, (call) => {
    const { entity, recordId, writable } = open(call);
    return book.recordOf(entity, recordId, call.user, writable);
  });

  gateway.get<never, ConfiguredRecordReceipt>(`${base}/requests/:requestId`, (call) => {
    // The result is not needed; the call puts this lookup through the same host check as the other
    // routes.
    open(call);
    const { params, request, user } = call;
    const requestId = params.requestId ?? '';
    const receipt = gateway.receipts.find(user.id, requestId);
    if (!receipt) return { found: false, requestId, revision: 0 };
    // A path ending in CUSTOMER/7/requests/abc is cut to the part ending in CUSTOMER/7, which is
    // the path a save of that record was sent to.
    const [recordPath = ''] = new URL(request.url).pathname.split('/requests/');
    if (receipt.path !== recordPath) {
      throw conflict('请求编号已用于另一项操作。', 'POOL_REQUEST_REUSED');
    }
    const { revision } = receipt.answer as ConfiguredRecord;
    return { found: true, requestId, revision };
  });

  gateway.put<ConfiguredRecordWrite, ConfiguredRecord>(base, (call) => {
    const { entity, recordId, writable } = open(call);
    const { body, user } = call;
    // Permission comes first, so a reader gets this answer whatever the body holds.
    if (!writable) throw forbidden('当前账号不能修改该记录的自定义资料。');
    checkedReason(body.reason);
    book.save(entity, recordId, user, body);
    return book.recordOf(entity, recordId, user, writable);
  });
}
