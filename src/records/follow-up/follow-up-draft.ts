/*
 * Turns the contents of the follow-up form into the draft that is sent, and supplies the form's
 * checks. Both convert the model's local times with the same function, so the time that was
 * checked is the time that goes out.
 */
import type {
  ActivityType,
  FollowUpDraft,
  FollowUpSubjectRef,
  FollowUpVisibility,
} from '@/api/sales/follow-up-operations';
import { fieldRule } from '@/components/mobile/form';
import { followUpFaults } from '@/shared/follow-up-rules';
import { shanghaiLocalToIso, shanghaiNowLocal } from '@/shared/shanghai-time';

/** Times are wall-clock texts in Shanghai. */
export interface FollowUpFormModel {
  activityType: ActivityType;
  /** Shared by all files of the form */
  attachmentReason: string;
  content: string;
  nextContactAt: string;
  occurredAt: string;
  visibility: FollowUpVisibility;
}

/**
 * A function rather than a constant, so that each form gets its own object and the current time.
 */
export const newFollowUpModel = (): FollowUpFormModel => ({
  activityType: 'CALL',
  attachmentReason: '随跟进记录上传的沟通资料',
  content: '',
  nextContactAt: '',
  occurredAt: shanghaiNowLocal(),
  visibility: 'OWNER_ONLY',
});

export function followUpDraft(
  model: FollowUpFormModel,
  { subjectId, subjectType }: FollowUpSubjectRef,
  ownerUserId: string,
): FollowUpDraft {
  // Attachments are not part of the draft, so their key list stays empty.
  return {
    activityType: model.activityType,
    attachmentKeys: [],
    content: model.content.trim(),
    nextContactAt: shanghaiLocalToIso(model.nextContactAt),
    occurredAt: shanghaiLocalToIso(model.occurredAt) ?? '',
    ownerUserId,
    subjectId,
    subjectType,
    visibility: model.visibility,
  };
}

function attachmentReasonFault(reason: string): string {
  // Counted after trimming: 500 characters pass, 501 are too many.
  const { length } = reason.trim();
  if (length === 0) return '请填写附件理由。';
  return length > 500 ? '附件理由最多500字。' : '';
}

/** Rules of the form; the messages are looked up at the time of the check. */
export function followUpFormRules(model: FollowUpFormModel) {
  const occurredAt = () => shanghaiLocalToIso(model.occurredAt) ?? '';
  return {
    attachmentReason: fieldRule(() => attachmentReasonFault(model.attachmentReason), true),
    content: fieldRule(() => followUpFaults.content(model), true),
    nextContactAt: fieldRule(() => {
      // An empty time stays empty, since it may be left out. A filled one that cannot be converted
      // becomes 'x', so the rule sees a value to judge and does not take it for a missing one.
      const nextContactAt = model.nextContactAt && (shanghaiLocalToIso(model.nextContactAt) ?? 'x');
      return followUpFaults.nextContactAt({ nextContactAt, occurredAt: occurredAt() });
    }),
    occurredAt: fieldRule(() => followUpFaults.occurredAt({ occurredAt: occurredAt() }), true),
  };
}
