/*
 * Prepares inbound submissions for the phone list: the four status codes get labels from the
 * shared acquisition rules and tones from here, and a card is built from one submission. The same
 * label table can feed the status condition, so cards and filter use the same words.
 */
import type { InboundSubmission } from '@/api/sales/acquisition-records';
import { acquisitionLabel } from '@/api/sales/acquisition-rules';
import { labelOptions } from '@/api/sales/marketing-rules';
import { codeEntry, type CrmEnumEntry, type SemanticTone } from '@/shared/crm-enum';
import { textOrDash } from '@/shared/display-format';
import { formatShanghaiDateTime } from '@/shared/shanghai-time';

import type { OwnerName } from './record-cards';
import type { RecordCard } from '../mobile/list/record-card';

type ByCode<T> = Readonly<Record<string, T>>;

export const INBOUND_MOBILE_STATUS_LABELS: ByCode<string> = Object.freeze(
  Object.fromEntries(
    ['PENDING', 'CREATED', 'LINKED', 'REJECTED'].map((code) => [code, acquisitionLabel(code)]),
  ),
);

/**
 * Keyed by the same codes as the labels; a code added to one table needs its entry in the other.
 * Both happy endings, CREATED and LINKED, share one tone.
 */
const INBOUND_TONES: ByCode<SemanticTone> = {
  CREATED: 'success',
  LINKED: 'success',
  PENDING: 'warning',
  REJECTED: 'neutral',
};

export const inboundStatusEntry = (status: unknown): CrmEnumEntry =>
  codeEntry(status, INBOUND_MOBILE_STATUS_LABELS, INBOUND_TONES);

/** The one condition of the phone lists of submissions and sign-ups. */
export const handlingCondition = (labels: ByCode<string>) =>
  ({ key: 'status', label: '处理状态', options: labelOptions(labels) }) as const;

/**
 * A name of blanks counts as missing and gives way to the general title. The company may be
 * absent, hence the optional trim, while the source name must be a string.
 */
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
