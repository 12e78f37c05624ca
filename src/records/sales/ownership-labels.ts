/*
 * Translates the codes and texts of ownership and sharing history into what users read, mostly by
 * looking them up in fixed tables. An unknown action gets a general label, while an unknown reason
 * is shown as written, since people may type it. The counts of a merge are ordered and summed by
 * mergeCounts, which also supplies the sentence about what was handed over with a customer.
 */
import type { ShareAccess } from '@/api/sales/customer-access';
import { MERGE_COUNT_LABELS } from '@/api/sales/customer-operations';
import type { OwnerHistoryEntry } from '@/api/sales/customer-operations';

const ACTIONS: ReadonlyMap<string, string> = new Map([
  ['INITIAL_ASSIGNMENT', '初始分配'],
  ['ASSIGN', '分配'],
  ['ASSIGNED', '分配'],
  ['TRANSFER', '移交'],
  ['TRANSFERRED', '移交'],
  ['RELEASED', '释放到公海'],
  ['CLAIMED', '公海领取'],
  ['RECYCLED', '回收到公海'],
  ['UNCHANGED', '负责人未变更'],
]);

/** Reasons that the service itself writes, in lower case. */
const SYSTEM_REASONS: ReadonlyMap<string, string> = new Map([
  ['initial owner', '初始分配负责人'],
  ['claimed from customer', '从客户公海领取'],
  ['claimed from customer pool', '从客户公海领取'],
  ['confirmed acquisition', '主动留资确认建档'],
  ['marketing submission converted', '市场留资转为线索'],
]);

export function ownerHistoryActionLabel(action: null | string | undefined): string {
  return ACTIONS.get(action ?? '') ?? '归属变更';
}

/** The phone calls it 转交, as its buttons do. */
export function phoneOwnerActionLabel(action: null | string | undefined): string {
  // Rewrites the finished label, so both TRANSFER and TRANSFERRED change and labels without that
  // word pass through.
  return ownerHistoryActionLabel(action).replace('移交', '转交');
}

export function ownerHistoryReasonLabel(reason: null | string | undefined): string {
  const text = reason?.trim() ?? '';
  // Lower case serves the lookup alone; text that is not in the table keeps its own case, trimmed.
  // Missing or blank reasons become a dash.
  return SYSTEM_REASONS.get(text.toLowerCase()) ?? (text || '—');
}

export function ownerHistoryActorName(
  userId: null | string | undefined,
  nameOf: (userId: null | string | undefined) => string,
): string {
  return userId === 'SYSTEM' ? '系统' : nameOf(userId);
}

const SHARE_ACTIONS: ReadonlyMap<string, string> = new Map([
  ['GRANTED', '授予共享'],
  ['MERGED_IN', '合并带入'],
  ['REVOKED', '撤销共享'],
  ['UPDATED', '调整权限'],
]);

export const SHARE_ACCESS_OPTIONS: readonly { label: string; value: ShareAccess }[] = Object.freeze(
  [
    { label: '只读', value: 'READ' },
    { label: '编辑基础资料', value: 'EDIT' },
  ],
);

export function shareAccessLabel(access: null | string | undefined): string {
  // An unknown or absent access gives an empty string, which shareChangeText replaces with a
  // different word on either side.
  return SHARE_ACCESS_OPTIONS.find(({ value }) => value === access)?.label ?? '';
}

export const shareActionLabel = (action: string): string => SHARE_ACTIONS.get(action) ?? '共享变更';

/** What a colleague may do, before and after */
export function shareChangeText(
  from: null | string | undefined,
  to: null | string | undefined,
): string {
  // From nothing to EDIT reads '无 → 编辑基础资料'; from READ to nothing reads '只读 → 已撤销'.
  return `${shareAccessLabel(from) || '无'} → ${shareAccessLabel(to) || '已撤销'}`;
}

/**
 * What a merge moved or would move, each kind in words and in its usual order; kinds without words
 * are one line.
 */
export function mergeCounts(
  counts: Readonly<Record<string, number>> | undefined,
): { count: number; kind: string; label: string }[] {
  // Walking the label table rather than the counts fixes the order. A kind that is absent is left
  // out, but a count of 0 stays.
  const known = Object.entries(MERGE_COUNT_LABELS).flatMap(([kind, label]) => {
    const count = counts?.[kind];
    return count === undefined ? [] : [{ count, kind, label }];
  });
  // hasOwn ignores inherited names, so a kind called 'toString' would still count as one without
  // words.
  const others = Object.entries(counts ?? {}).filter(
    ([kind]) => !Object.hasOwn(MERGE_COUNT_LABELS, kind),
  );
  if (others.length === 0) return known;
  const count = others.reduce((sum, [, number]) => sum + number, 0);
  // Present whenever some kind lacks words, even if the sum is 0.
  return [...known, { count, kind: 'others', label: '关联记录' }];
}

/** What went on with a customer to its next owner */
export function handedOverText({ handedOver }: Pick<OwnerHistoryEntry, 'handedOver'>): string {
  // Zeros are dropped here, unlike in a merge. If nothing remains, or no counts were given, the
  // text is empty rather than a heading without a list.
  const parts = mergeCounts(handedOver)
    .filter(({ count }) => count > 0)
    .map(({ count, label }) => `${label} ${count}`);
  return parts.length > 0 ? `随客户转给新负责人：${parts.join('、')}` : '';
}
