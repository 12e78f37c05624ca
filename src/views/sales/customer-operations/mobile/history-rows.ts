/*
 * Turns owner changes, pool stays, shares and merges into one shape of row, so that a single view
 * can show them all. Each builder sorts its entries newest first, resolves user ids through the
 * resolver it is given, and formats the time for Shanghai. The helpers at the end word who did it
 * and let the system's own changes override the tone. Nothing is kept between calls.
 */
import type {
  MergeHistoryEntry,
  OwnerHistoryEntry,
  PoolHistoryEntry,
  ShareHistoryEntry,
} from '@/api/sales/customer-operations';
import { newestFirst } from '@/shared/newest-first';
import { formatShanghaiDateTime } from '@/shared/shanghai-time';
import {
  handedOverText,
  mergeCounts,
  ownerHistoryActorName,
  ownerHistoryReasonLabel,
  phoneOwnerActionLabel,
  shareActionLabel,
  shareChangeText,
} from '@/records/sales';

/** One row of the phone's history of a customer. */
export interface HistoryRow {
  desc: string;
  /**
   * Left out altogether when there is nothing to add: the builders spread either an object with it
   * or a falsy value, which adds no property.
   */
  extra?: string;
  foot: string;
  key: string;
  time: string;
  title: string;
  tone: 'person' | 'pool' | 'system';
}

/** The second text stands for an id without a name. */
export type NameResolver = (userId: null | string | undefined, unnamed: string) => string;

/**
 * Owner changes that move a customer into or out of the pool; their rows get the pool tone unless
 * SYSTEM made them.
 */
const POOL_ACTIONS = ['CLAIMED', 'RECYCLED', 'RELEASED'];

export function ownerHistoryRows(
  entries: readonly OwnerHistoryEntry[],
  name: NameResolver,
): HistoryRow[] {
  // The index is taken after sorting. It keeps keys apart when two entries share request and time,
  // but a newer entry shifts the keys of the older ones.
  return newestFirst(entries, ({ changedAt }) => changedAt).map((entry, index) => {
    // The resolver replaces a missing id by a dash, and the fallback after it catches an id whose
    // name is empty. A first assignment to u1 thus reads 负责人：— → 林若溪.
    const owners = [entry.previousOwnerUserId, entry.newOwnerUserId];
    const carried = handedOverText(entry);
    return {
      desc: `负责人：${owners.map((id) => name(id, '—') || '—').join(' → ')}`,
      ...(carried && { extra: carried }),
      foot: `${actor(entry.changedByUserId, name)} · 原因：${ownerHistoryReasonLabel(entry.reason)}`,
      key: `${entry.requestId || 'owner'}-${entry.changedAt}-${index}`,
      time: formatShanghaiDateTime(entry.changedAt),
      title: phoneOwnerActionLabel(entry.action),
      tone: toneOf(entry.changedByUserId, POOL_ACTIONS.includes(entry.action) ? 'pool' : 'person'),
    };
  });
}

export function poolHistoryRows(
  entries: readonly PoolHistoryEntry[],
  name: NameResolver,
): HistoryRow[] {
  // Sorted by entry into the pool, so a later claim does not move a row. A source other than
  // RECYCLED is titled as a release.
  return newestFirst(entries, ({ enteredAt }) => enteredAt).map((entry) => ({
    desc: `原负责人：${name(entry.previousOwnerUserId, '—') || '—'}`,
    ...(entry.claimedByUserId && {
      extra: `领取人：${name(entry.claimedByUserId, '暂不可用')} · ${formatShanghaiDateTime(entry.claimedAt)}`,
    }),
    foot: `${actor(entry.enteredByUserId, name)} · 原因：${ownerHistoryReasonLabel(entry.reason)}`,
    key: entry.id,
    time: formatShanghaiDateTime(entry.enteredAt),
    title: entry.source === 'RECYCLED' ? '回收到公海' : '释放到公海',
    tone: toneOf(entry.enteredByUserId, 'pool'),
  }));
}

export function shareHistoryRows(
  entries: readonly ShareHistoryEntry[],
  name: NameResolver,
): HistoryRow[] {
  return newestFirst(entries, ({ changedAt }) => changedAt).map((entry) => {
    // The second fallback is needed because a resolver may return an empty string for an id it
    // does not know.
    const member = name(entry.userId, '暂不可用') || '暂不可用';
    return {
      desc: `成员：${member}；${shareChangeText(entry.fromAccess, entry.toAccess)}`,
      foot: actor(entry.changedByUserId, name),
      key: entry.id,
      time: formatShanghaiDateTime(entry.changedAt),
      title: shareActionLabel(entry.action),
      tone: toneOf(entry.changedByUserId, 'person'),
    };
  });
}

export function mergeHistoryRows(
  entries: readonly MergeHistoryEntry[],
  name: NameResolver,
): HistoryRow[] {
  return newestFirst(entries, ({ mergedAt }) => mergedAt).map((entry) => {
    const customers = [entry.sourceName, entry.targetName];
    // Only whole numbers above zero are listed. Contacts 2, invoices 1 and shares 0 become 联系人
    // 2、关联记录 1, and without any the extra line is left out.
    const moved = mergeCounts(entry.counts)
      .filter(({ count }) => Number.isInteger(count) && count > 0)
      .map(({ count, label }) => `${label} ${count}`);
    return {
      desc: customers.map((customer) => customer?.trim() || '名称暂不可用').join(' → '),
      ...(moved.length > 0 && { extra: `迁移：${moved.join('、')}` }),
      foot: `${actor(entry.mergedByUserId, name)} · 原因：${entry.reason?.trim() || '—'}`,
      key: entry.requestId,
      time: formatShanghaiDateTime(entry.mergedAt),
      title: '合并客户',
      tone: 'person',
    };
  });
}

/**
 * Narrows the resolver to one argument, with 暂不可用 for a person without a name.
 */
function actor(userId: string, name: NameResolver): string {
  return `执行人：${ownerHistoryActorName(userId, (id) => name(id, '暂不可用'))}`;
}

/**
 * SYSTEM wins over the tone asked for: a CLAIMED entry is pool when u1 made it and system when
 * SYSTEM did.
 */
function toneOf(userId: string, tone: HistoryRow['tone']): HistoryRow['tone'] {
  return userId === 'SYSTEM' ? 'system' : tone;
}
