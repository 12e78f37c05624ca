import type { AxiosAdapter } from 'axios';
import { CanceledError, isAxiosError, isCancel } from 'axios';

import type { SentConfig } from './request-config';

interface RetryOptions {
  delay?: number;
  wait?: (milliseconds: number, signal?: SentConfig['signal']) => Promise<void>;
}

/** Sends a GET that was answered 503 once more after a moment. Below all interceptors. */
export function withGet503Retry(adapter: AxiosAdapter, options: RetryOptions = {}): AxiosAdapter {
  const { delay = 1000, wait = waitUnlessAborted } = options;
  return async (config: SentConfig) => {
    try {
      return await adapter(config);
    } catch (error) {
      if (!mayResend(config, error)) throw error;
    }
    try {
      config.crmOnRetry?.();
    } catch {
      // The screen's own trouble; the call goes on.
    }
    await wait(delay, config.signal);
    if (config.signal?.aborted) throw new CanceledError(undefined, config);
    return adapter(config);
  };
}

function mayResend(config: SentConfig, error: unknown): boolean {
  return (
    (config.method ?? 'get').toLowerCase() === 'get' &&
    config.crmRetry !== false &&
    !config.signal?.aborted &&
    !isCancel(error) &&
    isAxiosError(error) &&
    error.response?.status === 503
  );
}

/** Ends early when the call is aborted, so that nothing is left running. */
function waitUnlessAborted(milliseconds: number, signal?: SentConfig['signal']): Promise<void> {
  return new Promise((resolve) => {
    const finish = () => {
      clearTimeout(timer);
      signal?.removeEventListener?.('abort', finish);
      resolve();
    };
    const timer = setTimeout(finish, milliseconds);
    signal?.addEventListener?.('abort', finish);
  });
}
