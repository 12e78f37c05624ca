/*
 * Brings the seven lists of the workbench together and tells which one is in view. The choice
 * isn't stored here: it is derived from the workbench's tab and sub-views, and choosing a list
 * writes back to those. Other parts of the workbench that move the tabs therefore move the phone's
 * list as well.
 */
import { computed } from 'vue';

import type { PublishHandoff } from '../../campaigns/handoff/use-publish-handoff';
import type { PackageExports } from '../../studio/packages/use-package-exports';
import type { CampaignsView, StudioView, Workbench } from '../../workbench/use-workbench';
import { useAccounts } from './accounts';
import { useBriefs } from './briefs';
import { useLeads } from './leads';
import { useMaterials } from './materials';
import type { MediaKind } from './media-kind';
import { usePackages } from './packages';
import { usePlans } from './plans';
import { useRetrospectives } from './retrospectives';

export type MediaView = 'accounts' | CampaignsView | StudioView;

/**
 * The order of these keys is the order in which the kinds are offered. The type demands a label
 * for each view, so a new view can't be left out of the choice.
 */
const LABELS: Readonly<Record<MediaView, string>> = {
  accounts: '媒体账号',
  packages: '内容成品包',
  briefs: '选题池',
  materials: '素材库',
  plans: '发布回执',
  leads: '预约线索',
  funnel: '获客复盘',
};

/** The lists of the workbench, of which one is in view */
export function useMediaKinds(
  workbench: Workbench,
  { exports, handoff }: { exports: PackageExports; handoff: Pick<PublishHandoff, 'handOff'> },
) {
  const { campaignsView, mainTab, studioView, workspace } = workbench;
  // All lists are built once, during set-up, because they call composables; switching the view
  // merely picks another of them.
  const lists = {
    accounts: useAccounts(workbench),
    briefs: useBriefs(workbench),
    funnel: useRetrospectives(workbench),
    leads: useLeads(workbench),
    materials: useMaterials(workbench),
    packages: usePackages(workbench, exports),
    plans: usePlans(workbench, handoff),
  };
  // Any tab other than 'ledger' and 'studio' falls through to the campaigns sub-view.
  const view = computed((): MediaView => {
    if (mainTab.value === 'ledger') return 'accounts';
    return mainTab.value === 'studio' ? studioView.value : campaignsView.value;
  });

  return {
    choose,
    /** What the list does with its records is its own matter. */
    kind: computed(() => lists[view.value] as unknown as MediaKind<{ id: string }>),
    kinds: computed(() =>
      (Object.keys(LABELS) as MediaView[]).map((value) => ({
        count: workspace.value ? lists[value].records().length : undefined,
        label: LABELS[value],
        value,
      })),
    ),
    view,
  };

  // Sets the tab and, where there is one, its sub-view. Choosing 'accounts' leaves both sub-views
  // as they are, so the studio still has its former list when the tab returns to it. The last
  // branch takes what remains: plans, leads and funnel.
  function choose(chosen: MediaView): void {
    if (chosen === 'accounts') mainTab.value = 'ledger';
    else if (chosen === 'packages' || chosen === 'briefs' || chosen === 'materials') {
      mainTab.value = 'studio';
      studioView.value = chosen;
    } else {
      mainTab.value = 'campaigns';
      campaignsView.value = chosen;
    }
  }
}
