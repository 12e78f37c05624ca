/*
 * Feeds the rows of one entry kind into a held list that filters them by entity and text. The rows
 * come from a function that reads kind, configuration and departments at each call, not from a
 * copy.
 */
import { useHeldList } from '@/records/desktop/use-held-list';

import { entryRows, matchesEntry } from './entry-rows';
import type { EntryKind, EntryQuery } from './entry-rows';
import type { Configuration } from './use-configuration';

export type EntryList = ReturnType<typeof useEntryList>;

/** The entries of one kind, found and paged in what is held. */
export function useEntryList(options: { configuration: Configuration; kind: () => EntryKind }) {
  const { configuration, departments } = options.configuration;
  return useHeldList({
    emptyFilters: (): EntryQuery => ({ entity: '', text: '' }),
    matches: matchesEntry,
    records: () => entryRows(options.kind(), configuration.value, departments.value),
  });
}
