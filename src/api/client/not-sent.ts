import type { AxiosAdapter } from 'axios';
import { AxiosError } from 'axios';

import { BUSINESS_REASONS } from '../business-reasons';
import { NOT_SENT_STATUS } from './failure-marks';

/** Says of a call, as a refusal does, that nothing came of it: it can simply be made again. */
export function notSent(
  reason: 'NETWORK_UNREACHABLE' | 'SESSION_UNCONFIRMED',
  { config, request, response }: Pick<AxiosError, 'config' | 'request' | 'response'>,
): AxiosError {
  const data = { code: reason, message: BUSINESS_REASONS[reason].title, reason };
  return new AxiosError(reason, AxiosError.ERR_BAD_RESPONSE, config, request, {
    config: config as NonNullable<typeof config>,
    headers: {},
    statusText: '',
    ...response,
    data,
    status: NOT_SENT_STATUS,
  });
}

/** Without a network no write goes out, and none is left open. */
export function needsNetwork(adapter: AxiosAdapter): AxiosAdapter {
  return async (config) => {
    const reads = (config.method ?? 'get').toLowerCase() === 'get';
    if (reads || globalThis.navigator?.onLine !== false) return adapter(config);
    throw notSent('NETWORK_UNREACHABLE', { config });
  };
}
