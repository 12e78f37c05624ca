/*
 * Puts the campaigns page together: the list, the drawer, the step dialog and the dialog with the
 * public link share one `work`, which runs their reads and writes. Drawer and step both report a
 * successful write to `settle`, which shows a new link where one is due and then settles the page.
 * Creating is allowed only by the answer of the last list reading. The first page of the list is
 * requested as soon as the composable runs.
 */
import { computed, ref } from 'vue';

import { publicGatewayOrigin } from '@/api/public-request';
import type { CampaignRecord, CampaignWriteReceipt } from '@/api/sales/marketing';
import { describeMarketingFailure } from '@/api/sales/marketing-rules';
import { getSessionTenant } from '@/framework/session/palisk-session';
import { useAssignmentMembers } from '@/records/sales';
import { usePageTools } from '@/records/use-page-tools';
import { useQueriedList } from '@/records/desktop/use-queried-list';
import { usePageWork } from '@/records/desktop/use-page-work';
import type { PageFeedback } from '@/shared/empty-state';

import { readCampaigns } from './campaign-answers';
import { useCampaignDrawer } from './use-campaign-drawer';
import { useCampaignStep } from './use-campaign-step';

export type CampaignsPage = ReturnType<typeof useCampaignsPage>;

/**
 * A function, so that each use gets a fresh object and no filter is shared between resets.
 */
const emptyFilters = () => ({ keyword: '', status: '', type: '', channel: '', ownerUserId: '' });

/** Everything on the campaigns page: the list, the open campaign, its steps and its public link. */
export function useCampaignsPage(loadPanels: () => Promise<unknown>) {
  const { granted, open: openPage } = usePageTools('/sales/marketing');
  const members = useAssignmentMembers();
  const canCreate = ref(false);
  /** Never answered again by the service: gone with its dialog. */
  const publicLink = ref('');

  const work = usePageWork({
    describeRead: describeMarketingFailure,
    describeWrite: describeMarketingFailure,
    // `work` is built before the list, the drawer and the step, which need it in turn; functions
    // put off the access until all exist.
    list: () => list,
    loadPanels,
    // Words for a write whose answer was lost but which proved to be done. A create or a rotation
    // had a link in that answer, so the user is sent to rotate again; without an action it was the
    // drawer's write.
    doneText() {
      const { action } = step;
      if (action.value && action.value !== 'ROTATE_TOKEN') return '已核对：活动操作已完成。';
      const done = action.value ? '采集链接已轮换，旧链接已失效' : '活动已创建';
      return `已核对：${done}。新链接未能显示，请轮换采集链接后获取。`;
    },
    noun: '活动',
    openText: ' 提交未确认，请刷新核对；不会自动重试。',
    // The link counts as a part of its own, so that it is cleared together with the drawer and the
    // step.
    parts: () => [drawer, step, { clear: () => (publicLink.value = '') }],
  });
  const list = useQueriedList({
    emptyFilters,
    fetch(query) {
      // Not awaited: the list does not depend on the member names and may appear before them.
      void members.load();
      return readCampaigns(query);
    },
    // A failed reading withdraws the right to create, because an older answer no longer vouches
    // for it.
    onFailed: () => (canCreate.value = false),
    onLoaded: (answer) => (canCreate.value = answer.canCreate === true),
    work,
  });
  const drawer = useCampaignDrawer({ members, onSaved: settle, work });
  const step = useCampaignStep({ drawer, onSaved: settle, work });

  const membersWarning = computed(() =>
    members.unavailable.value ? '人员目录不可用，不能提交负责人选择；姓名不会用ID代替。' : '',
  );
  const notices = computed((): PageFeedback[] => [
    { key: 'members', message: membersWarning.value, type: 'warning' },
    {
      key: 'blocked',
      message: work.blocked.value ? '提交未确认，请先刷新活动范围；不会自动重发。' : '',
      type: 'warning',
    },
  ]);

  void list.load(1);

  return {
    act,
    canCreate,
    drawer,
    granted,
    list,
    members,
    membersWarning,
    notices,
    // Leaving goes through `guarded`, as does the way to the sign-ups in `act`.
    openLeads: () => work.guarded(() => openPage('/sales/leads')),
    publicLink,
    step,
    work,
  };

  // The key for metrics is translated to the step's own name; 'submissions' leads to another page,
  // and any other key is taken as an action of the step.
  function act(record: CampaignRecord, key: string): Promise<void> {
    if (key === 'metrics') return step.act(record, 'METRICS');
    if (key !== 'submissions') return step.act(record, key);
    return work.guarded(() => {
      work.reset();
      const query = { campaignId: record.campaign.id };
      return openPage({ path: '/sales/marketing-submissions', query });
    });
  }

  async function settle(
    done: string,
    receipt?: { answer: CampaignWriteReceipt | undefined },
  ): Promise<void> {
    // Comes before the link is set, since `work` holds a `clear` for it among its parts.
    work.reset();
    if (receipt) {
      const link = linkOf(receipt.answer);
      if (!link) {
        // The write is confirmed, yet its link cannot be shown. The page is blocked until it is
        // refreshed, and the text names rotation as the way to a link.
        work.blocked.value = true;
        work.report('已确认保存，请刷新核对；如需采集链接，请明确轮换后获取。');
        return;
      }
      // Set before the awaited settling, so the link is on screen even if that fails.
      publicLink.value = link;
    }
    // Here the write is certain and only settling the page did not succeed, so the text warns
    // against sending it twice.
    if (!(await work.settle(done))) {
      work.success.value = `${done} 已确认保存，请刷新核对；不要重复提交。`;
    }
  }
}

/** Nothing for an answer that lacks the link or belongs elsewhere. */
function linkOf(receipt: CampaignWriteReceipt | undefined): string {
  const { campaign, publicToken } = receipt ?? {};
  // An answer for another tenant than that of the session counts as having no link.
  if (!publicToken || !campaign?.id || campaign.tenantId !== getSessionTenant()) return '';
  // Browsers do not send the part after `#` to the server, so the token stays out of the page
  // request. Encoding keeps special characters in it intact.
  return `${publicGatewayOrigin()}/marketing/submit#${encodeURIComponent(publicToken)}`;
}
