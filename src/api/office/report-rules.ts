import { addDays, startOfWeek } from '@/shared/date-range';

import type { ContentPeriodType, ContentRecord, ContentRecordKind } from './office-content';

export const PERIOD_TAKEN_TEXT = '该期间已有一份同类型的员工报告。';

/** First and last day of the period that a day belongs to */
export function reportPeriod(type: ContentPeriodType, day: string): [string, string] {
  if (type === 'DAILY') return [day, day];
  if (type === 'WEEKLY') return [startOfWeek(day), addDays(startOfWeek(day), 6)];
  const first = `${day.slice(0, 8)}01`;
  const next = addDays(first, 31);
  return [first, addDays(`${next.slice(0, 8)}01`, -1)];
}

type Report = Pick<ContentRecord, 'businessDate' | 'id' | 'periodType' | 'status'>;

/** Everybody reports once on a period; a deleted report leaves it free. */
export const takesPeriod = (other: Report, report: Omit<Report, 'status'>): boolean =>
  other.id !== report.id &&
  other.status !== 'DELETED' &&
  other.periodType === report.periodType &&
  other.businessDate === report.businessDate;

/** Why a draft cannot go out to its recipients yet. Who reviews is said of those of reports alone. */
export function releaseFault(
  kind: ContentRecordKind,
  recipients: readonly { reviews?: boolean }[],
): string {
  if (kind !== 'LOG' && recipients.length === 0) return '请先选择至少一名接收员工。';
  const isRead = kind !== 'REPORT' || recipients.some(({ reviews }) => reviews !== false);
  return isRead ? '' : '接收人都不能批阅员工报告，请加上一位有批阅权限的同事。';
}
