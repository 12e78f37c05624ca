import { useRouter } from 'vue-router';

import { preferences } from '@/framework/preferences';

/** The ways on from a page that cannot be shown. */
export function useFallbackWays() {
  const router = useRouter();
  const goHome = () => void router.replace(preferences.app.defaultHomePath);

  function goBack() {
    if (router.options.history.state.back) router.back();
    else goHome();
  }

  return { goBack, goHome, reload: () => window.location.reload() };
}
