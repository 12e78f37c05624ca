/*
 * Previews the requirement document that a link names as soon as its customer is the chosen
 * subject, opens it by itself, and saves it as CSV or XLSX. Everything hangs on `customer`: when
 * its key changes, the watcher clears the preview, closes the view, stops a download and reads
 * again. Preview and download are separate steps with their own busy state, but both report to
 * `failure`.
 */
import { computed, ref, shallowRef, watch } from 'vue';

import type { DocumentPreviewResult } from '@/api/document-preview';
import { describeCustomerOperationFailure } from '@/api/sales/customer-operation-failure';
import type { FollowUpSubject } from '@/api/sales/follow-up-operations';
import {
  downloadRequirementDocumentApi,
  previewRequirementDocumentApi,
  saveBufferAsFile,
} from '@/api/sales/sales-documents';
import { useStep } from '@/records/use-step';

export type RequirementDocument = ReturnType<typeof useRequirementDocument>;

/** The list of a customer's requirements that a link to the page names. */
export function useRequirementDocument(options: {
  /** The link, as long as its customer may come back into view */
  linked: () => { customerId: string; documentId: string };
  panelsReady: () => Promise<boolean>;
  subject: () => FollowUpSubject | undefined;
}) {
  const result = shallowRef<DocumentPreviewResult>();
  const open = ref(false);
  const failure = ref('');
  const describe = describeCustomerOperationFailure;
  const { busy: loading, start, stop } = useStep({ describe, failure });
  const download = useStep({ describe, failure });
  const wanted = ref<'csv' | 'xlsx'>('xlsx');
  // The format being downloaded, or the empty text when idle; `save` also uses it to refuse a
  // second download while one runs.
  const running = computed(() => (download.busy.value ? wanted.value : ''));
  /** It opens by itself once; whoever closed it has seen it. */
  let shown = '';

  const customer = computed(() => {
    const subject = options.subject();
    const { customerId, documentId } = options.linked();
    const meant = subject?.subjectType === 'CUSTOMER' && subject.subjectId === customerId;
    return meant && documentId ? { documentId, id: customerId, name: subject.name } : undefined;
  });
  const filename = computed(
    () => result.value?.document?.filename || `${customer.value?.name}-需求确认清单.xlsx`,
  );

  watch(
    () => customer.value && `${customer.value.id} ${customer.value.documentId}`,
    async (key) => {
      result.value = undefined;
      open.value = false;
      download.stop();
      if (!key) return stop();
      // Only the last key is remembered: after links A and B have both opened, going back to A
      // opens it again.
      if (!(await read()) || shown === key) return;
      shown = key;
      await show();
    },
    { immediate: true },
  );

  return {
    close: () => (open.value = false),
    customer,
    failure,
    filename,
    loading,
    open,
    result,
    running,
    save,
    show,
  };

  function read(): Promise<boolean> {
    const { documentId = '', id = '' } = customer.value ?? {};
    return start(async (isCurrent) => {
      const answer = await previewRequirementDocumentApi(id, documentId);
      if (isCurrent()) result.value = answer;
    });
  }

  async function show(): Promise<void> {
    if (!result.value && !(await read())) return;
    // If the watcher clears or replaces the preview while the panels get ready, the two differ and
    // the view stays closed.
    const about = result.value;
    if ((await options.panelsReady()) && about === result.value) open.value = true;
  }

  async function save(format: 'csv' | 'xlsx'): Promise<void> {
    if (!customer.value || running.value) return;
    const { documentId, id } = customer.value;
    // Either extension is cut off before the chosen one is added, so `list.xlsx` saved as CSV
    // becomes `list.csv`, not `list.xlsx.csv`.
    const base = filename.value.replace(/\.(?:csv|xlsx)$/i, '');
    wanted.value = format;
    await download.start(async (isCurrent) => {
      const bytes = await downloadRequirementDocumentApi(id, documentId, format);
      const kind = format === 'csv' ? 'CSV' : 'XLSX';
      if (isCurrent()) saveBufferAsFile(bytes, `${base}.${format}`, kind);
    });
  }
}
