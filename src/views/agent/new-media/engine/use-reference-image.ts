/*
 * Generates or clears the reference image of a passport. Both actions go through work, which sends
 * the passport's id and marks that passport in inWork while the request runs. They share one step,
 * so neither can start while the other is busy. Afterwards the picture cache follows: a new image
 * is fetched, a cleared one is dropped.
 */
import { ref } from 'vue';

import {
  clearPassportReferenceImageApi,
  generatePassportReferenceImageApi,
} from '@/api/agent/new-media/passports';
import type { VisualPassport } from '@/api/agent/new-media/passports';

import type { Workbench } from '../workbench/use-workbench';
import { useWorkbenchAction, useWorkbenchStep } from '../workbench/use-workbench-action';
import type { PassportPictures } from './use-passport-pictures';

/** The picture of an empty scene that keeps a passport's set; one passport at a time. */
export function useReferenceImage(workbench: Workbench, pictures: PassportPictures) {
  const step = useWorkbenchStep(workbench);
  // Id of the passport being worked on, or an empty string when idle; it lets a list mark a single
  // row.
  const inWork = ref('');

  const generating = useWorkbenchAction(workbench, {
    done: ({ passportName }) =>
      `已为《${passportName}》生成 9:16 无人物环境锁景参考图（配合文本角色锁脸，自动规避真人肖像安全拦截）。`,
    fallback: '生成锁景参考图失败',
    forgets: true,
    onReloaded: ({ id }) => pictures.showReference(id),
    quiet: true,
    send: ({ id }: { id: string }) => generatePassportReferenceImageApi(id),
    step,
  });
  const clearing = useWorkbenchAction(workbench, {
    done: ({ passportName }) => `已将《${passportName}》切换为纯文本角色与场景锚点模式。`,
    fallback: '切换纯文本角色锚点失败',
    forgets: true,
    onSaved: ({ id }) => pictures.references.drop(id),
    quiet: true,
    send: ({ id }: { id: string }) => clearPassportReferenceImageApi(id),
    step,
  });

  return {
    clear: (passport: VisualPassport) => work(passport, clearing),
    generate: (passport: VisualPassport) => work(passport, generating),
    inWork,
  };

  async function work({ id }: VisualPassport, action: typeof clearing): Promise<void> {
    // Checked before inWork is set, otherwise a second click would move the mark to a passport
    // that has no request running.
    if (step.busy.value) return;
    inWork.value = id;
    await action.submit({ id });
    inWork.value = '';
  }
}
