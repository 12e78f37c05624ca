import { useRouter } from 'vue-router';

import { LOGIN_ROUTE_PATH } from '@/api/request';
import { useAccessStore } from '@/framework/stores';

/** The way back from a page that anybody may open first: where the visitor came from, else home. */
export function useReturn(home: string): () => void {
  const router = useRouter();
  const access = useAccessStore();
  return () => {
    if (router.options.history.state.back) router.back();
    else void router.replace(access.accessToken ? home : LOGIN_ROUTE_PATH);
  };
}
