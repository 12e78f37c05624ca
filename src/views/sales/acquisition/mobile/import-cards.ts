/*
 * Turns import batches and inbound sources into cards for the phone, without any state or requests
 * of its own. Counts pass through countOf and missing texts become a dash, so an incomplete record
 * still gives a readable card. The status comes from the entries shared with the module above.
 */
import type {
  InboundSource,
  LeadImportBatch,
  LeadImportRow,
} from '@/api/sales/acquisition-records';
import { acquisitionLabel } from '@/api/sales/acquisition-rules';
import type { CardField } from '@/components/mobile/card';
import type { OwnerName } from '@/records/sales';
import type { RecordCard } from '@/records/mobile/list/record-card';
import { formatShanghaiDateTime } from '@/shared/shanghai-time';
import { textOrDash } from '@/shared/display-format';

import { importBatchStatusEntry, inboundSourceStatusEntry } from '../acquisition-statuses';

/**
 * The order is that of the lines in the summary. A code listed twice would be counted twice and
 * lower the number of other results.
 */
const VALIDATIONS = ['VALID', 'FILE_DUPLICATE', 'CANDIDATES', 'INVALID_FIELDS', 'ORIGIN_EXISTS'];

export const IMPORT_PENDING_TEXT = '预检完成，等待在电脑上确认导入';

/**
 * Anything but a positive finite number counts as 0, and fractions are cut: 2.9 gives 2, the
 * string "5" gives 0.
 */
const countOf = (value: unknown): number =>
  typeof value === 'number' && Number.isFinite(value) && value > 0 ? Math.floor(value) : 0;

export const importBatchTitle = ({ createdAt }: Pick<LeadImportBatch, 'createdAt'>): string =>
  `导入批次 · ${formatShanghaiDateTime(createdAt)}`;

/**
 * Before the run the size and the expiry of the input matter, afterwards the results. Any state
 * other than PREVIEW, even an unknown one, gets the results.
 */
export function importBatchFields(batch: LeadImportBatch, name: OwnerName): CardField[] {
  const { createdAt, expiresAt, failed, ownerUserId, skipped, state, succeeded, total } = batch;
  const owner = { label: '负责人', value: name(ownerUserId) };
  if (state === 'PREVIEW') {
    return [
      { label: '总行数', numeric: true, value: String(countOf(total)) },
      owner,
      { label: '输入到期', numeric: true, value: formatShanghaiDateTime(expiresAt) },
    ];
  }
  // For example "3 / 1 / 0"; the order has to match the label below.
  const counts = [succeeded, failed, skipped].map(countOf).join(' / ');
  return [
    { label: '成功 / 失败 / 跳过', numeric: true, value: counts },
    owner,
    { label: '创建时间', numeric: true, value: formatShanghaiDateTime(createdAt) },
  ];
}

export function importBatchProgress({
  processed,
  total,
}: Pick<LeadImportBatch, 'processed' | 'total'>): { label: string; percentage: number } {
  const all = countOf(total);
  // Never more than the total, which keeps the percentage within 0 to 100.
  const done = Math.min(countOf(processed), all);
  return {
    label: `已处理 ${done} / ${all} 行`,
    percentage: all === 0 ? 0 : Math.round((done * 100) / all),
  };
}

export function importBatchCard(batch: LeadImportBatch, name: OwnerName): RecordCard {
  return {
    fields: importBatchFields(batch, name),
    status: importBatchStatusEntry(batch.state),
    tags: [],
    title: importBatchTitle(batch),
  };
}

/**
 * Takes nothing about the record for granted: code and name may be absent or blank, and the list
 * of forms may be missing or hold empty entries.
 */
export function inboundSourceCard(source: InboundSource, name: OwnerName): RecordCard {
  const { code, dailyLimit, enabled, ownerUserId } = source;
  const forms = Array.isArray(source.formCodes) ? source.formCodes.filter(Boolean) : [];
  // A limit of 0 is a number and shows as "0 条"; only a missing one becomes a dash.
  const limit = typeof dailyLimit === 'number' ? `${dailyLimit} 条` : '—';
  return {
    fields: [
      { label: '编号', numeric: true, value: textOrDash(code?.trim()) },
      { label: '负责人', value: name(ownerUserId) },
      { label: '表单范围', value: textOrDash(forms.join('、')) },
      { label: '每日限额', numeric: true, value: limit },
    ],
    status: inboundSourceStatusEntry(enabled),
    tags: [],
    title: textOrDash(source.name?.trim()),
  };
}

/** How many rows came out of the check in which way. */
export function importPrecheckSummary(rows: readonly LeadImportRow[]): CardField[] {
  const known = VALIDATIONS.map((code) => ({
    count: rows.filter(({ validation }) => validation === code).length,
    label: acquisitionLabel(code),
  }));
  // What no known code accounts for: of four rows with two VALID and one CANDIDATES, one is left.
  // Results without rows are dropped below, so an empty batch gives an empty list.
  const others = rows.length - known.reduce((sum, { count }) => sum + count, 0);
  return [...known, { count: others, label: '其他校验结果' }]
    .filter(({ count }) => count > 0)
    .map(({ count, label }) => ({ label, numeric: true, value: `${count} 行` }));
}
