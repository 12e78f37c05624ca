import { describeRequestFailure, refusalDetail } from '@/api/failures/request-failure';

import type { ConfirmFact } from '../sheet';

/** How a phone record page reports a failed direct action. */
export type ActionFeedback =
  | { message: string; mode: 'alert'; traceId?: string; verify: boolean }
  | { message: string; mode: 'toast'; reread: boolean }
  | { mode: 'none' };

export const DELETE_RETENTION_TEXT = '删除后可在保留期内恢复（保留期由系统管理员设置）';
export const NOT_RECOVERABLE_TEXT = '不可恢复';

/** Nothing is sent without a network: there would be no telling whether it arrived. */
export const isOffline = (): boolean => navigator.onLine === false;

export function describeActionFailure(
  error: unknown,
  options: { versioned?: boolean } = {},
): ActionFeedback {
  const context = { action: 'action', surface: 'mobile-page' } as const;
  const description = describeRequestFailure(error, context, options);
  const { message, reason, reread, situation, traceId } = description;
  switch (situation) {
    case 'aborted':
    case 'session-expired': {
      return { mode: 'none' };
    }
    case 'unavailable':
    case 'unknown-outcome': {
      const verify = situation === 'unknown-outcome';
      return { message, mode: 'alert', verify, ...(traceId && { traceId }) };
    }
    default: {
      const stated = (!reason && refusalDetail(description)) || '';
      return { message: `${message}${stated}`, mode: 'toast', reread };
    }
  }
}

/** The rows of a confirmation; what is unknown or empty is left out. */
export function actionConfirmFacts(facts: {
  consequence?: string;
  count?: number | string;
  recoverable?: string;
  subject: string;
}): ConfirmFact[] {
  const { consequence, count, recoverable, subject } = facts;
  return [
    { label: '对象', value: subject },
    ...(count ? [{ label: '数量', value: String(count) }] : []),
    ...(consequence ? [{ label: '后果', value: consequence }] : []),
    ...(recoverable ? [{ label: '可否恢复', value: recoverable }] : []),
  ];
}

/** The first name, and how many there are when it is not alone. */
export function summarizeNames(names: readonly string[], unit = '条'): string {
  const first = names[0]?.trim() ?? '';
  return names.length > 1 ? `${first} 等 ${names.length} ${unit}` : first;
}
