import { MERGE_COUNT_LABELS } from '@/api/sales/customer-operations';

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
  return ownerHistoryActionLabel(action).replace('移交', '转交');
}

export function ownerHistoryReasonLabel(reason: null | string | undefined): string {
  const text = reason?.trim() ?? '';
  return SYSTEM_REASONS.get(text.toLowerCase()) ?? (text || '—');
}

export function ownerHistoryActorName(
  userId: null | string | undefined,
  nameOf: (userId: null | string | undefined) => string,
): string {
  return userId === 'SYSTEM' ? '系统' : nameOf(userId);
}

/** What a merge moved or would move, each kind in words, the known ones in their usual order. */
export function mergeCounts(
  counts: Readonly<Record<string, number>> | undefined,
  unknownKind: (kind: string) => string = () => '关联记录',
): { count: number; kind: string; label: string }[] {
  const known = Object.keys(MERGE_COUNT_LABELS);
  const place = (kind: string) => (known.includes(kind) ? known.indexOf(kind) : known.length);
  return Object.entries(counts ?? {})
    .map(([kind, count]) => ({
      count,
      kind,
      label: (known.includes(kind) && MERGE_COUNT_LABELS[kind]) || unknownKind(kind),
    }))
    .sort((one, other) => place(one.kind) - place(other.kind));
}
