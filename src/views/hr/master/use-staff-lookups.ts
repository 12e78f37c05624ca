/*
 * Loads the departments and the dictionaries named by the visible fields, and publishes them
 * through two shallow refs. A call made during a load joins it, while one made afterwards fetches
 * again. Both refs are set only after every request has succeeded, so a failure leaves the former
 * values in place.
 */
import { shallowRef } from 'vue';

import { listDictItemsApi, listHrDepartmentsApi } from '@/api/hr/master';
import type { DictItem } from '@/api/hr/master';
import type { MasterSection } from '@/api/hr/master-fields';
import type { SelectOption } from '@/components/desktop/select/option';

/** Dictionaries and departments that the form of a staff entry offers. */
export function useStaffLookups(options: {
  mayChange: () => boolean;
  sections: () => readonly MasterSection[];
}) {
  const { mayChange, sections } = options;
  // Shallow refs notice only a new value, so the array and the map must be replaced and not
  // changed in place.
  const departments = shallowRef<readonly SelectOption[]>([]);
  const dictionaries = shallowRef<ReadonlyMap<string, readonly DictItem[]>>(new Map());

  let loading: Promise<void> | undefined;

  return { departments, dictionaries, load };

  /** Once for each opening: an item may have been added since the last one. */
  function load(): Promise<void> {
    // Cleared after failure as well as success; otherwise one failed load would be handed to every
    // later caller.
    loading ??= read().finally(() => (loading = undefined));
    return loading;
  }

  async function read(): Promise<void> {
    const fields = sections().flatMap((section) => section.fields);
    // Fields without a dictionary drop out, and two fields that share one cause a single request.
    const types = [...new Set(fields.flatMap(({ dictionary }) => dictionary ?? []))];
    // Without the right to change entries, no departments are requested and that list stays empty.
    const [known, ...items] = await Promise.all([
      mayChange() ? listHrDepartmentsApi() : [],
      ...types.map(listDictItemsApi),
    ]);
    departments.value = known.map(({ id, name }) => ({ label: name, value: id }));
    // Answers come in the order of `types`, and the departments have already been taken off the
    // front, so the same index pairs a type with its items.
    dictionaries.value = new Map(types.map((type, nth) => [type, items[nth] ?? []]));
  }
}
