/*
 * Checks and converts what is typed when a planned visit is completed or cancelled. emptyVisitEnd
 * gives the starting values, findVisitEndFault returns the first fault as text or an empty string,
 * and visitEndFields builds the fields to send. The last does not check anything, so the fault
 * check belongs before it.
 */
import {
  parseShanghaiDateTime,
  shanghaiLocalToIso,
  shanghaiNowLocal,
} from '@/shared/shanghai-time';

/** How a planned visit ends. */
export type VisitAction = 'cancel' | 'complete';

/**
 * Both limits apply to the trimmed text, which is also what is sent.
 */
const LONGEST_REASON = 1000;
const LONGEST_RESULT = 4000;

/** Times are those on the clocks of Shanghai. */
export const emptyVisitEnd = () => ({
  completedAt: shanghaiNowLocal(),
  nextFollowUpAt: '',
  reason: '',
  result: '',
  satisfaction: '',
  visibility: 'OWNER_ONLY' as 'OWNER_ONLY' | 'TEAM',
});

type VisitEnd = ReturnType<typeof emptyVisitEnd>;

export function findVisitEndFault(action: VisitAction, end: VisitEnd, now = Date.now()): string {
  if (action === 'cancel') {
    const { length } = end.reason.trim();
    if (length === 0) return '请填写取消原因。';
    return length > LONGEST_REASON ? '取消原因最多 1000 字。' : '';
  }
  const completedAt = parseShanghaiDateTime(end.completedAt);
  // Negated on purpose: an unreadable time parses to NaN, for which every comparison is false, so
  // it is refused along with a future one.
  if (!(completedAt <= now)) return '完成时间需有效且不能晚于当前时间。';
  const { length } = end.result.trim();
  if (length === 0 || length > LONGEST_RESULT) return '请填写回访结果（1 至 4000 字）。';
  // The next follow-up may be left empty. If given, it must be strictly later: the same minute is
  // refused, and so is an unreadable time.
  const later = !end.nextFollowUpAt || parseShanghaiDateTime(end.nextFollowUpAt) > completedAt;
  return later ? '' : '下次跟进时间需晚于完成时间。';
}

export function visitEndFields(action: VisitAction, end: VisitEnd) {
  // A cancellation carries the reason alone; whatever was typed for a completion stays behind.
  if (action === 'cancel') return { reason: end.reason.trim() };
  return {
    attachmentKeys: [],
    completedAt: shanghaiLocalToIso(end.completedAt),
    nextFollowUpAt: shanghaiLocalToIso(end.nextFollowUpAt),
    result: end.result.trim(),
    satisfaction: end.satisfaction || null,
    visibility: end.visibility,
  };
}
