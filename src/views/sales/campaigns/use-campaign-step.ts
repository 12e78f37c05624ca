/*
 * Runs the dialog about one campaign, which either shows its metrics or takes a reason for an
 * action. `useRecordAction` keeps the chosen action, the reason and the record; this code tells it
 * what is offered, how to read the campaign again and how to recognise that an action took effect.
 * `submit` sends the action through `work.write` and passes success to `onSaved`.
 */
import { shallowRef } from 'vue';

import {
  getCampaignHistoryApi,
  getCampaignMetricsApi,
  runMarketingRecordActionApi,
} from '@/api/sales/marketing';
import type {
  CampaignAction,
  CampaignMetrics,
  CampaignRecord,
  CampaignWriteReceipt,
} from '@/api/sales/marketing';
import { CAMPAIGN_ACTIONS } from '@/api/sales/marketing-rules';
import type { PageWork } from '@/records/desktop/use-page-work';
import { useRecordAction } from '@/records/desktop/use-record-action';

import { readCampaign } from './campaign-answers';
import type { CampaignDrawer } from './use-campaign-drawer';

/**
 * The status each action leads to. ROTATE_TOKEN is absent because it leaves no status to recognise
 * it by.
 */
const REACHED = { ACTIVATE: 'ACTIVE', END: 'ENDED', PAUSE: 'PAUSED', RESUME: 'ACTIVE' } as const;

/** A dialog about one campaign: its numbers, or a step in its life with the reason for it. */
export function useCampaignStep(options: {
  onSaved: (done: string, receipt?: { answer: CampaignWriteReceipt | undefined }) => unknown;
  drawer: CampaignDrawer;
  work: PageWork;
}) {
  const { drawer, onSaved, work } = options;
  const metrics = shallowRef<CampaignMetrics>();
  const step = useRecordAction<CampaignRecord, 'METRICS' | CampaignAction>({
    drawer,
    idOf: ({ campaign }) => campaign.id,
    // Most actions are proved by the status: PAUSE is done once the fresh campaign is PAUSED. A
    // campaign that could not be read again proves nothing.
    async isDone(action, fresh, before) {
      if (action !== 'ROTATE_TOKEN') {
        return fresh?.campaign.status === REACHED[action as keyof typeof REACHED];
      }
      // Takes the first history entry as the newest. It counts only if later than the version
      // acted on: with that version from 10:00, a rotation at 10:05 is the new one and one at
      // 09:55 an earlier one.
      const [latest] = await getCampaignHistoryApi(before.campaign.id);
      return latest?.action === 'TOKEN_ROTATED' && latest.changedAt > before.campaign.updatedAt;
    },
    // A colleague may have taken the same step, so the newest reason is compared with the typed
    // one, trimmed just as `submit` sends it.
    async isOwn(_action, { campaign }): Promise<boolean> {
      const [latest] = await getCampaignHistoryApi(campaign.id);
      return latest?.reason === step.reason.value.trim();
    },
    // Metrics are offered for every campaign, the actions only where the record's own flag allows
    // them.
    offered: (record) => [
      { key: 'METRICS' as const },
      ...CAMPAIGN_ACTIONS.filter(({ flag }) => record[flag]),
    ],
    async onStart(action, { campaign }, isCurrent) {
      if (action !== 'METRICS') return;
      const numbers = await getCampaignMetricsApi(campaign.id);
      // The dialog may have moved on to another campaign while the numbers were loading; those are
      // dropped then.
      if (isCurrent()) metrics.value = numbers;
    },
    read: readCampaign,
    refusal: '当前活动不能执行此操作，请刷新。',
    versionOf: ({ campaign }) => campaign.updatedAt,
    work,
  });
  const { action, reason, record } = step;

  // `clear` stands after the spread to replace the step's own one, which knows nothing of the
  // metrics.
  return { ...step, clear, metrics, submit };

  function clear() {
    step.clear();
    metrics.value = undefined;
  }

  async function submit(): Promise<void> {
    const campaign = record.value?.campaign;
    const wanted = action.value;
    // METRICS only shows numbers, so there is nothing to send for it.
    if (!campaign || !wanted || wanted === 'METRICS') return;
    const { id, updatedAt } = campaign;
    await work.write(
      () => runMarketingRecordActionApi(id, wanted, reason.value.trim(), updatedAt),
      (answer) => {
        // Only a rotation yields a new link. A receipt is passed even if its answer is undefined,
        // which tells `settle` that a link was due.
        const receipt = wanted === 'ROTATE_TOKEN' ? { answer } : undefined;
        return onSaved('活动操作已完成。', receipt);
      },
    );
  }
}
