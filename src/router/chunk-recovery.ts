import type { Router } from 'vue-router';

import { HttpFailure } from '@/api/client/http-failure';
import { readRequestErrorContext } from '@/api/failures/request-error';
import { whenIdle } from '@/shared/when-idle';
import { isMobileLayout } from '@/shell/layout-decision';

import { fallbackLocationAt } from './fallback-route';

const chunkFailures = [
  'failed to fetch dynamically imported module',
  'error loading dynamically imported module',
  'importing a module script failed',
  'unable to preload css',
];

/**
 * A page whose script or style sheet cannot be loaded gives way to the offline page. In the frame of
 * the desktop only its place does: the other tabs may hold typed text.
 */
export function installChunkLoadRecovery(router: Router): void {
  // Loaded ahead, so that it is at hand when the network is gone; the first page goes before.
  const stop = router.afterEach(() => {
    stop();
    whenIdle(loadOfflinePage);
  });
  let recovering = false;

  router.onError(async (error: unknown, to) => {
    if (!isChunkLoadFailure(error)) {
      console.error(describeNavigationError(error));
      return;
    }
    if (recovering || to.name === 'FallbackOffline') return;
    recovering = true;
    const framed = !isMobileLayout() && router.currentRoute.value.matched[0]?.name === 'Root';
    const fallback = framed ? 'FallbackUnfetched' : 'FallbackOffline';
    const replace = router.options.history.location === to.fullPath;
    await router.push({ ...fallbackLocationAt(fallback, to), replace }).catch(() => undefined);
    recovering = false;
  });
}

function loadOfflinePage(): void {
  import('@/views/_core/fallback/Offline.vue').catch(() => undefined);
}

export function isChunkLoadFailure(error: unknown): boolean {
  const text = (error instanceof Error ? error.message : String(error)).toLowerCase();
  return chunkFailures.some((failure) => text.includes(failure));
}

/** Of a failed request the console is told no more than these words. */
function describeNavigationError(error: unknown): unknown {
  const context = readRequestErrorContext(error);
  if (context) {
    const trace = context.traceId ? `，诊断编号 ${context.traceId}` : '';
    return `导航时请求失败（状态 ${context.status ?? '未知'}${trace}）`;
  }
  return error instanceof HttpFailure ? `导航时请求失败（${error.code}）` : error;
}
