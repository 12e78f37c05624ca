/*
 * Shows one material in a dialog by fetching its bytes and handing them to the picture store under
 * one fixed key. Each preview first clears what was shown, so the dialog opens empty and fills
 * once the bytes have arrived.
 */
import { computed, ref, shallowRef } from 'vue';

import type { SourceMaterial } from '@/api/agent/new-media/content';
import { getSourceMaterialBinaryApi } from '@/api/agent/new-media/materials';
import { safeServerMessage } from '@/api/failures/request-error';
import { useStep } from '@/records/use-step';

import { usePictures } from '../../workbench/use-pictures';
import type { Workbench } from '../../workbench/use-workbench';

/** One material of the library, as large as it is */
export function useMaterialPreview(workbench: Workbench) {
  const open = ref(false);
  const material = shallowRef<SourceMaterial>();
  const files = usePictures(workbench);
  const reading = useStep({
    describe: (error) => safeServerMessage(error, '加载素材预览内容失败'),
    failure: workbench.pageErrorText,
  });
  workbench.join({ leave: close, open: () => open.value });

  return {
    busy: reading.busy,
    close,
    material,
    open,
    previewMaterial,
    url: computed(() => files.urls.get('shown')),
  };

  async function previewMaterial(chosen: SourceMaterial): Promise<void> {
    files.clear();
    material.value = chosen;
    open.value = true;
    await reading.start(async (isCurrent) => {
      const bytes = await getSourceMaterialBinaryApi(chosen.id);
      // Bytes of a reading that is no longer current are dropped; they would otherwise appear
      // under the title of another material.
      if (!isCurrent()) return;
      // An empty answer counts as a failure, so that nobody is left with a blank picture and no
      // reason.
      if (bytes.byteLength === 0) throw new Error('An empty file');
      const type = chosen.mimeType || 'application/octet-stream';
      files.show('shown', new Blob([bytes], { type }));
    });
  }

  // The reading is stopped too, so that a late answer does not fill a closed dialog.
  function close(): void {
    open.value = false;
    reading.stop();
    files.clear();
  }
}
