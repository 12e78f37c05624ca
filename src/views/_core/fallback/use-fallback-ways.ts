import { computed } from 'vue';
import { useRouter } from 'vue-router';

import { signOutEverywhere } from '@/framework/auth/sign-out-everywhere';
import { preferences } from '@/framework/preferences';
import { useAccessStore } from '@/framework/stores';

/** The ways on from a page that cannot be shown. */
export function useFallbackWays() {
  const router = useRouter();
  const access = useAccessStore();
  const canSignOut = computed(() => Boolean(access.accessToken));
  // A failure on the way there is the matter of the router's error handler.
  const goHome = () => void router.replace(preferences.app.defaultHomePath).catch(() => undefined);

  function goBack() {
    if (router.options.history.state.back) router.back();
    else goHome();
  }

  return {
    canSignOut,
    goBack,
    goHome,
    reload: () => window.location.reload(),
    signOut: signOutEverywhere,
  };
}
