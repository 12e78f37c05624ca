/*
 * Tests the choice between phone and desktop face at two levels. The pure rules get plain samples,
 * while the remembered override is tried through simulated page loads that import the module
 * afresh against a stubbed window. The map behind the fake session storage outlives those loads
 * within a test, so a sequence of loads acts like one browser session.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import { isPhoneBrowserUserAgent, isWeChatBrowser, resolveLayoutMode } from './layout-decision';

const OVERRIDE_KEY = 'corvane-crm.layout-override';
const DESKTOP = 'Mozilla/5.0 (X11; Linux x86_64) AppleWebKit/537.36 Chrome/120.0.0.0 Safari/537.36';
const PHONE =
  'Mozilla/5.0 (Linux; Android 13; K) AppleWebKit/537.36 Chrome/120.0.0.0 Mobile Safari/537.36';

const stored = new Map<string, string>();

beforeEach(() => {
  stored.clear();
});
afterEach(() => {
  vi.unstubAllGlobals();
});

/** A new page load at the address, on a wide screen with a mouse unless told otherwise. */
async function load(address: string, { userAgent = DESKTOP, width = 1440 } = {}) {
  // The module keeps its answer in a variable and reads the address while it is being imported.
  // Without the reset a second load would return the first one's answer, and the globals must be
  // stubbed before the import below.
  vi.resetModules();
  const sessionStorage = {
    getItem: (key: string) => stored.get(key) ?? null,
    removeItem: (key: string) => stored.delete(key),
    setItem: (key: string, value: string) => stored.set(key, value),
  };
  const page = {
    innerHeight: 900,
    innerWidth: width,
    location: new URL(address, 'https://crm.example'),
    // The media query never matches, so in these loads the face depends on width, user agent and
    // override, not on the pointer.
    matchMedia: () => ({ matches: false }),
    sessionStorage,
  };
  vi.stubGlobal('window', page);
  vi.stubGlobal('navigator', { userAgent });
  const { currentLayoutMode } = await import('./layout-decision');
  return { mode: currentLayoutMode(), modeAfter: currentLayoutMode, page };
}

// The limit is 768 and exclusive: a touch screen of 1024 by 700 is a phone, one of 1024 by 768 is
// not. A width of 0 and a height of NaN count as unlimited, which leads to the desktop.
it.each([
  ['narrow window', { width: 700 }, 'mobile'],
  ['phone lying on its side', { coarsePointer: true, height: 700, width: 1024 }, 'mobile'],
  ['low desktop window', { height: 700, width: 1024 }, 'desktop'],
  ['tablet', { coarsePointer: true, height: 768, width: 1024 }, 'desktop'],
  ['WeChat on a wide screen', { wechatBrowser: true, width: 1920 }, 'mobile'],
  ['no measure at all', { height: NaN, width: 0 }, 'desktop'],
])('decides for a %s', (_name, sample, expected) => {
  const plain = {
    coarsePointer: false,
    height: 1000,
    mobileUserAgent: false,
    wechatBrowser: false,
    width: 1200,
  };
  expect(resolveLayoutMode({ ...plain, ...sample })).toBe(expected);
});

it('knows phones by their user agent', () => {
  expect(isPhoneBrowserUserAgent(PHONE)).toBe(true);
  expect(isPhoneBrowserUserAgent('Mozilla/5.0 (Phone; OpenHarmony 5.0) ArkWeb Mobile')).toBe(true);
  expect(isPhoneBrowserUserAgent(DESKTOP)).toBe(false);
  expect(isWeChatBrowser('… micromessenger/8.0')).toBe(true);
});

it('keeps a forced desktop for the session, until the address says auto', async () => {
  expect((await load('/?layout=Desktop%20', { userAgent: PHONE })).mode).toBe('desktop');
  // 'tablet' is no known value, so it neither sets nor clears anything, and the desktop stored by
  // the load before still applies.
  expect((await load('/?layout=tablet', { userAgent: PHONE })).mode).toBe('desktop');
  expect((await load('/?layout=auto', { userAgent: PHONE })).mode).toBe('mobile');
  expect(stored.size).toBe(0);
});

it('keeps a forced phone face on a desktop only for the way back from the sign-in', async () => {
  expect((await load('/?layout=mobile')).mode).toBe('mobile');
  // The window is 1440 wide, so only the callback path keeps the stored phone face alive, whether
  // it stands in the path or in the hash.
  expect((await load('/oauth/callback?code=1&state=2')).mode).toBe('mobile');
  expect((await load('/#/oauth/callback?code=1&state=2')).mode).toBe('mobile');
  expect(stored.get(OVERRIDE_KEY)).toBe('mobile');
  // An ordinary address on a wide window ends the override: the stored value is removed and the
  // window decides.
  expect((await load('/')).mode).toBe('desktop');
  expect(stored.size).toBe(0);
});

it('finds the face in the page wanted after sign-in, encoded up to three times', async () => {
  // Reading the query parameter undoes one encoding and the module undoes two more. After four
  // rounds the question mark is still '%3F', so no query is found in the target and the override
  // is missed.
  const encoded = (times: number) => {
    let text = '/sales?layout=mobile';
    for (let round = 0; round < times; round += 1) text = encodeURIComponent(text);
    return `/auth/login?redirect=${text}`;
  };
  for (const times of [1, 2, 3]) expect((await load(encoded(times))).mode).toBe('mobile');
  stored.clear();
  expect((await load(encoded(4))).mode).toBe('desktop');
});

it('never changes its answer while the page lives', async () => {
  const { mode, modeAfter, page } = await load('/');
  // Narrowing the window to 400 would give the phone face on a new load; here the answer already
  // given must stand.
  page.innerWidth = 400;
  expect([mode, modeAfter()]).toEqual(['desktop', 'desktop']);
});
