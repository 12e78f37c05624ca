/*
 * Tries the page tools on a real router with its history in memory, without mounting anything.
 * `openCustomers` opens the customers page, grants two routes and returns the tools with a reader
 * for the current address. Rights to write come from the shared navigation snapshot instead, which
 * a test sets itself.
 */
import { createPinia } from 'pinia';
import { afterEach, expect, it } from 'vitest';
import { createApp } from 'vue';
import { createMemoryHistory, createRouter } from 'vue-router';

import { navigationSnapshot } from '@/framework/access/navigation-grant';
import { isSalesRouteVisible } from '@/framework/access/sales-menu-policy';
import { useAccessStore } from '@/framework/stores';

import { usePageTools } from './use-page-tools';

const component = { render: () => null };
const routes = ['/sales/customers', '/sales/contacts'].map((path) => ({ component, path }));

async function openCustomers(query = '') {
  const router = createRouter({ history: createMemoryHistory(), routes });
  await router.push(`/sales/customers${query}`);
  const app = createApp(component).use(createPinia()).use(router);
  // The tools inject the router and the store, which outside a component works only within the
  // app's context.
  const page = app.runWithContext(() => {
    useAccessStore().accessRoutes = routes;
    return usePageTools('/sales/customers');
  });
  return { address: () => router.currentRoute.value.fullPath, page };
}

afterEach(() => {
  // The snapshot is module state, so a grant left in it would leak into the next test.
  navigationSnapshot.value = null;
});

it('takes keys out of its own address only', async () => {
  const { address, page } = await openCustomers('?entityId=c1&tab=files');
  // `focusId` is not in the address, so nothing is replaced.
  await page.dropQuery(['focusId']);
  expect(address()).toBe('/sales/customers?entityId=c1&tab=files');
  await page.dropQuery(['entityId', 'focusId']);
  expect(address()).toBe('/sales/customers?tab=files');
  await page.openRecord('/sales/contacts', 'k1');
  // The address now belongs to contacts, so the customers page must leave its `entityId` alone.
  await page.dropQuery(['entityId']);
  expect(address()).toBe('/sales/contacts?entityId=k1');
});

it('opens no record of a page that is not granted', async () => {
  const { address, page } = await openCustomers();
  // Leads are not among the granted routes; contacts are, but the second call has no id. Both do
  // nothing.
  await page.openRecord('/sales/leads', 'l1');
  await page.openRecord('/sales/contacts', '');
  expect(address()).toBe('/sales/customers');
});

it('reads rights to write from the grant, page by page', async () => {
  const { page } = await openCustomers();
  expect(page.maintain('/sales/customers')).toBe(false);
  const paths = ['/sales/customers', '/sales/marketing'];
  navigationSnapshot.value = {
    applicationCode: 'CORVANE_CRM',
    buttons: [],
    buttonsByPath: {
      '/sales/customer-operations': ['CRM_CUSTOMER_WRITE'],
      '/sales/customers': ['CRM_CUSTOMER_WRITE'],
    },
    menus: [],
    paths,
  };
  expect(page.maintain('/sales/customers')).toBe(true);
  // It has the button, but its path is missing from `paths`, and a button alone gives no right.
  expect(page.maintain('/sales/customer-operations')).toBe(false);
  expect(page.button('/sales/customers', 'CRM_CUSTOMER_CREATE')).toBe(false);
  // Seen without being listed in `paths` itself, but with no button for it there is no right to
  // write.
  expect(isSalesRouteVisible('/sales/marketing-submissions')).toBe(true);
  expect(page.maintain('/sales/marketing-submissions')).toBe(false);
});
