import { computed, onScopeDispose, ref, shallowRef, watch } from 'vue';

import { describeConfigurationError } from '@/api/configuration/configuration-error';
import {
  getRecordFiles,
  recordFileAudit,
  recordFileReceipt,
  type RecordEntity,
  type RecordFileAuditEntry,
  type RecordFilePage,
} from '@/api/record-files';
import { createTurns } from '@/shared/late-answers';
import { pageAfterEmptyResult } from '@/shared/paging';
import { useIdentityKey } from '@/shell/mobile-shell';

import { isRetentionExpired, RETENTION_EXPIRED_TITLE } from '../deleted-record-ui';

/** A write with its request id; sent again only as it was. */
export interface RecordFileWrite {
  requestId: string;
  send: () => Promise<unknown>;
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
  const place = shallowRef({ current: 1, pageSize: 20 });
  const keyword = ref('');
  const audit = shallowRef<readonly RecordFileAuditEntry[]>();
  const loading = ref(false);
  const busy = ref(false);
  const error = ref('');
  const info = ref('');

  const pending = shallowRef<RecordFileWrite>();
  const receiptMissing = ref(false);

  const mayWrite = computed(() => !options.readonly() && page.value?.editable === true);
  const locked = computed(() => loading.value || busy.value || pending.value !== undefined);

  /** One for the time that the record is open, one for each read of its list. */
  const visits = createTurns();
  const reads = createTurns();
  const identity = useIdentityKey();
  watch(() => [identity.value, ...Object.values(options.target())].join(':'), open, {
    immediate: true,
  });
  watch(options.refreshToken, () => options.target().recordId && load());
  onScopeDispose(() => {
    visits.end();
    reads.end();
  });

  return {
    audit,
    busy,
    check,
    discard,
    error,
    info,
    /** Tells whether the list was read again since. */
    latestRead: reads.current,
    load,
    loadAudit,
    loading,
    locked,
    mayWrite,
    page,
    pending,
    place,
    receiptMissing,
    retry: () => pending.value && receiptMissing.value && write(pending.value),
    search,
    turnTo,
    work,
    write,
  };

  function open() {
    visits.begin();
    discard();
    page.value = undefined;
    audit.value = undefined;
    busy.value = false;
    place.value = { ...place.value, current: 1 };
    options.onSettled();
    void load();
  }

  async function load(): Promise<void> {
    const isCurrent = reads.begin();
    const { entity, recordId } = options.target();
    const { current, pageSize } = place.value;
    loading.value = true;
    error.value = '';
    try {
      const answer = await getRecordFiles(entity, recordId, keyword.value, current, pageSize);
      if (!isCurrent()) return;
      const back = pageAfterEmptyResult(place.value, answer.total, answer.items.length);
      if (back) {
        place.value = { current: back, pageSize };
        return await load();
      }
      page.value = answer;
    } catch (failure) {
      if (!isCurrent()) return;
      page.value = undefined;
      error.value = describeConfigurationError(failure, 'read');
    } finally {
      if (isCurrent()) loading.value = false;
    }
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
    const isCurrent = visits.current();
    const { entity, recordId } = options.target();
    error.value = '';
    try {
      const rows = await recordFileAudit(entity, recordId);
      if (isCurrent()) audit.value = rows;
    } catch (failure) {
      if (isCurrent()) error.value = describeConfigurationError(failure, 'read');
    }
  }

  /** Runs one step at a time; its answer no longer counts once another record is open. */
  async function work(
    step: (isCurrent: () => boolean) => Promise<void>,
    onFailure = (failure: unknown) => {
      error.value = describeConfigurationError(failure, 'read');
    },
  ) {
    const isCurrent = visits.current();
    busy.value = true;
    error.value = '';
    info.value = '';
    try {
      await step(isCurrent);
    } catch (failure) {
      if (isCurrent()) await onFailure(failure);
    } finally {
      if (isCurrent()) busy.value = false;
    }
  }

  async function write(attempt: RecordFileWrite) {
    if (busy.value) return;
    pending.value = attempt;
    receiptMissing.value = false;
    await work(async (isCurrent) => {
      await attempt.send();
      if (isCurrent()) await settle('附件操作已保存。');
    }, writeFailed);
  }

  async function writeFailed(failure: unknown) {
    if (!isRetentionExpired(failure)) {
      error.value = describeConfigurationError(failure);
      return;
    }
    const isCurrent = visits.current();
    await settle('');
    if (isCurrent() && !error.value) error.value = RETENTION_EXPIRED_TITLE;
  }

  /** Looks up whether the pending write arrived; nothing is sent again by itself. */
  async function check() {
    const requestId = pending.value?.requestId;
    if (!requestId || busy.value) return;
    const { entity, recordId } = options.target();
    await work(async (isCurrent) => {
      const { found } = await recordFileReceipt(entity, recordId, requestId);
      if (!isCurrent()) return;
      if (found) {
        await settle('原请求已有回执，请核对最新文件状态；若处于清理待核对，仍需完成物理清理。');
      } else {
        receiptMissing.value = true;
        info.value = '未发现原请求回执，核对后可手动重试原请求。';
      }
    });
  }

  async function settle(text: string) {
    discard();
    options.onSettled();
    info.value = text;
    await load();
  }

  function discard() {
    pending.value = undefined;
    receiptMissing.value = false;
    info.value = '';
  }
}
