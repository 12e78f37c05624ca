/*
 * Checks that an empty page 3 makes `usePagedList` fetch page 2, and that a second empty answer
 * ends the search there while the load still counts as done.
 */
import { expect, it, vi } from 'vitest';
import { effectScope } from 'vue';

import { usePagedList } from './use-paged-list';

it('leaves a page that was emptied, but only ever backwards', async () => {
  const answers = [
    { items: [], page: 3, size: 10, total: 20 },
    // Counted before the last records were deleted
    { items: [], page: 9, size: 10, total: 20 },
  ];
  // A third fetch would bring in `late`, which the empty list expected below rules out.
  const fetch = vi.fn(
    async () => answers.shift() ?? { items: ['late'], page: 2, size: 10, total: 1 },
  );
  const scope = effectScope();
  const list = scope.run(() => usePagedList({ fetch, onFailure: () => {} }));
  expect(await list?.load(3, 10)).toBe(true);
  expect(fetch.mock.calls).toEqual([
    [3, 10],
    [2, 10],
  ]);
  expect(list?.items.value).toEqual([]);
  scope.stop();
});
