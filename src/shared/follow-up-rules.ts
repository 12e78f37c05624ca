/** Times are the instants that will be sent; a next contact is optional. */
export interface FollowUpEntry {
  content: string;
  nextContactAt: null | string;
  occurredAt: string;
}

/** The first rule that a new follow-up breaks, by field; none when it may be sent. */
export function findFollowUpFault(
  entry: FollowUpEntry,
  now = Date.now(),
): undefined | { field: keyof FollowUpEntry; message: string } {
  const { length } = entry.content.trim();
  if (length < 1 || length > 4000) {
    return { field: 'content', message: '跟进内容需填写1至4000个字符。' };
  }
  const occurredAt = Date.parse(entry.occurredAt);
  if (!(occurredAt <= now)) {
    return { field: 'occurredAt', message: '发生时间需有效且不能晚于当前时间。' };
  }
  if (entry.nextContactAt && !(Date.parse(entry.nextContactAt) > occurredAt)) {
    return { field: 'nextContactAt', message: '下次联系时间必须晚于发生时间。' };
  }
  return undefined;
}
