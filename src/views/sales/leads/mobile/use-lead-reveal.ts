/*
 * Requests the protected contact values of a lead for a typed purpose and shows them for a limited
 * time. `ask` opens the sheet, `submit` sends the purpose, and `close` takes everything back
 * except what was typed. Each request belongs to a turn that `close` ends, so an answer that comes
 * too late changes nothing.
 */
import { nextTick, onScopeDispose, ref, shallowRef, watch } from 'vue';

import { describeRequestFailure, refusalDetail } from '@/api/failures/request-failure';
import { revealLeadContactValuesApi } from '@/api/sales/lead-files';
import { usePlaintextReveal } from '@/components/mobile/reveal';
import { createTurns } from '@/shared/late-answers';
import { MOBILE_COPY } from '@/shared/mobile-copy';
import { useShellSlot } from '@/shell/shell-slot';

export type LeadReveal = ReturnType<typeof useLeadReveal>;

/** Shows the protected values of a lead for a while, for a purpose that the service keeps. */
export function useLeadReveal(options: { allowed: () => boolean; leadId: () => string }) {
  const { active } = useShellSlot();
  const plaintext = usePlaintextReveal<Record<string, string>>({
    // The button to hide the values has gone with them.
    onHidden: (why) => why === 'leave' || focusIn('cancel', { lost: true }),
  });
  const open = ref(false);
  const purpose = ref('');
  let typedFor = '';
  const submitting = ref(false);
  const failure = shallowRef<{ detail?: string; message: string; traceId?: string }>();
  const footer = shallowRef<HTMLElement | null>(null);
  const turns = createTurns();
  onScopeDispose(turns.end);
  // Leaving the view closes the sheet too, so no plain values stay behind in a view that is not
  // shown.
  watch(active, (shown) => !shown && close());

  return { ask, close, failure, footer, open, plaintext, purpose, submit, submitting };

  function ask(): void {
    if (!options.allowed()) return;
    // Ends a request still under way and hides earlier values before the sheet opens again.
    close();
    // What was typed outlives a sheet that was closed by mistake, and a failure.
    if (typedFor !== options.leadId()) purpose.value = '';
    typedFor = options.leadId();
    open.value = true;
  }

  function close(): void {
    turns.end();
    // Has to be reset here: once its turn has ended, a running `submit` skips its own reset.
    submitting.value = false;
    open.value = false;
    failure.value = undefined;
    plaintext.hide('leave');
    plaintext.clearNotice();
  }

  async function submit(): Promise<void> {
    const why = purpose.value.trim();
    // A purpose of blanks is trimmed to '' and stops here, as does a second press while a request
    // runs or values are in view.
    if (submitting.value || !why || !open.value || plaintext.current.value) return;
    if (!options.allowed()) return;
    const isCurrent = turns.begin();
    const asked = plaintext.begin();
    submitting.value = true;
    failure.value = undefined;
    try {
      const { fields } = await revealLeadContactValuesApi(options.leadId(), why);
      if (!isCurrent()) return;
      // Cleared only after success, so that after a failure the same purpose can be sent again.
      purpose.value = '';
      if (plaintext.show(fields, '手机号与邮箱明文已显示，30 秒后隐藏', asked)) focusIn('hide');
    } catch (error) {
      if (!isCurrent()) return;
      fail(error);
    } finally {
      if (isCurrent()) submitting.value = false;
    }
  }

  function fail(error: unknown) {
    const context = { action: 'submit', surface: 'mobile-sheet' } as const;
    const description = describeRequestFailure(error, context);
    const { message, situation, traceId } = description;
    if (situation === 'session-expired' || situation === 'aborted') return;
    failure.value =
      situation === 'unknown-outcome'
        ? {
            detail: '本次查看可能已记录访问，但明文没有返回。',
            message: MOBILE_COPY.unknownOutcome,
            traceId,
          }
        : { detail: refusalDetail(description), message, traceId };
  }

  function focusIn(button: 'cancel' | 'hide', { lost = false } = {}) {
    // The button to focus may be rendered only by the change just made, hence the wait for the
    // next tick.
    void nextTick(() => {
      // Focus falls back to the body when the focused button is removed. If it is anywhere else,
      // the user has moved on and keeps it.
      if (lost && document.activeElement !== document.body) return;
      footer.value
        ?.querySelector<HTMLElement>(`[data-focus="${button}"]`)
        ?.focus({ preventScroll: true });
    });
  }
}
