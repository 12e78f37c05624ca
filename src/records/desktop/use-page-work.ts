import { computed, onDeactivated, onScopeDispose, ref, watch } from 'vue';
import type { Ref } from 'vue';

import {
  describeRecordReadFailure,
  describeRecordWriteFailure,
} from '@/api/failures/record-failure';
import { businessReasonOf } from '@/api/failures/request-failure';
import { definiteFailureStatus } from '@/api/failures/write-outcome';
import { message } from '@/components/controls';
import type { DropQuestion } from '@/components/desktop/confirm';
import { REQUEST_FAILURE_TEXTS } from '@/shared/failure-texts';
import { createTurns } from '@/shared/late-answers';
import { useIdentityKey } from '@/framework/auth/identity-key';
import { onWindowReturn } from '@/framework/kept-page';
import { PANEL_MISSING_TEXT } from '@/framework/late-panel';
import { progressDuring } from '@/framework/progress-bar';

import { bumpUiEpoch } from '../page-bridge';
import { toldUntilSignedIn } from '../writes/told-until-signed-in';
import { useDropGuard } from './use-drop-guard';
import { panelArrives, usePanelsDue } from '../use-panels-due';

/** What holds a step up is known on the page itself: told in these words, and nothing is locked. */
export class KnownReason extends Error {}

/** The same where a row offers what its record no longer allows: the list follows behind it. */
export class OutdatedRow extends KnownReason {}

/** Answered by `reread` when the record shows that the action which is open has taken effect. */
export const TOOK_EFFECT = Symbol('took effect');

/** The same when somebody else has done it, and nothing that was typed here was stored. */
export const OVERTAKEN = Symbol('overtaken');

const LOOK_YOURSELF_TEXT = '已载入最新资料，请核对上次操作是否已经生效。';

/** Deleted, or somebody else's by now */
const isGone = (error: unknown) =>
  definiteFailureStatus(error instanceof KnownReason ? error.cause : error) === 404;

/** What others changed in the open record, in words; nothing when it is as it was. */
export type Reread = () => Promise<string | typeof OVERTAKEN | typeof TOOK_EFFECT | undefined>;

/** Something that opens over the list: a drawer, a dialog, or what they keep. */
export interface PagePart {
  /** Closes it and forgets everything in it. */
  clear: () => unknown;
  /** Something was typed into it. */
  dirty?: Readonly<Ref<boolean>>;
  open?: Readonly<Ref<boolean>>;
  /** Reads its record again and leaves in the form what was typed (`keepTyped`). */
  reread?: Reread;
}

export type PageWork = ReturnType<typeof usePageWork>;

/**
 * The work on a desktop page of records: what runs, which answers still count, what is said about
 * it, and what is asked before typed input is dropped. Nothing is sent again by itself.
 */
export function usePageWork(options: {
  describeRead?: (error: unknown) => string;
  describeWrite?: (error: unknown) => string;
  /** The page keeps an open write itself: nothing else waits for it. */
  keepsWrites?: boolean;
  list: () => {
    /** True once the list stands. */
    load: () => Promise<boolean>;
    loading: Readonly<Ref<boolean>>;
    /** Reads it anew behind what it shows. */
    renew?: () => unknown;
  };
  /** Fetches the drawers and dialogs, which the list does not wait for. */
  loadPanels: () => Promise<unknown>;
  /** What a record is called, to ask before its typed input is dropped */
  noun?: string;
  /** Told when a write whose outcome was open turns out to be done, while what it was is open. */
  doneText?: () => string;
  /** Follows the failure of a write whose outcome is open. */
  openText?: string;
  /** All of them end together. What is typed and read again belongs to the first that is open. */
  parts: () => readonly PagePart[];
  /** In place of those made of the noun */
  questions?: { drop: DropQuestion; leave: DropQuestion };
  recordKeys?: readonly string[];
}) {
  const { describeRead = describeRecordReadFailure, noun = '', openText = '' } = options;
  const { doneText = () => '已核对：操作已完成。' } = options;
  const {
    describeWrite = describeRecordWriteFailure,
    questions = {
      drop: [`放弃尚未保存的${noun}修改？`],
      leave: [`放弃尚未保存的${noun}修改并离开？`],
    },
  } = options;
  const dirty = () => options.parts().some((part) => part.dirty?.value);
  const openPart = () => options.parts().find((part) => part.open?.value);
  /** One for each list that the page begins with, and one for each record that is opened. */
  const visits = createTurns();
  const turns = createTurns();
  const identity = useIdentityKey();

  const reading = ref(false);
  const saving = ref(false);
  const blocked = ref(false);
  const failure = ref('');
  const success = ref('');
  const busy = computed(() => reading.value || saving.value);
  /** The write whose outcome is open, and whether what it was typed into still stands */
  let openWrite: undefined | { isHeld: () => boolean; text: string };
  watch(
    blocked,
    (isBlocked) => {
      if (isBlocked) return;
      if (failure.value === openWrite?.text) failure.value = '';
      openWrite = undefined;
    },
    { flush: 'sync' },
  );

  const panelsArrived = ref(false);
  const panelsDue = usePanelsDue({
    listStands: () => !options.list().loading.value,
    load: options.loadPanels,
    open: () => panelsArrived.value,
  });

  const { guarded, mayFollow, sectionsHoldInput } = useDropGuard({
    busy: () => saving.value,
    dirty,
    open: () => openPart() !== undefined,
    questions,
    recordKeys: options.recordKeys,
    reset,
  });
  onScopeDispose(restart);

  // The list waits for the user's return; what was open, and any plain value in it, is gone by then.
  onDeactivated(() => {
    reset();
    failure.value = '';
    success.value = '';
  });
  // What is due today was due yesterday after a night; whatever is open or unsettled comes first.
  onWindowReturn(
    () => void options.list().renew?.(),
    () => !busy.value && !blocked.value && !openPart(),
  );

  return {
    blocked,
    busy,
    check,
    close,
    complete,
    failure,
    guarded,
    identity,
    /** Something else stands in front of it, and tells what went wrong. */
    isCovered,
    isCurrent: turns.current,
    isHere: visits.current,
    mayFollow,
    /** Something stands over the list, and tells its failures itself. */
    open: computed(() => openPart() !== undefined),
    /** Whether drawers and dialogs belong on the page by now. */
    panelsDue,
    panelsReady,
    read,
    reading,
    report,
    /** A step that the record no longer allows: told, and the list follows. */
    reportOutdated,
    reportRead: (error: unknown) => report(readFailureText(error)),
    reset,
    restart,
    saving,
    sectionsHoldInput,
    settle,
    success,
    tell,
    whileSaving,
    write,
  };

  function isCovered({ open }: Pick<PagePart, 'open'>): boolean {
    const front = openPart();
    return front !== undefined && front.open !== open;
  }

  /** Tells what went wrong; the empty text takes it back, but never why nothing can be written. */
  function report(text: string): void {
    failure.value = text || (openWrite?.text ?? '');
    // An earlier success does not stand beside it.
    if (text) success.value = '';
  }

  /** Tells what has been done. The text stands below the list, so it also shows above all else. */
  function tell(done: string): void {
    success.value = done;
    void message.success(done);
  }

  /** After a write that took effect: tells it and reads the list again. True once that stands. */
  async function settle(done: string): Promise<boolean> {
    const isHere = visits.current();
    tell(done);
    const stands = await options.list().load();
    if (!stands && isHere()) {
      success.value = `${done} 已确认保存，但最新列表未加载，请刷新核对，不要重复提交。`;
    }
    return stands;
  }

  /** To be awaited before a drawer or dialog opens. False when it cannot be had, which is told. */
  async function panelsReady(): Promise<boolean> {
    const isCurrent = turns.current();
    const arrived = await panelArrives(options.loadPanels);
    if (arrived) panelsArrived.value = true;
    else if (isCurrent()) failure.value = PANEL_MISSING_TEXT;
    return arrived && isCurrent();
  }

  /** By the user, not by a plan of the assistant: one that runs ends with it. */
  function close(): Promise<void> {
    bumpUiEpoch('manual_drawer_close');
    return guarded(reset);
  }

  function reset(): void {
    turns.end();
    reading.value = false;
    // What was refused ends with what it was typed into; an open outcome is still to be looked at.
    const left = blocked.value ? failure.value : '';
    for (const part of options.parts()) part.clear();
    failure.value = left;
  }

  /** For a list of something else: nothing of the last one stays, and no answer for it counts. */
  function restart(): void {
    visits.end();
    reset();
    saving.value = false;
    blocked.value = false;
    failure.value = '';
    success.value = '';
  }

  function readFailureText(error: unknown): string {
    return error instanceof KnownReason ? error.message : describeRead(error);
  }

  /** True when everything was read in time. */
  async function read(job: (isCurrent: () => boolean) => Promise<void>): Promise<boolean> {
    const isCurrent = turns.current();
    reading.value = true;
    failure.value = openWrite?.text ?? '';
    try {
      await progressDuring(job(isCurrent));
      return isCurrent();
    } catch (error) {
      if (isCurrent()) {
        failure.value = readFailureText(error);
        toldUntilSignedIn(failure, error);
        if (error instanceof OutdatedRow || isGone(error)) followRecord();
      }
      return false;
    } finally {
      if (isCurrent()) reading.value = false;
    }
  }

  /** The answer, or nothing when the write was refused, is not confirmed or came too late. */
  async function write<T>(
    send: (isCurrent: () => boolean) => Promise<T>,
    onSaved?: (answer: T) => unknown,
  ): Promise<undefined | { answer: T }> {
    if (busy.value || blocked.value) return undefined;
    if (navigator.onLine === false) {
      report(REQUEST_FAILURE_TEXTS.networkUnreachable);
      return undefined;
    }
    const isCurrent = turns.current();
    return whileSaving(async (isHere) => {
      failure.value = '';
      success.value = '';
      let answer: T;
      try {
        answer = await send(isCurrent);
      } catch (error) {
        if (isCurrent()) await fail(error, isCurrent);
        return undefined;
      }
      if (!isCurrent()) return undefined;
      try {
        await onSaved?.(answer);
      } catch (cause) {
        // The answer is none that tells what was saved.
        if (isHere()) await fail(new Error('Unreadable answer', { cause }), isHere);
        return undefined;
      }
      return isHere() ? { answer } : undefined;
    });
  }

  /** The same for a write that is all there is to do: what is open closes, and the list tells. */
  async function complete<T>(
    send: (isCurrent: () => boolean) => Promise<T>,
    done: string,
  ): Promise<undefined | { answer: T }> {
    const saved = await write(send);
    if (!saved) return undefined;
    reset();
    await settle(done);
    return saved;
  }

  /** A refusal takes nothing from the user: at most the record below the typed text is renewed. */
  async function fail(error: unknown, isCurrent: () => boolean) {
    if (error instanceof KnownReason) return report(error.message);
    const status = definiteFailureStatus(error);
    failure.value = describeWrite(error);
    toldUntilSignedIn(failure, error);
    if (status === undefined) {
      failure.value += openText;
      // Nothing else is written until somebody has looked.
      blocked.value ||= !options.keepsWrites;
      if (blocked.value) openWrite = { isHeld: standsStill(), text: failure.value };
    }
    if (isGone(error)) followRecord();
    // The right to change a record goes with its owner, who may be another by now.
    const lost = status === 403 || status === 404;
    // A business reason is none that a newer version of the record could mend.
    if ((status !== 409 && !lost) || businessReasonOf(error)) return;
    const changed = await reread().catch((cause: unknown) => {
      if (!isCurrent()) return undefined;
      // Somebody else has settled it: the page's own words say more than the service's.
      if (cause instanceof (lost ? OutdatedRow : KnownReason)) failure.value = cause.message;
      else if (isGone(cause)) failure.value = REQUEST_FAILURE_TEXTS.noLongerEditable;
      if (cause instanceof OutdatedRow) followRecord();
      return undefined;
    });
    if (changed === undefined || lost || !isCurrent()) return;
    if (typeof changed === 'symbol') followRecord();
    if (changed === OVERTAKEN) failure.value = REQUEST_FAILURE_TEXTS.overtaken;
    else if (changed === TOOK_EFFECT) {
      failure.value = '资料已被他人修改：此操作已经生效，无需再次提交。';
    } else {
      failure.value = `资料已被他人修改。已载入最新资料，您填写的内容仍在，请核对后再提交。${changed}`;
    }
  }

  function reportOutdated(reason: string): void {
    report(reason);
    followRecord();
  }

  /** What a colleague has settled shows in its row, too. */
  function followRecord(): void {
    // The list that stands ends an open outcome, which nobody has looked at yet.
    if (!blocked.value) void options.list().renew?.();
  }

  /** Whether what is in front now is still there, with the same record in it */
  function standsStill(): () => boolean {
    const isCurrent = turns.current();
    const front = openPart()?.open;
    return () => isCurrent() && openPart()?.open === front;
  }

  async function reread(): ReturnType<Reread> {
    return openPart()?.reread?.();
  }

  /** After an open outcome: shows what is stored now, and what was typed can be sent again. */
  async function check(): Promise<void> {
    if (!openPart() || (openWrite && !openWrite.isHeld())) return lookAgain();
    const form = openPart()?.dirty;
    let changed: Awaited<ReturnType<Reread>>;
    let outdated = '';
    const checked = await read(async () => {
      changed = await reread().catch((cause: unknown) => {
        if (!(cause instanceof OutdatedRow)) throw cause;
        outdated = cause.message;
        return undefined;
      });
    });
    if (!checked) return;
    blocked.value = false;
    if (outdated) reportOutdated(outdated);
    else if (changed === TOOK_EFFECT) {
      const done = doneText();
      reset();
      await settle(done);
    } else if (changed === OVERTAKEN) reportOutdated(REQUEST_FAILURE_TEXTS.overtaken);
    else if (changed === undefined) report('已核对：没有保存。填写的内容仍在，可以再次提交。');
    else if (form && !form.value) await settle('已核对：修改已保存。');
    else {
      reportOutdated(`已核对：资料已有变化，填写的内容仍在，请核对后再决定是否提交。${changed}`);
    }
  }

  /** What was sent is closed: nothing can be compared any more, but everything is shown as it is. */
  async function lookAgain(): Promise<void> {
    const stands = await read(async () => void (await reread()));
    if (!stands || !(await options.list().load())) return;
    blocked.value = false;
    tell(LOOK_YOURSELF_TEXT);
  }

  /** Runs a job that keeps the page from starting anything else. */
  async function whileSaving<T>(job: (isHere: () => boolean) => Promise<T>): Promise<T> {
    const isHere = visits.current();
    saving.value = true;
    try {
      return await job(isHere);
    } finally {
      if (isHere()) saving.value = false;
    }
  }
}
