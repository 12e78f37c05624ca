/*
 * Offers two ways of looking at one record, both built on the shared look helper. Revealing loads
 * the record, asks for its sensitive values with a stated reason, and drops them 30 seconds after
 * they arrive. The history loads a record and its entries together, so a failure of either shows
 * neither.
 */
import { computed, onScopeDispose, ref, shallowRef } from 'vue';

import { takeOver } from '@/api/client/failure-marks';
import { getHrRecordApi, listHrRecordHistoryApi, revealHrRecordApi } from '@/api/hr/records';
import type { HrHistoryEntry, HrRecord, HrSensitiveValues } from '@/api/hr/records';
import type { PageWork } from '@/records/desktop/use-page-work';
import { toldAs, useRecordLook } from '@/records/desktop/use-record-look';

const PLAIN_VALUE_MS = 30_000;
const unread = toldAs('详细资料未加载，请刷新。');
const hidden = toldAs('敏感资料未返回，请核对独立权限、版本和保留期限。');

/** Sensitive values of one record, for as long as they may be read. */
export function useHrReveal(work: PageWork) {
  const look = useRecordLook<HrRecord>(work);
  const record = look.shown;
  const reason = ref('');
  const values = shallowRef<HrSensitiveValues>();
  let hiding: ReturnType<typeof setTimeout> | undefined;
  // Leaving the page also removes the values and stops the timer.
  onScopeDispose(hide);

  return {
    clear,
    confirm,
    open: look.open,
    reason,
    record,
    start: (id: string) => look.start(() => getHrRecordApi(id).catch(unread)),
    values,
  };

  function hide() {
    // The old timer must go, or it would blank newly revealed values too early. Without a timer
    // this does nothing.
    clearTimeout(hiding);
    values.value = undefined;
  }

  function clear() {
    hide();
    look.clear();
    reason.value = '';
  }

  async function confirm(): Promise<void> {
    const current = record.value;
    if (!current || work.busy.value || !reason.value.trim()) return;
    // Earlier values disappear before asking again, so a refused request does not leave them on
    // screen.
    hide();
    await work.read(async (isCurrent) => {
      // The record may have changed since it was opened, so it is read again before the failure is
      // passed on through `hidden`.
      const shown = await revealHrRecordApi(current, reason.value.trim()).catch(async (error) => {
        takeOver(error);
        await readAnew(current);
        return hidden(error);
      });
      // Values that arrive after the user has moved on are dropped.
      if (!isCurrent()) return;
      values.value = shown;
      hiding = setTimeout(hide, PLAIN_VALUE_MS);
    });
  }

  /** Changed by a colleague meanwhile, it can be looked at again without opening it anew. */
  async function readAnew(before: HrRecord): Promise<void> {
    const fresh = await getHrRecordApi(before.id).catch(takeOver);
    // Compared by identity: if another record was opened during the read, it is not overwritten.
    if (fresh && record.value === before) record.value = fresh;
  }
}

/** Who did what with one record. */
export function useHrHistory(work: PageWork) {
  const look = useRecordLook<{ entries: readonly HrHistoryEntry[]; record: HrRecord }>(work);
  const { clear, open, shown } = look;

  return {
    clear,
    entries: computed(() => shown.value?.entries ?? []),
    open,
    record: computed(() => shown.value?.record),
    start: (id: string) => look.start(() => readHistory(id).catch(unread)),
  };
}

async function readHistory(id: string) {
  const [record, entries] = await Promise.all([getHrRecordApi(id), listHrRecordHistoryApi(id)]);
  return { entries, record };
}
