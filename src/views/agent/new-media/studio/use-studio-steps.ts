/*
 * Gathers the dialogs and the drawer of the studio and opens the one that studioStep asks for. A
 * package has two halves, its review and, for short videos, its video, which open and close
 * together. Before another package shows, typed text is asked about and other open things are
 * asked to make room.
 */
import { shallowRef, watch } from 'vue';

import type { ContentAsset } from '@/api/agent/new-media/content';
import { askToDrop } from '@/components/desktop/confirm';

import { perRecord } from '../workbench/per-record';
import type { Workbench } from '../workbench/use-workbench';
import { useTopicBrief } from './briefs/use-topic-brief';
import { useGeneration } from './generate/use-generation';
import { useMaterialPreview } from './materials/use-material-preview';
import { useMaterialUpload } from './materials/use-material-upload';
import { usePackageReview } from './review/use-package-review';
import { usePackageVideo } from './video/use-package-video';
import type { PackageVideo } from './video/use-package-video';

/** Whatever opens over the studio, as the page asks for it */
export function useStudioSteps(workbench: Workbench) {
  const { studioStep } = workbench;
  const brief = useTopicBrief(workbench);
  const generation = useGeneration(workbench);
  const preview = useMaterialPreview(workbench);
  const review = usePackageReview(workbench);
  /** What goes on for one package never shows at another. */
  const videos = perRecord((id) => usePackageVideo(workbench, id, review));
  const video = shallowRef<PackageVideo>();
  const upload = useMaterialUpload(workbench, {
    // Functions, because the form in view changes: the drawer has none until a short video is
    // opened.
    brief: () => brief.form,
    drawer: () => video.value?.form,
    studio: () => generation.form,
  });
  const drawer = {
    // Answers false when the person chose to keep the typed text, since the review is then still
    // open.
    giveWay: async () => {
      await closePackage();
      return !review.open.value;
    },
  };
  workbench.join(drawer);

  watch(
    studioStep,
    async (asked) => {
      if (!asked) return;
      // Cleared before anything is awaited, so that asking for the same step again counts as a
      // change. The clearing itself ends at the check above.
      studioStep.value = undefined;
      if (asked.step === 'review') await openPackagePreview(asked.asset);
      else if (asked.step === 'generate') generation.openGenerateDialog(asked.brief);
      else if (asked.step === 'preview') await preview.previewMaterial(asked.material);
      else if (asked.step === 'upload') upload.openMaterialUpload('standalone');
      else if (asked.brief) brief.editBrief(asked.brief);
      else brief.openBriefDialog(asked.materialIds);
    },
    { immediate: true },
  );
  // Also when it was approved: nobody watches its video any longer.
  watch(review.open, (open) => open || video.value?.close());

  return { brief, closePackage, generation, preview, review, upload, video };

  /** What was typed about the package that is open is asked about before another one shows. */
  async function openPackagePreview(asset: ContentAsset): Promise<void> {
    const isShown = review.open.value && review.asset.value?.id === asset.id;
    if (isShown || !(await mayDropPackage()) || !(await workbench.makeRoom(drawer))) return;
    // The former video is closed by hand, because review.open may stay true from one package to
    // the next and the watcher would not fire. Left open, it would still count as being in view.
    video.value?.close();
    video.value = asset.assetFormat === 'SHORT_VIDEO' ? videos.of(asset.id) : undefined;
    review.openReview(asset);
    video.value?.openVideo(asset);
  }

  async function mayDropPackage(): Promise<boolean> {
    const typed = review.dirty.value || video.value?.dirty.value;
    return !typed || askToDrop('放弃尚未保存的内容？');
  }

  async function closePackage(): Promise<void> {
    // Shutting the review is enough: the watcher on review.open closes the video.
    if (await mayDropPackage()) review.shut();
  }
}
