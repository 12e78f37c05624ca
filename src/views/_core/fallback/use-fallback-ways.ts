import { computed, ref } from 'vue';
import { useRoute, useRouter } from 'vue-router';

import { signOutEverywhere } from '@/framework/auth/sign-out-everywhere';
import { preferences } from '@/framework/preferences';
import { useAccessStore } from '@/framework/stores';

/** The ways on from a page that cannot be shown. */
export function useFallbackWays() {
  const route = useRoute();
  const router = useRouter();
  const tried = ref(false);
  const access = useAccessStore();
  const canSignOut = computed(() => Boolean(access.accessToken));
  // A failure on the way there is the matter of the router's error handler.
  const goHome = () => void router.replace(preferences.app.defaultHomePath).catch(() => undefined);

  function goBack() {
    if (router.options.history.state.back) router.back();
    else goHome();
  }

  /** The frame stands: only the page in it is fetched again. */
  function fetchPage() {
    tried.value = true;
    void router.replace(route.fullPath).catch(() => undefined);
  }

  return {
    canSignOut,
    fetchPage,
    framed: route.name === 'FallbackUnfetched',
    goBack,
    goHome,
    reload: () => window.location.reload(),
    signOut: signOutEverywhere,
    /** The page was fetched again, and still did not come: a new release may have replaced it. */
    tried,
  };
}
