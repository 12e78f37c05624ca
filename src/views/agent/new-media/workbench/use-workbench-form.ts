import { computed, reactive, ref, shallowRef } from 'vue';
import type { ShallowRef } from 'vue';

import type { NewMediaWorkspace } from '@/api/agent/new-media/workspace';
import { askToDrop } from '@/components/desktop/confirm';
import { keepTyped } from '@/records/writes/keep-typed';
import { sameContent } from '@/shared/same-content';

import type { Workbench } from './use-workbench';

/**
 * A form of the workbench in its dialog or drawer. What was typed is asked about before it goes,
 * and a new read changes only what nobody has touched.
 *
 *     const briefs = useWorkbenchForm(workbench, { empty: emptyBrief, secrets: ['plainMobile'] });
 *     briefs.start({ ...fields }) · briefs.form.title · briefs.close() asks · briefs.shut() does not
 */
export function useWorkbenchForm<F extends object>(
  workbench: Pick<Workbench, 'join'>,
  options: {
    empty: () => F;
    /** How fields are called in which others have written, too */
    labels?: Partial<Record<keyof F, string>>;
    /** Fields that are emptied with every secret of the page */
    secrets?: readonly (keyof F)[];
    /** What stands by now in the fields of the stored record that is open */
    stored?: (workspace: NewMediaWorkspace) => Partial<F> | undefined;
  },
) {
  const { empty, labels = {}, secrets = [], stored } = options;
  const open = ref(false);
  const form = reactive(empty()) as F;
  const base: ShallowRef<F> = shallowRef(empty());
  let sent: F | undefined;
  const dirty = computed(() => open.value && isTyped(keysOf(base.value)));
  workbench.join({ dirty: () => dirty.value, leave: shut, open: () => open.value, wipe });

  return {
    ...part(),
    close,
    dirty,
    fill,
    form,
    isTyped,
    markSaved,
    mayDrop,
    open,
    part,
    renew,
    settle,
    shut,
    start,
    wipe,
  };

  function isTyped(keys: readonly (keyof F)[]): boolean {
    return keys.some((key) => !sameContent(form[key], base.value[key]));
  }

  /** Values that the page fills in are no input of the user's. */
  function fill(fields: Partial<F>): void {
    Object.assign(form, fields);
    base.value = { ...base.value, ...fields };
  }

  function start(fields: Partial<F> = {}): void {
    sent = undefined;
    fill({ ...empty(), ...fields });
    open.value = true;
  }

  /** What is stored by now, except where something was typed; names what others wrote there. */
  function renew(fields: Partial<F>): string {
    const latest = { ...base.value, ...fields };
    const changed = keepTyped({ base: base.value, form, labels, latest });
    base.value = latest;
    return changed;
  }

  /** What an action has to know of the form; one of several names the fields that it writes. */
  function part(keys?: readonly (keyof F)[]) {
    return { catchUp, changesRecord, markSent };

    /** Others may have changed it, too. */
    function changesRecord(workspace: NewMediaWorkspace | undefined): boolean {
      return workspace !== undefined && storedIn(workspace) !== undefined;
    }

    /** The same with the record that is open, if others have changed it since it was read */
    function catchUp(workspace: NewMediaWorkspace): string | undefined {
      const latest = open.value ? storedIn(workspace) : undefined;
      return latest && !sameContent({ ...base.value, ...latest }, base.value)
        ? renew(latest)
        : undefined;
    }

    function storedIn(workspace: NewMediaWorkspace): Partial<F> | undefined {
      const latest = stored?.(workspace);
      if (!latest || !keys) return latest;
      const own = keys.filter((key) => key in latest).map((key) => [key, latest[key]]);
      return own.length > 0 ? (Object.fromEntries(own) as Partial<F>) : undefined;
    }
  }

  function markSaved(fields: Partial<F>): void {
    base.value = { ...base.value, ...fields };
  }

  function markSent(): void {
    sent = { ...form };
  }

  /** Stored as it was sent; whatever was typed since is still to be saved. */
  function settle(keys: readonly (keyof F)[] = keysOf(form)): void {
    const saved = sent ?? form;
    markSaved(Object.fromEntries(keys.map((key) => [key, saved[key]])) as Partial<F>);
  }

  /** Before something else takes its place */
  async function mayDrop(): Promise<boolean> {
    return !dirty.value || askToDrop('放弃尚未保存的内容？');
  }

  async function close(): Promise<void> {
    if (await mayDrop()) shut();
  }

  function shut(): void {
    open.value = false;
    wipe();
  }

  function wipe(): void {
    const blank = empty();
    fill(Object.fromEntries(secrets.map((key) => [key, blank[key]])) as Partial<F>);
  }
}

export type WorkbenchForm<F extends object> = ReturnType<typeof useWorkbenchForm<F>>;

const keysOf = <F extends object>(fields: F) => Object.keys(fields) as (keyof F)[];
