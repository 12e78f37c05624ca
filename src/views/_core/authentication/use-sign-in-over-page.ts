import { onUnmounted, ref, shallowRef } from 'vue';
import type { Ref } from 'vue';

import { signInAgain } from '@/framework/auth/sign-in-again';
import { exchangeCode } from '@/framework/session/palisk-session';
import { awaitSignIn } from '@/framework/session/sign-in-elsewhere';
import type { SignInAnswer } from '@/framework/session/sign-in-elsewhere';
import {
  callbackParamsError,
  exchangeErrorKind,
  loginError,
} from '@/framework/sign-in/login-errors';
import type { LoginError } from '@/framework/sign-in/login-errors';
import { useUserStore } from '@/framework/stores';
import { named } from '@/shared/named';
import { getNativeShellController } from '@/shell/native-controller';

import { openSignInWindow } from './sign-in-window';

/** A way on that costs what was typed, for the user to take or leave. */
interface Choice {
  label: string;
  take: () => void;
  text: string;
  title: string;
}

const EXCHANGE_PATIENCE = 30_000;

/** Signs in beside the open page, which then goes on with all that was typed in it. */
export function useSignInOverPage({
  busy,
  error,
  leave,
}: {
  busy: Ref<boolean>;
  error: Ref<LoginError | undefined>;
  leave: (leaveFor?: (address: string) => void) => Promise<boolean>;
}) {
  const choice = shallowRef<Choice>();
  const hint = ref('');
  let refuseOther: (() => Promise<void>) | undefined;

  async function signIn() {
    choice.value = undefined;
    // The container's web view stays as it is while its browser is open.
    if (getNativeShellController()) {
      busy.value = true;
      await refuse();
      await leave();
      return;
    }
    // At once, as part of the press: a browser blocks a window that opens later.
    const platform = openSignInWindow();
    if (!platform) {
      choice.value = {
        label: '在本页面登录',
        take: () => void leave(),
        text: '请允许本站打开新窗口，然后再次点击登录。也可以在本页面登录，但页面上没有保存的内容会丢失。',
        title: '浏览器拦截了登录窗口',
      };
      return;
    }
    busy.value = true;
    await refuse();
    if (await leave((address) => platform.location.replace(address))) {
      hint.value = '请在新打开的窗口中完成登录，本页面的内容会保留。窗口已关闭时，请再次点击登录。';
      busy.value = false;
    } else {
      platform.close();
    }
  }

  /** Another user who signed in by mistake is not simply let in again. */
  async function refuse() {
    await refuseOther?.();
    refuseOther = undefined;
  }

  async function goOn(answer: SignInAnswer) {
    hint.value = '';
    error.value = callbackParamsError({ ...answer });
    if (error.value) {
      busy.value = false;
      return;
    }
    busy.value = true;
    let failed = exchangeErrorKind;
    try {
      const { code, state } = answer;
      const { tokens } = await exchangeCode(String(code), String(state), EXCHANGE_PATIENCE);
      failed = () => loginError('session');
      const other = await signInAgain(tokens);
      if (!other) return;
      refuseOther = other.refuse;
      const owner = named(useUserStore().userInfo?.realName);
      choice.value = {
        label: `以${named(other.name)}的身份进入`,
        take: other.enter,
        text: `本页面属于${owner}，没有保存的内容不会交给其他账号。请用${owner}的账号重新登录；以其他账号进入会关闭本页面。`,
        title: `当前登录的是${named(other.name)}`,
      };
    } catch (failure) {
      error.value = failed(failure);
    } finally {
      busy.value = false;
    }
  }

  onUnmounted(awaitSignIn((answer) => void goOn(answer)));

  return { choice, hint, signIn };
}
