import { BUSINESS_REASONS } from '../failures/business-reasons';
import { NOT_SENT_STATUS } from './failure-marks';
import { HttpFailure } from './http-failure';

/** Says of a call, as a refusal does, that nothing came of it: it can simply be made again. */
export function notSent(
  reason: 'NETWORK_UNREACHABLE' | 'SESSION_UNCONFIRMED',
  headers = new Headers(),
): HttpFailure {
  const data = { code: reason, message: BUSINESS_REASONS[reason].title, reason };
  return new HttpFailure('ERR_BAD_RESPONSE', { data, headers, status: NOT_SENT_STATUS });
}
