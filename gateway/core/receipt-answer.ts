import { conflict } from './error';
import type { Gateway, GatewayReceipt, GatewayUser } from './types';

/** The receipt of a write that went to this address; another one's id is refused. */
export function findReceipt(
  gateway: Gateway,
  user: GatewayUser,
  wanted: { path: RegExp | string; requestId: string | undefined },
): GatewayReceipt | undefined {
  const receipt = gateway.receipts.find(user.id, wanted.requestId ?? '');
  if (!receipt) return undefined;
  const { path } = wanted;
  const fits = typeof path === 'string' ? receipt.path === path : path.test(receipt.path);
  if (fits) return receipt;
  throw conflict('请求编号已用于另一项操作。', 'POOL_REQUEST_REUSED');
}

/** What a resource's `/requests/:requestId` answers: whether that write arrived, and its record. */
export function receiptAnswer<Record>(
  gateway: Gateway,
  user: GatewayUser,
  wanted: { idOf: (record: Record) => string; path: string; requestId: string | undefined },
) {
  const requestId = wanted.requestId ?? '';
  const receipt = findReceipt(gateway, user, wanted);
  if (!receipt) return { found: false, requestId };
  const record = receipt.answer as Record;
  return { found: true, receipt: { recordId: wanted.idOf(record) }, record, requestId };
}
