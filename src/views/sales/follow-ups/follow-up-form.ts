import { computed, reactive, ref, shallowRef, watch } from 'vue';

import type {
  ActivityType,
  FollowUpDraft,
  FollowUpSubjectRef,
  FollowUpVisibility,
} from '@/api/sales/follow-up-operations';
import type { CommunicationDraft } from '@/records/communications/communications-panel';
import { readLocalDateTime, toLocalDateTimeInput } from '@/shared/date-time-input';
import { findFollowUpFault } from '@/shared/follow-up-rules';

/** Times are wall-clock texts of the device. */
export interface FollowUpFields {
  activityType: ActivityType;
  content: string;
  nextContactAt: string;
  occurredAt: string;
  visibility: FollowUpVisibility;
}

/** A follow-up on its way, with the communication that it was written from */
export interface FollowUpAttempt {
  followUp: FollowUpDraft;
  source?: CommunicationDraft;
}

export type FollowUpForm = ReturnType<typeof useFollowUpForm>;

const thisMinute = () => toLocalDateTimeInput(new Date());

const emptyFields = (): FollowUpFields => ({
  activityType: 'NOTE',
  content: '',
  nextContactAt: '',
  occurredAt: thisMinute(),
  visibility: 'OWNER_ONLY',
});

/** The follow-up that is being written, and whether its author has looked through it. */
export function useFollowUpForm() {
  const fields = reactive(emptyFields());
  const confirmed = ref(false);
  /** The communication that it is written from; only its author sees such a follow-up. */
  const source = shallowRef<CommunicationDraft>();
  /** Sent from a communication without an answer: the same again finds out. */
  const attempt = shallowRef<FollowUpAttempt>();
  /** What was last taken over from there, until the author changes it */
  let taken = '';
  let offeredTime = fields.occurredAt;
  const begun = computed(() => fields.content.trim() !== '');
  watch(fields, () => (confirmed.value = false), { flush: 'sync' });
  // The page may have stood open for hours since it was last emptied.
  watch(begun, (writes) => writes && offerTime(), { flush: 'sync' });

  return {
    attempt,
    confirmed,
    dirty: begun,
    draft,
    fault,
    fields,
    reset() {
      Object.assign(fields, emptyFields());
      offeredTime = fields.occurredAt;
      confirmed.value = false;
      source.value = undefined;
      attempt.value = undefined;
      taken = '';
    },
    source,
    take,
    takeText,
  };

  function offerTime() {
    if (fields.occurredAt === offeredTime) fields.occurredAt = offeredTime = thisMinute();
  }

  function fault(): string {
    if (source.value && !source.value.ready) return '沟通文本就绪后才能建立跟进记录。';
    return followUpFormFault(fields);
  }

  /**
   * True unless its text would replace what the author wrote. With a communication that is gone goes
   * its text; notes of the author stay.
   */
  function take(next: CommunicationDraft | undefined): boolean {
    source.value = next;
    if (!next) {
      if (taken && fields.content === taken) fields.content = '';
      taken = '';
      return true;
    }
    fields.visibility = 'OWNER_ONLY';
    if (!next.text || next.text === fields.content) return true;
    const untouched = !fields.content.trim() || fields.content === taken;
    if (untouched) takeText();
    return untouched;
  }

  function takeText(): void {
    taken = source.value?.text ?? '';
    fields.content = taken;
  }

  function draft({ subjectId, subjectType }: FollowUpSubjectRef, author: string): FollowUpDraft {
    return {
      ...fields,
      attachmentKeys: [],
      content: fields.content.trim(),
      nextContactAt: fields.nextContactAt ? instantOf(fields.nextContactAt) : null,
      occurredAt: instantOf(fields.occurredAt),
      ownerUserId: author,
      subjectId,
      subjectType,
    };
  }
}

/** The first thing that is wrong with the form, or the empty text. */
function followUpFormFault(
  { content, nextContactAt, occurredAt }: FollowUpFields,
  now = Date.now(),
): string {
  const entry = {
    content,
    nextContactAt: nextContactAt && (instantOf(nextContactAt) || 'x'),
    occurredAt: instantOf(occurredAt),
  };
  return findFollowUpFault(entry, now)?.message ?? '';
}

/** Empty for a text that names no moment. */
function instantOf(typed: string): string {
  const moment = readLocalDateTime(typed);
  return Number.isNaN(moment) ? '' : new Date(moment).toISOString();
}
