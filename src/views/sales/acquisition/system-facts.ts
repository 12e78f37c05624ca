/*
 * Lists owner, creation time and version time of a record for display. It relies only on fields
 * that sources, submissions and imports have in common, so one function serves them all.
 */
import type { AcquisitionMode, AcquisitionRecords } from '@/api/sales/acquisition-records';
import type { Fact } from '@/components/state/fact';
import type { AssignmentMembers } from '@/records/sales';
import { formatSalesDateTime } from '@/shared/shanghai-time';

/** What the system keeps about any record of acquisition. */
export function systemFactsOf(
  record: AcquisitionRecords[AcquisitionMode] | undefined,
  members: AssignmentMembers,
): Fact[] {
  // Lets a caller pass the record before there is one.
  if (!record) return [];
  return [
    { label: '负责人', value: members.nameOf(record.ownerUserId) },
    { label: '创建 / 接收时间', value: formatSalesDateTime(record.createdAt) },
    { label: '资料版本时间', value: formatSalesDateTime(record.updatedAt) },
  ];
}
