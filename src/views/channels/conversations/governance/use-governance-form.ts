/*
 * Holds the one form for recording a consent, opening a data request, and accepting, rejecting or
 * cancelling one. start sets the action and, for a review, its target; submit checks the fields
 * and turns them into the wish that the governance work sends. The fields are shared by the
 * actions, so each wish picks just those that belong to it. Closing while an outcome is open keeps
 * the text for the same action and target.
 */
import { computed, onDeactivated, reactive, ref } from 'vue';

import { isOutdatedConsent } from '@/api/channels/consent-rules';
import type {
  ConsentChange,
  ConsentPurpose,
  GovernanceAction,
  OpeningChange,
} from '@/api/channels/conversation-governance';
import { askToDrop } from '@/components/desktop/confirm';
import { LEAVE_QUESTION } from '@/records/channels/channel-failures';
import { useUnsavedSection } from '@/components/desktop/unsaved-sections';
import { localInputToIso, toLocalSecondsInput } from '@/shared/date-time-input';
import { formatSalesDateTime } from '@/shared/shanghai-time';

import type { ConversationGovernanceWork, GovernanceWish } from './use-conversation-governance';

export type GovernanceForm = ReturnType<typeof useGovernanceForm>;

const INCOMPLETE = '请填写理由、发生时间；已同意须提供告知版本与证据引用。';

/** What is typed for a consent, for a new request or for its review. */
export function useGovernanceForm(work: ConversationGovernanceWork) {
  const action = ref<Exclude<GovernanceAction, 'EXECUTE_DATA'>>();
  const targetId = ref('');
  const missing = ref('');
  const form = reactive({
    consentState: 'GRANTED' as ConsentChange['consentState'],
    effectiveAt: '',
    evidenceReference: '',
    kind: 'EXPORT' as OpeningChange['kind'],
    noticeVersion: '',
    purpose: 'SERVICE_COMMUNICATION' as ConsentPurpose,
    reason: '',
  });
  /** What the form was last for, when nobody knows whether it was done: the text comes back. */
  let left = '';

  // Choices and the prefilled time don't count, so a form with nothing written closes without a
  // question.
  const typed = computed(() =>
    [form.reason, form.noticeVersion, form.evidenceReference].some((text) => text.trim()),
  );
  /** Said at its time when the customer has spoken since */
  const outdated = computed(() => {
    // Consents are compared within their purpose: a newer word on MARKETING says nothing about
    // SERVICE_COMMUNICATION. This is a hint only; submit doesn't wait for it.
    const known = work.snapshot.value?.consents.find(({ purpose }) => purpose === form.purpose);
    return isOutdatedConsent(localInputToIso(form.effectiveAt) ?? '', known)
      ? `客户在${formatSalesDateTime(known?.effectiveAt)}已有新的表示，更早的意愿不会改变记录。`
      : '';
  });
  useUnsavedSection(() => action.value !== undefined && typed.value);
  onDeactivated(end);

  return { action, close, end, form, missing, outdated, start, submit };

  function start(wanted: NonNullable<typeof action.value>, requestId = ''): void {
    if (work.blocked.value) return;
    // Same key as in close. Text left under "REJECT_REQUEST r1" comes back for that pair, while
    // "ACCEPT_REQUEST r1" starts empty.
    const isSame = left === `${wanted} ${requestId}`;
    if (!isSame) {
      const effectiveAt = toLocalSecondsInput(new Date().toISOString());
      // Consent state, kind and purpose are not reset and keep the last choice.
      Object.assign(form, { effectiveAt, evidenceReference: '', noticeVersion: '', reason: '' });
    }
    missing.value = '';
    work.info.value = '';
    work.failure.value = '';
    targetId.value = requestId;
    action.value = wanted;
  }

  async function submit(): Promise<void> {
    const { value: wanted } = action;
    if (!wanted || work.blocked.value) return;
    missing.value = check();
    if (!missing.value) await work.submit(wishFor(wanted));
  }

  function check(): string {
    if (!form.reason.trim()) return INCOMPLETE;
    // For the other actions a reason is enough.
    if (action.value !== 'RECORD_CONSENT') return '';
    const { consentState, effectiveAt, evidenceReference, noticeVersion } = form;
    const proven = noticeVersion.trim() && evidenceReference.trim();
    // Only GRANTED must be proven, by notice version and evidence together; one of them alone is
    // not enough.
    if (!effectiveAt || (consentState === 'GRANTED' && !proven)) return INCOMPLETE;
    const instant = localInputToIso(effectiveAt);
    // An empty time was caught above, so what fails here can't be converted or lies ahead. The
    // present instant still passes.
    return instant && Date.parse(instant) <= Date.now() ? '' : '同意发生时间无效或在未来。';
  }

  function wishFor(wanted: NonNullable<typeof action.value>): GovernanceWish {
    const reason = form.reason.trim();
    switch (wanted) {
      case 'OPEN_REQUEST': {
        return { action: wanted, kind: form.kind, reason };
      }
      case 'RECORD_CONSENT': {
        const { consentState, purpose } = form;
        // The time has passed check by now, so the empty fallback merely satisfies the type.
        return {
          action: wanted,
          consentState,
          effectiveAt: localInputToIso(form.effectiveAt) ?? '',
          evidenceReference: form.evidenceReference.trim(),
          noticeVersion: form.noticeVersion.trim(),
          purpose,
          reason,
        };
      }
      // Accepting, rejecting and cancelling remain; they differ only in the action and need the
      // request they are aimed at.
      default: {
        return { action: wanted, reason, targetRequestId: targetId.value };
      }
    }
  }

  async function close(): Promise<void> {
    if (work.saving.value) return;
    const isOpen = work.pending.value !== undefined;
    if (!isOpen && typed.value && !(await askToDrop(...LEAVE_QUESTION))) return;
    // Built before end, which clears the action, and stored after it, because end empties left as
    // well.
    const subject = `${action.value} ${targetId.value}`;
    end();
    if (isOpen) left = subject;
  }

  // Leaves the fields alone: the next start either overwrites the text or, after an open outcome,
  // shows it again.
  function end() {
    left = '';
    action.value = undefined;
  }
}
