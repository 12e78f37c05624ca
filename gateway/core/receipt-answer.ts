import { conflict } from './error';
import type { Gateway, GatewayUser } from './types';

/** What a resource's `/requests/:requestId` answers: whether that write arrived, and its record. */
export function receiptAnswer<Record>(
  gateway: Gateway,
  user: GatewayUser,
  wanted: { idOf: (record: Record) => string; path: string; requestId: string | undefined },
) {
  const requestId = wanted.requestId ?? '';
  const receipt = gateway.receipts.find(user.id, requestId);
  if (!receipt) return { found: false, requestId };
  if (receipt.path !== wanted.path) {
    throw conflict('请求编号已用于另一项操作。', 'POOL_REQUEST_REUSED');
  }
  const record = receipt.answer as Record;
  return { found: true, receipt: { recordId: wanted.idOf(record) }, record, requestId };
}
