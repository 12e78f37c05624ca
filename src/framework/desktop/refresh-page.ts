import { useRoute } from 'vue-router';

import { holdsInputAt } from '../before-unload';
import { useTabbarStore } from '../stores';

type Ask = (question: string) => Promise<boolean>;

let ask: Ask | undefined;

/** The frame's layout says how users are asked. */
export function askBeforeRefresh(next: Ask): void {
  ask = next;
}

/** Builds the current page anew, once the user has agreed to lose what was typed there. */
export function useRefreshPage(): () => Promise<void> {
  const route = useRoute();
  const tabbar = useTabbarStore();
  return async () => {
    if (holdsInputAt(route.path) && !(await ask?.('放弃尚未保存的内容并刷新本页？'))) return;
    tabbar.reload();
  };
}
