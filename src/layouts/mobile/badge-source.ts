import { CRM_SILENT_CONFIG } from '@/api/request';
import {
  conversationUnread,
  dueTodayTasks,
  eventReminderUnread,
  grantedReminderInboxes,
  officeReminderUnread,
  pendingApprovals,
  siteUnread,
  workbenchUnread,
} from '@/api/unread-counts';
import { CRM_APPLICATION_CODE, type NavigationSnapshot } from '@/framework/access/navigation-grant';

import { isValidCount, type BadgeCount, type BadgeSnapshot } from './tab-badges';

export const BADGE_COUNTERS = {
  conversationUnread,
  dueTodayTasks,
  eventReminderUnread,
  officeReminderUnread,
  pendingApprovals,
  siteUnread,
  workbenchUnread,
};

interface BadgeRequest {
  grant: NavigationSnapshot | null;
  include: { message: boolean; todo: boolean };
  userId: string;
}

export interface BadgeSource {
  load: (request: BadgeRequest) => Promise<BadgeSnapshot>;
}

const UNAVAILABLE: BadgeCount = { status: 'unavailable' };
const FAILED: BadgeCount = { status: 'failed' };

/** Counts what waits for the user, each count on its own. */
export function createBadgeSource(counters = BADGE_COUNTERS): BadgeSource {
  const inboxCounters: Record<string, typeof counters.workbenchUnread> = {
    '/office/event-reminders': counters.eventReminderUnread,
    '/office/reminders': counters.officeReminderUnread,
    '/sales/reminders': counters.workbenchUnread,
  };

  async function notices(grant: NavigationSnapshot | null): Promise<BadgeCount> {
    const inboxes = grantedReminderInboxes(grant);
    if (inboxes.length === 0) return UNAVAILABLE;
    const wanted = [counters.siteUnread, ...inboxes.map(({ path }) => inboxCounters[path])];
    const answers = await Promise.all(
      wanted.map(async (counter) =>
        settled(async () => validCount(await counter?.(CRM_SILENT_CONFIG))),
      ),
    );
    const counts = answers.filter((answer) => answer !== undefined);
    if (counts.length === 0) return FAILED;
    return {
      count: counts.reduce((sum, count) => sum + count, 0),
      degraded: counts.length < answers.length,
      status: 'ok',
    };
  }

  async function conversations(): Promise<BadgeCount> {
    const answer = await counters.conversationUnread(CRM_SILENT_CONFIG);
    return { count: validCount(answer), partial: answer.partial === true, status: 'ok' };
  }

  async function approvals(userId: string): Promise<BadgeCount> {
    const tasks: unknown = await counters.pendingApprovals(CRM_SILENT_CONFIG);
    if (!Array.isArray(tasks)) return FAILED;
    const own = tasks.filter(
      (task) => task?.status === 'PENDING' && String(task.approverUserId) === userId,
    );
    return { count: own.length, status: 'ok' };
  }

  async function dueTasks(): Promise<BadgeCount> {
    return { count: validCount(await counters.dueTodayTasks(CRM_SILENT_CONFIG)), status: 'ok' };
  }

  return {
    load: async ({ grant, include, userId }) => {
      const isGranted = (path: string) =>
        grant?.applicationCode === CRM_APPLICATION_CODE && grant.paths.includes(path);
      const countWhen = async (wanted: boolean, count: () => Promise<BadgeCount>) =>
        wanted ? ((await settled(count)) ?? FAILED) : UNAVAILABLE;

      const [noticeCount, conversationCount, approvalCount, taskCount] = await Promise.all([
        countWhen(include.message, () => notices(grant)),
        countWhen(include.message && isGranted('/channels/conversations'), conversations),
        countWhen(include.todo && userId !== '' && isGranted('/office/approvals'), () =>
          approvals(userId),
        ),
        countWhen(include.todo && isGranted('/office/tasks'), dueTasks),
      ]);
      return {
        message: { conversations: conversationCount, notices: noticeCount },
        todo: { approvals: approvalCount, dueTasks: taskCount },
      };
    },
  };
}

/** The answer, or nothing when the call failed. */
async function settled<T>(call: () => Promise<T>): Promise<T | undefined> {
  try {
    return await call();
  } catch {
    return undefined;
  }
}

function validCount(answer: undefined | { count: number }): number {
  if (!isValidCount(answer?.count)) throw new TypeError('计数暂不可用');
  return answer.count;
}
