import { type Page, test as base, expect } from '@playwright/test';

import { allServices } from '../gateway/all-services';
import { createGateway } from '../gateway/core/gateway';
import { grant } from '../gateway/core/pages';
import { staff } from '../gateway/core/people';
import type { GatewayInstance, GatewayUser } from '../gateway/core/types';
import { samplePassword } from '../gateway/platform/accounts';
import { builtFolder, pageIn, servePageAndServices } from '../gateway/server';

export { expect, samplePassword, staff };

/** A phone: `test.use(phone)` in a journey or a group of them. */
export const phone = {
  hasTouch: true,
  isMobile: true,
  userAgent:
    'Mozilla/5.0 (Linux; Android 13; K) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/120.0.0.0 Mobile Safari/537.36',
  viewport: { height: 844, width: 390 },
};

export type Who = keyof typeof staff;

export interface Time {
  /** Moves page and gateway on together; due timers run. */
  pass(milliseconds: number): Promise<void>;
}

interface JourneyFixtures {
  /** Fresh for every journey: records, receipts, sessions, faults (`fail`) and clock. */
  gateway: GatewayInstance;
  /** Pages of sample people in place of their own: `test.use({ granted: { sales: […] } })`. */
  granted: Partial<Record<Who, string[]>>;
  /** Puts a valid session into the pages that open from now on. */
  signIn(who: Who, page?: Page): Promise<void>;
  /** A fake clock; ask for it before the first page opens. */
  time: Time;
  /** Fails the journey when a page throws or breaks its security policy. */
  watchPages: void;
}

interface Server {
  origin: string;
  use(gateway: GatewayInstance): void;
}

/** As the browser and the router tell of it; what the screen makes of it the journey looks at. */
const isFailedRequest = (text: string) =>
  /^(Failed to load resource|导航时请求失败|TypeError: Failed to fetch dynamically)/.test(text);

/** Friday morning in Shanghai: seeds and screens show the same on every run. */
const startAt = new Date('2026-12-18T09:30:00+08:00');

export const test = base.extend<JourneyFixtures, { pageFolder: string; server: Server }>({
  baseURL: ({ server }, use) => use(server.origin),

  granted: [{}, { option: true }],

  gateway: async ({ granted, server }, use) => {
    const users = Object.entries(staff).map(([who, user]: [string, GatewayUser]) => {
      const paths = granted[who as Who];
      return paths ? { ...user, pages: grant(paths) } : user;
    });
    const gateway = createGateway({ services: allServices, startAt, users });
    server.use(gateway);
    await use(gateway);
  },

  page: async ({ gateway, page }, use) => {
    await page.clock.install({ time: gateway.clock.now() });
    await use(page);
  },

  /** The build of the page that is opened. */
  pageFolder: [builtFolder, { option: true, scope: 'worker' }],

  server: [
    async ({ pageFolder }, use) => {
      let current: GatewayInstance | undefined;
      const fetch = (request: Request) =>
        current?.fetch(request) ?? Promise.reject(new Error('No journey is running'));
      const running = await servePageAndServices({ fetch }, () => pageIn(pageFolder), {
        freshConnections: true,
        port: 0,
      });
      await use({
        origin: running.origin,
        use: (gateway) => {
          current = gateway;
        },
      });
      await running.close();
    },
    { scope: 'worker' },
  ],

  signIn: async ({ gateway, page: firstPage }, use) => {
    await use(async (who, page = firstPage) => {
      const { id, tenantId } = staff[who];
      const tokens = gateway.tokens.issue(id);
      const session = {
        ...tokens,
        expiresAt: gateway.clock.now() + (tokens.expires_in - 30) * 1000,
        tenantId: tenantId ?? undefined,
      };
      await page.addInitScript((record) => {
        // The browser's own error page has no storage.
        if (origin === 'null') return;
        // Once for each tab: a reload after signing out stays signed out.
        if (sessionStorage.getItem('journey.session') === record) return;
        sessionStorage.setItem('journey.session', record);
        sessionStorage.setItem('corvane-crm.palisk-session', record);
      }, JSON.stringify(session));
    });
  },

  time: async ({ gateway, page }, use) => {
    await use({
      pass: async (milliseconds) => {
        gateway.clock.advance(milliseconds);
        await page.clock.runFor(milliseconds);
      },
    });
  },

  watchPages: [
    async ({ browser, context }, use) => {
      const faults: string[] = [];
      context.on('weberror', (error) => faults.push(String(error.error().stack)));
      context.on('console', (message) => {
        const text = message.text();
        if (message.type() === 'error' && !isFailedRequest(text)) faults.push(text);
      });
      await use();
      // The next journey goes on in this context, and beside whatever else is still open.
      await context.setOffline(false);
      const others = browser.contexts().filter((other) => other !== context);
      await Promise.all(others.map((other) => other.close()));
      expect(faults).toEqual([]);
    },
    { auto: true },
  ],
});

/** On the page of the sign-in platform */
export async function signInAs(platform: Page, who: Who) {
  await platform.getByRole('textbox', { name: '账号' }).fill(staff[who].username);
  await platform.getByLabel('密码').fill(samplePassword());
  await platform.getByRole('button', { name: '登录' }).click();
}
