import { computed, onActivated, onMounted, onUnmounted, ref, shallowRef } from 'vue';
import { useRoute } from 'vue-router';

import { message } from '@/components/controls';
import type { LogoutNotice } from '@/framework/session/logout-notice';
import { safeRedirectPath } from '@/framework/session/oauth-navigation';
import {
  LOGIN_TIMED_OUT_TEXT,
  loginTimedOut,
  startPaliskLogin,
} from '@/framework/session/palisk-session';
import {
  LOGOUT_DONE_TEXT,
  logoutResultNotice,
  takeLogoutResult,
} from '@/framework/session/sign-out';
import { authorizeUrlOrDefault } from '@/framework/sign-in/auth-center';
import { loginError, probeSignInPlatform } from '@/framework/sign-in/login-errors';
import type { LoginError } from '@/framework/sign-in/login-errors';
import { onNativeAuthHandoff } from '@/shell/auth-handoff';

import { useSignInOverPage } from './use-sign-in-over-page';

/** Leads to the sign-in platform and tells how the last session ended. */
export function useLogin() {
  const route = useRoute();
  const busy = ref(false);
  const error = shallowRef<LoginError>();
  const logoutNotice = shallowRef<LogoutNotice | null>(null);
  /** Elsewhere it stands in the login-expired dialog, over a page that may hold typed text. */
  const ownPage = route.name === 'Login';
  const overPage = ownPage ? undefined : useSignInOverPage({ busy, error, leave });

  /** How the last session ended, when there is more to say than a toast. */
  const notice = computed(() => {
    if (logoutNotice.value) return logoutNotice.value;
    return loginTimedOut.value
      ? { text: '', title: LOGIN_TIMED_OUT_TEXT, tone: 'warning' as const }
      : undefined;
  });

  async function signIn() {
    if (busy.value) return;
    error.value = undefined;
    if (overPage) await overPage.signIn();
    else await leave();
  }

  /** Whether the way to the platform was open. The page goes there itself unless told otherwise. */
  async function leave(leaveFor?: (address: string) => void): Promise<boolean> {
    busy.value = true;
    try {
      if (await probeSignInPlatform(authorizeUrlOrDefault())) {
        await startPaliskLogin(safeRedirectPath(route.query.redirect), '', leaveFor);
        return true;
      }
    } catch {
      // Told below: the user stays here either way.
    }
    error.value = loginError('unreachable');
    busy.value = false;
    return false;
  }

  const returned = () => {
    busy.value = false;
  };
  const onPageShow = (event: PageTransitionEvent) => {
    if (event.persisted) returned();
  };

  async function readLogoutNotice() {
    const outcome = takeLogoutResult();
    if (outcome === 'confirmed') void message.success(LOGOUT_DONE_TEXT);
    else if (outcome) logoutNotice.value = logoutResultNotice(outcome);
    else logoutNotice.value = await (await import('@/shell/container')).consumeLogoutNotice();
  }

  onActivated(returned);
  onMounted(() => {
    window.addEventListener('pageshow', onPageShow);
    void readLogoutNotice().catch(() => undefined);
  });
  const stopHandoff = onNativeAuthHandoff(returned);
  onUnmounted(() => {
    window.removeEventListener('pageshow', onPageShow);
    stopHandoff();
  });

  return { busy, choice: overPage?.choice, error, hint: overPage?.hint, notice, ownPage, signIn };
}
