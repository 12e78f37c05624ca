/*
 * Words the entries of the customer pool and judges what became of a claim or a release whose
 * answer is unclear. The judging takes two steps: readCustomerRecordOrNull separates a customer
 * that may no longer be read from other failures, and the verify functions then weigh that record
 * together with whether the pool still lists the customer. When a release is refused, the codes in
 * the error are turned into links to the lists where the blocking business is found. The functions
 * share constant tables and keep no state.
 */
import { describeMobileReadFailure } from '@/api/failures/mobile-failure';
import { BUSINESS_REASONS } from '@/api/failures/business-reasons';
import { normalizeRequestError } from '@/api/failures/request-error';
import type { PoolEntry } from '@/api/sales/customer-operations';
import type { CustomerRecord } from '@/api/sales/customer-records';
import type { SheetVerifyResult } from '@/components/mobile/command';
import type { ConfirmFact } from '@/components/mobile/sheet';
import type { CrmEnumEntry } from '@/shared/crm-enum';
import { formatShanghaiDateTime } from '@/shared/shanghai-time';
import { ownerHistoryReasonLabel } from '@/records/sales';
import type { RecordCard } from '@/records/mobile/list/record-card';

export type ReleaseMode = 'recycle' | 'release';

/** The list where business can be handled that keeps a customer out of the pool. */
export interface PoolBlockerLink {
  code: string;
  label: string;
  path: string;
  query: Record<string, string>;
}

/**
 * One object serves all cards and is frozen, so that no card can change it for the others.
 */
const POOL_ENTRY_STATUS: CrmEnumEntry = Object.freeze({
  description: '客户在公海中，可以领取。',
  known: true,
  label: '可领取',
  semantic: 'info',
});

/**
 * Limits the codes looked at, not the links made.
 */
const MAX_BLOCKERS = 10;

/**
 * A code without an entry here gives no link. The customerId is missing on purpose, as
 * poolBlockerLink adds it.
 */
const blockerTargets: Readonly<Record<string, Omit<PoolBlockerLink, 'code'>>> = {
  ACTIVE_OPPORTUNITY: { label: '查看客户商机', path: '/sales/opportunities', query: {} },
  IN_PROGRESS_CONTRACT: {
    label: '查看合同',
    path: '/sales/commercial',
    query: { tab: 'contracts' },
  },
  IN_PROGRESS_PAYMENT_RECEIPT: {
    label: '查看回款',
    path: '/sales/commercial',
    query: { tab: 'payments' },
  },
  OUTSTANDING_PAYMENT_PLAN: {
    label: '查看回款计划',
    path: '/sales/commercial',
    query: { tab: 'contracts' },
  },
};

/**
 * Tells entries apart by customer, which holds as long as a list names a customer once.
 */
export const poolEntryKey = ({ customerId }: PoolEntry) => customerId;

export const poolEntryName = ({ customerName }: PoolEntry) =>
  customerName?.trim() || '名称暂不可用';

export function poolEntryCard(entry: PoolEntry): RecordCard {
  // Only the first fact, the time of entry, is marked numeric; this depends on the order in
  // poolStayFacts.
  return {
    fields: poolStayFacts(entry).map((fact, index) => ({ ...fact, numeric: index === 0 })),
    status: POOL_ENTRY_STATUS,
    tags: [],
    title: poolEntryName(entry),
  };
}

/** What a claim is about, for its confirmation. */
export function claimSummaryFields(entry: PoolEntry, selfName: string): ConfirmFact[] {
  return [...poolStayFacts(entry), { label: '领取后负责人', value: `${selfName} · 本人` }];
}

/**
 * Shared by the card and the confirmation of a claim, so both show the same facts in the same
 * order.
 */
function poolStayFacts({ enteredAt, reason }: PoolEntry): ConfirmFact[] {
  return [
    { label: '入池时间', value: formatShanghaiDateTime(enteredAt) },
    { label: '入池原因', value: ownerHistoryReasonLabel(reason) },
  ];
}

export function isAvailableInPool(
  entries: null | readonly PoolEntry[] | undefined,
  customerId: string,
): boolean {
  // Null, undefined or anything else that is not an array counts as not in the pool.
  return (
    Array.isArray(entries) &&
    entries.some((entry) => entry.customerId === customerId && entry.status === 'AVAILABLE')
  );
}

/** None for a customer that the user may no longer read; any other failure goes on. */
export async function readCustomerRecordOrNull(
  read: () => Promise<CustomerRecord>,
  customerId: string,
): Promise<CustomerRecord | null> {
  let record: CustomerRecord;
  try {
    // Awaited inside the try, because a returned promise would reject outside it and skip the
    // check for an unreadable record.
    record = await read();
  } catch (error) {
    if (describeMobileReadFailure(error, { record: true }).kind === 'unreadable') return null;
    throw error;
  }
  // Stands after the try, so a wrong customer reaches the caller as an error and is not taken for
  // a failed read.
  if (record.customer.id !== customerId) throw new Error('客户记录不符');
  return record;
}

export function verifyClaimOutcome(
  inPool: boolean,
  record: CustomerRecord | null,
): SheetVerifyResult {
  // The pool is asked first: a customer still waiting there was not claimed, even when the record
  // is null. After that, ownership means success, and all else, a colleague's or an unreadable
  // customer, is settled with a warning.
  if (inPool || record?.inPool) return 'not-saved';
  if (record?.access.owner) return 'saved';
  const { detail, title } = BUSINESS_REASONS.POOL_NOT_IN_POOL;
  return { alert: { detail, message: title, type: 'warning' }, kind: 'settled' };
}

export function verifyReleaseOutcome(
  mode: ReleaseMode,
  inPool: boolean,
  record: CustomerRecord | null = null,
): SheetVerifyResult {
  // The reverse of a claim: being in the pool is the success.
  if (inPool || record?.inPool) return 'saved';
  const stillOwned = Boolean(record?.customer.ownerUserId);
  // For a recycle any owner means that nothing happened; for a release only the user's own
  // ownership does. With owner u2 and another user asking, recycle gives not-saved and release
  // gives the settled alert. A null record has no owner and is settled in both modes.
  if (stillOwned && (mode === 'recycle' || record?.access.owner)) return 'not-saved';
  const detail = mode === 'release' ? '客户已不在您的名下，请回到列表核对。' : '请回到列表核对。';
  return {
    alert: { detail, message: '已核对：客户归属已变化。', type: 'warning' },
    kind: 'settled',
  };
}

/**
 * Outer blanks do not count, and 2 and 500 themselves are accepted.
 */
export function validatePoolReason(text: string): string {
  const { length } = text.trim();
  if (length < 2) return '原因至少填写两个字。';
  return length > 500 ? '原因最多500字。' : '';
}

/** Where the user can settle what the refused release named. */
export function poolBlockerLinks(error: unknown, customerId: string): PoolBlockerLink[] {
  const { reasonItems } = normalizeRequestError(error);
  if (!Array.isArray(reasonItems)) return [];
  const links = new Map<string, PoolBlockerLink>();
  // Cut before filtering, so unknown codes use up places too.
  for (const code of reasonItems.slice(0, MAX_BLOCKERS) as unknown[]) {
    const link = poolBlockerLink(code, customerId);
    // Keyed by label, so the first code with a label wins and the links keep the order of the
    // codes.
    if (link && !links.has(link.label)) links.set(link.label, link);
  }
  return [...links.values()];
}

/** None for business without a list to settle it in. */
function poolBlockerLink(code: unknown, customerId: string): PoolBlockerLink | undefined {
  // The check for an own property keeps inherited names such as toString from finding something in
  // the table.
  if (typeof code !== 'string' || !Object.hasOwn(blockerTargets, code)) return undefined;
  const target = blockerTargets[code];
  // Builds a new object, so the table stays unchanged. IN_PROGRESS_CONTRACT for c1 gets the query
  // customerId c1 and tab contracts.
  return target && { ...target, code, query: { customerId, ...target.query } };
}
