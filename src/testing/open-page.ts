/*
 * Mounts a component at its path behind a real router with its history in memory, served by a
 * gateway that runs in the page for the given user. The caller gets the gateway's handle back
 * together with the router.
 */
import { h } from 'vue';
import type { Component } from 'vue';
import { createMemoryHistory, createRouter } from 'vue-router';
import type { LocationQueryRaw } from 'vue-router';

import { staff } from '@gateway/core/people';
import type { GatewayUser } from '@gateway/core/types';
import { services } from '@gateway/services';
import { openGatewayInPage } from '@gateway/testing-page';

import { message } from '@/components/controls';
import { renderDesktop } from '@/components/desktop/render-desktop';
import { renderPhone } from '@/components/mobile/render-phone';
import PageView from '@/framework/PageView.vue';
import { useAccessStore } from '@/framework/stores';

/**
 * Catches every other path with an empty component, so that a link off the page under test still
 * resolves.
 */
const elsewhere = { component: { render: () => null }, path: '/:path(.*)*' };

/** Opens a page for a user, with its real clients and every service. */
export async function openPage(
  content: Component,
  options: { path: string; phone?: boolean; query?: LocationQueryRaw; user?: GatewayUser },
) {
  const { path, phone = false, query, user = staff.sales } = options;
  // Told by the page of an earlier test.
  message.destroy();
  const opened = openGatewayInPage(services, user);
  const granted = Object.keys(user.pages);
  // Each page granted to the user becomes a route whose name and path are both its key.
  useAccessStore().accessRoutes = granted.map((path) => ({ ...elsewhere, name: path, path }));
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [{ component: content, path }, elsewhere],
  });
  // Navigation ends before the rendering, so the first draw already has the route and query.
  await router.push({ path, query });
  const Host = () => h(PageView, { keptNames: [] });
  await (phone ? renderPhone : renderDesktop)(Host, [opened.pinia, router]);
  return { ...opened, router };
}
