export interface MobileSearchGroup<T = unknown> {
  failure?: { message: string; traceId?: string };
  items: readonly T[];
  key: string;
  /** The record kind in words */
  label: string;
  status: 'error' | 'loading' | 'ok';
  /** Matches in all, also those that are not among the items */
  total: number;
}

/** Searches for `MobileGlobalSearch`; every field is reactive. */
export interface MobileGlobalSearchController<T = unknown> {
  clearRecent: () => unknown;
  groups: readonly MobileSearchGroup<T>[];
  /** The keyword of the results on screen */
  keyword: string;
  /** The search found nothing in any group. */
  noResult: boolean;
  recent: readonly string[];
  retryGroup: (key: string) => unknown;
  submit: (keyword: string) => unknown;
  summary: string;
}
