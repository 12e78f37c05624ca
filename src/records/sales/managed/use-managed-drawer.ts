import { computed, reactive, ref, shallowRef } from 'vue';

import { keepTyped } from '../../keep-typed';
import type { PageWork } from '../../use-page-work';
import type { ManagedList } from './use-managed-list';

export interface ManagedForm {
  customerId: string;
  name: string;
}

const NOT_EDITABLE_TEXT = '最新权限不允许维护此记录。';

export type ManagedDrawer<
  R extends { canEdit: boolean } = { canEdit: boolean },
  F extends ManagedForm = ManagedForm,
> = ReturnType<typeof useManagedDrawer<R, F>>;

/** One record, read anew when it opens, to look at or to edit; or a new one. */
export function useManagedDrawer<R extends { canEdit: boolean }, F extends ManagedForm>(options: {
  emptyForm: () => F;
  /** Tells of a stored record that looks like the new one. */
  findSame?: (form: F) => Promise<string | undefined>;
  formOf: (record: R) => F;
  idOf: (record: R) => string;
  /** What the fields are called, to name those that somebody else changed meanwhile. */
  labels: Partial<Record<keyof F, string>>;
  list: Pick<ManagedList, 'filters' | 'isCreatable'>;
  /** For whatever else the form needs to know. */
  onOpened?: () => unknown;
  read: (id: string) => Promise<R>;
  versionOf: (record: R) => string;
  work: PageWork;
}) {
  const { emptyForm, findSame, formOf, idOf, labels, list, onOpened, versionOf, work } = options;
  const open = ref(false);
  const mode = ref<'create' | 'edit' | 'view'>('view');
  const record = shallowRef<R>();
  const form = reactive(emptyForm()) as F;
  const saved = shallowRef(emptyForm());

  const editable = computed(() => open.value && mode.value !== 'view');
  const dirty = computed(
    () => editable.value && keys().some((key) => form[key] !== saved.value[key]),
  );

  return {
    clear,
    dirty,
    editable,
    fill,
    form,
    mode,
    open,
    record,
    goOn,
    reread,
    show,
    startNew,
  };

  function keys() {
    return Object.keys(saved.value) as (keyof F)[];
  }

  /** Starting values are no input of the user's. */
  function fill(fields: F) {
    Object.assign(form, fields);
    saved.value = { ...fields };
  }

  function clear() {
    open.value = false;
    mode.value = 'view';
    record.value = undefined;
    fill(emptyForm());
  }

  function show(id: string, edit: boolean): Promise<void> {
    return work.guarded(async () => {
      work.reset();
      const stands = await work.read(async (isCurrent) => {
        const [fresh, panelsThere] = await Promise.all([readAgain(id), work.panelsReady()]);
        if (!isCurrent() || !panelsThere) return;
        if (edit && !fresh.canEdit) return work.report(NOT_EDITABLE_TEXT);
        record.value = fresh;
        fill(formOf(fresh));
        mode.value = edit ? 'edit' : 'view';
        open.value = true;
      });
      if (stands && editable.value) void onOpened?.();
    });
  }

  async function readAgain(id: string): Promise<R> {
    const fresh = await options.read(id);
    if (idOf(fresh) !== id) throw new Error('Another record was answered');
    return fresh;
  }

  /** A new record, for the customer of the query when the user may create for it. */
  function startNew(fields: Partial<F> = {}): Promise<void> {
    return work.guarded(async () => {
      if (work.blocked.value) return;
      work.reset();
      const stands = await work.read(async (isCurrent) => {
        if (!(await work.panelsReady()) || !isCurrent()) return;
        const { customerId } = list.filters;
        fill({
          ...emptyForm(),
          customerId: list.isCreatable(customerId) ? customerId : '',
          ...fields,
        });
        mode.value = 'create';
        open.value = true;
      });
      if (stands && open.value) void onOpened?.();
    });
  }

  /** After a save that leaves the drawer open: the next one starts from what is stored now. */
  async function goOn(): Promise<void> {
    saved.value = { ...form };
    await work.read(async () => void (await reread()));
  }

  /** The record as it is now, below what was typed. */
  async function reread(): Promise<string | undefined> {
    const before = record.value;
    if (!before) return mode.value === 'create' ? findSame?.({ ...form }) : undefined;
    const fresh = await readAgain(idOf(before));
    if (record.value !== before || versionOf(fresh) === versionOf(before)) return undefined;
    const latest = formOf(fresh);
    const changed = keepTyped({ base: saved.value, form, labels, latest });
    record.value = fresh;
    saved.value = latest;
    return changed;
  }
}
