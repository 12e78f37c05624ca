/*
 * Holds the search conditions of a list page: the filters and keyword in force, and the drafts the
 * user is still editing. Drafts change freely without any effect on the list. Each change to what
 * is in force goes through one inner function, which updates the refs, saves to the memory and
 * then calls onQuery. The starting values come from the initial query, else from the memory, else
 * from the defaults.
 */
import { computed, shallowReadonly, shallowRef, type ComputedRef, type Ref } from 'vue';

import { reconcileDataScopeFilter } from '@/framework/auth/data-scope-tiers';
import type { DataScope } from '@/framework/types';
import { copyContent, sameContent } from '@/shared/same-content';

import { recallQuery, rememberQuery, type ListMemory } from './list-memory';

/** An applied condition that the user can take away again. */
export interface ListChip<F> {
  /**
   * Has to be unique among the chips of a page, since removal takes the first match.
   */
  key: string;
  label: string;
  /** The condition with its name, for assistive technology and the tooltip. */
  fullLabel?: string;
  /**
   * Returns the filters to apply next; what it returns is queried at once.
   */
  remove: (filters: F) => F;
}

export interface ListConditionsOptions<F extends object> {
  defaults: () => F;
  /** A query that the page starts with, from a deep link say; the memory is then not read. */
  initial?: { filters?: F; keyword?: string };
  /**
   * When left out, nothing is recalled or saved.
   */
  memory?: ListMemory;
  dataTiers?: () => readonly DataScope[];
  chips?: (filters: F) => ListChip<F>[];
  /** The number on the filter button; default: the number of chips. */
  count?: (filters: F) => number;
  /**
   * Called after the refs and the memory are up to date, so it can read the new conditions. It
   * does not run for the starting values.
   */
  onQuery?: () => void;
}

export interface ListConditions<F extends object> {
  applied: Readonly<Ref<F>>;
  keyword: Readonly<Ref<string>>;
  keywordDraft: Readonly<Ref<string>>;
  /** The filters as edited in the filter sheet, while it is open. */
  draft: Readonly<Ref<F | undefined>>;
  appliedCount: ComputedRef<number>;
  chips: ComputedRef<ListChip<F>[]>;
  /**
   * Compares with the defaults and does not count chips, so a filter without a chip counts too.
   */
  hasConditions: ComputedRef<boolean>;
  /** The page started with conditions from the memory. */
  restored: boolean;
  setKeywordDraft: (text: string) => void;
  submitKeyword: () => void;
  clearKeyword: () => void;
  openDraft: () => F;
  updateDraft: (filters: F) => void;
  resetDraft: () => void;
  applyDraft: () => void;
  discardDraft: () => void;
  removeChip: (key: string) => void;
  clearConditions: () => void;
  apply: (query: { filters?: F; keyword?: string }) => void;
}

export function useListConditions<F extends object>(
  options: ListConditionsOptions<F>,
): ListConditions<F> {
  // The presence of an initial query decides, not its content: an empty object also keeps the
  // memory unread.
  const remembered = options.initial ? undefined : recallReconciled(options);
  const applied = shallowRef(
    copyContent(options.initial?.filters ?? remembered?.filters ?? options.defaults()),
  );
  // An empty initial keyword stays empty, because only null or undefined falls through to the next
  // source.
  const keyword = shallowRef(options.initial?.keyword ?? remembered?.keyword ?? '');
  const keywordDraft = shallowRef(keyword.value);
  const draft = shallowRef<F>();

  const chips = computed(() => options.chips?.(applied.value) ?? []);
  const appliedCount = computed(() => options.count?.(applied.value) ?? chips.value.length);
  const hasConditions = computed(
    () => keyword.value.trim() !== '' || !sameContent(applied.value, options.defaults()),
  );

  // Parts left out keep their value, so a new keyword does not touch the filters. "  港联 " is
  // applied as "港联" and the draft takes the same text. An unchanged query still calls onQuery;
  // repeats are not held back here.
  function query(next: { filters?: F; keyword?: string }) {
    if (next.filters) applied.value = copyContent(next.filters);
    if (next.keyword !== undefined) {
      keyword.value = next.keyword.trim();
      keywordDraft.value = keyword.value;
    }
    // Saved before onQuery, so the conditions are kept even if the load it starts fails.
    if (options.memory) {
      rememberQuery(options.memory, { filters: applied.value, keyword: keyword.value });
    }
    options.onQuery?.();
  }

  return {
    applied: shallowReadonly(applied),
    keyword: shallowReadonly(keyword),
    keywordDraft: shallowReadonly(keywordDraft),
    draft: shallowReadonly(draft),
    appliedCount,
    chips,
    hasConditions,
    restored: remembered !== undefined && hasConditions.value,
    setKeywordDraft(text) {
      keywordDraft.value = text;
    },
    submitKeyword: () => query({ keyword: keywordDraft.value }),
    clearKeyword: () => query({ keyword: '' }),
    openDraft() {
      const copy = copyContent(applied.value);
      draft.value = copy;
      return copy;
    },
    updateDraft(filters) {
      // The ref is shallow: a new object has to be passed in, as editing the old one in place
      // would not redraw anything.
      draft.value = filters;
    },
    resetDraft() {
      // Touches only the draft; the list changes when the draft is applied.
      draft.value = options.defaults();
    },
    applyDraft() {
      // Without an open draft there is nothing to apply, so a second call does nothing.
      if (!draft.value) return;
      const filters = draft.value;
      // Closed before the query runs, so onQuery already sees the sheet without a draft.
      draft.value = undefined;
      query({ filters });
    },
    discardDraft() {
      draft.value = undefined;
    },
    removeChip(key) {
      const chip = chips.value.find((entry) => entry.key === key);
      if (chip) query({ filters: chip.remove(copyContent(applied.value)) });
    },
    clearConditions: () => query({ filters: options.defaults() }),
    apply: query,
  };
}

/** The remembered query, with a data scope that the user still holds. */
function recallReconciled<F extends object>({ dataTiers, memory }: ListConditionsOptions<F>) {
  // Without a memory, an entry or tiers there is nothing to reconcile, and the entry, or
  // undefined, is returned as it is.
  const entry = memory && recallQuery<F>(memory);
  if (!memory || !entry || !dataTiers) return entry;
  try {
    const filters = reconcileDataScopeFilter(entry.filters, dataTiers());
    // A result without filters means that the entry stands unchanged.
    if (!filters) return entry;
    const reconciled = { ...entry, filters };
    // Written back, so that the next visit starts from the reconciled filters and the old scope
    // does not return.
    rememberQuery(memory, reconciled);
    return reconciled;
  } catch {
    // If the tiers cannot be read or reconciling fails, the remembered query is still used as it
    // was.
    return entry;
  }
}
