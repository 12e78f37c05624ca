import { computed, reactive, ref, watch } from 'vue';

import type {
  ActivityType,
  FollowUpDraft,
  FollowUpSubjectRef,
  FollowUpVisibility,
} from '@/api/sales/follow-up-operations';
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

export type FollowUpForm = ReturnType<typeof useFollowUpForm>;

const emptyFields = (): FollowUpFields => ({
  activityType: 'NOTE',
  content: '',
  nextContactAt: '',
  occurredAt: toLocalDateTimeInput(new Date()),
  visibility: 'OWNER_ONLY',
});

/** The follow-up that is being written, and whether its author has looked through it. */
export function useFollowUpForm() {
  const fields = reactive(emptyFields());
  const confirmed = ref(false);
  watch(fields, () => (confirmed.value = false), { flush: 'sync' });

  return {
    confirmed,
    dirty: computed(() => fields.content.trim() !== ''),
    draft,
    fault: () => followUpFormFault(fields),
    fields,
    reset() {
      Object.assign(fields, emptyFields());
      confirmed.value = false;
    },
  };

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
