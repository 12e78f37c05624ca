/*
 * Words what is said about deleted records and how long they are kept. The formatters' dash for a
 * missing time is first turned into an empty text, so that each sentence can simply leave out the
 * part it has no value for.
 */
import { BUSINESS_REASONS } from '@/api/failures/business-reasons';
import { businessReasonOf } from '@/api/failures/request-failure';

import { formatShanghaiDate, formatShanghaiDateTime } from '@/shared/shanghai-time';

type Time = null | string | undefined;

export const RETENTION_EXPIRED_TITLE = BUSINESS_REASONS.RESTORE_RETENTION_EXPIRED.title;

export function isRetentionExpired(failure: unknown): boolean {
  return businessReasonOf(failure) === 'RESTORE_RETENTION_EXPIRED';
}

const retentionDateText = (time: Time): string => known(formatShanghaiDate(time));

export function retainedUntilText(time: Time, expired = false): string {
  const date = retentionDateText(time);
  // Without a date the result is the empty text, even when expired is set.
  return date && `保留至 ${date}${expired ? '（已期满）' : ''}`;
}

export function retentionPolicyText(time: Time): string {
  const date = retentionDateText(time);
  const policy = '保留期由系统管理员设置';
  return date ? `保留至 ${date}（${policy}）` : policy;
}

/** What a screen says above a record that was deleted. */
export function deletedRecordNotice(deleted: {
  actorName?: null | string;
  deletedAt?: Time;
  expired?: boolean;
  retainUntil?: Time;
  subject: string;
}): string {
  const state = deleted.expired ? '已超过保留期，不能恢复' : '可在保留期内恢复';
  // Called without the expired mark, since the state before it already says so.
  const until = retainedUntilText(deleted.retainUntil);
  const time = known(formatShanghaiDateTime(deleted.deletedAt));
  const actor = deleted.actorName?.trim();
  // A missing time or a blank name drops out here, so no comma is left hanging.
  const details = [time && `删除时间 ${time}`, actor && `执行人 ${actor}`].filter(Boolean);
  const notice = `${deleted.subject}已删除，${state}${until && `（${until}）`}。`;
  return details.length > 0 ? `${notice}${details.join('，')}。` : notice;
}

/**
 * Only the lone dash is taken as missing; other text passes unchanged.
 */
const known = (text: string) => (text === '—' ? '' : text);
