import { computed, ref } from 'vue';

import { masterFaults, masterFormOf, pickMasterPayload } from '@/api/hr/master-fields';
import type { MasterForm, MasterSection } from '@/api/hr/master-fields';
import type { PageWork } from '@/records/desktop/use-page-work';
import { usePageWrite } from '@/records/writes/use-page-write';
import { useRecordDrawer } from '@/records/desktop/use-record-drawer';

interface Existing {
  id: string;
  version: number;
}
interface MasterWrite {
  existing?: Existing;
  fields: ReturnType<typeof pickMasterPayload>;
  requestId: string;
}

/** A staff entry or a post: looked at, changed, or made anew by the fields of its sections. */
export function useMasterDrawer<R>(options: {
  /** All that there are, also for those who see less */
  allSections: readonly MasterSection[];
  allows?: (record: R) => boolean;
  existingOf: (record: R) => Existing;
  fieldsOf: (record: R) => object;
  given?: MasterForm;
  /** Whether there is one that holds these fields. */
  isStored: (fields: MasterWrite['fields']) => Promise<boolean>;
  /** What the form offers */
  prepare?: () => Promise<unknown>;
  read: (id: string) => Promise<R>;
  save: (fields: MasterWrite['fields'], requestId: string, existing?: Existing) => Promise<unknown>;
  /** Those that the user may see */
  sections: () => readonly MasterSection[];
  work: PageWork;
}) {
  const { allSections, allows, existingOf, fieldsOf, given = {}, sections, work } = options;
  const write = usePageWrite({
    send: ({ existing, fields, requestId }: MasterWrite) =>
      options.save(fields, requestId, existing),
    work,
  });
  const drawer = useRecordDrawer<R, MasterForm>({
    allows: (record, edit) => !edit || !allows || allows(record),
    emptyForm: () => masterFormOf(allSections),
    findSame: () => write.reread(({ fields }) => options.isStored(fields)),
    formOf: (record) => masterFormOf(allSections, fieldsOf(record)),
    given: () => given,
    idOf: (record) => existingOf(record).id,
    labels: readableLabels(allSections),
    prepare: options.prepare,
    read: options.read,
    versionOf: (record) => String(existingOf(record).version),
    work,
  });
  const { editable, form, record } = drawer;
  /** Faults show once somebody has tried to save. */
  const tried = ref(false);
  const faults = computed(() => (tried.value ? masterFaults(sections(), form) : {}));

  /** Kept by the service, below the form */
  const system = computed(() => [
    { label: '资料来源', value: '共享用户中心' },
    {
      label: '版本',
      value: String((record.value && existingOf(record.value).version) ?? '保存后生成'),
    },
  ]);

  return { ...drawer, clear, faults, save, system };

  function clear() {
    drawer.clear();
    tried.value = false;
  }

  async function save(): Promise<void> {
    if (!editable.value || work.busy.value || work.blocked.value) return;
    tried.value = true;
    if (Object.keys(faults.value).length > 0) return;
    const before = record.value;
    const fields = pickMasterPayload(sections(), form, before && fieldsOf(before));
    const existing = before && existingOf(before);
    await drawer.save(() => write.send({ fields, ...(existing && { existing }) }), '已保存。');
  }
}

/** Ids and codes say nothing to the user when somebody else has changed them. */
function readableLabels(sections: readonly MasterSection[]): Record<string, string> {
  const entries = sections
    .flatMap(({ fields }) => fields)
    .filter(({ dictionary, nameKey, type }) => type !== 'department' && (!dictionary || nameKey))
    .map(({ key, label, nameKey }): [string, string] => [nameKey ?? key, label]);
  return Object.fromEntries(entries);
}
