/** Times are the instants that will be sent; a next contact is optional. */
export interface FollowUpEntry {
  content: string;
  nextContactAt: null | string;
  occurredAt: string;
}

/** What is wrong with a field of a new follow-up, or the empty text. */
export const followUpFaults = {
  content({ content }: Pick<FollowUpEntry, 'content'>): string {
    const { length } = content.trim();
    return length < 1 || length > 4000 ? '跟进内容需填写1至4000个字符。' : '';
  },
  occurredAt({ occurredAt }: Pick<FollowUpEntry, 'occurredAt'>, now = Date.now()): string {
    return Date.parse(occurredAt) <= now ? '' : '发生时间需有效且不能晚于当前时间。';
  },
  /** An unreadable time of occurrence is that field's own fault. */
  nextContactAt({ nextContactAt, occurredAt }: Omit<FollowUpEntry, 'content'>): string {
    if (!nextContactAt) return '';
    const next = Date.parse(nextContactAt);
    const early = Number.isNaN(next) || next <= Date.parse(occurredAt);
    return early ? '下次联系时间必须晚于发生时间。' : '';
  },
};

/** The first rule that a new follow-up breaks, by field; none when it may be sent. */
export function findFollowUpFault(
  entry: FollowUpEntry,
  now = Date.now(),
): undefined | { field: keyof FollowUpEntry; message: string } {
  const faults = [
    { field: 'content', message: followUpFaults.content(entry) },
    { field: 'occurredAt', message: followUpFaults.occurredAt(entry, now) },
    { field: 'nextContactAt', message: followUpFaults.nextContactAt(entry) },
  ] as const;
  return faults.find(({ message }) => message);
}
