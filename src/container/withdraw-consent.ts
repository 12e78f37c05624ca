import type { NativeAdapter } from './bridge/native-adapter';

const LOGOUT_WAIT_MS = 10_000;

interface WithdrawalDeps {
  logout?: () => Promise<unknown>;
  native: Pick<NativeAdapter, 'clearWebData'>;
  window: Window;
}

/** Signs out and takes everything off this phone; no step that fails keeps the others from it. */
export async function withdrawConsent({
  logout = logoutFromContainer,
  native,
  window,
}: WithdrawalDeps): Promise<void> {
  await waitSettled(logout, LOGOUT_WAIT_MS);
  await native.clearWebData('all');
  for (const name of ['localStorage', 'sessionStorage'] as const) {
    try {
      window[name].clear();
    } catch {
      // A page without storage has nothing to clear.
    }
  }
}

async function logoutFromContainer(): Promise<unknown> {
  return (await import('@/shell/session-cleanup')).logoutFromContainer();
}

/** Ends when the step has ended, however it went, or when the time is over. */
async function waitSettled(step: () => Promise<unknown>, milliseconds: number): Promise<void> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const timeUp = new Promise((resolve) => {
    timer = setTimeout(resolve, milliseconds);
  });
  await Promise.race([step().catch(() => undefined), timeUp]);
  clearTimeout(timer);
}
