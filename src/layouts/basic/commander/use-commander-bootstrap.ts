import { computed, onScopeDispose, shallowRef, watch } from 'vue';

import { getCommanderBootstrapApi } from '@/api/agent/commander';
import type { CommanderBootstrap } from '@/api/agent/commander';
import { safeServerMessage } from '@/api/request-error';
import { navigationSnapshot } from '@/framework/access/navigation-grant';
import { useIdentityKey } from '@/framework/auth/identity-key';
import { useCommanderWorkspace } from '@/framework/desktop/commander-workspace';
import { useUserStore } from '@/framework/stores';
import { useStep } from '@/records/use-step';
import { whenIdle } from '@/shared/when-idle';

import type CrmCommanderTab from './CrmCommanderTab.vue';

const PAUSE_MS = 1000;

/** What the assistant begins with, for each user anew. */
export function useCommanderBootstrap() {
  const { resetCommanderWorkspace } = useCommanderWorkspace();
  const user = useUserStore();
  const key = useIdentityKey();
  /** Empty until it is known who may do what */
  const identity = computed(() =>
    navigationSnapshot.value && user.userInfo?.userId ? key.value : '',
  );
  const bootstrap = shallowRef<CommanderBootstrap>();
  /** Its script comes with the first answer. */
  const workspace = shallowRef<typeof CrmCommanderTab>();
  const { busy, failure, start, stop } = useStep({
    describe: (error) => safeServerMessage(error, '智能工作台状态读取异常，请稍后重试。'),
  });

  let timer: ReturnType<typeof setTimeout> | undefined;

  watch(
    identity,
    (now, before) => {
      if (before) {
        stop();
        failure.value = '';
        bootstrap.value = undefined;
        resetCommanderWorkspace();
      }
      clearTimeout(timer);
      if (now) loadAfterPage();
    },
    { immediate: true },
  );
  onScopeDispose(() => clearTimeout(timer));

  return { bootstrap, busy, failure, identity, load, workspace };

  /** Nobody needs the assistant before the page: its script, its reads and its rows go first. */
  function loadAfterPage(pauses = 5): void {
    timer = setTimeout(() => {
      const reads = document.querySelector('main [aria-busy="true"]');
      if (reads && pauses > 1) loadAfterPage(pauses - 1);
      else whenIdle(() => void load());
    }, PAUSE_MS);
  }

  async function load(): Promise<void> {
    if (!identity.value || busy.value) return;
    await start(async (isCurrent) => {
      const [answer, module] = await Promise.all([
        getCommanderBootstrapApi(),
        import('./CrmCommanderTab.vue'),
      ]);
      if (!isCurrent()) return;
      workspace.value = module.default;
      bootstrap.value = answer;
    });
  }
}
