import { createPinia, setActivePinia } from 'pinia';
import { expect, test, vi } from 'vitest';
import { effectScope, nextTick, reactive } from 'vue';

import type { SalesDirectory, SalesPageTools } from '..';
import { useRecordList } from './use-record-list';

test('another user sees neither the records nor the conditions of the one before', async () => {
  setActivePinia(createPinia());
  const directory = reactive({ identity: '7:1' }) as SalesDirectory;
  const scope = effectScope();
  const list = scope.run(() =>
    useRecordList({
      defaults: () => ({}),
      directory,
      // Each id spells out the identity and keyword at the time of the call, so the items reveal
      // whose request filled the list.
      fetch: async ({ keyword }) => ({
        hasMore: false,
        items: [{ id: `${directory.identity} ${keyword}` }],
      }),
      itemKey: ({ id }) => id,
      memoryKey: 'SalesCustomers',
      page: { onThisPage: () => false, route: { query: {} } } as unknown as SalesPageTools,
    }),
  );
  list?.query.apply({ keyword: '云杉' });
  await vi.waitFor(() => expect(list?.loader.state.items).toEqual([{ id: '7:1 云杉' }]));

  Object.assign(directory, { identity: '7:2' });
  // One tick is enough to empty the list; the new records may come later.
  await nextTick();
  expect(list?.loader.state.items).toEqual([]);
  // The id ends in a space because the keyword was reset.
  await vi.waitFor(() => expect(list?.loader.state.items).toEqual([{ id: '7:2 ' }]));
  scope.stop();
});
