/*
 * Runs one write at a time for a sheet and keeps its request id while the outcome is in doubt, so
 * that a repeat of the same content carries the same id. A submit ends saved, rejected, open for
 * editing or unknown; the last holds back further submits until `verify` or `reset`. `renew` drops
 * the id when the content changes, but `contested` remembers that an earlier try may have taken
 * effect, and the next submit verifies before it sends. Once `settled`, nothing goes out until
 * `reset`.
 */
import { computed, getCurrentInstance, onBeforeUnmount, readonly, ref, shallowRef } from 'vue';

import { describeRequestFailure } from '@/api/failures/request-failure';
import type { RequestFailureDescription } from '@/api/failures/request-failure';
import { MOBILE_COPY } from '@/shared/mobile-copy';
import { createUuid } from '@/shared/random';

import { isOffline } from './action-feedback';
import { OVERTAKEN_ALERT, refusalAlert, unknownOutcomeAlert } from './command-alerts';
import type {
  SheetAlertModel,
  SheetCommandController,
  SheetCommandOptions,
  SheetCommandPhase,
  SheetVerifyResult,
} from './command-types';

/** The write protocol of one-shot commands in sheets; its request id lives as that of a form. */
export function useSheetCommand<Result = unknown>(
  options: SheetCommandOptions<Result>,
): SheetCommandController {
  const phase = ref<SheetCommandPhase>('editing');
  const alert = shallowRef<SheetAlertModel>();
  const failure = shallowRef<RequestFailureDescription>();
  const settled = ref(false);
  const working = ref(false);
  let pendingId: string | undefined;
  /** The pending request was sent before and may have taken effect. */
  let doubtful = false;
  /** What it sends was changed after such a try. */
  let contested = false;
  // After unmounting no new step starts and a late success no longer reaches `onSaved`. Outside a
  // component there is no unmount to hook into, so this stays false.
  let closed = false;
  if (getCurrentInstance()) onBeforeUnmount(() => (closed = true));

  const canSubmit = computed(
    () => !settled.value && (phase.value === 'editing' || phase.value === 'rejected'),
  );

  return {
    alert: readonly(alert) as SheetCommandController['alert'],
    canSubmit,
    closable: computed(() => phase.value !== 'saving' && phase.value !== 'verifying'),
    failure: readonly(failure) as SheetCommandController['failure'],
    phase: readonly(phase),
    renew,
    reset,
    settled: readonly(settled),
    submit: () => runOnce(canSubmit.value, submit),
    verify: () => runOnce(phase.value === 'unknown', verify),
    working: readonly(working),
  };

  // Submit and verify share this lock, so a second tap during either returns at once. `finally`
  // frees it even when a callback throws.
  async function runOnce(allowed: boolean, step: () => Promise<void>) {
    if (working.value || closed || !allowed) return;
    working.value = true;
    try {
      await step();
    } finally {
      working.value = false;
    }
  }

  async function submit() {
    if (isOffline()) {
      alert.value = { message: MOBILE_COPY.networkUnreachable, type: 'error' };
      return;
    }
    try {
      // This has to come before the id is filled in: only a command without an id starts free of
      // doubt, a repeat keeps it.
      if (pendingId === undefined) doubtful = false;
      pendingId ??= createUuid();
    } catch {
      alert.value = { message: MOBILE_COPY.browserUnsupported, type: 'error' };
      return;
    }
    phase.value = 'saving';
    alert.value = undefined;
    failure.value = undefined;
    let result: Result;
    try {
      // The content differs from that of a try in doubt. If that try was saved, the command
      // settles and the new content is not sent; `not-saved` lets it go out. Should the check
      // itself fail, `contested` stays set and the next submit checks again.
      if (contested && (isOver(await options.verify()) || closed)) return;
      contested = false;
      result = await options.submit(pendingId);
    } catch (error) {
      if (!closed) await settleFailure(error);
      return;
    }
    if (!closed) succeed(result, false);
  }

  // The id is dropped before `onSaved` runs, so whatever is submitted next counts as a new
  // command.
  function succeed(result: Result | undefined, verified: boolean) {
    phase.value = 'editing';
    alert.value = undefined;
    pendingId = undefined;
    options.onSaved(result, verified);
  }

  async function settleFailure(error: unknown) {
    const { versioned } = options;
    const context = { action: 'submit', surface: 'mobile-sheet' } as const;
    const description = describeRequestFailure(error, context, { versioned });
    const { message, reason, refreshList, reread, situation, status, traceId } = description;
    if (
      situation === 'unknown-outcome' ||
      (situation === 'unavailable' && options.unknownOnUnavailable)
    ) {
      doubtful = true;
      phase.value = 'unknown';
      alert.value = unknownOutcomeAlert(description);
      return;
    }
    // The id is kept, so another tap repeats the same request, while `doubtful` lets `renew`
    // notice content changed after this try.
    if (situation === 'unavailable') {
      doubtful = true;
      phase.value = 'editing';
      alert.value = { message, traceId, type: 'error' };
      return;
    }
    // A refused sign-in tells nothing of an earlier try.
    if (situation !== 'session-expired' || !doubtful) pendingId = undefined;
    // Neither is a verdict on the command, so the sheet opens for editing again without an alert
    // and `onFailure` is not called.
    if (situation === 'aborted' || situation === 'session-expired') {
      phase.value = 'editing';
      return;
    }
    // A conflict without a reason may mean the record has come to its end; the command is then
    // settled rather than refused, and `onFailure` is skipped.
    if (status === 409 && !reason && (await isOverElsewhere())) return;
    phase.value = 'rejected';
    alert.value = refusalAlert(description);
    failure.value = description;
    // With `versioned` a bare 409 does not refresh the list from here; without it, it does, as a
    // 404 does in both cases.
    const changedElsewhere = status === 404 || (status === 409 && !reason && !versioned);
    options.onFailure?.({
      description,
      error,
      refreshList: refreshList || changedElsewhere,
      reread,
    });
  }

  async function verify() {
    phase.value = 'verifying';
    alert.value = {
      detail: options.verifyingCopy,
      message: MOBILE_COPY.verifying,
      type: 'info',
    };
    let found: SheetVerifyResult;
    try {
      found = await options.verify();
    } catch (error) {
      if (closed) return;
      const context = { action: 'read-block', surface: 'mobile-sheet' } as const;
      // A failed check proves nothing either way, so the phase falls back to `unknown` and can be
      // verified again.
      phase.value = 'unknown';
      alert.value = unknownOutcomeAlert(describeRequestFailure(error, context));
      return;
    }
    if (closed || isOver(found)) return;
    if (found === 'saved') {
      succeed(undefined, true);
    } else {
      // The id survives this, so the next submit repeats the request under the same id.
      phase.value = 'editing';
      alert.value = { ...options.notSavedCopy, type: 'info' };
    }
  }

  /** After a conflict: the record may have reached its end without this command. */
  async function isOverElsewhere(): Promise<boolean> {
    // A lookup that fails counts as no answer, and the refusal is then reported as usual.
    const why = await options.overAfterConflict?.().catch(() => undefined);
    if (why && !closed) settle(why);
    return why !== undefined || closed;
  }

  /** Whether nothing is left to be sent, which the sheet then tells. */
  function isOver(found: SheetVerifyResult): boolean {
    // When contested, `saved` speaks of the earlier content, not of what the sheet holds now.
    // Otherwise it is a plain success and is left to `verify`.
    const overtaken = contested && found === 'saved';
    if (overtaken) options.onOvertaken?.();
    if (overtaken) settle(OVERTAKEN_ALERT);
    else if (typeof found === 'object') settle(found.alert);
    return settled.value;
  }

  /** Nothing is left to be sent. */
  function settle(why: SheetAlertModel) {
    phase.value = 'rejected';
    pendingId = undefined;
    settled.value = true;
    alert.value = why;
  }

  function reset() {
    // A running step would write its outcome over the cleared state.
    if (working.value) return;
    phase.value = 'editing';
    alert.value = undefined;
    failure.value = undefined;
    settled.value = false;
    contested = false;
    pendingId = undefined;
  }

  function renew() {
    if (working.value || phase.value === 'unknown') return;
    // `||=` keeps the mark through further changes: a second `renew` finds no id any more and
    // would otherwise clear it.
    contested ||= doubtful && pendingId !== undefined;
    pendingId = undefined;
  }
}
