import { computed, ref, shallowRef } from 'vue';
import type { Ref } from 'vue';

import { definiteFailureStatus } from '@/api/failures/write-outcome';
import { REQUEST_FAILURE_TEXTS } from '@/shared/failure-texts';

import { OutdatedRow, OVERTAKEN, TOOK_EFFECT } from './use-page-work';
import type { PageWork, Reread } from './use-page-work';

const NOT_ALLOWED_TEXT = '最新权限不允许此操作。';

/** One action on one record, which is read anew before the action's dialog opens. */
export function useRecordAction<R, Key extends string>(options: {
  idOf: (record: R) => string;
  /**
   * Whether the record as it is now shows that the action was done. Without a record the user may
   * see it no longer, as after handing it over. A write with a request id is asked for:
   * `tookEffect` of `usePageWrite`.
   */
  isDone: (action: Key, record: R | undefined, before: R) => boolean | Promise<boolean>;
  /** Whether what was typed here was stored with it. Somebody else may have done the same. */
  isOwn?: (action: Key, record: R) => boolean | Promise<boolean>;
  /** Reads what the dialog needs to know; a failure closes it again. */
  onStart?: (action: Key, record: R, isCurrent: () => boolean) => unknown;
  offered: (record: R) => readonly { key: Key }[];
  /** Where rows are looked at and edited */
  drawer?: {
    follow: (fresh: R) => void;
    open: Readonly<Ref<boolean>>;
    show: (id: string, edit: boolean) => Promise<void>;
  };
  /** For an action that is another page. */
  openPage?: (action: Key, record: R) => (() => unknown) | undefined;
  read: (id: string) => Promise<R>;
  /** For an action that looks for its record elsewhere */
  readFor?: (id: string, action: Key) => Promise<R>;
  refusal?: string;
  versionOf: (record: R) => string;
  work: PageWork;
}) {
  const { idOf, isDone, offered, onStart, openPage, read, versionOf, work } = options;
  const { readFor = read, refusal = NOT_ALLOWED_TEXT } = options;
  const action = ref<Key>();
  const record = shallowRef<R>();
  /** The user looked at what is about to happen. */
  const confirmed = ref(false);
  /** Why it is done, where the service keeps that */
  const reason = ref('');

  /** The user may see it no longer. */
  let isLost = false;

  const open = computed(() => action.value !== undefined);

  return {
    act,
    action,
    clear,
    close,
    confirmed,
    hold,
    open,
    reason,
    record,
    reread,
    start,
    staysBehind,
  };

  /** What is chosen in the row of a record, by its key. */
  function act(row: R, key: string): Promise<void> {
    const looks = key === 'view' || key === 'edit';
    if (looks && options.drawer) return options.drawer.show(idOf(row), key === 'edit');
    return start(idOf(row), key as Key);
  }

  /** Opens the dialog on a record that has just been read. */
  function hold(next: R, wanted: Key) {
    record.value = next;
    action.value = wanted;
    confirmed.value = false;
  }

  function close() {
    if (work.saving.value) return;
    if (staysBehind()) clear();
    else work.reset();
  }

  /** Whether the record is still open once the dialog closes: not one that the user has lost */
  function staysBehind(): boolean {
    return options.drawer?.open.value === true && (!isLost || work.sectionsHoldInput());
  }

  function clear() {
    action.value = undefined;
    record.value = undefined;
    confirmed.value = false;
    reason.value = '';
    isLost = false;
  }

  /** The inputs stay, but the step itself has to be looked at again. */
  async function reread(): ReturnType<Reread> {
    const before = record.value;
    const wanted = action.value as Key | undefined;
    if (!before || !wanted) return undefined;
    const fresh = await read(idOf(before)).catch(async (error: unknown) => {
      // After a refusal somebody else has done it, perhaps otherwise.
      isLost = definiteFailureStatus(error) === 404;
      const isOpen = isLost && work.blocked.value;
      if (isOpen && (await isDone(wanted, undefined, before))) return undefined;
      throw error;
    });
    if (record.value !== before) return undefined;
    if (!fresh) return TOOK_EFFECT;
    const offers = offered(fresh).some(({ key }) => key === wanted);
    // Refused once more, the reason is still the same.
    const stays = offers || work.blocked.value;
    if (stays && versionOf(fresh) === versionOf(before)) return undefined;
    // Asked first: where that fails, the next look begins from the same record.
    const done = await isDone(wanted, fresh, before);
    const own = !done || !options.isOwn || (await options.isOwn(wanted, fresh));
    if (record.value !== before) return undefined;
    record.value = fresh;
    confirmed.value = false;
    options.drawer?.follow(fresh);
    if (done) return own ? TOOK_EFFECT : OVERTAKEN;
    if (!offers) {
      throw new OutdatedRow(options.refusal ?? REQUEST_FAILURE_TEXTS.noLongerEditable);
    }
    return '';
  }

  function start(id: string, wanted: Key): Promise<void> {
    return work.guarded(async () => {
      // From the foot of its drawer: the record stays open behind the dialog.
      if (options.drawer?.open.value) clear();
      else work.reset();
      work.report('');
      let leave: (() => unknown) | undefined;
      const stands = await work.read(async (isCurrent) => {
        const [fresh, panelsThere] = await Promise.all([readFor(id, wanted), work.panelsReady()]);
        if (!isCurrent() || !panelsThere) return;
        if (idOf(fresh) !== id) throw new Error('Another record was answered');
        options.drawer?.follow(fresh);
        if (!offered(fresh).some(({ key }) => key === wanted)) throw new OutdatedRow(refusal);
        leave = openPage?.(wanted, fresh);
        if (leave) return;
        hold(fresh, wanted);
        try {
          await onStart?.(wanted, fresh, isCurrent);
        } catch (error) {
          if (isCurrent()) clear();
          throw error;
        }
      });
      if (stands) await leave?.();
    });
  }
}
