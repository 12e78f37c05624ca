/*
 * Holds the terms and labels for a user's marks on to-dos, and words the present state of one
 * mark.
 */
import type { TodoMarkAction, TodoMarkReceipt } from '@/api/sales/todo-mark-rules';
import type { SalesTodo } from '@/api/sales/todo-rules';

export const TODO_MARK_DAYS: readonly number[] = Object.freeze([1, 7, 30, 90]);

export const TODO_MARK_LABELS: Readonly<Record<TodoMarkAction, string>> = Object.freeze({
  FALSE_POSITIVE: '标记误报',
  SNOOZE: '暂缓处理',
  RESET: '恢复提醒',
});

/** The state of the user's own mark; changed facts void it, whatever its term. */
export function todoMarkLabel(
  todo: Pick<SalesTodo, 'factVersion'>,
  mark: null | TodoMarkReceipt | undefined,
  now = Date.now(),
): string {
  if (!mark || mark.action === 'RESET') return '未标记';
  if (mark.factVersion !== todo.factVersion) return '原标记已失效（事实变化）';
  // Negated on purpose: a missing or unreadable expiry parses to NaN, for which every comparison
  // is false, so the mark counts as expired.
  if (!(Date.parse(mark.expiresAt ?? '') > now)) return '原标记已到期';
  return mark.action === 'SNOOZE' ? '本人暂缓' : '本人标记误报';
}
