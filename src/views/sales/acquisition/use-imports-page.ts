/*
 * Builds on the acquisition page for imports and adds the way from a chosen file to a stored
 * batch. `readSchema` supplies the columns, `choose` inspects a file and proposes a mapping from
 * them, `map` corrects it, and `save` sends the result once `fault` is empty. Owner and purpose
 * live in the drawer's form, while file, headers and mapping live here and are handed to the page
 * as a part with its own `clear` and dirty flag.
 */
import { computed, ref, shallowRef } from 'vue';

import type { AcquisitionFileFormat } from '@/api/sales/lead-files';
import {
  createLeadImportBatchApi,
  getLeadImportSchemaApi,
  inspectLeadImportFileApi,
} from '@/api/sales/acquisition-records';
import { autoMapImportColumns, describeLeadImportFileFailure } from '@/api/sales/acquisition-rules';
import { definiteFailureStatus } from '@/api/failures/write-outcome';
import { obtainRequestKey } from '@/framework/request-keys';
import { KnownReason } from '@/records/desktop/use-page-work';

import { useAcquisition } from './use-acquisition';

export type ImportsPage = ReturnType<typeof useImportsPage>;

/**
 * 5,242,880 bytes; this very size is let through, one byte more is refused.
 */
const LARGEST_FILE = 5 * 1024 * 1024;
const UPLOADED_TEXT = '预检已保存；确认每行决策后再执行，不会自动创建线索。';

/** The imports, with a file on its way to become one: chosen, inspected, mapped, saved. */
export function useImportsPage(loadPanels: () => Promise<unknown>) {
  const file = shallowRef<File>();
  /** A file was chosen, if only one that could not be read. */
  const touched = ref(false);
  // The start value never reaches an upload: `choose` sets the format before `file`, and `save`
  // stops without a file.
  const format = ref<AcquisitionFileFormat>('xlsx');
  const columns = shallowRef<readonly string[]>([]);
  const headers = shallowRef<readonly string[]>([]);
  const inspected = ref(false);
  // From field to file header. Replace it as a whole, as `map` does; a change inside it would not
  // update `fault`.
  const mapping = shallowRef<Record<string, string>>({});

  // The functions passed here are hoisted, but `readSchema` and `findSame` use `work` and `list`,
  // which exist only after this call has returned. They can therefore be called later, not during
  // the setup itself.
  const page = useAcquisition<'imports', { ownerUserId: string; purpose: string }>('imports', {
    form: {
      emptyForm: () => ({ ownerUserId: '', purpose: '' }),
      findSame,
      onOpened: readSchema,
    },
    loadPanels,
    parts: () => [{ clear, dirty: touched }],
  });
  const { drawer, list, work } = page;
  const { form } = drawer;

  // An empty text means that nothing is missing, and `save` goes on only then.
  const fault = computed(() =>
    inspected.value && mapping.value.name && form.ownerUserId && form.purpose.trim()
      ? ''
      : '请检查文件、名称列映射、负责人及导入依据。',
  );

  return { ...page, choose, columns, fault, file, format, headers, inspected, map, mapping, save };

  // Drops the columns too, so the schema has to be read again before the next file can be mapped.
  function clear() {
    forgetFile();
    touched.value = false;
    columns.value = [];
  }

  function forgetFile() {
    file.value = undefined;
    inspected.value = false;
    headers.value = [];
    mapping.value = {};
  }

  async function readSchema(): Promise<void> {
    await work.read(async (isCurrent) => {
      const schema = await getLeadImportSchemaApi();
      if (isCurrent()) columns.value = schema.columns;
    });
  }

  async function choose(chosen: File | undefined): Promise<void> {
    if (work.busy.value) return;
    // Happens before extension and size are looked at: after a refused file `file` is empty, and
    // `save` returns at once.
    forgetFile();
    if (!chosen) return;
    touched.value = true;
    // Only the last dot counts, and case does not: `list.old.CSV` gives `csv`.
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
        // Until this is true `fault` is not empty, so a file whose inspection failed cannot be
        // saved although `file` holds it.
        inspected.value = true;
      } catch (error) {
        throw new KnownReason(describeLeadImportFileFailure(error));
      }
    });
  }

  function map(field: string, header: string) {
    const others = Object.entries(mapping.value).filter(([key]) => key !== field);
    // With `{ name: 'A', phone: 'B' }`, an empty header for `phone` leaves `{ name: 'A' }`; a new
    // header replaces the old one instead of standing beside it.
    mapping.value = Object.fromEntries(header ? [...others, [field, header]] : others);
  }

  async function save(): Promise<void> {
    const chosen = file.value;
    if (!chosen || fault.value) return;
    const { ownerUserId, purpose } = form;
    // Fixed before the first await, so that the key and the batch are made from the same mapping
    // and owner.
    const upload = { file: chosen, format: format.value, mapping: mapping.value, ownerUserId };
    // The `removeItem` below puts the storage name together from this scope and `:upload`; change
    // it along with the arguments of `obtainRequestKey`.
    const scope = `crm-acquisition:${work.identity.value}`;
    const saved = await work.write(async (isCurrent) => {
      const bytes = [...new Uint8Array(await chosen.arrayBuffer())];
      const content = { bytes, mapping: upload.mapping, owner: ownerUserId, purpose };
      const uploadKey = await obtainRequestKey(sessionStorage, scope, 'upload', content);
      if (!isCurrent()) return undefined;
      // `explain` is attached to the sending alone; a failure while reading the file or getting
      // the key passes by it.
      return createLeadImportBatchApi({ ...upload, purpose, uploadKey }).catch(explain);
    });
    const batch = saved?.answer;
    // Also empty if the page moved on before the batch was sent.
    if (!batch) return;
    work.reset();
    drawer.hold(batch, false);
    if (batch.state === 'PREVIEW') work.tell(UPLOADED_TEXT);
    // The same file was imported before: another try makes a batch of its own.
    else sessionStorage.removeItem(`${scope}:upload`);
    await list.load();
  }

  /** Whether the upload arrived shows in the list alone. */
  async function findSame(): Promise<string> {
    await list.load();
    return '批次如已在列表中，可关闭本窗口后继续处理；再次保存相同内容不会重复建立批次。';
  }
}

/** A refused file is told about in words of its own. */
function explain(error: unknown): never {
  // Without a definite status it is open whether the batch was made, so the error is passed on
  // unchanged and not worded as a refusal.
  if (definiteFailureStatus(error) === undefined) throw error;
  throw new KnownReason(describeLeadImportFileFailure(error));
}
