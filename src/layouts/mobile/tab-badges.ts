/**
 * Turns the counts of a snapshot into the texts on the tabs and chips. `tabBadges` sums two counts
 * for each tab and `chipCounts` shows the message counts singly, both through `tabBadge`, so
 * limits and plus signs agree. A count that failed or is unavailable adds nothing to a sum;
 * `needsAttention` tells the two apart.
 */
export type BadgeCount =
  | {
      count: number;
      /** Some of its sources failed. */
      degraded?: boolean;
      /** The real number may be higher. */
      partial?: boolean;
      status: 'ok';
    }
  | { status: 'failed' }
  | { status: 'unavailable' };

export interface BadgeSnapshot {
  message: { conversations: BadgeCount; notices: BadgeCount };
  todo: { approvals: BadgeCount; dueTasks: BadgeCount };
}

export interface TabBadge {
  count: number;
  srText: string;
  text: string;
}

export interface TabBadges {
  message?: TabBadge;
  todo?: TabBadge;
}

const MESSAGE_UNIT = '条未读';
const TODO_UNIT = '项待办';
const MOST_SHOWN = 99;

/**
 * Refuses NaN, infinities, fractions and negatives; zero passes.
 */
export function isValidCount(value: unknown): value is number {
  return typeof value === 'number' && Number.isSafeInteger(value) && value >= 0;
}

export function tabBadge(counts: readonly BadgeCount[], unit: string): TabBadge | undefined {
  const known = counts.flatMap((entry) =>
    entry.status === 'ok' && isValidCount(entry.count) ? [entry] : [],
  );
  const count = known.reduce((sum, entry) => sum + entry.count, 0);
  // Nothing known and a known zero look alike: no badge, even for a partial zero.
  if (count === 0) return undefined;
  // The limit is tested before `partial`: 120 gives `99+`, partial or not, while a partial 99 also
  // gives `99+` but is read out as at least 99.
  if (count > MOST_SHOWN) {
    return { count, srText: `，超过 ${MOST_SHOWN} ${unit}`, text: `${MOST_SHOWN}+` };
  }
  if (known.some((entry) => entry.partial)) {
    return { count, srText: `，至少 ${count} ${unit}`, text: `${count}+` };
  }
  return { count, srText: `，${count} ${unit}`, text: String(count) };
}

export function tabBadges(snapshot: BadgeSnapshot | undefined): TabBadges {
  if (!snapshot) return {};
  const { message, todo } = snapshot;
  return {
    message: tabBadge([message.notices, message.conversations], MESSAGE_UNIT),
    todo: tabBadge([todo.approvals, todo.dueTasks], TODO_UNIT),
  };
}

/** The shares of the message badge that the chips of that tab repeat. */
export function chipCounts(snapshot: BadgeSnapshot | undefined) {
  const textOf = (count?: BadgeCount) =>
    count ? tabBadge([count], MESSAGE_UNIT)?.text : undefined;
  return {
    conversations: textOf(snapshot?.message.conversations),
    notices: textOf(snapshot?.message.notices),
  };
}

/** A failed or incomplete count waits for an event instead of being asked for again and again. */
export function needsAttention({ message, todo }: BadgeSnapshot): boolean {
  // Partial and unavailable counts don't qualify, as neither reports a failure.
  return [message.notices, message.conversations, todo.approvals, todo.dueTasks].some(
    (entry) => entry.status === 'failed' || (entry.status === 'ok' && entry.degraded === true),
  );
}
