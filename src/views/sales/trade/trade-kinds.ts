/*
 * Holds the fixed facts about each kind of trade record and turns a record's states and names into
 * what is shown. Lookups start from raw field values, go through toFieldText and fall back to a
 * neutral result for codes the tables lack. The titles are built in two steps: tradeSubject
 * extends tradeRowTitle with the customer where the record has no name of its own.
 */
import type { RecordEntity } from '@/api/record-files';
import type { ContractComplianceStatus } from '@/api/sales/trade-record-fields';
import type { BusinessRecord, BusinessRecordKind } from '@/api/sales/trade-records';
import { toFieldText } from '@/api/sales/trade-rules';
import type { ConfiguredEntity } from '@/shared/business-configuration';
import type { CrmEnumEntry, SemanticTone } from '@/shared/crm-enum';

interface TradeKind {
  /** Of custom fields and attachments */
  entity: ConfiguredEntity & RecordEntity;
  keywordHint: string;
  path: string;
}

/**
 * The record type demands an entry for every kind. Contracts, payments and products share one
 * path, so a path alone does not tell the kind.
 */
export const TRADE_KINDS: Readonly<Record<BusinessRecordKind, TradeKind>> = {
  contracts: { entity: 'CONTRACT', keywordHint: '名称、编号或客户', path: '/sales/commercial' },
  invoices: {
    entity: 'INVOICE',
    keywordHint: '申请编号、抬头、票号或客户',
    path: '/sales/invoices',
  },
  payments: { entity: 'PAYMENT', keywordHint: '编号、收款方式或客户', path: '/sales/commercial' },
  products: { entity: 'PRODUCT', keywordHint: '名称或编码', path: '/sales/commercial' },
  visits: { entity: 'VISIT', keywordHint: '编号、目的或客户', path: '/sales/visits' },
};

/**
 * Must stand above COMPLIANCE, which calls it while the module loads.
 */
const entry = (label: string, semantic: SemanticTone, description: string): CrmEnumEntry => ({
  description,
  known: true,
  label,
  semantic,
});

const COMPLIANCE: Readonly<Partial<Record<ContractComplianceStatus, CrmEnumEntry>>> = {
  MANUAL_REVIEW_REQUIRED: entry('扫描件待复核', 'warning', '盖章扫描件等待审批人复核。'),
  NON_COMPLIANT_BLOCK: entry('扫描件阻断', 'danger', '盖章扫描件与定稿不符，暂不能申请开票。'),
  PENDING_SCAN: entry('待传扫描件', 'warning', '上传盖章扫描件并核验通过后才能申请开票。'),
  VERIFIED_EFFECTIVE: entry('扫描件已生效', 'success', '盖章扫描件已核验生效。'),
};

/** The state of a contract's stamped scan, if one is asked for. */
export function complianceEntry(record: BusinessRecord | undefined): CrmEnumEntry | undefined {
  const status = toFieldText(record?.data.complianceStatus);
  // No entry means that there is nothing to show, which differs from a status that is unknown.
  if (!status || status === 'NOT_APPLICABLE') return undefined;
  // A status outside the table is shown by its raw code in a neutral tone.
  return COMPLIANCE[status as ContractComplianceStatus] ?? entry(status, 'neutral', '');
}

const STATUS_TONES: Readonly<Record<string, SemanticTone>> = {
  ACTIVE: 'success',
  APPROVED: 'success',
  COMPLETED: 'success',
  PENDING_APPROVAL: 'warning',
  PLANNED: 'info',
  REJECTED: 'danger',
};

export const statusTone = (status: unknown): SemanticTone =>
  STATUS_TONES[toFieldText(status)] ?? 'neutral';

/** What a dialog names: a payment and a visit have only a number, which tells nobody whose they are. */
export function tradeSubject(record: BusinessRecord | undefined): string | undefined {
  if (!record) return undefined;
  const { customerName, data } = record;
  // A payment HK-9 becomes "HK-9 · " and the customer's name, while a record with a name or an
  // invoice title goes without the customer.
  const whose = data.name || data.invoiceTitle ? '' : customerName;
  return [tradeRowTitle(record), whose].filter(Boolean).join(' · ');
}

/** Number and name, as far as the record has them. */
export function tradeRowTitle({ data }: Pick<BusinessRecord, 'data'>): string {
  // The number comes first; a part that is missing is dropped together with its separator.
  return [data.code ?? data.number, data.name ?? data.invoiceTitle]
    .map(toFieldText)
    .filter(Boolean)
    .join(' · ');
}
