import { computed, reactive, ref, shallowRef } from 'vue';

import { onNewDay } from '@/framework/new-day';
import { REQUEST_FAILURE_TEXTS } from '@/shared/failure-texts';
import { copyContent, sameContent } from '@/shared/same-content';

import { keepTyped } from '../writes/keep-typed';
import { OutdatedRow } from './use-page-work';
import type { PageWork, Reread } from './use-page-work';

const NOT_EDITABLE_TEXT = '最新权限不允许维护此记录。';

export type RecordDrawer<R, F extends object = object> = ReturnType<typeof useRecordDrawer<R, F>>;

/** One record, read anew when it opens, to look at or to edit; or a new one. */
export function useRecordDrawer<R, F extends object = object>(options: {
  /** Whether the record as it is now may be looked at, or edited. */
  allows?: (record: R, edit: boolean) => boolean;
  /** Without one, records are only looked at. */
  emptyForm?: () => F;
  /** Tells of a stored record that looks like the new one, or whether the new one was saved. */
  findSame?: (form: F) => ReturnType<Reread>;
  formOf?: (record: R) => F;
  idOf: (record: R) => string;
  /** What the fields are called, to name those that somebody else changed meanwhile. */
  labels?: Partial<Record<keyof F, string>>;
  /** What is known of a new record. */
  given?: () => Partial<F>;
  /** For whatever else the form needs to know. */
  onOpened?: (mode: 'create' | 'edit') => unknown;
  /** Reads what the form cannot do without; it opens only with it. */
  prepare?: () => Promise<unknown>;
  read: (id: string) => Promise<R>;
  refusal?: string;
  /** Fields that are sent, but are no part of the stored record, like the reason of a change */
  unstored?: readonly (keyof F)[];
  versionOf: (record: R) => string;
  work: PageWork;
}) {
  const { findSame, idOf, labels = {}, onOpened, versionOf, work } = options;
  const { allows = () => true, refusal = NOT_EDITABLE_TEXT } = options;
  const { emptyForm = () => ({}) as F, formOf = emptyForm } = options;
  const open = ref(false);
  const mode = ref<'create' | 'edit' | 'view'>('view');
  const record = shallowRef<R>();
  const form = reactive(emptyForm()) as F;
  const saved = shallowRef(emptyForm());
  /** What a new record began with */
  let first = emptyForm();
  onNewDay(proposeToday);

  const editable = computed(() => open.value && mode.value !== 'view');
  const dirty = computed(
    () => editable.value && keys().some((key) => !sameContent(form[key], saved.value[key])),
  );

  return {
    clear,
    dirty,
    editable,
    fill,
    follow,
    form,
    mode,
    open,
    record,
    goOn,
    hold,
    reread,
    save,
    show,
    startNew,
  };

  function keys() {
    return Object.keys(saved.value) as (keyof F)[];
  }

  /** Values that the page fills in are no input of the user's. */
  function fill(fields: Partial<F>) {
    Object.assign(form, fields);
    saved.value = { ...saved.value, ...copyContent(fields) };
  }

  function clear() {
    open.value = false;
    mode.value = 'view';
    record.value = undefined;
    fill(emptyForm());
  }

  /** Somebody who left an empty form open over night writes down what happens today. */
  function proposeToday() {
    // What was sent untouched stays as it was sent.
    const sent = work.saving.value || work.blocked.value;
    if (mode.value !== 'create' || sent || dirty.value) return;
    const untouched = keys().filter((key) => sameContent(form[key], first[key]));
    first = emptyForm();
    fill(Object.fromEntries(untouched.map((key) => [key, first[key]])) as Partial<F>);
  }

  function show(id: string, edit: boolean): Promise<void> {
    return work.guarded(async () => {
      work.reset();
      work.report('');
      const stands = await work.read(async (isCurrent) => {
        const [fresh, panelsThere] = await Promise.all([
          readAgain(id),
          work.panelsReady(),
          edit && options.prepare?.(),
        ]);
        if (!isCurrent() || !panelsThere) return;
        if (!allows(fresh, edit)) throw new OutdatedRow(refusal);
        hold(fresh, edit);
      });
      if (stands && editable.value) void onOpened?.('edit');
    });
  }

  function hold(next: R, edit: boolean) {
    record.value = next;
    fill(formOf(next));
    mode.value = edit ? 'edit' : 'view';
    open.value = true;
  }

  /** What a dialog over it has read shows behind it, too. */
  function follow(fresh: R) {
    const shown = open.value && mode.value === 'view' ? record.value : undefined;
    if (shown && idOf(shown) === idOf(fresh) && versionOf(shown) !== versionOf(fresh)) {
      hold(fresh, false);
    }
  }

  async function readAgain(id: string): Promise<R> {
    const fresh = await options.read(id);
    if (idOf(fresh) !== id) throw new Error('Another record was answered');
    return fresh;
  }

  function startNew(fields: Partial<F> = {}): Promise<void> {
    return work.guarded(async () => {
      if (work.blocked.value) return;
      work.reset();
      const stands = await work.read(async (isCurrent) => {
        const [panelsThere] = await Promise.all([work.panelsReady(), options.prepare?.()]);
        if (!panelsThere || !isCurrent()) return;
        first = emptyForm();
        fill({ ...first, ...options.given?.(), ...fields });
        mode.value = 'create';
        open.value = true;
      });
      if (stands && open.value) void onOpened?.('create');
    });
  }

  /** Saves the form and closes the drawer, unless a section that is saved on its own holds input. */
  async function save<T>(
    send: (isCurrent: () => boolean) => Promise<T>,
    done: string,
  ): Promise<undefined | { answer: T }> {
    const saved = await work.write(send);
    if (!saved) return undefined;
    if (record.value && work.sectionsHoldInput()) await goOn();
    else work.reset();
    await work.settle(done);
    return saved;
  }

  /** After a save that leaves the drawer open: the next one starts from what is stored now. */
  async function goOn(): Promise<void> {
    saved.value = copyContent({ ...form });
    await work.read(async () => void (await reread()));
  }

  /** The record as it is now, below what was typed. */
  async function reread(): ReturnType<Reread> {
    const before = record.value;
    if (!before) return mode.value === 'create' ? findSame?.({ ...form }) : undefined;
    const fresh = await readAgain(idOf(before));
    if (record.value !== before || versionOf(fresh) === versionOf(before)) return undefined;
    if (mode.value === 'edit' && !work.blocked.value && !allows(fresh, true)) {
      throw new OutdatedRow(REQUEST_FAILURE_TEXTS.noLongerEditable);
    }
    const latest = formOf(fresh);
    // What was refused took nothing with it.
    const unstored = work.blocked.value ? options.unstored : [];
    const changed = keepTyped({ base: saved.value, form, labels, latest, unstored });
    record.value = fresh;
    saved.value = copyContent(latest);
    return changed;
  }
}
