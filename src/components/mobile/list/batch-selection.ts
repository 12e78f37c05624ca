/*
 * Keeps the ticked records as a set of keys and derives the rest from the loaded items, so a
 * ticked key whose record is gone no longer counts, though it stays in the set until `prune` or
 * `clear`. Ticking works only in batch mode, and both entering and leaving it empty the set.
 */
import { computed, shallowReadonly, shallowRef, type ComputedRef, type Ref } from 'vue';

import type { ListItemKey } from '@/components/mobile/list/query';

export const BATCH_SELECTION_NOTE = '只能选择已加载的卡片；更换条件或刷新后清空选择。';

export interface BatchSelection<T> {
  /** Batch mode is on. */
  active: Readonly<Ref<boolean>>;
  /**
   * False for an empty list, although `every` alone would give true there.
   */
  allSelected: ComputedRef<boolean>;
  count: ComputedRef<number>;
  selectedItems: ComputedRef<T[]>;
  enter: () => void;
  exit: () => void;
  /** Without `on` the item is flipped. */
  toggle: (item: T, on?: boolean) => void;
  toggleAllLoaded: () => void;
  isSelected: (item: T) => boolean;
  clear: () => void;
  /** Forgets records that are no longer loaded. */
  prune: () => void;
}

export function useBatchSelection<T>(options: {
  items: () => readonly T[];
  key: (item: T) => ListItemKey;
}): BatchSelection<T> {
  const active = shallowRef(false);
  const selected = shallowRef<ReadonlySet<ListItemKey>>(new Set());
  const loaded = computed(() => new Set(options.items().map(options.key)));
  const selectedItems = computed(() => options.items().filter(isSelected));
  const allSelected = computed(
    () => loaded.value.size > 0 && [...loaded.value].every((key) => selected.value.has(key)),
  );

  function isSelected(item: T): boolean {
    return selected.value.has(options.key(item));
  }

  function clear() {
    // An empty set is left in place, since a new one would wake its readers for nothing.
    if (selected.value.size > 0) selected.value = new Set();
  }

  function toggle(item: T, on = !isSelected(item)) {
    const key = options.key(item);
    if (!active.value || !loaded.value.has(key)) return;
    // The copy is needed twice over: the shallow ref notices only a new set, and after
    // `toggleAllLoaded` the current one may be the very set that `loaded` holds.
    const next = new Set(selected.value);
    if (on) next.add(key);
    else next.delete(key);
    selected.value = next;
  }

  return {
    active: shallowReadonly(active),
    allSelected,
    count: computed(() => selectedItems.value.length),
    selectedItems,
    enter() {
      clear();
      active.value = true;
    },
    exit() {
      clear();
      active.value = false;
    },
    toggle,
    toggleAllLoaded() {
      if (active.value) selected.value = allSelected.value ? new Set() : loaded.value;
    },
    isSelected,
    clear,
    prune() {
      const kept = [...selected.value].filter((key) => loaded.value.has(key));
      // With three keys ticked and two of them still loaded, the set is replaced; with all three
      // loaded it stays the same object.
      if (kept.length < selected.value.size) selected.value = new Set(kept);
    },
  };
}

export function batchSelectAllButton(
  allSelected: boolean,
  loadedCount: number,
): { ariaLabel?: string; label: string } {
  if (allSelected) return { label: '取消全选' };
  // Makes any number presentable: 12.7 becomes 12, while -3 and NaN become 0.
  const count = Number.isFinite(loadedCount) ? Math.max(0, Math.floor(loadedCount)) : 0;
  return { ariaLabel: `全选已加载的 ${count} 条`, label: '全选' };
}

export function batchAllSelectedText(count: number): string {
  return `已选择已加载的 ${count} 条`;
}
