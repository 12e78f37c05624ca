/*
 * Turns the state of a list query into what the footer shows and into the line of totals. Loading
 * and failure of a further batch come before the count, and a list that is empty or not ready has
 * no footer.
 */
import type { ListQueryState } from './use-list-query';

export type ListFooterState =
  | { kind: 'none' }
  | { kind: 'loading' }
  | { kind: 'error'; message: string; traceId?: string }
  | { kind: 'more'; label: string; summary?: string }
  | { kind: 'done'; text: string };

export function listFooterState(
  state: Readonly<ListQueryState<unknown>>,
  unit = '条',
): ListFooterState {
  const loaded = state.items.length;
  if (state.status !== 'ready' || loaded === 0) return { kind: 'none' };
  if (state.moreStatus === 'loading') return { kind: 'loading' };
  if (state.moreStatus === 'error') {
    const { message = '', traceId } = state.moreFailure ?? {};
    return traceId ? { kind: 'error', message, traceId } : { kind: 'error', message };
  }
  const { total, totalKnown } = state;
  if (state.hasMore) {
    // With 45 in total and 20 loaded, 25 are left. An unknown total, or one not above the loaded
    // count, gives a label without a number.
    const left = totalKnown ? total - loaded : 0;
    const label = left > 0 ? `加载更多（还有 ${left} ${unit}）` : '加载更多';
    return { kind: 'more', label, summary: listTotalsText({ loaded, total, totalKnown }, unit) };
  }
  return {
    kind: 'done',
    text: `已显示全部 ${totalKnown ? Math.max(total, loaded) : loaded} ${unit}`,
  };
}

export function listTotalsText(
  totals: { loaded: number; total: number; totalKnown: boolean },
  unit = '条',
): string | undefined {
  const loaded = Math.max(0, totals.loaded);
  if (!totals.totalKnown) return loaded > 0 ? `已显示 ${loaded} ${unit}` : undefined;
  // A total that lags behind is raised to the loaded count, so 20 reported and 23 loaded reads as
  // 23 of 23.
  const total = Math.max(totals.total, loaded);
  return total > 0 ? `共 ${total} ${unit} · 已显示 ${loaded} ${unit}` : undefined;
}
