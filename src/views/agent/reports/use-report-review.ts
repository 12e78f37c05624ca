/*
 * Keeps an author's edits to the explanation of a draft report and sends them with a reason, under
 * a request that is kept until its outcome is known. Text is typed into `form`, measured against
 * `base`, and leaves through `save`, `request.submit` and `send`. When no answer came, `lookUp`
 * asks for the receipt by draft and request id instead of sending again. Each new reading of the
 * review is merged into the form by the watcher, which then moves `base` on.
 */
import { computed, reactive, ref, shallowRef, watch } from 'vue';

import {
  getSalesReportCommentaryReceiptApi,
  submitSalesReportCommentaryApi,
} from '@/api/agent/sales-reports';
import type {
  SalesReportCommentary,
  SalesReportCommentaryCommand,
} from '@/api/agent/sales-reports';
import { definiteFailureStatus } from '@/api/failures/write-outcome';
import { ask } from '@/components/desktop/confirm';
import { keepTyped } from '@/records/writes/keep-typed';
import { useUnsavedSection } from '@/components/desktop/unsaved-sections';
import { useKeptRequest } from '@/records/writes/use-kept-request';
import type { Identified } from '@/records/writes/use-open-request';
import { useStep } from '@/records/use-step';

import type { ShownReport } from './use-reports-page';

/** What was written of which report */
type SentExplanation = Omit<SalesReportCommentaryCommand, 'requestId'> & { draftId: string };

const UNCHECKED_TEXT = '尚未核对到原请求回执，请稍后再次核对。';

/**
 * What the author explains of a report, and why it was changed. One request is kept for each user:
 * it can be of another report than the one in view.
 */
export function useReportReview(options: {
  isOwn: () => boolean;
  /** Reads the report in view again. */
  reread: () => Promise<unknown>;
  shown: () => ShownReport;
}) {
  const { isOwn, reread, shown } = options;
  const step = useStep({ describe: () => UNCHECKED_TEXT });
  const request = useKeptRequest<SentExplanation, SalesReportCommentary>({
    key: 'sales-report-explanation',
    lookUp,
    onDone() {
      // The reason belonged to the explanation that is now stored. Left in place, it would still
      // count as unsaved text.
      form.reason = '';
      request.tell('success', '已核对：上次的人工说明已保存。');
      void reread();
    },
    onRefused: reread,
    replayed: () => '已核对：这次人工说明已生效。',
    send,
    step,
    texts: {
      checkFailed: UNCHECKED_TEXT,
      discarded: '已放弃核对上次的人工说明。请重新读取报告核对说明后再修改。',
      missing: '尚未找到原请求回执。可以按原请求再核对一次；不会自动重新发送。',
      notStored: '无法保存请求核对信息，本次未发送。',
      refused: '资料版本或权限已变化，已重新读取报告。填写的内容仍在，请核对后再保存。',
      seeAlso: '上次人工说明是否已生效，请重新读取报告核对说明。',
      unconfirmed: '人工说明保存未确认，请核对原请求。',
    },
  });
  const { busy, kept } = request;
  // The kept request may be of another draft, whose text must not land in this form. Only with
  // equal ids are its notes and reason put back. This is settled once, at setup.
  const sentOfThis = kept.value?.draftId === shown().report.id ? kept.value : undefined;

  const base = shallowRef({ notes: shown().review.notes });
  const form = reactive({
    notes: sentOfThis?.notes ?? base.value.notes,
    reason: sentOfThis?.reason ?? '',
  });
  /** What was saved elsewhere in the place of the typed text */
  const changed = ref('');

  const writable = computed(() => isOwn() && shown().report.status === 'DRAFT');
  // A kept request locks the form as well, so the text stays what that request carried until its
  // outcome is known.
  const editable = computed(() => writable.value && !busy.value && !kept.value);
  useUnsavedSection(
    () => editable.value && (form.notes !== base.value.notes || form.reason.trim() !== ''),
  );
  watch(
    () => shown().review,
    ({ notes }) => {
      const latest = { notes };
      const labels = { notes: '人工说明' };
      changed.value = keepTyped({
        base: base.value,
        form,
        intro: '现已保存',
        labels,
        latest,
      });
      // Replaced only after the merge: `keepTyped` needs the old base to tell typed text from text
      // that was merely loaded.
      base.value = latest;
    },
  );

  return { changed, editable, fill, form, mayFill, request, save, writable };

  async function save(): Promise<void> {
    const reason = form.reason.trim();
    if (!editable.value || !reason) return;
    // Trimmed in the form too, so that the author sees exactly the text that is sent.
    form.notes = form.notes.trim();
    const { report, review } = shown();
    const { notes } = form;
    await request.submit({
      draftId: report.id,
      expectedRevision: review.revision,
      notes,
      reason,
    });
    // `submit` also returns when nothing was confirmed, so the wording is changed only where the
    // notice already tells of success.
    if (request.notice.value?.type === 'success') request.tell('success', '人工说明已保存。');
  }

  async function mayFill(): Promise<boolean> {
    if (!form.notes.trim()) return true;
    return ask('替换当前说明草稿？', '请先核对AI建议，保存仍需填写修改理由。');
  }

  function fill(text: string): void {
    // Counted in UTF-16 units: of a text of 8200, the last 200 are dropped.
    if (editable.value) form.notes = text.slice(0, 8000);
  }
}

async function send({
  draftId,
  ...command
}: Identified<SentExplanation>): Promise<SalesReportCommentary> {
  const answer = await submitSalesReportCommentaryApi(draftId, command);
  return ofRequest(answer, command.requestId);
}

async function lookUp({ draftId, requestId }: Identified<SentExplanation>): Promise<boolean> {
  try {
    ofRequest(await getSalesReportCommentaryReceiptApi(draftId, requestId), requestId);
    return true;
  } catch (error) {
    // Only a definite 404 means that there is no receipt. Another failure proves nothing about the
    // request, so it is thrown on and the outcome stays open.
    if (definiteFailureStatus(error) === 404) return false;
    throw error;
  }
}

function ofRequest(answer: SalesReportCommentary, requestId: string): SalesReportCommentary {
  // An absent answer fails this comparison too and ends in the error below.
  if (answer?.requestId === requestId) return answer;
  throw new Error('The receipt is of another request');
}
