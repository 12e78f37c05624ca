/*
 * Puts together the command buttons of the campaigns area as a computed list, which follows the
 * write right, the open view and the plans waiting for a handoff. The plans view adds its own
 * commands in front, registering a lead comes next, and the primary command stands last.
 */
import { computed } from 'vue';

import type { Workbench, WorkbenchCommand } from '../workbench/use-workbench';
import type { PublishHandoff } from './handoff/use-publish-handoff';
import type { useViralBoosts } from './plans/use-viral-boosts';

/** What can be begun beside plans, visitors and funnel */
export function useCampaignCommands(
  workbench: Workbench,
  { boosts, handoff }: { boosts: ReturnType<typeof useViralBoosts>; handoff: PublishHandoff },
) {
  const { campaignsView, openInCampaigns, rights } = workbench;
  const { handOffAll, preparing, waiting } = handoff;

  return computed((): WorkbenchCommand[] => {
    // Whoever may not write gets an empty list, including the scan.
    if (!rights.value.canWrite) return [];
    // Returns a handler, so the step opens on selection and not while the list is computed.
    const opens = (step: 'capture' | 'plan' | 'retrospective') => () => openInCampaigns({ step });
    const ofPlans: WorkbenchCommand[] = [
      {
        aside: true,
        busy: boosts.scanning.value,
        key: 'scan',
        label: '扫描高互动追投',
        onSelect: boosts.scan,
      },
    ];
    // The batch command exists only with something to hand over, and unshift puts it before the
    // scan. With 3 plans waiting its label ends in (3).
    if (waiting.value.length > 0) {
      ofPlans.unshift({
        busy: preparing.value,
        key: 'sync',
        label: `批量一键同步 (${waiting.value.length})`,
        onSelect: handOffAll,
      });
    }
    // With plans waiting, the plans view gives sync, scan, capture, plan in this order, and
    // capture moves aside. The funnel view gives capture and retrospective.
    return [
      ...(campaignsView.value === 'plans' ? ofPlans : []),
      {
        aside: campaignsView.value === 'plans',
        key: 'capture',
        label: '+ 登记咨询/预约',
        onSelect: opens('capture'),
      },
      campaignsView.value === 'funnel'
        ? {
            key: 'retrospective',
            label: '+ 归档批次复盘',
            onSelect: opens('retrospective'),
            type: 'primary',
          }
        : { key: 'plan', label: '+ 新建发布计划', onSelect: opens('plan'), type: 'primary' },
    ];
  });
}
