/**
 * Decides once per page load whether the phone or the desktop face is shown. An override from the
 * address or session storage comes first; otherwise user agent, window size and pointer decide,
 * and the answer is held in a module variable. The override is also read while the module is
 * imported, so that call has to stay below the constants it uses.
 */
export type LayoutMode = 'desktop' | 'mobile';

export interface ViewportSample {
  coarsePointer: boolean;
  height: number;
  mobileUserAgent: boolean;
  wechatBrowser: boolean;
  width: number;
}

const MOBILE_SHORT_SIDE_LIMIT = 768;

const OVERRIDE_KEY = 'corvane-crm.layout-override';

/**
 * Kept for the life of the module, so resizing or turning the device does not swap the face under
 * a running page.
 */
let decidedMode: LayoutMode | undefined;

/** The one phone-or-desktop answer of this page load. */
export function isMobileLayout(): boolean {
  return currentLayoutMode() === 'mobile';
}

export function currentLayoutMode(): LayoutMode {
  decidedMode ??= resolveExplicitLayoutOverride() ?? resolveLayoutMode(sampleViewport());
  return decidedMode;
}

/** A computer whose window is narrow, or whose page is enlarged, gets the phone face, too. */
export function isOnComputer(
  { coarsePointer, mobileUserAgent, wechatBrowser }: ViewportSample = sampleViewport(),
): boolean {
  // Size is left out on purpose: a window 700 wide with a mouse and a desktop user agent gets the
  // phone face and still counts as a computer.
  return !coarsePointer && !mobileUserAgent && !wechatBrowser;
}

export function resolveLayoutMode(sample: ViewportSample): LayoutMode {
  if (sample.wechatBrowser || sample.mobileUserAgent) return 'mobile';
  const width = usableLength(sample.width);
  const shortSide = Math.min(width, usableLength(sample.height));
  if (width < MOBILE_SHORT_SIDE_LIMIT) return 'mobile';
  // A short side below the limit is not enough without a coarse pointer: 1024 by 700 is a phone by
  // touch but a low desktop window with a mouse.
  return shortSide < MOBILE_SHORT_SIDE_LIMIT && sample.coarsePointer ? 'mobile' : 'desktop';
}

function usableLength(value: number): number {
  // An unusable measure becomes Infinity, so it can never fall below the limit and turn a desktop
  // into a phone.
  return Number.isFinite(value) && value > 0 ? value : Infinity;
}

function sampleViewport(): ViewportSample {
  if (typeof window === 'undefined') {
    return {
      coarsePointer: false,
      height: Infinity,
      mobileUserAgent: false,
      wechatBrowser: false,
      width: Infinity,
    };
  }
  return {
    coarsePointer: hasCoarsePointer(),
    height: window.innerHeight,
    mobileUserAgent: isPhoneBrowserUserAgent(),
    wechatBrowser: isWeChatBrowser(),
    width: window.innerWidth,
  };
}

function hasCoarsePointer(): boolean {
  try {
    return window.matchMedia('(pointer: coarse)').matches;
  } catch {
    // Where the query cannot be run, the pointer counts as a fine one.
    return false;
  }
}

function browserUserAgent(): string {
  return typeof navigator === 'undefined' ? '' : navigator.userAgent;
}

export function isWeChatBrowser(userAgent = browserUserAgent()): boolean {
  return /\bMicroMessenger\b/i.test(userAgent);
}

/**
 * Android or HarmonyOS alone does not match; the word Mobile has to follow it.
 */
const PHONE_USER_AGENTS = [
  /\b(?:iPhone|iPod|Windows Phone|BlackBerry|IEMobile|Opera Mini)\b/i,
  /(?:Android|OpenHarmony|HarmonyOS).*\bMobile\b/i,
  /\bMobile\b.*Safari/i,
];

export function isPhoneBrowserUserAgent(userAgent = browserUserAgent()): boolean {
  return PHONE_USER_AGENTS.some((pattern) => pattern.test(userAgent));
}

/** The face asked for in the address or earlier in this browser session; also keeps or drops it. */
function resolveExplicitLayoutOverride(): LayoutMode | undefined {
  if (typeof window === 'undefined') return undefined;
  const asked = overrideFromSearch(window.location.search);
  const forced = asked === 'auto' ? undefined : asked;
  // Even reading window.sessionStorage can throw when the browser denies storage, so the access
  // itself belongs inside the try.
  try {
    const storage = window.sessionStorage;
    if (asked === 'auto') {
      storage.removeItem(OVERRIDE_KEY);
      return undefined;
    }
    if (forced) {
      storage.setItem(OVERRIDE_KEY, forced);
      return forced;
    }
    const stored = readLayoutValue(storage.getItem(OVERRIDE_KEY));
    if (stored === 'desktop') return 'desktop';
    // A stored desktop holds for the whole session, whereas a stored phone face must still pass
    // the test below.
    if (stored !== 'mobile') return undefined;
    // The sign-in return must land on the face it left from, whatever the window looks like.
    if (isSignInReturn(window.location) || resolveLayoutMode(sampleViewport()) === 'mobile') {
      return 'mobile';
    }
    // Dropping the value stops a phone face once asked for from returning on later loads in a wide
    // window.
    storage.removeItem(OVERRIDE_KEY);
    return undefined;
  } catch {
    // Without storage the face named in the address still applies to this load but is not
    // remembered.
    return forced;
  }
}

function isSignInReturn({ hash, pathname, search }: Location): boolean {
  // Start-up moves the return address into the hash route.
  if (`${pathname}${hash.split('?')[0] ?? ''}`.includes('/oauth/callback')) return true;
  // Both parameters are required, so a page that merely has a code in its query is not taken for a
  // sign-in return.
  const query = new URLSearchParams(search);
  return query.has('code') && query.has('state');
}

function overrideFromSearch(search: string): 'auto' | LayoutMode | undefined {
  const query = new URLSearchParams(search);
  // The address's own layout wins; a missing or unknown one falls through to the page wanted after
  // sign-in.
  return readLayoutValue(query.get('layout')) ?? overrideFromRedirect(query.get('redirect'));
}

function overrideFromRedirect(redirect: null | string): 'auto' | LayoutMode | undefined {
  let target = redirect ?? '';
  // The query parser has already decoded once, so two more rounds cover three encodings: '%253F'
  // becomes '%3F', then '?'.
  for (let round = 0; round < 2 && target.includes('%'); round += 1) {
    try {
      target = decodeURIComponent(target);
    } catch {
      // A malformed escape such as a lone percent sign ends the decoding, and the text reached so
      // far is searched.
      break;
    }
  }
  const queryStart = target.indexOf('?');
  if (queryStart < 0) return undefined;
  return readLayoutValue(new URLSearchParams(target.slice(queryStart + 1)).get('layout'));
}

function readLayoutValue(value: null | string): 'auto' | LayoutMode | undefined {
  const text = value?.trim().toLowerCase();
  return text === 'mobile' || text === 'desktop' || text === 'auto' ? text : undefined;
}

// A face asked for in the first address is kept at once, before the router rewrites the address.
resolveExplicitLayoutOverride();
