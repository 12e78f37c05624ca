/*
 * Keeps an editable text beside the draft of a managed analysis and exports that text. A watcher
 * refills the text when another operation or draft arrives, and `save` reads the operation again,
 * hands it to the analysis and exports only while the draft is still the same. Both share the refs
 * of the analysis, so its busy state and its warning cover the export too.
 */
import { computed, ref, watch } from 'vue';

import {
  describeManagedAiError,
  exportManagedAiOperationApi,
  getManagedAiOperationApi,
  isManagedAiAuthFailure,
} from '@/api/agent/managed-ai';
import type { ManagedAiExportFormat } from '@/api/agent/managed-ai';
import { saveDownloadedFile } from '@/shared/save-downloaded-file';

import type { ManagedAnalysis } from './use-managed-analysis';

const FILE_TYPES: Readonly<Record<ManagedAiExportFormat, string>> = {
  CSV: 'text/csv;charset=utf-8',
  XLSX: 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
};

/** A customer's requirements as the user corrects them, and the file that is made of them. */
export function useRequirementChecklist(options: {
  analysis: ManagedAnalysis;
  display: (draft: string) => string;
  onExported: (format: ManagedAiExportFormat) => unknown;
}) {
  const { analysis, display, onExported } = options;
  const { apply, busy, fail, operation, run, stale, warning } = analysis;
  const text = ref('');
  const written = ref('');
  const exported = ref('');
  const edited = computed(() => text.value !== written.value);
  const exportable = computed(
    () => operation.value?.status === 'COMPLETED' && !stale.value && text.value.trim() !== '',
  );
  let writtenFor = '';

  // Corrections outlive a failure that takes the analysis away for a while.
  watch(
    operation,
    (shown) => {
      // Without an operation the old key stands, so the text stays. If the same operation returns
      // with the same draft, the key still matches and the corrections survive.
      const key = shown ? `${shown.operationId} ${shown.draft}` : writtenFor;
      if (key === writtenFor) return;
      writtenFor = key;
      written.value = display(shown?.draft ?? '');
      text.value = written.value;
    },
    { flush: 'sync' },
  );

  return {
    edited,
    exportable,
    save,
    text,
    /** Corrections that are in no file yet */
    unsaved: computed(() => edited.value && text.value !== exported.value),
  };

  async function save(format: ManagedAiExportFormat): Promise<void> {
    const { value: shown } = operation;
    // Taken once, so that typing during the export is not counted as exported and stays unsaved.
    const { value: typed } = text;
    if (!shown || busy.value || !exportable.value) return;
    await run(
      async (isCurrent) => {
        const fresh = await getManagedAiOperationApi(shown.operationId);
        if (!isCurrent()) return;
        // The watcher above is synchronous: the next check already sees the fresh state, and
        // another draft has replaced the text by then.
        apply(fresh);
        if (!exportable.value || fresh.draft !== shown.draft) {
          warning.value = '资料已变化，请重新生成需求确认清单。';
          return;
        }
        const bytes = await exportManagedAiOperationApi(shown.operationId, format, typed.trim());
        if (!isCurrent()) return;
        const file = new Blob([bytes], { type: FILE_TYPES[format] });
        saveDownloadedFile(file, `需求确认清单.${format.toLowerCase()}`);
        exported.value = typed;
        onExported(format);
      },
      (error) => {
        if (isManagedAiAuthFailure(error)) fail(error);
        else warning.value = describeManagedAiError(error);
      },
    );
  }
}
