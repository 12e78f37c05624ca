import { notification } from '@/components/controls';
import { translate } from '@/framework/messages';
import { withBasePath } from '@/framework/session/oauth-navigation';
import { revokeObsoleteToken, takeUpSignIn } from '@/framework/session/palisk-session';
import type { TokenAnswer } from '@/framework/session/session-storage';
import { tellSignedInAgain } from '@/framework/session/signed-in-again';
import { useAccessStore, useUserStore } from '@/framework/stores';

import { useAuthStore } from './auth-store';
import { fetchUserOf } from './user-info';

/** Somebody else than the user of the open page. */
export interface OtherUser {
  /** Starts the application anew; nothing of the open page is left. */
  enter(): void;
  name: string;
  /** Has the platform ask anew who signs in. */
  refuse(): Promise<void>;
}

/**
 * Goes on with the open page, which a lost session left as it was. Somebody else gets nothing of
 * it, and is answered in place of that.
 */
export async function signInAgain(tokens: TokenAnswer): Promise<OtherUser | undefined> {
  const { tenantId, user } = await fetchUserOf(String(tokens.access_token));
  const owner = useUserStore().userInfo;
  if (owner && owner.userId !== user.userId) {
    return {
      enter() {
        takeUpSignIn(tokens, tenantId);
        window.location.replace(withBasePath('/'));
      },
      name: user.realName,
      refuse: () => revokeObsoleteToken(tokens.access_token),
    };
  }
  takeUpSignIn(tokens, tenantId);
  useAccessStore().loginExpired = false;
  tellSignedInAgain();
  notification.success({
    description: '页面上的内容都还在，可以继续操作。',
    duration: 3,
    message: translate('authentication.loginSuccess'),
  });
  // The picture of the user went with the old session.
  void useAuthStore()
    .fetchUserInfo()
    .catch(() => undefined);
  return undefined;
}
