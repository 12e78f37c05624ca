/*
 * Turns the codes of follow-up records into the Chinese texts shown to users, and puts such
 * records in order.
 */
import type { ActivityType, FollowUpRecord } from '@/api/sales/follow-up-operations';
import { newestFirst } from '@/shared/newest-first';

export const ACTIVITY_TYPE_OPTIONS: readonly { label: string; value: ActivityType }[] =
  Object.freeze([
    { label: '电话', value: 'CALL' },
    { label: '邮件', value: 'EMAIL' },
    { label: '会面', value: 'MEETING' },
    { label: '消息', value: 'MESSAGE' },
    { label: '备注', value: 'NOTE' },
  ]);

/**
 * A null or unknown type gets the general label, so a code missing from the options still shows
 * something.
 */
export function activityTypeLabel(type: null | string | undefined): string {
  return ACTIVITY_TYPE_OPTIONS.find(({ value }) => value === type)?.label ?? '跟进';
}

/**
 * Whatever is not TEAM, null included, reads as the narrower audience.
 */
export function followUpVisibilityLabel(visibility: null | string | undefined): string {
  return visibility === 'TEAM' ? '对象团队' : '仅本人和管理员';
}

export const FOLLOW_UP_VISIBILITY_OPTIONS = (['OWNER_ONLY', 'TEAM'] as const).map((value) => ({
  label: followUpVisibilityLabel(value),
  value,
}));

/**
 * The time of the contact is handed over before the time of entry.
 */
export function sortFollowUps<T extends Pick<FollowUpRecord, 'createdAt' | 'occurredAt'>>(
  followUps: readonly T[],
): T[] {
  return newestFirst(
    followUps,
    ({ occurredAt }) => occurredAt,
    ({ createdAt }) => createdAt,
  );
}
