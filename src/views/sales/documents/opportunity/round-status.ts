/*
 * Turns the status of a quotation round into the label, tone and description shown for it.
 */
import type { QuotationSnapshot } from '@/api/sales/sales-documents';
import type { CrmEnumEntry, SemanticTone } from '@/shared/crm-enum';

const STATES: Readonly<Record<string, [label: string, tone: SemanticTone, description: string]>> = {
  ACTIVE: ['当前有效', 'info', '最新一轮报价。'],
  CONVERTED: ['已转合同草稿', 'success', '已按此轮报价建立销售合同草稿。'],
  SUPERSEDED: ['历史轮次', 'neutral', '已有更新的报价。'],
  VOIDED: ['已作废', 'danger', '此轮报价不再有效。'],
};

export function roundStatus({ snapshotStatus }: QuotationSnapshot): CrmEnumEntry {
  const key = snapshotStatus === 'CONVERTED_TO_CONTRACT' ? 'CONVERTED' : snapshotStatus;
  // A status without an entry of its own, inherited names such as toString included, is shown as
  // its raw code in neutral and counts as not known.
  const [label, semantic, description] = (Object.hasOwn(STATES, key) && STATES[key]) || [
    snapshotStatus,
    'neutral' as const,
    '',
  ];
  return { description, known: label !== snapshotStatus, label, semantic };
}
