import { computed, onScopeDispose, ref, shallowRef } from 'vue';

import { failingWith } from '@/api/failure-text';
import { getHrRecordApi, listHrRecordHistoryApi, revealHrRecordApi } from '@/api/hr/records';
import type { HrHistoryEntry, HrRecord, HrSensitiveValues } from '@/api/hr/records';
import { KnownReason } from '@/records/use-page-work';
import type { PageWork } from '@/records/use-page-work';

const PLAIN_VALUE_MS = 30_000;
const describeUnread = failingWith('详细资料未加载，请刷新。');
const describeHidden = failingWith('敏感资料未返回，请核对独立权限、版本和保留期限。');

const told = (describe: (error: unknown) => string) => (error: unknown) => {
  throw new KnownReason(describe(error));
};

export type HrReveal = ReturnType<typeof useHrReveal>;

/** Sensitive values of one record, for as long as they may be read. */
export function useHrReveal(work: PageWork) {
  const record = shallowRef<HrRecord>();
  const reason = ref('');
  const values = shallowRef<HrSensitiveValues>();
  let hiding: ReturnType<typeof setTimeout> | undefined;
  onScopeDispose(hide);

  return {
    clear,
    confirm,
    open: computed(() => record.value !== undefined),
    reason,
    record,
    start,
    values,
  };

  function hide() {
    clearTimeout(hiding);
    values.value = undefined;
  }

  function clear() {
    hide();
    record.value = undefined;
    reason.value = '';
  }

  function start(id: string): Promise<void> {
    return openWith(work, async () => {
      const fresh = await getHrRecordApi(id);
      return () => (record.value = fresh);
    });
  }

  async function confirm(): Promise<void> {
    const current = record.value;
    if (!current || work.busy.value || !reason.value.trim()) return;
    hide();
    await work.read(async (isCurrent) => {
      const shown = await revealHrRecordApi(current, reason.value.trim()).catch(async (error) => {
        await readAnew(current);
        return told(describeHidden)(error);
      });
      if (!isCurrent()) return;
      values.value = shown;
      hiding = setTimeout(hide, PLAIN_VALUE_MS);
    });
  }

  /** Changed by a colleague meanwhile, it can be looked at again without opening it anew. */
  async function readAnew(before: HrRecord): Promise<void> {
    const fresh = await getHrRecordApi(before.id).catch(() => before);
    if (record.value === before) record.value = fresh;
  }
}

export type HrHistory = ReturnType<typeof useHrHistory>;

/** Who did what with one record. */
export function useHrHistory(work: PageWork) {
  const record = shallowRef<HrRecord>();
  const entries = shallowRef<readonly HrHistoryEntry[]>([]);

  return { clear, entries, open: computed(() => record.value !== undefined), record, start };

  function clear() {
    record.value = undefined;
    entries.value = [];
  }

  function start(id: string): Promise<void> {
    return openWith(work, async () => {
      const [fresh, found] = await Promise.all([getHrRecordApi(id), listHrRecordHistoryApi(id)]);
      return () => {
        record.value = fresh;
        entries.value = found;
      };
    });
  }
}

/** Closes what is open, and opens with what was read in time. */
function openWith(work: PageWork, read: () => Promise<() => unknown>): Promise<void> {
  return work.guarded(async () => {
    work.reset();
    await work.read(async (isCurrent) => {
      const [show, panelsThere] = await Promise.all([
        read().catch(told(describeUnread)),
        work.panelsReady(),
      ]);
      if (panelsThere && isCurrent()) show();
    });
  });
}
