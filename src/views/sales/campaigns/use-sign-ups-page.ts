import { computed, onMounted, ref, shallowRef } from 'vue';

import type {
  CampaignSubmissionPage,
  CampaignSubmissionRecord,
  SubmissionResolutionAction,
} from '@/api/sales/marketing';
import { describeMarketingFailure, isMarketingId } from '@/api/sales/marketing-rules';
import { useListLink } from '@/records/sales';
import { useSalesPage } from '@/records/use-sales-page';
import { useQueriedList } from '@/records/use-queried-list';
import { KnownReason, usePageWork } from '@/records/use-page-work';
import type { PageFeedback } from '@/shared/crm-state';

import { readCampaign, readSignUp, readSignUps } from './campaign-answers';
import { useSignUpDecision } from './use-sign-up-decision';
import { useSignUpReveal } from './use-sign-up-reveal';

export type SignUpsPage = ReturnType<typeof useSignUpsPage>;

/** The people who signed up for the campaign in the address, and what becomes of them. */
export function useSignUpsPage(loadPanels: () => Promise<unknown>) {
  const page = useSalesPage('/sales/marketing-submissions');
  const { granted, open: openPage, route, single } = page;
  const campaignId = computed(() => single(route.query.campaignId));
  const campaignName = ref('');
  /** The open sign-up */
  const record = shallowRef<CampaignSubmissionRecord>();

  const open = computed(() => record.value !== undefined);

  const work = usePageWork({
    describeRead: describeMarketingFailure,
    describeWrite: describeMarketingFailure,
    holdsWhileListing: true,
    holdsWhileReading: true,
    list: () => list,
    loadPanels,
    openText: ' 提交未确认，请检查原留资；不会自动重发。',
    parts: () => [{ clear: () => (record.value = undefined), open }, decision, reveal],
    recordKeys: ['campaignId'],
  });
  const list = useQueriedList({
    emptyFilters: () => ({ keyword: '', status: '' }),
    fetch: read,
    onFailed: () => (campaignName.value = ''),
    // Decisions wait until somebody has looked at the one that is open.
    onLoaded: () => (work.blocked.value = decision.pendingId.value !== ''),
    work,
  });
  const decision = useSignUpDecision({
    campaignId: () => campaignId.value,
    onFound: (found) => (record.value = found),
    work: () => work,
  });
  const reveal = useSignUpReveal({
    submission: () => record.value?.submission,
    work: () => work,
  });
  const feedback = computed((): PageFeedback[] =>
    [
      { key: 'failure', message: work.failure.value, type: 'error' as const },
      { key: 'success', message: work.success.value, type: 'success' as const },
      {
        key: 'pending',
        message: decision.pendingId.value ? '原提交尚未核对，请先检查处理结果；不会自动重发。' : '',
        type: 'warning' as const,
      },
    ].filter(({ message }) => message),
  );

  let shownCampaign = '';
  const link = useListLink({
    follow: () => void (campaignId.value === shownCampaign ? followSignUp() : restart()),
    keys: ['campaignId', 'submissionId'],
  });
  onMounted(restart);

  return {
    act,
    campaignName,
    decision,
    feedback,
    granted,
    list,
    openCampaigns: () => leaveFor('/sales/marketing'),
    openLinked,
    record,
    reveal,
    work,
  };

  async function restart(): Promise<void> {
    shownCampaign = campaignId.value;
    work.restart();
    decision.forget();
    list.clear();
    campaignName.value = '';
    if (await list.load(1)) await followSignUp();
  }

  async function read(query: {
    keyword: string;
    page: number;
    size: number;
    status: string;
  }): Promise<CampaignSubmissionPage> {
    const id = campaignId.value;
    if (!id) throw new KnownReason('请从市场活动行进入留资列表。');
    if (!isMarketingId(id)) throw new Error('The address names no campaign');
    const [campaign, signUps] = await Promise.all([readCampaign(id), readSignUps(id, query)]);
    if (id === campaignId.value) campaignName.value = campaign.campaign.name;
    return signUps;
  }

  /** Once followed, the link leaves the address, so that it can be followed again. */
  async function followSignUp(): Promise<void> {
    const id = route.query.submissionId;
    if (!isMarketingId(id)) return;
    void link.leave('submissionId');
    await show(id);
  }

  async function show(id: string): Promise<void> {
    work.reset();
    await work.read(async (isCurrent) => {
      const [fresh, ready] = await Promise.all([
        readSignUp(id, campaignId.value),
        work.panelsReady(),
      ]);
      if (isCurrent() && ready) record.value = fresh;
    });
  }

  function act({ submission }: CampaignSubmissionRecord, key: string): Promise<void> {
    return work.guarded(() =>
      key === 'view'
        ? show(submission.id)
        : decision.start(submission.id, key as SubmissionResolutionAction),
    );
  }

  function leaveFor(location: Parameters<typeof openPage>[0]): Promise<void> {
    return work.guarded(() => {
      work.reset();
      return openPage(location);
    });
  }

  function openLinked(to: { customerId?: null | string; leadId?: null | string }): Promise<void> {
    const { customerId, leadId } = to;
    return leaveFor(
      leadId
        ? { path: '/sales/leads', query: { entityId: leadId } }
        : { path: '/sales/customer-operations', query: { customerId } },
    );
  }
}
