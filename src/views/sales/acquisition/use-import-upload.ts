/*
 * Takes a chosen CSV or XLSX file through inspection and column mapping to a saved import batch.
 * `start` has to fetch the schema columns before `choose` runs, because the automatic mapping is
 * worked out from the file's headers and those columns. `choose` and `map` fill the shared refs,
 * `complete` judges them together with the form, and `save` sends them. `page` is a getter that is
 * called anew in each operation, so nothing of the page is touched while this composable is set
 * up.
 */
import { computed, reactive, ref, shallowRef } from 'vue';

import type { AcquisitionFileFormat } from '@/api/sales/acquisition';
import {
  createLeadImportBatchApi,
  getLeadImportSchemaApi,
  inspectLeadImportFileApi,
} from '@/api/sales/acquisition-records';
import { autoMapImportColumns, describeLeadImportFileFailure } from '@/api/sales/acquisition-ui';
import { obtainRequestKey } from '@/framework/request-keys';
import { KnownReason } from '@/records/use-page-work';

import type { Acquisition } from './use-acquisition';

export type ImportUpload = ReturnType<typeof useImportUpload>;

/**
 * In bytes: 5 × 1024 × 1024 = 5,242,880. A file of exactly this size still passes, as `choose`
 * compares with `>`.
 */
const LARGEST_FILE = 5 * 1024 * 1024;
const UPLOADED_TEXT = '预检已保存；确认每行决策后再执行，不会自动创建线索。';

/** A file on its way to become a batch: chosen, inspected, mapped, saved. */
export function useImportUpload(page: () => Acquisition<'imports'>) {
  const file = shallowRef<File>();
  /** Also by a file that was refused */
  const touched = ref(false);
  const headers = shallowRef<readonly string[]>([]);
  const columns = shallowRef<readonly string[]>([]);
  const inspected = ref(false);
  const mapping = shallowRef<Readonly<Record<string, string>>>({});
  const form = reactive({ ownerUserId: '', purpose: '' });
  /** Of the next file, whichever way it goes */
  const format = ref<AcquisitionFileFormat>('xlsx');

  // `name` is the one field that must be mapped here; others may stay without a column. A purpose
  // of spaces alone counts as empty.
  const complete = computed(
    () =>
      inspected.value &&
      Boolean(mapping.value.name) &&
      form.ownerUserId !== '' &&
      form.purpose.trim() !== '',
  );

  return {
    choose,
    clear,
    columns,
    complete,
    // Typing into the form does not count by itself; a chosen file does, and only while the task
    // is `create`.
    dirty: () => page().task.value === 'create' && touched.value,
    file,
    form,
    format,
    headers,
    inspected,
    map,
    mapping,
    reread,
    save,
    start,
  };

  function clear() {
    forgetFile();
    touched.value = false;
    columns.value = [];
    Object.assign(form, { ownerUserId: '', purpose: '' });
  }

  // Leaves `touched`, `columns` and the form alone, so another file can be chosen without a new
  // schema read or retyping.
  function forgetFile() {
    file.value = undefined;
    inspected.value = false;
    headers.value = [];
    mapping.value = {};
  }

  async function start(): Promise<void> {
    const { create, work } = page();
    if (!(await create())) return;
    await work.read(async (isCurrent) => {
      const schema = await getLeadImportSchemaApi();
      if (isCurrent()) columns.value = schema.columns;
    });
  }

  async function choose(chosen: File | undefined): Promise<void> {
    const { work } = page();
    if (work.busy.value) return;
    // Comes before the checks, so a cancelled or refused choice leaves no earlier file that `save`
    // could send.
    forgetFile();
    if (!chosen) return;
    touched.value = true;
    // Takes what follows the last dot, in lower case: `Leads.2.XLSX` gives `xlsx`.
    const extension = chosen.name.slice(chosen.name.lastIndexOf('.') + 1).toLowerCase();
    if ((extension !== 'csv' && extension !== 'xlsx') || chosen.size > LARGEST_FILE) {
      return work.report('仅接受不超过5MiB的 UTF-8 CSV 或 XLSX 文件。');
    }
    format.value = extension;
    file.value = chosen;
    await work.read(async (isCurrent) => {
      try {
        const answer = await inspectLeadImportFileApi(chosen, extension);
        if (!isCurrent()) return;
        headers.value = answer.headers;
        mapping.value = autoMapImportColumns(answer.headers, columns.value);
        // Set last: `complete` stays false until headers and mapping belong to this file, even
        // though `file` is already filled.
        inspected.value = true;
      } catch (error) {
        throw new KnownReason(describeLeadImportFileFailure(error));
      }
    });
  }

  // Builds a new record, since a `shallowRef` does not notice changes inside its value. From `{
  // name: 'A' }`, `map('phone', 'B')` gives both fields, and `map('phone', '')` takes `phone` out
  // again.
  function map(field: string, header: string) {
    const others = Object.entries(mapping.value).filter(([key]) => key !== field);
    mapping.value = Object.fromEntries(header ? [...others, [field, header]] : others);
  }

  async function save(): Promise<void> {
    const { hold, list, work } = page();
    const chosen = file.value;
    if (!chosen || !complete.value) {
      return work.report('请检查文件、名称列映射、负责人及导入依据。');
    }
    // Everything to be sent is taken before the first await, so later typing cannot make the
    // request key and the batch differ.
    const { ownerUserId, purpose } = form;
    const upload = { file: chosen, format: format.value, mapping: mapping.value, ownerUserId };
    const scope = `crm-acquisition:${work.identity.value}`;
    await work.write(
      async (isCurrent) => {
        const bytes = [...new Uint8Array(await chosen.arrayBuffer())];
        const uploadKey = await obtainRequestKey(sessionStorage, scope, 'upload', {
          bytes,
          mapping: upload.mapping,
          owner: ownerUserId,
          purpose,
        });
        // Reading the bytes and getting the key take time. If the page has moved on by then,
        // nothing is sent and the follow-up stops at its first check.
        return isCurrent()
          ? createLeadImportBatchApi({ ...upload, purpose, uploadKey })
          : undefined;
      },
      async (batch) => {
        if (!batch) return;
        work.reset();
        hold(batch);
        if (batch.state === 'PREVIEW') work.tell(UPLOADED_TEXT);
        // The same file was imported before: another try makes a batch of its own.
        else sessionStorage.removeItem(`${scope}:upload`);
        await list.load();
      },
      { describe: describeLeadImportFileFailure, opens: () => true },
    );
  }

  /** Whether the upload arrived shows in the list alone. */
  function reread(): Promise<undefined> | undefined {
    if (page().task.value !== 'create') return undefined;
    return Promise.reject(
      new KnownReason(
        '列表已刷新。批次如已在列表中，可关闭本窗口后继续处理；再次保存相同内容不会重复建立批次。',
      ),
    );
  }
}
