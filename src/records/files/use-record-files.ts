/*
 * Keeps the attachment list of the open record with its paging, search and audit, and sends writes
 * whose outcome may stay open. A change of target runs `open`, which drops the old record's state
 * and loads the new list. `reads` guards the list and `step` guards writes and other jobs, while
 * both report into one error text. Once a write is saved, found or refused, the list is read
 * again, which also renews the version that the next write builds on.
 */
import { computed, ref, shallowRef, watch } from 'vue';

import { describeConfigurationError } from '@/api/configuration/configuration-error';
import {
  getRecordFiles,
  recordFileAudit,
  recordFileReceipt,
  type RecordEntity,
  type RecordFileAuditEntry,
  type RecordFilePage,
} from '@/api/record-files';
import { definiteFailureStatus } from '@/api/failures/write-outcome';
import { useTablePreferences } from '@/framework/crm-table-settings';
import { pageAfterEmptyResult } from '@/shared/paging';
import type { PageState } from '@/shared/paging';

import { isRetentionExpired, RETENTION_EXPIRED_TITLE } from '../deleted-record';
import { RENEWED_TEXT } from '../writes/keep-typed';
import { usePendingWrite } from '../writes/use-pending-write';
import type { Identified } from '../writes/use-pending-write';
import { useStep } from '../use-step';

/** A write to the open record's files, sent with its request id. */
export interface RecordFileWrite {
  /**
   * The id is passed in rather than made here, so that a retry and the receipt lookup can name the
   * same request.
   */
  send: (requestId: string) => Promise<unknown>;
}

export type RecordFiles = ReturnType<typeof useRecordFiles>;

/**
 * The attachments of the open record. A write whose outcome is open keeps everything else locked
 * until its receipt was looked up.
 */
export function useRecordFiles(options: {
  /** The write has ended, or belongs to another record. */
  onSettled: () => void;
  readonly: () => boolean;
  refreshToken: () => unknown;
  target: () => { entity: RecordEntity; recordId: string };
}) {
  const page = shallowRef<RecordFilePage>();
  const { defaultPageSize } = useTablePreferences();
  const place = shallowRef<PageState>({ current: 1, pageSize: defaultPageSize.value });
  const keyword = ref('');
  const audit = shallowRef<readonly RecordFileAuditEntry[]>();

  const describeRead = (failure: unknown) => describeConfigurationError(failure, 'read');
  const reads = useStep({ describe: describeRead });
  // This error ref is handed to `step` as well, so a failed read and a failed write show in the
  // same place.
  const { busy: loading, failure: error } = reads;
  /** Ends with the time that the record is open. */
  const step = useStep({ describe: describeRead, failure: error });
  const { busy } = step;
  const { check, discard, info, pending, receiptMissing, retry, submit } = usePendingWrite({
    describe: describeConfigurationError,
    lookUp({ requestId }) {
      const { entity, recordId } = options.target();
      return recordFileReceipt(entity, recordId, requestId);
    },
    missingText: '未发现原请求回执，核对后可手动重试原请求。',
    onFound: () =>
      settle('原请求已有回执，请核对最新文件状态；若处于清理待核对，仍需完成物理清理。'),
    onRefused: refused,
    onSaved: () => settle('附件操作已保存。'),
    send: ({ requestId, send }: Identified<RecordFileWrite>) => send(requestId),
    step,
  });

  // False until a page has been read, and again after a failed read, because `page` is then
  // undefined.
  const mayWrite = computed(() => !options.readonly() && page.value?.editable === true);
  // A pending write locks even when nothing is running, until it is settled or discarded.
  const locked = computed(() => loading.value || busy.value || pending.value !== undefined);

  // Joining the values means that a new object with the same content causes no reload: entity
  // CUSTOMER and record c1 give 'CUSTOMER:c1' each time. `open` runs at once, so this line must
  // stay below the constants it uses.
  watch(() => Object.values(options.target()).join(':'), open, { immediate: true });
  // Reads the same page with the same keyword again; without a record id nothing is read.
  watch(options.refreshToken, () => options.target().recordId && load());

  return {
    audit,
    busy,
    check,
    discard,
    error,
    info,
    /** Tells whether the list was read again since. */
    latestRead: reads.visit,
    load,
    loadAudit,
    loading,
    locked,
    mayWrite,
    page,
    pending,
    place,
    receiptMissing,
    retry,
    search,
    turnTo,
    work,
    write: submit,
  };

  function open() {
    // The old record's step and pending write end before the new load begins, so that a late
    // answer does not land in the new record's state.
    step.stop();
    discard();
    page.value = undefined;
    audit.value = undefined;
    place.value = { ...place.value, current: 1 };
    options.onSettled();
    void load();
  }

  function load(): Promise<boolean> {
    const { entity, recordId } = options.target();
    const { current, pageSize } = place.value;
    return reads.start(
      async (isCurrent) => {
        const answer = await getRecordFiles(entity, recordId, keyword.value, current, pageSize);
        if (!isCurrent()) return;
        // A page beyond the end comes back empty, such as page 3 when 40 files remain at 20 a
        // page. If the helper names a page to go back to, that one is read instead and the empty
        // answer is not shown.
        const back = pageAfterEmptyResult(place.value, answer.total, answer.items.length);
        if (back) {
          place.value = { current: back, pageSize };
          await load();
        } else {
          page.value = answer;
        }
      },
      (failure) => {
        // Without a page `mayWrite` is false, so no write can be built on a version that could not
        // be confirmed.
        page.value = undefined;
        error.value = describeRead(failure);
      },
    );
  }

  function search(text: string) {
    if (locked.value) return;
    info.value = '';
    keyword.value = text.trim();
    place.value = { ...place.value, current: 1 };
    void load();
  }

  function turnTo(current: number, pageSize: number) {
    if (locked.value) return;
    place.value = { current, pageSize };
    void load();
  }

  async function loadAudit() {
    // Runs outside `work`, so `info` keeps its text. Rows and failure are both dropped if the
    // record changes in the meantime.
    const isCurrent = step.visit();
    const { entity, recordId } = options.target();
    error.value = '';
    try {
      const rows = await recordFileAudit(entity, recordId);
      if (isCurrent()) audit.value = rows;
    } catch (failure) {
      if (isCurrent()) error.value = describeRead(failure);
    }
  }

  /** Runs one step at a time; its answer no longer counts once another record is open. */
  function work(job: (isCurrent: () => boolean) => Promise<void>) {
    info.value = '';
    return step.run(job);
  }

  /** The list may be outdated and is read again; the dialog stays open unless its time is over. */
  async function refused(failure: unknown) {
    const expired = isRetentionExpired(failure);
    const overtaken = !expired && definiteFailureStatus(failure) === 409;
    // Set aside before `load`, which reports its own failure into the same `error`.
    const reason = expired ? RETENTION_EXPIRED_TITLE : error.value;
    if (expired) options.onSettled();
    const isCurrent = step.visit();
    await load();
    // `||=` fills an empty text only, so the message of a failed reload wins over the refusal.
    if (isCurrent()) error.value ||= overtaken ? `${reason}${RENEWED_TEXT}` : reason;
  }

  async function settle(text: string) {
    // `load` does not touch `info`, so the text set before it still stands beside the new list.
    options.onSettled();
    info.value = text;
    await load();
  }
}
