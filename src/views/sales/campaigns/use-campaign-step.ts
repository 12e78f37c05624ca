import { ref, shallowRef } from 'vue';

import { getCampaignMetricsApi, runMarketingRecordActionApi } from '@/api/sales/marketing';
import type {
  CampaignAction,
  CampaignMetrics,
  CampaignRecord,
  CampaignWriteReceipt,
} from '@/api/sales/marketing';
import { CAMPAIGN_ACTIONS, validateMarketingReason } from '@/api/sales/marketing-rules';
import { Outdated } from '@/records/sales/use-marketing-work';
import type { MarketingWork } from '@/records/sales/use-marketing-work';
import { TOOK_EFFECT } from '@/records/use-page-work';
import type { Reread } from '@/records/use-page-work';

import { readCampaign } from './campaign-answers';

const REACHED = { ACTIVATE: 'ACTIVE', END: 'ENDED', PAUSE: 'PAUSED', RESUME: 'ACTIVE' } as const;

/** A dialog about one campaign: its numbers, or a step in its life with the reason for it. */
export function useCampaignStep(options: {
  onSaved: (done: string, receipt?: { answer: CampaignWriteReceipt | undefined }) => unknown;
  work: () => MarketingWork;
}) {
  const { onSaved, work } = options;
  const action = ref<CampaignAction>();
  const subject = shallowRef<CampaignRecord>();
  const reason = ref('');
  const metrics = shallowRef<CampaignMetrics>();

  return { action, clear, metrics, reason, reread, showMetrics, start, subject, submit };

  function clear() {
    action.value = undefined;
    subject.value = undefined;
    reason.value = '';
    metrics.value = undefined;
  }

  async function showMetrics(id: string): Promise<void> {
    work().reset();
    await work().read(async (isCurrent) => {
      const [fresh, numbers, ready] = await Promise.all([
        readCampaign(id),
        getCampaignMetricsApi(id),
        work().panelsReady(),
      ]);
      if (!isCurrent() || !ready) return;
      subject.value = fresh;
      metrics.value = numbers;
    });
  }

  async function start(id: string, wanted: CampaignAction): Promise<void> {
    work().reset();
    await work().read(async (isCurrent) => {
      const [fresh, ready] = await Promise.all([readCampaign(id), work().panelsReady()]);
      if (!isAllowed(fresh, wanted)) throw new Outdated('当前活动不能执行此操作，请刷新。');
      if (!isCurrent() || !ready) return;
      subject.value = fresh;
      action.value = wanted;
    });
  }

  async function submit(): Promise<void> {
    const campaign = subject.value?.campaign;
    const wanted = action.value;
    if (!campaign || !wanted || validateMarketingReason(reason.value)) return;
    const { id, updatedAt } = campaign;
    await work().write(
      () => runMarketingRecordActionApi(id, wanted, reason.value.trim(), updatedAt),
      (answer) => {
        const receipt = wanted === 'ROTATE_TOKEN' ? { answer } : undefined;
        return onSaved('活动操作已完成。', receipt);
      },
    );
  }

  /** After an open outcome: a step that was done after all closes its dialog. */
  async function reread(): ReturnType<Reread> {
    const before = subject.value;
    const wanted = action.value;
    if (!before || !wanted) return undefined;
    const isCurrent = work().isCurrent();
    const fresh = await readCampaign(before.campaign.id);
    if (!isCurrent() || fresh.campaign.updatedAt === before.campaign.updatedAt) return undefined;
    subject.value = fresh;
    if (isAllowed(fresh, wanted)) return '';
    const done = wanted !== 'ROTATE_TOKEN' && fresh.campaign.status === REACHED[wanted];
    clear();
    if (!done) throw new Outdated('当前活动不能执行此操作，请刷新。');
    return TOOK_EFFECT;
  }
}

function isAllowed(record: CampaignRecord, action: CampaignAction): boolean {
  return CAMPAIGN_ACTIONS.some(({ flag, key }) => key === action && record[flag]);
}
