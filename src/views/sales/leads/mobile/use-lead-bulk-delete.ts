/*
 * Deletes several leads in two requests: a preview is made from their ids, and that preview is
 * then executed by its own id. While the outcome of an execution is open, `pendingId` holds that
 * id, so `verify` can read the same preview back instead of executing it again. `run` and `verify`
 * share `announce`, which turns the results into one message, while the failures of `run` go
 * through `fail`.
 */
import { computed, ref, shallowRef } from 'vue';

import { describeMobileReadFailure } from '@/api/failures/mobile-failure';
import {
  createLeadBulkPreviewApi,
  executeLeadBulkPreviewApi,
  getLeadBulkPreviewApi,
  type LeadBulkPreview,
  type LeadRecord,
} from '@/api/sales/leads';
import { message } from '@/components/controls';
import {
  actionConfirmFacts,
  DELETE_RETENTION_TEXT,
  describeActionFailure,
  isOffline,
  summarizeNames,
} from '@/components/mobile/command';
import type { BatchAction } from '@/components/mobile/list';
import { MOBILE_COPY } from '@/shared/mobile-copy';

const TOLD_SECONDS = 8;

/** Deletes the ticked leads in one go. What came of it is looked up, never sent again. */
export function useLeadBulkDelete(options: { allowed: () => boolean; reload: () => unknown }) {
  const alert = shallowRef<{ message: string; traceId?: string }>();
  /** Its execution has an open outcome. */
  const pendingId = ref('');
  const verifying = ref(false);

  const action: BatchAction<LeadRecord> = {
    ariaLabel: (count) => `删除选中的 ${count} 条线索`,
    confirm: (records) => ({
      confirmLabel: '删除',
      description: `只删除当前已选的 ${records.length} 条。`,
      facts: actionConfirmFacts({
        consequence: '不再出现在默认列表与统计中，管理状态为“已删除”',
        count: `${records.length} 条线索`,
        recoverable: DELETE_RETENTION_TEXT,
        subject: summarizeNames(records.map(({ lead }) => lead.name)),
      }),
      title: `删除选中的 ${records.length} 条线索？`,
      tone: 'danger',
    }),
    danger: true,
    key: 'delete',
    label: '删除',
    run,
  };

  return {
    actions: computed(() => (options.allowed() ? [action] : [])),
    alert,
    // Only the alert goes. `pendingId` stays, so the outcome can still be looked up afterwards.
    dismiss() {
      alert.value = undefined;
    },
    pendingId,
    verify,
    verifying,
  };

  async function run(records: readonly LeadRecord[]) {
    alert.value = undefined;
    pendingId.value = '';
    if (isOffline()) {
      void message.error(MOBILE_COPY.networkUnreachable);
      return { exit: false, reload: false };
    }
    try {
      const ids = records.map(({ lead }) => lead.id);
      const preview = await createLeadBulkPreviewApi({ ids });
      // A preview without an eligible lead is never executed, and `pendingId` is still empty here.
      if (preview.eligible === 0) {
        void message.warning('选中的线索当前都不能删除，请刷新后核对。', TOLD_SECONDS);
        return { exit: false, reload: false };
      }
      // Set before the execution is sent, because `fail` tells by it whether anything could have
      // been deleted yet.
      pendingId.value = preview.id;
      const done = await executeLeadBulkPreviewApi(preview.id);
      pendingId.value = '';
      announce(done);
      return undefined;
    } catch (error) {
      fail(error);
      // The user has been told by now; the caller still has to learn that the run failed.
      throw error;
    }
  }

  function fail(error: unknown) {
    const feedback = describeActionFailure(error);
    // An execution that fails in mode `alert` keeps its id for `verify`. If creating the preview
    // fails that way, the id is still '' and the alert gets the wording of a failed read.
    if (feedback.mode !== 'alert') pendingId.value = '';
    // Before the execution nothing is deleted, whatever became of the answer.
    else alert.value = pendingId.value ? feedback : describeMobileReadFailure(error);
    if (feedback.mode === 'toast') void message.error(feedback.message, TOLD_SECONDS);
  }

  async function verify(): Promise<void> {
    if (verifying.value) return;
    verifying.value = true;
    try {
      const preview = await getLeadBulkPreviewApi(pendingId.value);
      // Cleared only once the answer is here: a look that fails leaves the alert and the id in
      // place for another try.
      alert.value = undefined;
      pendingId.value = '';
      if (preview.state === 'DONE') announce(preview);
      else void message.info('批量删除尚未执行，选中的线索未删除。');
      void options.reload();
    } catch (error) {
      const { kind, message: text } = describeMobileReadFailure(error);
      if (kind !== 'session-expired') void message.error(text, TOLD_SECONDS);
    } finally {
      verifying.value = false;
    }
  }
}

function announce({ results }: LeadBulkPreview) {
  const outcomes = Object.values(results);
  // Whatever is not `DELETED` counts as left over: of three results with two `DELETED`, `rest` is
  // 1 and the warning is shown.
  const deleted = outcomes.filter((result) => result === 'DELETED').length;
  const rest = outcomes.length - deleted;
  if (rest === 0) void message.success(`已删除 ${deleted} 条线索`);
  else {
    const text = `已删除 ${deleted} 条线索，${rest} 条未删除（状态已变化或不能删除），请刷新后核对。`;
    void message.warning(text, TOLD_SECONDS);
  }
}
