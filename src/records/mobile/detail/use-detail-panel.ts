import { nextTick, onScopeDispose, ref, watch } from 'vue';

import type { CrmRequestConfig } from '@/api/request';

import { useDetailRecord } from './use-detail-record';

const HIGHLIGHT_MS = 2000;

/**
 * The record of a phone detail panel: read when the panel opens, and quietly after its page saved
 * something of it.
 */
export function useDetailPanel<T>(options: {
  /** Does one of the panel's actions. */
  act: (key: string) => void;
  /** Whether the user may see the record. */
  allowed?: (record: T) => boolean;
  idOf: (record: T) => string;
  /** After every read that succeeded. */
  onLoaded: (record: T) => void;
  props: Readonly<{
    /** Done once when the record is there. */
    autoAction?: string;
    id: string;
    /** Something to look at while the record is read. */
    initial?: T;
    version?: number;
  }>;
  read: (config: CrmRequestConfig) => Promise<T>;
}) {
  const { act, allowed = () => true, idOf, props } = options;
  const { load, show, ...detail } = useDetailRecord<T>({
    accept: (record) => idOf(record) === props.id && allowed(record),
    onLoaded(record) {
      everLoaded = true;
      refreshFailed.value = false;
      options.onLoaded(record);
      runAutoAction();
    },
    read: options.read,
  });
  /** The shown record was saved, but could not be read again. */
  const refreshFailed = ref(false);
  /** Just saved: drawn so that the eye finds it. */
  const changed = ref(false);
  let autoActionPending = true;
  let everLoaded = false;
  /** Shown once: whatever was read since is newer. */
  let initialShown: T | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;
  onScopeDispose(() => clearTimeout(timer));

  watch(
    () => props.id,
    () => {
      autoActionPending = true;
      everLoaded = false;
      detail.record.value = undefined;
      initialShown = undefined;
      void readAgain();
    },
    { immediate: true },
  );
  watch(
    () => props.version,
    () => {
      changed.value = true;
      clearTimeout(timer);
      timer = setTimeout(() => (changed.value = false), HIGHLIGHT_MS);
      void readAgain();
    },
  );

  return { ...detail, changed, readAgain, refreshFailed, reload: () => load(), show };

  /** Leaves what is shown in its place. The answer is the failure, if there is one that counts. */
  async function readAgain() {
    const { initial } = props;
    if (initial && initial !== initialShown && idOf(initial) === props.id) show(initial);
    initialShown = initial;
    const failed = await load({ quiet: true });
    const kept = detail.record.value;
    if (!failed || !kept) return failed;
    if (failed.kind !== 'session-expired') refreshFailed.value = true;
    // The blocks around the record read by themselves, and tell their own failures.
    if (!everLoaded) options.onLoaded(kept);
    return failed;
  }

  function runAutoAction() {
    if (!autoActionPending) return;
    autoActionPending = false;
    const { autoAction } = props;
    if (autoAction) void nextTick(() => act(autoAction));
  }
}
