/*
 * Ties the list of a campaign's sign-ups to the drawer, the decision and the reveal that work on
 * one of them, all sharing one work object. The address drives it: a change of campaign restarts
 * everything, while a changed sign-up link with the same campaign only opens the drawer. A sign-up
 * link is followed after the list has loaded.
 */
import { computed, ref } from 'vue';

import type { CampaignSubmissionPage, CampaignSubmissionRecord } from '@/api/sales/marketing';
import { describeMarketingFailure } from '@/api/sales/marketing-rules';
import { useListLink } from '@/records/desktop/use-list-link';
import { usePageTools } from '@/records/use-page-tools';
import { useQueriedList } from '@/records/desktop/use-queried-list';
import { usePageWork } from '@/records/desktop/use-page-work';
import { useRecordDrawer } from '@/records/desktop/use-record-drawer';
import type { PageFeedback } from '@/shared/empty-state';
import { asUuid } from '@/shared/random';

import { readCampaign, readSignUp, readSignUps } from './campaign-answers';
import { useSignUpDecision } from './use-sign-up-decision';
import { useSignUpReveal } from './use-sign-up-reveal';

export type SignUpsPage = ReturnType<typeof useSignUpsPage>;

/** The people who signed up for the campaign in the address, and what becomes of them. */
export function useSignUpsPage(loadPanels: () => Promise<unknown>) {
  const page = usePageTools('/sales/marketing-submissions');
  const { granted, open: openPage, route, single } = page;
  const campaignId = computed(() => single(route.query.campaignId));
  const campaignName = ref('');

  const work = usePageWork({
    describeRead: describeMarketingFailure,
    describeWrite: describeMarketingFailure,
    // Handed over as a function, as are the parts below, because these constants are declared
    // later and need work themselves; reading them here at once would throw.
    list: () => list,
    loadPanels,
    openText: ' 提交未确认，请检查原留资；不会自动重发。',
    parts: () => [decision, drawer, reveal],
    recordKeys: ['campaignId'],
  });
  const list = useQueriedList({
    emptyFilters: () => ({ keyword: '', status: '' }),
    fetch: read,
    // Without this the name of an earlier campaign would stand above a list that could not be
    // read.
    onFailed: () => (campaignName.value = ''),
    // Decisions wait until somebody has looked at the one that is open.
    onLoaded: () => (work.blocked.value = decision.pendingId.value !== ''),
    work,
  });
  const drawer = useRecordDrawer<CampaignSubmissionRecord>({
    idOf: ({ submission }) => submission.id,
    read: (id) => readSignUp(id, campaignId.value),
    versionOf: ({ submission }) => submission.updatedAt,
    work,
  });
  const { record } = drawer;
  const decision = useSignUpDecision({
    campaignId: () => campaignId.value,
    drawer,
    work,
  });
  const reveal = useSignUpReveal({
    // Asked for at the moment of the reveal, so it is the sign-up in the drawer at that time.
    submission: () => record.value?.submission,
    work,
  });
  // The entry stays in the list with an empty message while no decision is pending.
  const notices = computed((): PageFeedback[] => [
    {
      key: 'pending',
      message: decision.pendingId.value ? '原提交尚未核对，请先检查处理结果；不会自动重发。' : '',
      type: 'warning',
    },
  ]);

  // The campaign of the latest restart; follow compares the address with it to choose between
  // opening a sign-up and starting over.
  let shownCampaign = '';
  const link = useListLink({
    follow: () => void (campaignId.value === shownCampaign ? followSignUp() : restart()),
    keys: ['campaignId', 'submissionId'],
  });
  void restart();

  return {
    act: decision.act,
    campaignId,
    campaignName,
    decision,
    drawer,
    granted,
    list,
    notices,
    openCampaigns: () => leaveFor('/sales/marketing'),
    openLinked,
    reveal,
    work,
  };

  async function restart(): Promise<void> {
    // Noted before anything is awaited, so that a link followed during the load is compared with
    // the campaign being loaded.
    shownCampaign = campaignId.value;
    work.restart();
    decision.forget();
    list.clear();
    campaignName.value = '';
    // A load that does not succeed leaves the sign-up link unfollowed and still in the address.
    if (await list.load(1)) await followSignUp();
  }

  async function read(query: {
    keyword: string;
    page: number;
    size: number;
    status: string;
  }): Promise<CampaignSubmissionPage> {
    const id = campaignId.value;
    // Without a campaign in the address the list is empty and no request goes out.
    if (!id) return { items: [], page: 1, size: query.size, total: 0 };
    if (!asUuid(id)) throw new Error('The address names no campaign');
    // Both reads have to succeed; if either rejects, neither the name nor the rows are taken.
    const [campaign, signUps] = await Promise.all([readCampaign(id), readSignUps(id, query)]);
    // The address may have changed while waiting: a slow answer for campaign A must not put its
    // name above campaign B.
    if (id === campaignId.value) campaignName.value = campaign.campaign.name;
    return signUps;
  }

  /** Once followed, the link leaves the address, so that it can be followed again. */
  async function followSignUp(): Promise<void> {
    // Read before the link leaves the address, since the id is still needed for the drawer.
    const id = asUuid(route.query.submissionId);
    if (!id) return;
    void link.leave('submissionId');
    await drawer.show(id, false);
  }

  function leaveFor(location: Parameters<typeof openPage>[0]): Promise<void> {
    // The reset sits inside the guarded callback, so the page's state is given up only when the
    // callback runs, just before the navigation.
    return work.guarded(() => {
      work.reset();
      return openPage(location);
    });
  }

  function openLinked(to: { customerId?: null | string; leadId?: null | string }): Promise<void> {
    const { customerId, leadId } = to;
    // A lead wins when both ids are given; a null, missing or empty leadId leads to the customer
    // page.
    return leaveFor(
      leadId
        ? { path: '/sales/leads', query: { entityId: leadId } }
        : { path: '/sales/customer-operations', query: { customerId } },
    );
  }
}
