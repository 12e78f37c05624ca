/*
 * Offers two jobs for a package, each with its own busy state: saving it as a zip, and putting it
 * on the website column or taking it off. Publishing and withdrawing share one step, so a second
 * change waits for neither but is dropped while one runs. `setWebsiteColumn` chooses between them
 * by what the package shows at that moment. After a change, `shownAs` looks in the workspace for
 * the package in the wanted state.
 */
import { computed, ref } from 'vue';

import type { ContentAsset } from '@/api/agent/new-media/content';
import { isApproved } from '@/api/agent/new-media/content-rules';
import {
  downloadPublishPackageApi,
  publishContentAssetToPortalApi,
  unpublishContentAssetFromPortalApi,
} from '@/api/agent/new-media/packages';
import { safeServerMessage } from '@/api/failures/request-error';
import { progressDuring } from '@/framework/progress-bar';
import { useStep } from '@/records/use-step';
import { saveDownloadedFile } from '@/shared/save-downloaded-file';

import type { Workbench } from '../../workbench/use-workbench';
import { useWorkbenchAction, useWorkbenchStep } from '../../workbench/use-workbench-action';

export type PackageExports = ReturnType<typeof usePackageExports>;

/** Where a package goes: onto the user's disk, and to the column of the official website */
export function usePackageExports(workbench: Workbench) {
  const { pageErrorText, rights, workspace } = workbench;
  // A step apart from `column`, so a running download does not block a change on the website, nor
  // the other way round.
  const exporting = useStep({
    describe: (error) => safeServerMessage(error, '导出发布成品包失败'),
    failure: pageErrorText,
  });
  workbench.join({ leave: exporting.stop });

  const column = useWorkbenchStep(workbench);
  // Keeps the id after the work has ended; `columnWork` therefore asks the busy flag first and
  // gives '' when nothing runs.
  const inWork = ref('');
  const publishing = useWorkbenchAction(workbench, {
    done: ({ portalPublicUrl, portalSlug }: ContentAsset) =>
      `已上架至官方网站实战专栏（公开地址：${portalPublicUrl || `/zh/articles/${portalSlug}/`}），并已同步生成全小写 UTM 归因计划。`,
    fallback: '上架至官方网站未完成',
    found: ({ id }) => shownAs(id, true),
    send: ({ id, requestId }: { id: string; requestId: string }) =>
      publishContentAssetToPortalApi(id, { requestId }),
    step: column,
  });
  const withdrawing = useWorkbenchAction(workbench, {
    done: ({ title }: ContentAsset) => `已从官方网站实战专栏下架《${title}》。`,
    fallback: '从官方网站下架未完成',
    forgets: true,
    found: ({ id }) => shownAs(id, false),
    send: ({ id }: { id: string }) => unpublishContentAssetFromPortalApi(id),
    step: column,
  });

  return {
    /** The package whose place on the website changes right now */
    columnWork: computed(() => (column.busy.value ? inWork.value : '')),
    exportPublishPackage,
    exporting: exporting.busy,
    maySetColumn,
    setWebsiteColumn,
  };

  async function exportPublishPackage(asset: ContentAsset): Promise<void> {
    if (exporting.busy.value) return;
    await exporting.run(async (isCurrent) => {
      const bytes = await progressDuring(downloadPublishPackageApi(asset.id));
      // A download that is no longer current leaves no file on the disk and tells no success.
      if (!isCurrent()) return;
      const archive = new Blob([bytes], { type: 'application/zip' });
      const { productLineCode, title, versionNo } = asset;
      // A version of 0 or none is named v1, so the file name carries a number in either case.
      saveDownloadedFile(archive, `新媒体发布成品包_${productLineCode}_v${versionNo || 1}.zip`);
      workbench.tell(`已导出《${title}》合规发布成品包（.zip）。`);
    });
  }

  function maySetColumn(asset: ContentAsset): boolean {
    const { flagshipTenant } = workspace.value ?? {};
    // All three must hold. Without a workspace `flagshipTenant` is undefined, which the strict
    // comparison turns into false.
    return isApproved(asset) && rights.value.canApprovePublish && flagshipTenant === true;
  }

  /** The package, if the page shows it on the website, or off it */
  function shownAs(assetId: string, published: boolean): ContentAsset | undefined {
    return workspace.value?.contentAssets.find(
      ({ id, portalPublished }) => id === assetId && portalPublished === published,
    );
  }

  async function setWebsiteColumn({ id, portalPublished }: ContentAsset): Promise<void> {
    if (column.busy.value) return;
    // Compare before `inWork` is overwritten, or the ids could not differ. Pressing again for the
    // same package skips the restart, so a repeated attempt goes on from the state of the last
    // one.
    if (inWork.value !== id) publishing.restart();
    inWork.value = id;
    await (portalPublished ? withdrawing : publishing).submit({ id });
  }
}
