import { computed, reactive, ref, watch } from 'vue';

import { describeRecordWriteFailure } from '@/api/record-failure';
import { managesStageGates } from '@/api/sales/stage-gate-rules';
import { getStageGateSettingsApi, saveStageGateSettingsApi } from '@/api/sales/stage-gates';
import type { StageGates } from '@/api/sales/stage-gates';
import { useUserStore } from '@/framework/stores';
import type { PageWork } from '@/records/use-page-work';
import { useStep } from '@/records/use-step';

export type StageGatesDialog = ReturnType<typeof useStageGates>;

const emptyGates = (): Required<StageGates> => ({
  requireApprovedContract: false,
  requireDemandAttachment: false,
  requireDemandDetails: false,
  requireNegotiationDetails: false,
  requireQuotationAttachment: false,
  requireRevisedQuotation: false,
  requireSolutionAttachment: false,
});

/** What the tenant asks for before an opportunity enters a stage; set by its administrators. */
export function useStageGates(work: PageWork) {
  const user = useUserStore();
  const allowed = computed(() => managesStageGates(user.userInfo?.roles));
  const open = ref(false);
  const gates = reactive(emptyGates());
  let version = 0;
  const { busy: saving, failure, run, stop } = useStep({ describe: describeRecordWriteFailure });

  watch(allowed, (may) => !may && close());

  return { allowed, close, failure, gates, open, save, saving, start };

  function close() {
    stop();
    open.value = false;
  }

  function start(): Promise<void> {
    return work.guarded(async () => {
      if (!allowed.value) return;
      work.reset();
      await work.read(async (isCurrent) => {
        const [settings, panelsThere] = await Promise.all([
          getStageGateSettingsApi(),
          work.panelsReady(),
        ]);
        if (!isCurrent() || !panelsThere || !allowed.value) return;
        for (const gate of Object.keys(gates) as (keyof StageGates)[]) {
          gates[gate] = settings[gate] === true;
        }
        ({ version } = settings);
        open.value = true;
      });
    });
  }

  async function save(): Promise<void> {
    if (saving.value || !allowed.value) return;
    const saved = await run(() => saveStageGateSettingsApi({ ...gates, expectedVersion: version }));
    if (saved) close();
  }
}
