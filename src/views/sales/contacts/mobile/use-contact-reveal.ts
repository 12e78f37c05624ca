/*
 * Runs the reveal of one contact point, from the sheet that asks for a reason to the plain value
 * and its hiding. A refusal that another try can mend keeps the sheet open with its text; any
 * other failure closes the sheet and withdraws the masked points as well. An answer counts only
 * while its turn is current. Showing and hiding also move the keyboard focus between the buttons
 * of the point's row.
 */
import { computed, nextTick, onScopeDispose, ref, shallowRef, watch, type Ref } from 'vue';

import { describeRequestFailure, refusalDetail } from '@/api/failures/request-failure';
import { validateRevealReason } from '@/api/sales/contact-rules';
import { revealContactPointApi, type Contact, type ContactPoint } from '@/api/sales/contacts';
import { definiteFailureStatus } from '@/api/failures/write-outcome';
import { usePlaintextReveal, type PlaintextHideReason } from '@/components/mobile/reveal';
import { createTurns } from '@/shared/late-answers';
import { REQUEST_FAILURE_TEXTS } from '@/shared/failure-texts';
import { MOBILE_COPY } from '@/shared/mobile-copy';
import { contactPointTypeLabel } from '@/records/sales';
import { useShellSlot } from '@/shell/shell-slot';

import type { ContactPointsAlert } from './use-contact-points';

interface RevealedPoint {
  pointId: string;
  value: string;
}

export type ContactReveal = ReturnType<typeof useContactReveal>;

const UNCONFIRMED = '操作未获确认，请刷新核对权限、记录及服务状态后再决定重试。';
const WITHDRAWN = '联系方式已收起，刷新后重新加载掩码。';

/** Shows one contact point in plain for a while, for a reason that the service keeps. */
export function useContactReveal(options: {
  allowed: () => boolean;
  contact: () => Contact;
  /** The row of a point, to keep the focus in. */
  list: Readonly<Ref<HTMLElement | null>>;
  onForbidden: () => void;
  withdraw: (reason: ContactPointsAlert) => void;
}) {
  const { active } = useShellSlot();
  const plaintext = usePlaintextReveal<RevealedPoint>({ onHidden });
  const open = ref(false);
  const point = shallowRef<ContactPoint>();
  const reason = ref('');
  const fault = ref('');
  const submitting = ref(false);
  const turns = createTurns();
  onScopeDispose(turns.end);

  // Spaces around the reason do not count: " a " has length 1 after trimming and cannot be sent,
  // "ab" can.
  const canSubmit = computed(() => reason.value.trim().length >= 2 && !submitting.value);

  watch(reason, () => {
    fault.value = '';
  });
  // The sheet closes as soon as its shell slot is no longer the active one.
  watch(active, (now) => !now && close());

  return {
    ask,
    canSubmit,
    checkShort,
    close,
    fault,
    open,
    plaintext,
    point,
    reason,
    submit,
    submitting,
  };

  function ask(wanted: ContactPoint): void {
    if (!options.allowed() || wanted.status !== 'ACTIVE') return;
    // The reason 'replaced' tells onHidden to leave the focus alone, since the sheet is about to
    // open.
    plaintext.hide('replaced');
    plaintext.clearNotice();
    close();
    // What was typed outlives a sheet that was closed by mistake.
    if (point.value?.id !== wanted.id) reason.value = '';
    point.value = wanted;
    open.value = true;
  }

  function close(): void {
    open.value = false;
    fault.value = '';
  }

  /** On leaving the field; an empty one needs no reminder yet. */
  function checkShort(): void {
    if (reason.value.trim().length === 1) fault.value = validateRevealReason(reason.value);
  }

  async function submit(): Promise<void> {
    const wanted = point.value;
    // The right is asked for again here, because it may have gone while the sheet was open.
    if (submitting.value || !wanted || !options.allowed()) return;
    fault.value = validateRevealReason(reason.value);
    if (fault.value) return;
    const why = reason.value.trim();
    // Read before the request, so the answer is checked against the contact that was shown when
    // the reason was sent.
    const contact = options.contact();
    const isCurrent = turns.begin();
    submitting.value = true;
    const asked = plaintext.begin();
    try {
      const answer = await revealContactPointApi(wanted.id, why);
      if (!isCurrent()) return;
      close();
      reason.value = '';
      // An answer for another point or contact is never shown; the masked points are withdrawn
      // instead.
      if (answer?.id !== wanted.id || answer.contactId !== contact.id) {
        options.withdraw({ action: 'reload', detail: WITHDRAWN, message: UNCONFIRMED });
      } else {
        show(wanted, answer.value, asked);
      }
    } catch (error) {
      if (!isCurrent()) return;
      fault.value = refusalOf(error);
      // A text means that the sheet stays open with the typed reason. An empty string sends the
      // failure on to the withdrawal below.
      if (fault.value) return;
      close();
      fail(error);
    } finally {
      submitting.value = false;
    }
  }

  function show({ id, type }: ContactPoint, value: string, asked: number) {
    const announcement = `${contactPointTypeLabel(type)}明文已显示，30 秒后隐藏`;
    if (plaintext.show({ pointId: id, value }, announcement, asked)) focusIn(id, 'hide');
  }

  /** Why it was refused, where another try can help; the reason stays as it was typed. */
  function refusalOf(error: unknown): string {
    const context = { action: 'submit', surface: 'mobile-sheet' } as const;
    const failure = describeRequestFailure(error, context);
    const gone = ['forbidden', 'not-found', 'session-expired'].includes(failure.situation);
    // An empty result stands for two cases: the right, the record or the session is gone, or there
    // is no definite status and the outcome is open. Trying again in the sheet would settle
    // neither.
    if (gone || definiteFailureStatus(error) === undefined) return '';
    return `${failure.message}${refusalDetail(failure) ?? ''}`;
  }

  function fail(error: unknown) {
    const { situation, traceId } = describeRequestFailure(error, {
      action: 'submit',
      surface: 'mobile-sheet',
    });
    switch (situation) {
      case 'forbidden': {
        const message = MOBILE_COPY.noPermissionAction;
        options.withdraw({ action: 'reload', message, traceId });
        options.onForbidden();
        break;
      }
      case 'session-expired': {
        options.withdraw({ action: 'reload', message: MOBILE_COPY.loadFailed });
        break;
      }
      // The access may have been recorded although no value came back, so the alert asks to verify
      // rather than just to reload.
      case 'unknown-outcome': {
        const detail = `本次查看可能已记录访问，但明文没有返回。${WITHDRAWN}`;
        const message = REQUEST_FAILURE_TEXTS.unknownOutcome;
        options.withdraw({ action: 'verify', detail, message, traceId });
        break;
      }
      default: {
        options.withdraw({ action: 'reload', detail: WITHDRAWN, message: UNCONFIRMED, traceId });
      }
    }
  }

  function onHidden(why: PlaintextHideReason, { pointId }: RevealedPoint) {
    if (why === 'leave' || why === 'replaced') return;
    // When the value hides by itself, the focus moves only if it was inside that row. Someone
    // working elsewhere on the page is not pulled back.
    if (why === 'manual' || rowOf(pointId)?.contains(document.activeElement)) {
      focusIn(pointId, 'reveal');
    }
  }

  function rowOf(pointId: string): HTMLElement | undefined {
    const rows = options.list.value?.querySelectorAll<HTMLElement>('[data-point]') ?? [];
    // Comparing the data attribute in code spares escaping the id for use in a selector.
    return [...rows].find((row) => row.dataset.point === pointId);
  }

  function focusIn(pointId: string, button: 'hide' | 'reveal') {
    // The button to focus is there only after the change from masked to plain, or back, has been
    // rendered.
    void nextTick(() => {
      const target = rowOf(pointId)?.querySelector<HTMLElement>(`[data-focus="${button}"]`);
      target?.focus({ preventScroll: true });
    });
  }
}
