import { endPaliskSso } from '@/framework/session/palisk-session';
import { saveLogoutResult } from '@/framework/session/sign-out';

import { useAuthStore } from './auth-store';

/** What users ask for with "退出登录": it ends the session here, in other tabs and at the platform. */
export async function signOutEverywhere(): Promise<void> {
  saveLogoutResult(await useAuthStore().logout(false));
  endPaliskSso();
}
