import { computed, reactive, ref, shallowRef } from 'vue';
import type { ShallowRef } from 'vue';

import { askToDrop } from '@/components/desktop/confirm';
import { keepTyped } from '@/records/keep-typed';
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
    /** Fields that are emptied with every secret of the page */
    secrets?: readonly (keyof F)[];
  },
) {
  const { empty, secrets = [] } = options;
  const open = ref(false);
  const form = reactive(empty()) as F;
  const base: ShallowRef<F> = shallowRef(empty());
  const dirty = computed(() => open.value && isTyped(keysOf(base.value)));
  workbench.join({ dirty: () => dirty.value, leave: shut, open: () => open.value, wipe });

  return {
    close,
    dirty,
    fill,
    form,
    isTyped,
    markSaved,
    mayDrop,
    open,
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
    fill({ ...empty(), ...fields });
    open.value = true;
  }

  /** What is stored by now, except where something was typed */
  function renew(fields: Partial<F>): void {
    const latest = { ...base.value, ...fields };
    keepTyped({ base: base.value, form, labels: {}, latest });
    base.value = latest;
  }

  /** Stored as it was sent; whatever was typed since is still to be saved. */
  function markSaved(sent: Partial<F>): void {
    base.value = { ...base.value, ...sent };
  }

  /** What was saved is no longer asked about. */
  function settle(keys: readonly (keyof F)[] = keysOf(form)): void {
    fill(Object.fromEntries(keys.map((key) => [key, form[key]])) as Partial<F>);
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

const keysOf = <F extends object>(fields: F) => Object.keys(fields) as (keyof F)[];
