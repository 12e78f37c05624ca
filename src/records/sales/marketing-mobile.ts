import type { InboundSubmission } from '@/api/sales/acquisition-records';
import { acquisitionLabel } from '@/api/sales/acquisition-ui';
import { labelOptions } from '@/api/sales/marketing-rules';
import type { CrmEnumEntry, SemanticTone } from '@/shared/crm-enum';
import { textOrDash } from '@/shared/display-format';

import type { OwnerName, RecordCard } from './record-cards';
import { formatShanghaiDateTime } from '@/shared/shanghai-time';

type ByCode<T> = Readonly<Record<string, T>>;

const UNKNOWN_STATUS: CrmEnumEntry = Object.freeze({
  description: '状态需要刷新后核对。',
  known: false,
  label: '状态待核实',
  semantic: 'neutral',
});

export const INBOUND_MOBILE_STATUS_LABELS: ByCode<string> = Object.freeze(
  Object.fromEntries(
    ['PENDING', 'CREATED', 'LINKED', 'REJECTED'].map((code) => [code, acquisitionLabel(code)]),
  ),
);

const INBOUND_TONES: ByCode<SemanticTone> = {
  CREATED: 'success',
  LINKED: 'success',
  PENDING: 'warning',
  REJECTED: 'neutral',
};

/** The status of a campaign, a sign-up, a submission or an import on its phone card. */
export function mobileStatusEntry(
  value: unknown,
  labels: ByCode<string>,
  tones: ByCode<SemanticTone>,
): CrmEnumEntry {
  const code = typeof value === 'string' ? value : '';
  const label = Object.hasOwn(labels, code) ? labels[code] : undefined;
  const semantic = Object.hasOwn(tones, code) ? tones[code] : undefined;
  if (!label || !semantic) return UNKNOWN_STATUS;
  return Object.freeze({ description: `状态为“${label}”。`, known: true, label, semantic });
}

export const inboundStatusEntry = (status: unknown): CrmEnumEntry =>
  mobileStatusEntry(status, INBOUND_MOBILE_STATUS_LABELS, INBOUND_TONES);

/** The one condition of the phone lists of submissions and sign-ups. */
export const handlingCondition = (labels: ByCode<string>) =>
  ({ key: 'status', label: '处理状态', options: labelOptions(labels) }) as const;

export function inboundCardModel(submission: InboundSubmission, name: OwnerName): RecordCard {
  const { companyName, createdAt, ownerUserId, sourceName, status } = submission;
  return {
    title: submission.name.trim() || '主动留资',
    status: inboundStatusEntry(status),
    tags: [],
    fields: [
      { label: '公司', value: textOrDash(companyName?.trim()) },
      { label: '接入来源', value: textOrDash(sourceName.trim()) },
      { label: '负责人', value: name(ownerUserId) },
      { label: '接收时间', value: formatShanghaiDateTime(createdAt), numeric: true },
    ],
  };
}
