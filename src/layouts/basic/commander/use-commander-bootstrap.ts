import { computed, onScopeDispose, ref, shallowRef, watch } from 'vue';

import { getCommanderBootstrapApi } from '@/api/agent/commander';
import type { CommanderBootstrap } from '@/api/agent/commander';
import { safeServerMessage } from '@/api/failures/request-error';
import { navigationSnapshot } from '@/framework/access/navigation-grant';
import { useIdentityKey } from '@/framework/auth/identity-key';
import { useCommanderWorkspace } from '@/framework/desktop/commander-workspace';
import { onSignedInAgain } from '@/framework/session/signed-in-again';
import { useUserStore } from '@/framework/stores';
import { useStep } from '@/records/use-step';
import { whenIdle } from '@/shared/when-idle';

import type CrmCommanderTab from './CrmCommanderTab.vue';

/** The command workspace, or the assistant that answers questions */
export type DockMode = 'ASSISTANT' | 'COMMANDER';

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
  const mode = ref<DockMode>('ASSISTANT');
  /** There is no command workspace, and the assistant stands in for it. */
  const unavailable = ref(false);
  /** Its script comes with the first answer. */
  const workspace = shallowRef<typeof CrmCommanderTab>();
  const { busy, failure, start, stop } = useStep({
    describe: (error) =>
      safeServerMessage(
        error,
        bootstrap.value
          ? '智能工作台状态读取异常，请稍后重试。'
          : '智能工作台状态读取异常，已为您切换至操作帮助模式。',
      ),
  });

  let timer: ReturnType<typeof setTimeout> | undefined;

  watch(
    identity,
    (now, before) => {
      if (before) {
        stop();
        failure.value = '';
        bootstrap.value = undefined;
        mode.value = 'ASSISTANT';
        unavailable.value = false;
        resetCommanderWorkspace();
      }
      clearTimeout(timer);
      if (now) loadAfterPage();
    },
    { immediate: true },
  );
  onSignedInAgain(() => failure.value && void load());
  onScopeDispose(() => clearTimeout(timer));

  return { bootstrap, busy, failure, identity, load, mode, unavailable, workspace };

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
    const done = await start(async (isCurrent) => {
      const [answer, module] = await Promise.all([
        getCommanderBootstrapApi(),
        import('./CrmCommanderTab.vue'),
      ]);
      if (!isCurrent()) return;
      workspace.value = module.default;
      // Read again later, it leaves the user where he is.
      if (!bootstrap.value) mode.value = 'COMMANDER';
      bootstrap.value = answer;
    });
    if (failure.value) unavailable.value = !bootstrap.value;
    else if (done) unavailable.value = false;
  }
}
