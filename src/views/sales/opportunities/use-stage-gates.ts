/*
 * Lets administrators read and change what is asked for before a stage is entered. `start` loads
 * the stored settings and opens the dialog, `hold` merges them with the user's switches, and
 * `save` sends the switches with the version they were based on. `base` and `version` describe the
 * stored state last read, and `hold` renews them together. After a failed save the settings may be
 * reread so that the user can confirm again without losing changes.
 */
import { computed, reactive, ref, watch } from 'vue';

import { describeRecordWriteFailure } from '@/api/failures/record-failure';
import { managesStageGates } from '@/api/sales/stage-gate-rules';
import { getStageGateSettingsApi, saveStageGateSettingsApi } from '@/api/sales/stage-gates';
import type { StageGates, StageGateSettings } from '@/api/sales/stage-gates';
import { definiteFailureStatus } from '@/api/failures/write-outcome';
import { useUserStore } from '@/framework/stores';
import { keepTyped, renewAfterConflict } from '@/records/writes/keep-typed';
import type { PageWork } from '@/records/desktop/use-page-work';
import { useStep } from '@/records/use-step';

export type StageGatesDialog = ReturnType<typeof useStageGates>;

const OPEN_TEXT = '操作未确认。已载入最新设置，您的修改仍在，请核对后再确认。';

/**
 * Its keys are also the list that `hold` walks through, so a gate that is absent here would not be
 * taken from the settings.
 */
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
  /** As they are stored */
  let base = emptyGates();
  let version = 0;
  const { busy: saving, failure, run, stop } = useStep({ describe: describeRecordWriteFailure });

  // Losing the right while the dialog is open closes it and stops a save under way.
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
        // The right is asked for again, since it may have gone during the wait.
        if (!isCurrent() || !panelsThere || !allowed.value) return;
        // Drops switches left from an earlier opening. Without this, `hold` would take them for
        // fresh changes of the user and keep them over the stored settings.
        Object.assign(gates, base);
        hold(settings);
        open.value = true;
      });
    });
  }

  /** What the user switched stays as it is. */
  function hold(settings: StageGateSettings): string {
    const latest = emptyGates();
    for (const gate of Object.keys(latest) as (keyof StageGates)[]) {
      // A gate missing from the settings counts as switched off.
      latest[gate] = settings[gate] === true;
    }
    // The comparison needs the former `base`, so that is replaced only afterwards. A gate stored
    // as off, switched on by the user and still off in the latest settings stays on in the form.
    const changed = keepTyped({ base, form: gates, labels: {}, latest });
    base = latest;
    ({ version } = settings);
    return changed;
  }

  async function renew(): Promise<string> {
    return hold(await getStageGateSettingsApi());
  }

  async function save(): Promise<void> {
    if (saving.value || !allowed.value) return;
    const saved = await run(
      () => saveStageGateSettingsApi({ ...gates, expectedVersion: version }),
      async (error) => {
        failure.value = describeRecordWriteFailure(error);
        await renewAfterConflict(error, failure, renew);
        // With a definite status it is known that the save was refused, and the text set above
        // stands. Otherwise the save may have gone through, so the settings are read anew.
        if (definiteFailureStatus(error) !== undefined) return;
        // `renew` may well answer with an empty text, so only undefined stands for a failed read.
        // In that case the first failure text remains.
        const stands = await renew().catch(() => undefined);
        if (stands !== undefined) failure.value = OPEN_TEXT;
      },
    );
    if (saved) close();
  }
}
