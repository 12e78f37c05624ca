/*
 * Derives the texts around the cards from the list's controller and holds no state of its own. The
 * count and the keyword join into one line, which `conditionsShown` can hide, while the footer
 * appears only under cards.
 */
import { computed } from 'vue';

import { describeEmptyState } from '@/shared/empty-state';
import { MOBILE_COPY } from '@/shared/mobile-copy';
import {
  listFooterState,
  listTotalsText,
  type ListFooterState,
} from '@/components/mobile/list/query';

import type { MobileListController } from './use-mobile-list';

/** What the lines above and below the cards say. */
export function useListSummary<T, F extends object>({
  emptyKind,
  loader: { state },
  query,
  view,
}: MobileListController<T, F>) {
  const countsNothing = computed(
    () => emptyKind.value !== null && describeEmptyState(emptyKind.value).showsTotal,
  );

  const countText = computed(() => {
    // Comes before the view, so a reload says so even while the old cards are still there.
    if (state.status === 'idle' || state.status === 'loading') return MOBILE_COPY.loading;
    if (view.value === 'empty') return countsNothing.value ? '共 0 条' : undefined;
    const { items, total, totalKnown } = state;
    return view.value === 'cards'
      ? listTotalsText({ loaded: items.length, total, totalKnown })
      : undefined;
  });

  const conditionsText = computed(() => {
    const keyword = query.keyword.value && `关键词“${query.keyword.value}”`;
    // Drops missing parts with their separator: `共 0 条 · 关键词“abc”` with both, just the keyword
    // part when there is no count.
    return [countText.value, keyword].filter(Boolean).join(' · ');
  });

  return {
    conditionsShown: computed(
      () =>
        view.value !== 'skeleton' &&
        (emptyKind.value === null || countsNothing.value) &&
        (conditionsText.value !== '' || query.chips.value.length > 0),
    ),
    conditionsText,
    footer: computed((): ListFooterState =>
      view.value === 'cards' ? listFooterState(state) : { kind: 'none' },
    ),
  };
}
