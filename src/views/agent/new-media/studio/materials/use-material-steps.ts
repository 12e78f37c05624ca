/*
 * Offers the steps for a material and carries them out: archiving is sent from here, while a
 * preview or a new brief is handed to the studio.
 */
import { computed } from 'vue';

import type { SourceMaterial } from '@/api/agent/new-media/content';
import { archiveSourceMaterialApi } from '@/api/agent/new-media/materials';

import type { Workbench } from '../../workbench/use-workbench';
import { useWorkbenchAction } from '../../workbench/use-workbench-action';

/** What can be done with a material of the library */
export function useMaterialSteps(workbench: Workbench) {
  const { openInStudio, rights, workspace } = workbench;
  const archiving = useWorkbenchAction(workbench, {
    done: (_answer, { title }) => `素材《${title}》已归档移出活动列表。`,
    fallback: '归档素材失败',
    forgets: true,
    // Answers whether the archiving took effect: true once the material has gone from the list.
    // While it is still there, false becomes undefined, which stands for no answer.
    found: ({ id }) =>
      !workspace.value?.sourceMaterials?.some((material) => material.id === id) || undefined,
    quiet: true,
    send: ({ id }: { id: string; title: string }): Promise<unknown> => archiveSourceMaterialApi(id),
  });
  // Whoever may not write gets the preview alone.
  const actions = computed(() => [
    { key: 'preview', label: '在线预览' },
    ...(rights.value.canWrite
      ? [
          { key: 'brief', label: '用于新建选题' },
          { key: 'archive', label: '归档' },
        ]
      : []),
  ]);

  return { act, actions };

  // Any other key ends in the preview, which changes nothing. The title is sent along only for the
  // message afterwards.
  function act(step: string, material: SourceMaterial): void {
    const { id, title } = material;
    if (step === 'archive') void archiving.submit({ id, title });
    else if (step === 'brief') openInStudio({ materialIds: [id], step: 'brief' });
    else openInStudio({ material, step: 'preview' });
  }
}
