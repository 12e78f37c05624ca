/*
 * Probes the sign-in platform, then opens an address built by the caller: through the container if
 * there is one, else in this window. The status tells the page how the jump stands, while
 * `assigned` remembers that this window was sent away. Each jump takes a turn, so a reset can end
 * it and its late answer is dropped.
 */
import { getCurrentInstance, onMounted, onUnmounted, readonly, ref } from 'vue';

import { authorizeUrlOrDefault } from '@/framework/sign-in/auth-center';
import { probeSignInPlatform } from '@/framework/sign-in/login-errors';
import { createTurns } from '@/shared/late-answers';

type AccountJumpStatus = 'failed' | 'idle' | 'probing';

interface AccountJumpDeps {
  assign(url: string): void;
  /** True when the system browser took it, false when it failed, null outside the container. */
  openExternal(url: string): Promise<boolean | null>;
  probe(): Promise<boolean>;
}

const defaults: AccountJumpDeps = {
  assign: (url) => window.location.assign(url),
  openExternal: async (url) => (await import('./container')).openExternalUrl(url),
  probe: () => probeSignInPlatform(authorizeUrlOrDefault()),
};

/** Opens a page of the sign-in platform once the platform answers. */
export function useAccountJump(overrides: Partial<AccountJumpDeps> = {}) {
  const deps = { ...defaults, ...overrides };
  const status = ref<AccountJumpStatus>('idle');
  const turns = createTurns();
  let assigned = false;

  async function go(buildUrl: () => string, callbacks: { onExternalOpened?: () => void } = {}) {
    if (status.value === 'probing') return;
    const isCurrent = turns.begin();
    status.value = 'probing';
    // A throw from the probe, the builder or the opener counts as a failed jump, so the status
    // cannot stay on probing.
    const opened = await open(buildUrl, isCurrent).catch(() => false);
    // After a reset the status no longer belongs to this jump and must not be overwritten.
    if (!isCurrent()) return;
    status.value = opened ? 'idle' : 'failed';
    if (opened) callbacks.onExternalOpened?.();
  }

  async function open(buildUrl: () => string, isCurrent: () => boolean): Promise<boolean> {
    const reachable = await deps.probe();
    if (!reachable || !isCurrent()) return false;
    const url = buildUrl();
    if (!url) return false;
    const external = await deps.openExternal(url);
    // Only null, meaning no container, goes on to this window; a false from the container is
    // reported as a failure.
    if (external !== null || !isCurrent()) return external ?? false;
    assigned = true;
    deps.assign(url);
    return true;
  }

  function reset() {
    turns.end();
    assigned = false;
    status.value = 'idle';
  }

  function onPageShow(event: PageTransitionEvent) {
    // A page restored from the back-forward cache keeps its old state, so a jump under way or done
    // must be cleared.
    if (event.persisted || assigned) reset();
  }

  function onVisibilityChange() {
    if (assigned && document.visibilityState === 'visible') reset();
  }

  // Outside a component no listeners are set, and the caller has to call `reset` itself.
  if (getCurrentInstance()) {
    onMounted(() => {
      window.addEventListener('pageshow', onPageShow);
      document.addEventListener('visibilitychange', onVisibilityChange);
    });
    onUnmounted(() => {
      window.removeEventListener('pageshow', onPageShow);
      document.removeEventListener('visibilitychange', onVisibilityChange);
      reset();
    });
  }

  return { go, hasAssigned: () => assigned, reset, status: readonly(status) };
}
