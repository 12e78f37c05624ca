/*
 * Shows distribution plans as a phone list, with their funnel, costs and links. Steps come from
 * usePlanSteps, which needs the publish handoff from the caller; they are reordered for the phone
 * and locked while their plan is busy. Looking at the published work is a step added here, and act
 * takes it out before passing the rest on. Visits and leads go through helpers shared by card and
 * facts.
 */
import type { DistributionPlan } from '@/api/agent/new-media/distribution';
import { openOutside } from '@/shell/outside-page';

import type { PublishHandoff } from '../../campaigns/handoff/use-publish-handoff';
import { planLeads, planMoney, planVisits } from '../../campaigns/plans/plan-texts';
import { usePlanSteps } from '../../campaigns/plans/use-plan-steps';
import { planStatus, publishModeLabel } from '../../rules/media-labels';
import { outsideAddress } from '../../rules/outside-address';
import type { Workbench } from '../../workbench/use-workbench';
import { DANGER } from './media-kind';
import type { MediaKind } from './media-kind';

export function usePlans(
  workbench: Workbench,
  handoff: Pick<PublishHandoff, 'handOff'>,
): MediaKind<DistributionPlan> {
  const { workspace } = workbench;
  const { act, actionsOf, isBusy } = usePlanSteps(workbench, handoff);
  const whereOf = ({ accountName, platformName }: DistributionPlan) =>
    `${platformName} · ${accountName}`;
  // A plan with no version number, or with 0, reads as v1.
  const versionOf = ({ contentVersionNo }: DistributionPlan) => `v${contentVersionNo || 1}`;
  // planMoney gives its text in pieces; they are put together without a separator, so any spacing
  // must come from the pieces.
  const moneyOf = (plan: DistributionPlan) => planMoney(plan).join('');

  return {
    // The key 'work' is known to this list alone and must be caught before the shared handler sees
    // it. The address goes through outsideAddress, the same test that decides whether the step is
    // offered.
    act(action, plan) {
      if (action !== 'work') return act(action, plan);
      openOutside(outsideAddress(plan.externalPostUrl));
    },
    actions(plan) {
      // Works on copies, so the shared steps stay unmarked. As disabled is set after the spread,
      // it replaces any value the step brought along; the lock holds for this plan's id and not
      // for the whole list.
      const offered = actionsOf(plan).map((action) => ({
        ...action,
        ...(action.key === 'return' && DANGER),
        disabled: isBusy(plan.id),
      }));
      // What a phone does by itself comes before what needs a computer.
      const first = offered.filter(({ key }) => key !== 'extension');
      // The order matters because the first action stands on the card. Offered "extension,
      // return", a phone gets "return, extension", with "work" last if there is an address. "work"
      // is added after the lock, so it can be used while the plan is busy. If nothing else is
      // offered, it comes first.
      return [
        ...first,
        ...offered.filter(({ key }) => key === 'extension'),
        ...(outsideAddress(plan.externalPostUrl) ? [{ key: 'work', label: '查看作品' }] : []),
      ];
    },
    card: (plan) => ({
      caption: `${whereOf(plan)} · ${versionOf(plan)}`,
      fields: [
        {
          bare: true,
          label: '访问',
          value: `有效访问 ${planVisits(plan)} · 有效线索 ${planLeads(plan)}`,
        },
        {
          bare: true,
          label: '转化',
          value: `预约 ${plan.bookingsCount || 0} · 到场 ${plan.attendedDemosCount || 0} · 成交 ${plan.closedDealsCount || 0}`,
        },
      ],
      note: moneyOf(plan),
      status: planStatus(plan),
      statusBelow: true,
      tags: [],
      title: plan.assetTitle,
    }),
    emptyText: '先审核通过一套内容成品包，再为它选择发布的账号。',
    // The card packs the funnel into two lines; here each count has a field of its own. Missing
    // bookings, visits to demos and deals count as 0 in both places.
    facts: (plan) => [
      {
        fields: [
          { label: '发布平台与账号', value: whereOf(plan) },
          { label: '发布方式', value: publishModeLabel(plan.publishMode) },
          { label: '内容版本', value: versionOf(plan) },
          { label: '费用', value: moneyOf(plan) },
        ],
      },
      {
        fields: [
          { label: '有效访问', numeric: true, value: String(planVisits(plan)) },
          { label: '有效线索', numeric: true, value: String(planLeads(plan)) },
          { label: '预约', numeric: true, value: String(plan.bookingsCount || 0) },
          { label: '到场', numeric: true, value: String(plan.attendedDemosCount || 0) },
          { label: '成交', numeric: true, value: String(plan.closedDealsCount || 0) },
        ],
        title: '有效访问与漏斗转化',
      },
      {
        fields: [
          { label: '活动码', value: plan.campaignCode || '—' },
          { label: '归因参数', value: plan.attributionUtmQuery },
          { label: '承接页', value: plan.landingCaptureUrl || '—' },
          { label: '公开作品', value: plan.externalPostUrl || '尚未回填' },
        ],
        title: '小写四元组归因与链接',
      },
    ],
    noun: '发布计划',
    records: () => workspace.value?.distributionPlans ?? [],
  };
}
