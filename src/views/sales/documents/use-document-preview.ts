import { onScopeDispose, ref, shallowRef } from 'vue';

import type { DocumentPreviewResult } from '@/api/document-preview';
import { createTurns } from '@/shared/late-answers';

export type DocumentPreviewState = ReturnType<typeof useDocumentPreview>;

/** The preview of one generated document at a time; a late answer never reaches the next one. */
export function useDocumentPreview(options: {
  /** The preview closes with it. */
  onFailure: (error: unknown) => void;
}) {
  const turns = createTurns();
  const open = ref(false);
  const title = ref('');
  const result = shallowRef<DocumentPreviewResult>();
  onScopeDispose(turns.end);

  return { close, open, result, show, title };

  async function show(name: string, read: () => Promise<DocumentPreviewResult>): Promise<void> {
    const isCurrent = turns.begin();
    title.value = name;
    result.value = undefined;
    open.value = true;
    try {
      const answer = await read();
      if (isCurrent()) result.value = answer;
    } catch (error) {
      if (!isCurrent()) return;
      close();
      options.onFailure(error);
    }
  }

  function close(): void {
    turns.end();
    open.value = false;
  }
}
