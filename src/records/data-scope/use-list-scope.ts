/*
 * Ties a list's filters and its current query to the tiers that the user holds. When the tiers
 * change, both are fitted separately, because the filters may hold a choice not yet queried.
 */
import { computed } from 'vue';
import type { Ref } from 'vue';

import {
  currentScopeText,
  narrowedDataScope,
  reconcileDataScopeFilter,
} from '@/framework/auth/data-scope-tiers';
import type { DataScope } from '@/framework/types';

import { useDataScope, watchDataScopeTiers } from './use-data-scope';

/** The data scope of a desktop list: what can be chosen, what applies, and that it fits the user. */
export function useListScope(list: {
  filters: { dataScope?: DataScope };
  load: (page: number) => unknown;
  query: Ref<{ dataScope?: DataScope }>;
}) {
  const { filters, query } = list;
  const { departments, tiers } = useDataScope();
  watchDataScopeTiers(
    () => tiers.value,
    () => {
      filters.dataScope = narrowedDataScope(filters.dataScope, tiers.value);
      const fitted = reconcileDataScopeFilter(query.value, tiers.value);
      // Null means that the query still fits, so the list is not loaded again.
      if (!fitted) return;
      query.value = fitted;
      // The new query must be set before this load, and the old page number may not exist in its
      // result.
      void list.load(1);
    },
  );

  return {
    departments,
    scopeNote: computed(() =>
      currentScopeText(query.value.dataScope, tiers.value, departments.value),
    ),
    tiers,
  };
}
