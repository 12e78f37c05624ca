import { preferences } from '@/framework/preferences';
import { useAccessStore } from '@/framework/stores';

/** Over the open page, if there is one: what is typed there stays. */
export function askToSignInAgain(): boolean {
  const access = useAccessStore();
  const overPage = preferences.app.loginExpiredMode === 'modal' && access.isAccessChecked;
  if (overPage) access.loginExpired = true;
  return overPage;
}
