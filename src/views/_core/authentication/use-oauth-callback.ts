/*
 * Takes the answer in the callback address and turns it into an open session. On mount, the query
 * leads to one of three ways: home when a session exists and there is no answer, over to the
 * window that began the sign-in, or through the code exchange into the page that was asked for.
 * Two timers watch over the exchange and the reading of the user: the first shows a hint, the
 * second gives up. Giving up, unmounting and signing in again all set one shared flag, after which
 * late answers neither show a failure nor enter.
 */
import { onMounted, onUnmounted, ref, shallowRef } from 'vue';
import { useRoute, useRouter } from 'vue-router';

import { LOGIN_ROUTE_PATH } from '@/api/request';
import { normalizeRequestError } from '@/api/failures/request-error';
import { useAuthStore } from '@/framework/auth/auth-store';
import { signOutEverywhere } from '@/framework/auth/sign-out-everywhere';
import { isPlatformSystemAdmin } from '@/framework/auth/user-info';
import { preferences } from '@/framework/preferences';
import { foundationRedirectPath } from '@/framework/session/oauth-navigation';
import { completePaliskLogin, getSessionTenant } from '@/framework/session/palisk-session';
import { handOverSignIn } from '@/framework/session/sign-in-elsewhere';
import {
  callbackParamsError,
  exchangeErrorKind,
  loginError,
} from '@/framework/sign-in/login-errors';
import type { LoginError } from '@/framework/sign-in/login-errors';
import { useAccessStore } from '@/framework/stores';

export const SLOW_SIGN_IN_TEXT =
  '网络较慢，正在读取您的身份与可用功能。如长时间没有进展，可以重新登录。';

export const HANDED_OVER_TITLE = '请回到原来的页面';
export const HANDED_OVER_TEXT = '登录结果已在原来的页面显示，可以关闭此窗口。';

/**
 * In milliseconds, both counted from just before the exchange: the hint comes after 10 seconds,
 * the failure after 30.
 */
const SLOW_AFTER = 10_000;
const GIVE_UP_AFTER = 30_000;

/** Completes the sign-in that the platform sent the user back with. */
export function useOAuthCallback() {
  const route = useRoute();
  const router = useRouter();
  const auth = useAuthStore();
  const failure = shallowRef<LoginError>();
  /** Another window began this sign-in and goes on with it. */
  const handedOver = ref(false);
  const slow = ref(false);
  const traceId = ref('');
  /** Answers that arrive from now on change nothing. */
  let finished = false;
  const timers: ReturnType<typeof setTimeout>[] = [];
  // Taking the timers out of the list while clearing them makes a second call harmless, as several
  // ways through the code end here.
  const cancelTimers = () => timers.splice(0).forEach(clearTimeout);

  // The timers go first, so that neither the slow hint nor the timeout can replace the failure
  // that is shown now.
  function fail(shown: LoginError, error?: unknown) {
    if (finished) return;
    cancelTimers();
    slow.value = false;
    // Only these two kinds look for a trace id in the error; for others it is emptied, so that an
    // id from an earlier failure does not stay beside them.
    const traced = shown.kind === 'session' || shown.kind === 'token-exchange';
    traceId.value = (traced && normalizeRequestError(error).traceId) || '';
    failure.value = shown;
  }

  async function complete() {
    const { code, error, state } = route.query;
    const signedIn = Boolean(useAccessStore().accessToken);
    if (signedIn && !code && !state && !error) {
      await openHome();
      return;
    }
    // A refusal by the platform is handed over too, since this comes before the parameters are
    // checked: the window that began the sign-in then tells of it.
    const answer = { code: textOf(code), error: textOf(error), state: textOf(state) };
    if (!signedIn && (await handOverSignIn(answer))) {
      handedOver.value = true;
      window.close();
      return;
    }
    // The component may have gone while the handover was awaited; stopping here leaves the code
    // unspent.
    if (finished) return;
    const wrongParams = callbackParamsError(route.query);
    if (wrongParams) {
      fail(wrongParams);
      return;
    }
    timers.push(
      setTimeout(() => {
        slow.value = true;
      }, SLOW_AFTER),
      setTimeout(() => {
        // The order matters: fail returns at once when the flag is set, so setting it first would
        // leave the user without a message.
        fail(loginError('unreachable'));
        finished = true;
      }, GIVE_UP_AFTER),
    );
    let target: string;
    try {
      target = await completePaliskLogin(String(code), String(state));
    } catch (exchangeError) {
      const reason = exchangeErrorKind(exchangeError);
      // Back leads over the answer that signed this user in, which is good for one time only.
      if (reason.kind === 'state-mismatch' && useAccessStore().accessToken) {
        cancelTimers();
        await openHome();
      } else {
        fail(reason, exchangeError);
      }
      return;
    }
    try {
      await enter(target);
    } catch (sessionError) {
      fail(loginError('session'), sessionError);
    }
  }

  /** On the way there the user is read, which can fail. */
  async function openHome() {
    try {
      await router.replace(preferences.app.defaultHomePath);
    } catch (error) {
      fail(loginError('session'), error);
    }
  }

  async function enter(target: string) {
    // The flag is asked again after each wait in here, because the time limit or an unmount may
    // have come in between.
    if (finished) return;
    const foundation = foundationRedirectPath(target);
    if (foundation) {
      // The browser may take a while to leave, and a timer still running would show a failure over
      // a sign-in that worked.
      cancelTimers();
      window.location.assign(foundation);
      return;
    }
    const user = await auth.fetchUserInfo();
    if (finished) return;
    // An administrator is led away before establishSession is called, so that step is skipped for
    // this account.
    if (isPlatformSystemAdmin(user.roles, getSessionTenant())) {
      cancelTimers();
      await router.replace('/access/setup');
      return;
    }
    await auth.establishSession(user);
    if (finished) return;
    cancelTimers();
    // The page asked for comes first, then the user's own home, then the default one.
    await router.replace(target || user.homePath || preferences.app.defaultHomePath);
  }

  function leave() {
    cancelTimers();
    finished = true;
  }

  async function signInAgain() {
    // Sets the flag before anything is awaited, so that an exchange still running cannot go on
    // into the workspace meanwhile.
    leave();
    // A session that is kept would lead straight back, and to the same account.
    if (useAccessStore().accessToken) await signOutEverywhere();
    else await router.replace(LOGIN_ROUTE_PATH);
  }

  onMounted(complete);
  onUnmounted(leave);

  return { failure, handedOver, signInAgain, slow, traceId };
}

/**
 * A key that stands twice in the address arrives as an array, and one without a value as null;
 * both count as not given.
 */
const textOf = (value: unknown) => (typeof value === 'string' ? value : undefined);
