/*
 * Holds at most one video for watching, either downloaded from the service or taken from a local
 * file. Both ways begin with release, which stops a running download and drops the former video,
 * so the two never compete for the single 'video' key.
 */
import { computed, ref } from 'vue';

import { getContentAssetVideoPreviewApi } from '@/api/agent/new-media/packages';
import { safeServerMessage } from '@/api/failures/request-error';
import { useStep } from '@/records/use-step';

import { usePictures } from '../../workbench/use-pictures';
import type { Workbench } from '../../workbench/use-workbench';

/** The stored video of a package, or the file that was just uploaded, ready to be watched */
export function useVideoPreview(workbench: Workbench, assetId: string) {
  const files = usePictures(workbench);
  const previewError = ref('');
  /** As the loaded video itself says it */
  const landscape = ref(false);
  const streaming = useStep({
    describe: (error) =>
      safeServerMessage(error, '在线试看视频流加载未完成，可点击下方按钮重新加载'),
    failure: previewError,
  });

  return {
    landscape,
    loadVideoPreview,
    previewError,
    previewUrl: computed(() => files.urls.get('video')),
    release,
    showFile,
    streaming: streaming.busy,
  };

  async function loadVideoPreview(): Promise<void> {
    release();
    await streaming.start(async (isCurrent) => {
      const bytes = await getContentAssetVideoPreviewApi(assetId);
      // The download may end after a release or a newer start; its bytes would then replace what
      // is being watched.
      if (!isCurrent()) return;
      // Zero bytes make no playable video, so they are told as an error.
      if (bytes.byteLength > 0) files.show('video', new Blob([bytes], { type: 'video/mp4' }));
      else previewError.value = '服务端返回的视频流为空，请重新加载或探测入库状态';
    });
  }

  function showFile(file: Blob): void {
    release();
    files.show('video', file);
  }

  // Stopping comes first, so that no late download fills the place just cleared.
  function release(): void {
    streaming.stop();
    files.clear();
    landscape.value = false;
  }
}
