/*
 * Lists notifications page by page, marks them read or archived, singly or as a batch, and reads
 * and switches the preference of each category. Every call goes through the panel client with the
 * same base path and time limit. A single change sends back the revision that was read, and a
 * batch change the cutoff pair of a listed page, so a list has to be read before either.
 */
import { encodePathSegment } from './path-segment';
import { panelRequestClient } from './request';
import type { CrmRequestConfig } from './request';

export type NotificationCategory = 'AI_RESULT' | 'ANNOUNCEMENT' | 'MENTION' | 'SECURITY' | 'TASK';
/**
 * The commands below take only `ARCHIVED` or `READ`, so nothing here turns a notification back to
 * `UNREAD`.
 */
type NotificationState = 'ARCHIVED' | 'READ' | 'UNREAD';

export const NOTIFICATION_CATEGORY_LABELS: Readonly<Record<NotificationCategory, string>> = {
  TASK: '业务待办',
  AI_RESULT: 'AI处理结果',
  ANNOUNCEMENT: '系统公告',
  MENTION: '业务留言与提及',
  SECURITY: '账号安全',
};

export interface SiteNotification {
  category: NotificationCategory;
  id: string;
  occurredAt: string;
  revision: number;
  state: NotificationState;
  /** The page where the matter is handled. */
  targetPath: string;
  title: string;
}

export interface SiteNotificationPage {
  /** The batch that this answer describes; what arrives later stays out of a batch command. */
  cutoff: string;
  cutoffSequence: number;
  items: SiteNotification[];
  /** Some sources were not asked: count and list lack theirs. */
  partialSources?: boolean;
  size: number;
  total: number;
  unreadCount: number;
}

export interface NotificationPreference {
  category: NotificationCategory;
  enabled: boolean;
  revision: number;
}

const path = '/v1/notifications';
const office: CrmRequestConfig = { baseURL: '/crm-office', timeout: 25_000 };

/** Pages count from 0. */
export function listSiteNotificationsApi(
  page = 0,
  size = 20,
  unreadOnly = false,
): Promise<SiteNotificationPage> {
  return panelRequestClient.get(path, { ...office, params: { page, size, unreadOnly } });
}

export function setSiteNotificationStateApi(
  notification: SiteNotification,
  state: 'ARCHIVED' | 'READ',
): Promise<unknown> {
  return panelRequestClient.post(
    `${path}/${encodePathSegment(notification.id)}/state`,
    { expectedRevision: notification.revision, state },
    office,
  );
}

/**
 * Sends neither ids nor the page and filter of the list; the two cutoff values alone mark out the
 * batch, so take both from the same `SiteNotificationPage`.
 */
export function setSiteNotificationBatchStateApi(
  cutoff: string,
  cutoffSequence: number,
  state: 'ARCHIVED' | 'READ',
): Promise<unknown> {
  return panelRequestClient.post(`${path}/state`, { cutoff, cutoffSequence, state }, office);
}

export function listNotificationPreferencesApi(): Promise<NotificationPreference[]> {
  return panelRequestClient.get(`${path}/preferences`, office);
}

export function updateNotificationPreferenceApi(
  preference: NotificationPreference,
  enabled: boolean,
): Promise<NotificationPreference> {
  // The revision comes from the object passed in. Go on with the returned preference after a
  // change, or the next call repeats the old revision.
  return panelRequestClient.put(
    `${path}/preferences/${encodePathSegment(preference.category)}`,
    { enabled, expectedRevision: preference.revision },
    office,
  );
}
