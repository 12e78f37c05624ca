/*
 * Takes the record focus through a series of addresses with a real router on an in-memory history,
 * so its computed values are checked as the query changes.
 */
import { expect, it } from 'vitest';
import { createApp } from 'vue';
import { createMemoryHistory, createRouter } from 'vue-router';

import { useRecordFocus } from './use-record-focus';

it('narrows a list to one record until the focus is cleared', async () => {
  const component = { render: () => null };
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [{ component, path: '/sales/:kind' }],
  });
  const focus = createApp(component).use(router).runWithContext(useRecordFocus);
  await router.push('/sales/invoices?entityId=a&entityId=b');
  // A key given twice arrives as an array, which counts as no focus, so even 'c' matches.
  expect([focus.focusId.value, focus.matchesFocus('c')]).toEqual(['', true]);
  await router.push('/sales/invoices?entityId=..%2Faccounts');
  expect(focus.focusId.value).toBe('');
  await router.push('/sales/invoices?entityId=a&paymentPlanId=p&tab=history');
  expect(['a', 'b'].map(focus.matchesFocus)).toEqual([true, false]);
  // `paymentPlanId` goes too, though the focus was made with `entityId` alone.
  await focus.clearFocus();
  expect(router.currentRoute.value.fullPath).toBe('/sales/invoices?tab=history');
});
