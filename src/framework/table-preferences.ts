/*
 * Provides the table settings to the whole application under one injection key. Both values are
 * computed from the shared preferences, so tables follow a later change.
 */
import { computed } from 'vue';
import type { Plugin } from 'vue';

import { snapPageSize } from '@/shared/paging';

import { normalizeDensity, TABLE_PREFERENCES_KEY } from './crm-table-settings';
import type { TablePreferences } from './crm-table-settings';
import { preferences } from './preferences';

/** Gives every table the page size and the density of the preferences. */
export const tablePreferencesPlugin: Plugin = {
  install(app) {
    const { extension } = preferences;
    const tablePreferences: TablePreferences = {
      defaultPageSize: computed(() => snapPageSize(extension.defaultTableSize)),
      density: computed(() => normalizeDensity(extension.tableDensity)),
      // Writes to the preferences, from which `density` is computed again; the value is normalized
      // on the way in and on the way out.
      setDensity(density) {
        extension.tableDensity = normalizeDensity(density);
      },
    };
    app.provide(TABLE_PREFERENCES_KEY, tablePreferences);
  },
};
