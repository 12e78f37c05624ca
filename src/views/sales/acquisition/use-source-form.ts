/*
 * Holds the editable fields of an inbound source and saves them as a new source or as a change to
 * the shown one. `fill` sets the live `form` and its base `saved` together, and `typed` is the
 * difference between them. After a write with an open outcome, `reread` looks for the new code or
 * brings in newer values beside what was typed.
 */
import { computed, reactive, shallowRef } from 'vue';

import {
  getAcquisitionRecordApi,
  listAcquisitionRecordsApi,
  saveInboundSourceApi,
} from '@/api/sales/acquisition-records';
import type { InboundSource } from '@/api/sales/acquisition-records';
import { splitFormCodes, validateInboundSourceForm } from '@/api/sales/acquisition-ui';
import type { InboundSourceInput } from '@/api/sales/acquisition-ui';
import { keepTyped } from '@/records/keep-typed';

import type { Acquisition } from './use-acquisition';
import { SAVED_TEXT } from './use-acquisition-work';

export type SourceForm = ReturnType<typeof useSourceForm>;

const emptyForm = (): InboundSourceInput => ({
  code: '',
  dailyLimit: 100,
  forms: '',
  name: '',
  ownerUserId: '',
  principalUserId: '',
});
const FIELD_LABELS = { dailyLimit: '每日限额', forms: '表单编号', name: '接入名称' };

/** The form of a source, for a new one or the one that the drawer shows. */
export function useSourceForm(page: () => Acquisition<'sources'>) {
  const form = reactive(emptyForm());
  const saved = shallowRef(emptyForm());
  // Plain `!==` is enough, as the fields are texts and a number. Typing a value back to what it
  // was makes the form unchanged again.
  const typed = computed(() =>
    Object.entries(saved.value).some(
      ([key, value]) => form[key as keyof InboundSourceInput] !== value,
    ),
  );

  return {
    clear: () => fill(emptyForm()),
    dirty: () => page().task.value !== 'view' && typed.value,
    fault: computed(() => validateInboundSourceForm(form)),
    form,
    reread,
    save,
    show: (source: InboundSource) => fill(fieldsOf(source)),
  };

  // `form` takes over the values while `saved` keeps the object itself, so typing does not alter
  // the base.
  function fill(fields: InboundSourceInput) {
    Object.assign(form, fields);
    saved.value = fields;
  }

  async function save(): Promise<void> {
    const { record, work } = page();
    const fault = validateInboundSourceForm(form);
    if (fault) return work.report(fault);
    const { code, dailyLimit, forms, name, ownerUserId, principalUserId } = form;
    // For a new source there is no record, so the expected time and the id below are both
    // undefined.
    const body = {
      code: code.trim(),
      dailyLimit,
      expectedUpdatedAt: record.value?.updatedAt,
      formCodes: splitFormCodes(forms),
      name: name.trim(),
      ownerUserId,
      principalUserId,
    };
    await work.write(
      () => saveInboundSourceApi(body, record.value?.id),
      () => {
        work.reset();
        return work.settle(SAVED_TEXT);
      },
    );
  }

  /** After an open outcome: the source as it is now, below what was typed. */
  async function reread(): Promise<string | undefined> {
    const { record, task, work } = page();
    const isCurrent = work.isCurrent();
    if (task.value === 'create') return lookUpCreated();
    const before = record.value;
    if (!before) return undefined;
    const fresh = await getAcquisitionRecordApi('sources', before.id);
    // An equal `updatedAt` means that the source was not changed since it was shown, and there is
    // nothing to bring in.
    if (!isCurrent() || fresh.updatedAt === before.updatedAt) return undefined;
    const latest = fieldsOf(fresh);
    // Must run before `saved` is replaced: the old base is what tells a typed value from one that
    // was merely loaded.
    const changed = keepTyped({ base: saved.value, form, labels: FIELD_LABELS, latest });
    // From here on the next save expects the newer `updatedAt`.
    record.value = fresh;
    saved.value = latest;
    return changed;
  }

  async function lookUpCreated(): Promise<string | undefined> {
    const code = form.code.trim();
    const query = { keyword: code, page: 1, size: 100 };
    const { items } = await listAcquisitionRecordsApi('sources', query);
    // The keyword search may also bring similar codes, so only an exact match counts: `A10` is no
    // answer to `A1`.
    return items.some((source) => source.code === code)
      ? `已有编号为“${code}”的接入，请先核对是否已经建立。`
      : undefined;
  }
}

function fieldsOf(source: InboundSource): InboundSourceInput {
  const { code, dailyLimit, formCodes, name, ownerUserId, principalUserId } = source;
  return { code, dailyLimit, forms: formCodes.join(','), name, ownerUserId, principalUserId };
}
