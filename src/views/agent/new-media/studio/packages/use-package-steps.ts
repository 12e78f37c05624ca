/*
 * Lists the buttons of a package and carries out the one that was pressed. `actionsOf` decides by
 * rights and approval which keys appear, and `act` sends a key on to the studio, the campaigns or
 * the exports, so the keys of both must agree.
 */
import type { ContentAsset } from '@/api/agent/new-media/content';
import { isApproved } from '@/api/agent/new-media/content-rules';

import type { Workbench } from '../../workbench/use-workbench';
import type { PackageExports } from './use-package-exports';

/** What can be done with a package of the list */
export function usePackageSteps(workbench: Workbench, exports: PackageExports) {
  const { openInCampaigns, openInStudio, rights, tell } = workbench;
  const { columnWork, exportPublishPackage, maySetColumn, setWebsiteColumn } = exports;

  return { act, actionsOf };

  function actionsOf(asset: ContentAsset) {
    const { id, portalPublished } = asset;
    // Disabled just for the package in work. The button of another one stays enabled, but
    // `setWebsiteColumn` returns at once while the step is busy.
    const column = {
      disabled: columnWork.value === id,
      key: 'column',
      label: portalPublished ? '从官网下架' : '上架至官网',
    };
    return [
      { key: 'review', label: '预览与审核' },
      ...(rights.value.canWrite && isApproved(asset) ? [{ key: 'plan', label: '排期发布' }] : []),
      ...(maySetColumn(asset) ? [column] : []),
      { key: 'export', label: '下载发布包' },
    ];
  }

  // A key that is none of the first three ends in the download, so a new action needs its own
  // branch here.
  function act(step: string, asset: ContentAsset): void {
    // What was told of another one is not repeated over this one.
    tell('');
    if (step === 'review') openInStudio({ asset, step });
    else if (step === 'plan') openInCampaigns({ asset, step });
    else if (step === 'column') void setWebsiteColumn(asset);
    else void exportPublishPackage(asset);
  }
}
