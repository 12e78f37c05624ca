/*
 * Drives the real router over a memory history and checks where navigations end, as the route name
 * and full address. The request client, the auth store and the session are replaced by mocks, so a
 * test decides which grant, user and tenant are read, and when. Before each test the stores and
 * the router are made anew, with a signed-in user who may open the overview and the leads. Tests
 * then change the token, the tenant or the next answer and navigate again. The later groups cover
 * a grant that is renewed, access that cannot be established and scripts that are missing.
 */
import { createPinia, setActivePinia } from 'pinia';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { createMemoryHistory } from 'vue-router';
import type { Router } from 'vue-router';

import { HttpFailure } from '@/api/client/http-failure';
import type { NavigationMenu } from '@/framework/access/navigation-grant';
import { clearNavigation, navigationFailure } from '@/framework/access/navigation-grant';
import { pagesOf } from '@/framework/access/palisk-routes';
import { preferences } from '@/framework/preferences';
import {
  useAccessStore,
  useScreenLockStore,
  useTabbarStore,
  useUserStore,
} from '@/framework/stores';
import type { CrmUserInfo } from '@/framework/types';

import { coreRoutes, notFoundRoute } from './core-routes';
import { createCrmRouter, firstNavigationFailed, removeGrantedRoutes } from './create-router';
import { featureRoutes } from './modules';
import { renewGrant } from './renew-grant';

/**
 * Vitest moves `vi.mock` calls above the imports, so what their factories use has to be hoisted as
 * well; a plain `const` would not be initialised yet.
 */
const readGrant = vi.hoisted(() => vi.fn());
const readEarly = vi.hoisted(() => vi.fn());
const readUser = vi.hoisted(() => vi.fn());
/**
 * An object, not a bare value, so that a test can change the tenant and `getSessionTenant` returns
 * the new one at its next call.
 */
const tenant = vi.hoisted(() => ({ id: 't1' as string | undefined }));

vi.mock('@/api/request', () => ({
  CRM_TAKEOVER_CONFIG: {},
  LOGIN_ROUTE_PATH: '/auth/login',
  requestClient: { get: readGrant, getEarly: readEarly },
}));
vi.mock('@/framework/auth/auth-store', () => ({
  useAuthStore: () => ({ fetchUserInfo: readUser }),
}));
vi.mock('@/framework/session/palisk-session', () => ({
  getSessionTenant: () => tenant.id,
  hydratePeerPaliskSession: () => false,
}));

// Puts an empty component in place of the views before any router is made from these shared route
// objects. Since it is no function, `preloadPage` skips it too, and no test has to load a real
// page.
for (const page of pagesOf([...coreRoutes, notFoundRoute, ...featureRoutes])) {
  page.component = { render: () => null };
}

const menu = (path: string): NavigationMenu => ({ id: path, name: path, path, sort: 1 });
/**
 * Menus and paths come from the same list, so a test names only the addresses it grants. The
 * button code becomes the access code that tests look for.
 */
const grantOf = (...paths: string[]) => ({
  applicationCode: 'CORVANE_CRM',
  buttons: ['CRM_LEAD_WRITE'],
  buttonsByPath: {},
  menus: paths.map(menu),
  paths,
});

/** What waits for modules that are fetched: on a busy machine they come late. */
const moduleLoads = { timeout: 10_000 };

let router: Router;
let access: ReturnType<typeof useAccessStore>;

beforeEach(() => {
  // Returns a handle without calling back, so work left for idle time does not run during a test.
  vi.stubGlobal('requestIdleCallback', () => 0);
  vi.restoreAllMocks();
  // Has to come before the first `use…Store()` call, which would otherwise return the stores of
  // the test before.
  setActivePinia(createPinia());
  preferences.app.defaultHomePath = '/overview';
  preferences.transition.progress = false;
  clearNavigation();
  tenant.id = 't1';
  firstNavigationFailed.value = false;
  access = useAccessStore();
  access.accessToken = 'token';
  // The mocked auth store has no code that would save the user, so the mock writes it to the user
  // store and returns it as well.
  readUser.mockReset().mockImplementation(() => {
    const user = { homePath: '/overview', roles: ['sales'], userId: 'u1' } as CrmUserInfo;
    useUserStore().userInfo = user;
    return Promise.resolve(user);
  });
  readGrant.mockReset().mockResolvedValue(grantOf('/overview', '/sales/leads'));
  router = createCrmRouter(createMemoryHistory());
});

/**
 * Gives where the router ended, not what was asked for, so redirects show up in the result.
 */
async function open(address: string) {
  await router.push(address);
  return outcome();
}
/**
 * Name and address are joined by one space, as in `SalesLeads /sales/leads?a=1`; a test below
 * splits at it to get the address back.
 */
const outcome = () => {
  const { fullPath, name } = router.currentRoute.value;
  return `${String(name)} ${fullPath}`;
};

describe('without a sign-in', () => {
  beforeEach(() => {
    access.accessToken = null;
  });

  it.each([
    ['/', 'Login /auth/login'],
    ['/sales/leads?a=1', 'Login /auth/login?redirect=%252Fsales%252Fleads%253Fa%253D1'],
    ['/auth', 'Login /auth/login'],
    ['/auth/some/thing', 'Login /auth/login'],
    ['/inbound/submit#token', 'InboundPublicSubmit /inbound/submit#token'],
    ['/access/setup', 'CrmAccessSetup /access/setup'],
  ])('%s → %s', async (address, expected) => {
    // The wanted address is encoded twice: `/sales` becomes `%2Fsales`, and as a query value its
    // percent sign becomes `%25`, which gives `%252Fsales`. The home address leaves no `redirect`
    // behind.
    expect(await open(address)).toBe(expected);
    expect(readGrant).not.toHaveBeenCalled();
  });

  it('leaves nothing for the next user when another tab signed out', async () => {
    access.accessToken = 'token';
    await open('/sales/leads');
    const tabbar = useTabbarStore();
    tabbar.open(router.currentRoute.value);
    await useScreenLockStore().lockWith('1234');
    // Only the token goes, as when another tab signs out: no sign-out runs here, so the next
    // navigation has to clear the tabs and the lock.
    access.accessToken = null;
    await open('/overview');
    expect([tabbar.tabs, useScreenLockStore().locked]).toEqual([[], false]);
  });

  it('goes on to the wanted page after signing in', async () => {
    await open('/sales/leads?a=1');
    access.accessToken = 'token';
    // The router still stands at the login address with its `redirect`, which wins over the
    // `/overview` that is pushed now.
    expect(await open('/overview')).toBe('SalesLeads /sales/leads?a=1');
  });
});

describe('the first guarded navigation', () => {
  it.each([
    ['/sales/leads?a=1#part', 'SalesLeads /sales/leads?a=1#part'],
    ['/', 'Overview /overview'],
    ['/hr/payroll?a=1', 'FallbackForbidden /hr/payroll?a=1'],
    ['/no/such%2Fpage', 'FallbackNotFound /no/such%2Fpage'],
    ['/mobile/mine', 'Overview /overview'],
    ['/auth/login?redirect=%252Fsales%252Fleads', 'SalesLeads /sales/leads'],
    ['/auth/login?redirect=%2F%2Fevil.invalid', 'Overview /overview'],
  ])('%s → %s', async (address, expected) => {
    // A known page without a grant and an unknown address end at different fallbacks, and both
    // keep the address as it was typed, even `%2F`. A `redirect` that starts with two slashes is
    // not followed and ends at home.
    expect(await open(address)).toBe(expected);
    expect(readGrant).toHaveBeenCalledOnce();
    expect(access.accessCodes).toEqual(['CRM_LEAD_WRITE']);
    // The same again with access built.
    const [, shown = ''] = expected.split(' ');
    // Leaves the page first, because pushing the address already in view is a duplicate for
    // vue-router and would not run the guards. The count of one read below then shows that the
    // grant is kept between navigations.
    await open('/profile');
    expect(await open(shown)).toBe(expected);
    expect(readGrant).toHaveBeenCalledOnce();
  });

  it('leads home, and after a sign-in from an unknown address, to the first granted page', async () => {
    readGrant.mockResolvedValue(grantOf('/sales/leads'));
    expect(await open('/overview')).toBe('SalesLeads /sales/leads');
    // Has the grant read anew, as at a first navigation. Coming from `/oauth/callback`, the
    // unknown address leads to the first granted page and not to the fallback seen in the table
    // above.
    access.isAccessChecked = false;
    await router.push('/oauth/callback');
    expect(await open('/no/page')).toBe('SalesLeads /sales/leads');
  });

  it('asks ahead for the page that home leads this user to', async () => {
    const kept = new Map<string, string>();
    vi.stubGlobal('localStorage', {
      getItem: (key: string) => kept.get(key) ?? null,
      setItem: (key: string, value: string) => kept.set(key, value),
    });
    // The delay leaves time in which pages can be guessed and asked for before the grant tells
    // where home leads.
    readGrant.mockImplementation(async () => {
      await new Promise((resolve) => setTimeout(resolve, 20));
      return grantOf('/sales/leads');
    });
    // `readAhead` cuts off a service prefix and passes it as `baseURL`, so the mock sees these
    // paths without one.
    const ofOverview = '/v1/opportunities';
    const ofLeads = '/v1/lead-file-capabilities';
    async function askedAhead() {
      readEarly.mockClear();
      access.isAccessChecked = false;
      expect(await open('/overview')).toBe('SalesLeads /sales/leads');
      const asked = readEarly.mock.calls.map(([path]) => String(path));
      return [ofOverview, ofLeads].filter((path) => asked.includes(path));
    }
    // What earlier tests have left behind
    await new Promise((resolve) => setTimeout(resolve));
    // Nobody is known yet, then this user, then somebody who is new here.
    expect(await askedAhead()).toEqual([ofOverview]);
    // By now `/sales/leads` is stored for `u1`, and the guess is right.
    expect(await askedAhead()).toEqual([ofLeads]);
    useUserStore().userInfo = { roles: ['sales'], userId: 'u2' } as CrmUserInfo;
    // The stored home belongs to `u1`, so `usualHome` returns nothing for `u2` and the overview is
    // not asked for in vain.
    expect(await askedAhead()).toEqual([ofLeads]);
    vi.unstubAllGlobals();
  });

  it('goes where a link leads that was followed meanwhile', async () => {
    const first = router.push('/sales/leads');
    const second = new Promise<void>((resolve) => {
      // Only the first read is replaced. The push inside it gets the default grant and can finish
      // while the outer navigation still waits; with a lasting mock it would wait for itself.
      readGrant.mockImplementationOnce(async () => {
        await router.push('/sales/leads?entityId=1');
        resolve();
        return grantOf('/sales/leads');
      });
    });
    await Promise.all([first, second]);
    expect(outcome()).toBe('SalesLeads /sales/leads?entityId=1');
  });

  it('goes to an address that was typed meanwhile', async () => {
    readGrant.mockImplementationOnce(() => {
      // Changes the address in the history without a navigation, as typing does, while `/overview`
      // is still pending.
      router.options.history.replace('/sales/leads?entityId=1');
      return Promise.resolve(grantOf('/overview', '/sales/leads'));
    });
    expect(await open('/overview')).toBe('SalesLeads /sales/leads?entityId=1');
  });

  it('takes the grant of the tenant that the user belongs to by now', async () => {
    // Answers by the tenant at the time of the call: a grant read for `t1` would hold only
    // `/hr/payroll`, and the leads would end as forbidden.
    readGrant.mockImplementation(() =>
      Promise.resolve(grantOf(tenant.id === 't2' ? '/sales/leads' : '/hr/payroll')),
    );
    readUser.mockImplementationOnce(() => {
      tenant.id = 't2';
      return Promise.resolve({ homePath: '/overview', roles: ['sales'] } as CrmUserInfo);
    });
    expect(await open('/sales/leads')).toBe('SalesLeads /sales/leads');
  });

  it('closes tabs that the grant no longer reaches', async () => {
    const tabbar = useTabbarStore();
    const tab = (path: string) => ({
      affix: false,
      fullPath: path,
      kept: false,
      key: path,
      name: path,
      path,
      title: path,
    });
    // The default grant reaches only the first of these three.
    tabbar.tabs = [tab('/sales/leads'), tab('/hr/payroll'), tab('/sales/visits')];
    await open('/sales/leads');
    expect(tabbar.tabs.map(({ path }) => path)).toEqual(['/sales/leads']);
  });
});

describe('a grant that is read again', () => {
  /** Everything typed that is not saved yet has the browser ask before its window is closed. */
  const unsaved = (event: Event) => event.preventDefault();

  beforeEach(() => {
    // A bare event target is enough for adding and removing `beforeunload` listeners. Vitest runs
    // the returned function after each test, which takes the stub away again.
    vi.stubGlobal('window', new EventTarget());
    return () => vi.unstubAllGlobals();
  });

  it('opens what was granted meanwhile, and keeps the record of the page in view', async () => {
    expect(await open('/hr/payroll?a=1')).toBe('FallbackForbidden /hr/payroll?a=1');
    readGrant.mockResolvedValue(grantOf('/overview', '/sales/leads', '/hr/payroll'));
    expect(await renewGrant(router)).toBe(true);
    // `renewGrant` replaces the forbidden page by the same full address, so the query survives.
    expect(outcome()).toBe('HrPayroll /hr/payroll?a=1');
    const [record] = router.currentRoute.value.matched.slice(-1);
    readGrant.mockResolvedValue(grantOf('/hr/payroll', '/sales/visits'));
    await renewGrant(router);
    await router.push('/hr/payroll?a=2');
    // Compares by identity: had the route been removed and added again under the new grant, an
    // equal but different record would stand here and the page would be mounted anew.
    expect(router.currentRoute.value.matched.at(-1)).toBe(record);
    expect(await open('/sales/visits')).toBe('SalesVisits /sales/visits');
    // The answer equals the grant in use, so `renewGrant` stops before it applies anything.
    expect(await renewGrant(router)).toBe(false);
  });

  it('takes away what was withdrawn once nothing typed may need it', async () => {
    await open('/sales/leads?a=1');
    readGrant.mockResolvedValue({ ...grantOf('/overview', '/sales/visits'), buttons: [] });
    window.addEventListener('beforeunload', unsaved);
    await renewGrant(router);
    // While a listener objects to unloading, both the page and the old access code stay, although
    // neither is in the new grant.
    expect([outcome(), access.accessCodes]).toEqual([
      'SalesLeads /sales/leads?a=1',
      ['CRM_LEAD_WRITE'],
    ]);
    // The menus do not wait: they already show the new grant.
    expect(access.accessMenus.map(({ path }) => path)).toEqual(['/overview', '/sales/visits']);
    window.removeEventListener('beforeunload', unsaved);
    // The answer is the same as before, yet it is applied now, because what the first call left in
    // place still differs from it.
    await renewGrant(router);
    expect([outcome(), access.accessCodes]).toEqual(['FallbackForbidden /sales/leads?a=1', []]);
  });

  it('leaves everything as it is while it cannot be read', async () => {
    await open('/sales/leads');
    readGrant.mockRejectedValue(new Error('503'));
    // `renewGrant` awaits the answer before it changes anything, so a rejection passes through to
    // the caller and the routes stay.
    await expect(renewGrant(router)).rejects.toThrow('503');
    expect(await open('/overview')).toBe('Overview /overview');
  });
});

describe('without usable access', () => {
  it('explains a grant that cannot be read and tries again at the next navigation', async () => {
    // Fails once only; the second navigation gets the default grant, opens the page and empties
    // the message.
    readGrant.mockRejectedValueOnce(new Error('503'));
    expect(await open('/sales/leads')).toBe('CrmAccessSetup /access/setup');
    expect(navigationFailure.value).toBe('用户中心应用或菜单暂不可用，请刷新授权。');
    expect(await open('/sales/leads')).toBe('SalesLeads /sales/leads');
    expect(navigationFailure.value).toBe('');
  });

  it('explains a grant for another application', async () => {
    readGrant.mockResolvedValue({ ...grantOf('/overview'), applicationCode: 'OTHER' });
    expect(await open('/sales/leads')).toBe('CrmAccessSetup /access/setup');
  });

  it('keeps the platform administrator out of the workspace', async () => {
    // Without a tenant and with this role, the guard decides before any grant is asked for.
    tenant.id = undefined;
    useUserStore().userInfo = { roles: ['corvane_system_admin'] } as CrmUserInfo;
    expect(await open('/overview')).toBe('CrmAccessSetup /access/setup');
    expect(readGrant).not.toHaveBeenCalled();
  });

  it('raises the start failure while the user cannot be read, and says no more than needed', async () => {
    const logged = vi.spyOn(console, 'error').mockImplementation(() => undefined);
    readUser.mockRejectedValueOnce(
      Object.assign(new HttpFailure('ERR_NETWORK'), { message: 'Bearer secret' }),
    );
    await expect(open('/sales/leads')).rejects.toThrow();
    expect(firstNavigationFailed.value).toBe(true);
    // The log holds the failure's code but not its message, which could carry credentials.
    expect(logged.mock.calls).toEqual([['导航时请求失败（ERR_NETWORK）']]);
    await open('/sales/leads');
    expect(firstNavigationFailed.value).toBe(false);
  });

  it('leads to sign-in when the session ended while the user was read', async () => {
    readUser.mockImplementationOnce(() => {
      // The token is gone before the rejection arrives, so this counts as a lost session and not
      // as a failed start.
      access.accessToken = null;
      return Promise.reject(new Error('401'));
    });
    expect(await open('/sales/leads')).toBe('Login /auth/login?redirect=%252Fsales%252Fleads');
  });
});

it('shows the offline page at the address of a page whose script is missing', async () => {
  // Builds access first, so that the granted routes exist and the one below can take the place of
  // `SalesLeads`.
  await open('/overview');
  // An existing name makes vue-router replace that route, here by one whose import fails as in a
  // browser.
  router.addRoute('Root', {
    component: () =>
      Promise.reject(new TypeError('Failed to fetch dynamically imported module: /x.js')),
    name: 'SalesLeads',
    path: '/sales/leads',
  });
  // The push itself may reject; the offline page follows on its own, which is why the next line
  // waits for it.
  await open('/sales/leads?a=1').catch(() => undefined);
  await vi.waitFor(() => expect(outcome()).toBe('FallbackUnfetched /sales/leads?a=1'), moduleLoads);
});

it('drops granted routes and keeps the others', async () => {
  // Counted before any navigation, when no granted route has been added yet.
  const before = router.getRoutes().length;
  await open('/overview');
  expect(router.hasRoute('SalesLeads')).toBe(true);
  removeGrantedRoutes(router);
  expect(router.getRoutes()).toHaveLength(before);
  expect(router.hasRoute('SalesLeads')).toBe(false);
});
