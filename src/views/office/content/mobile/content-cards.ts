/*
 * Turns a document into the card of a mobile list and supplies the names and filter conditions
 * that go with that list. The card is built from the record alone: each value that may be missing
 * gets a text in its place, so a half-filled record still gives a full card. The kind decides how
 * dates and reading are told, as reports have a period and a review.
 */
import type { ContentQuery, ContentRecord, ContentRecordKind } from '@/api/office/office-content';
import {
  CONTENT_KIND_LABELS,
  CONTENT_SCOPE_OPTIONS,
  CONTENT_STATUS_OPTIONS,
} from '@/api/office/office-content-rules';
import type { ListCondition } from '@/records/mobile/list';
import type { RecordCard } from '@/records/mobile/list/record-card';
import { textOrDash } from '@/shared/display-format';
import { formatShanghaiDateTime } from '@/shared/shanghai-time';

import { contentStatusEntry } from '../content-texts';

export interface ContentFilters extends Pick<ContentQuery, 'scope' | 'status'> {
  /** Documents are not asked for by the tiers of sales records. */
  dataScope?: never;
  /** The one record that a link shows */
  id: string;
}

export const CONTENT_MOBILE_SUBJECTS: Readonly<Record<ContentRecordKind, string>> = {
  ANNOUNCEMENT: '公告与通知',
  LOG: '工作日志',
  REPORT: '员工报告',
};

export const CONTENT_CONDITIONS: readonly ListCondition<ContentFilters>[] = [
  {
    key: 'scope',
    label: '查看范围',
    none: 'ALL',
    options: CONTENT_SCOPE_OPTIONS,
    prefix: '范围',
  },
  { key: 'status', label: '状态', options: CONTENT_STATUS_OPTIONS },
];

export function contentCard(kind: ContentRecordKind, record: ContentRecord): RecordCard {
  const { ownerName, status, title, updatedAt } = record;
  return {
    fields: [
      { label: '作者', value: textOrDash(ownerName?.trim()) },
      {
        label: kind === 'REPORT' ? '期间' : '日期',
        numeric: true,
        value: contentPeriodText(kind, record),
      },
      { label: '阅读', value: contentReadingText(kind, record) },
      { label: '更新时间', numeric: true, value: formatShanghaiDateTime(updatedAt) },
    ],
    status: contentStatusEntry(status),
    tags: [],
    title: title?.trim() || CONTENT_KIND_LABELS[kind],
  };
}

function contentPeriodText(
  kind: ContentRecordKind,
  { businessDate, periodEnd }: Pick<ContentRecord, 'businessDate' | 'periodEnd'>,
): string {
  // Only a report shows its end day; a log with the same two dates shows just the first.
  const days = kind === 'REPORT' ? [businessDate, periodEnd] : [businessDate];
  // Blank days fall out through the empty array, and the set joins equal ones: 2026-12-14 to
  // 2026-12-14 is shown as one day.
  const known = new Set(days.flatMap((day) => day?.trim() || []));
  return textOrDash([...known].join(' 至 '));
}

function contentReadingText(
  kind: ContentRecordKind,
  { recipients }: Pick<ContentRecord, 'recipients'>,
): string {
  // A record without a list of recipients is told like one with an empty list, and filter below
  // has an array to work on.
  const readers = Array.isArray(recipients) ? recipients : [];
  if (readers.length === 0) return '尚无接收人';
  const read = `已读 ${readers.filter(({ readAt }) => readAt).length} / ${readers.length} 人`;
  // Counted apart from reading: with three recipients, two readers and one reviewer, a report says
  // 2 / 3 and 1, a log just 2 / 3.
  const reviewed = readers.filter(({ reviewedAt }) => reviewedAt).length;
  return kind === 'REPORT' ? `${read}；已批阅 ${reviewed} 人` : read;
}
