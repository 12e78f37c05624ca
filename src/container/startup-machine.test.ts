/*
 * Drives the startup machine through consent, network loss, stalled loading and updates, with fake
 * timers in place of real waiting. Each test gets new dependencies that lead straight to ready,
 * and then changes `consent`, `online` or a single dependency to force another path. The tests
 * read `machine.current` and count calls instead of watching onState.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import { makeConsentRecord } from './consent';
import type { ConsentRecord } from './consent';
import { StartupMachine } from './startup-machine';
import type { StartupDeps } from './startup-machine';
import type { UpdateDecision, VersionManifest } from './updates/update-decision';

const versions = { collect: 'V1', privacy: 'V1', share: 'V1', terms: 'V1' };
const manifest = { versionName: '2.1.0' } as VersionManifest;
const forced: UpdateDecision = { kind: 'forced', manifest, minVersionName: '2.1.0' };

let consent: ConsentRecord | null;
let online: boolean;
let tellNetwork: (online: boolean) => void;
let deps: StartupDeps;
let machine: StartupMachine;

/**
 * Advancing by 0 ms lets pending promises continue without reaching any later timer.
 */
const settled = () => vi.advanceTimersByTimeAsync(0);
const pass = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds);

beforeEach(() => {
  vi.useFakeTimers();
  consent = makeConsentRecord(versions, new Date());
  online = true;
  deps = {
    checkUpdate: vi.fn(async () => ({ kind: 'none' as const })),
    clock: {
      clearTimeout: (timer) => clearTimeout(timer),
      now: () => new Date(),
      setTimeout: (step, milliseconds) => setTimeout(step, milliseconds) as unknown as number,
    },
    currentVersions: () => versions,
    diagnosticCode: () => '0AFF-007B',
    exitApp: vi.fn(),
    isOnline: vi.fn(async () => online),
    loadBusiness: vi.fn(async () => undefined),
    onConnectivity: (listener) => {
      // Keeps the machine's listener, so a test can play a change of the network.
      tellNetwork = listener;
      return () => undefined;
    },
    onState: () => undefined,
    readConsent: () => consent,
    reload: vi.fn(),
    writeConsent: vi.fn(() => {
      // Storing fails in every test here, so each accepted consent also proves that the start goes
      // on without it.
      throw new Error('Storage is full');
    }),
  };
  machine = new StartupMachine(deps);
});
afterEach(() => {
  vi.useRealTimers();
});

it('asks nothing but the consent first, and starts once however often it is given', async () => {
  consent = null;
  void machine.run();
  // No wait is needed after run(): it shows the consent synchronously, before its first await.
  machine.disagree();
  // Ignored, since consent can be given only while the question itself is shown.
  machine.accept();
  expect(machine.current.phase).toBe('consent-disagree');
  machine.review();
  // Far beyond the loading timeout, to show that the time a user takes to decide is not counted.
  await pass(60_000);
  expect(machine.current).toEqual({ phase: 'consent', requirement: { kind: 'first' } });
  expect(deps.isOnline).not.toHaveBeenCalled();
  machine.accept();
  // The first call has already released the start, so this one must not begin another.
  machine.accept();
  await settled();
  expect(machine.current.phase).toBe('ready');
  expect(deps.loadBusiness).toHaveBeenCalledTimes(1);
});

it('retries by itself at each return of the network', async () => {
  online = false;
  void machine.run();
  await settled();
  // run() made the first network check, so the two returns of the network bring the count to 2 and
  // 3.
  for (const attempt of [2, 3]) {
    tellNetwork(true);
    await settled();
    expect(deps.isOnline).toHaveBeenCalledTimes(attempt);
    expect(machine.current).toMatchObject({ kind: 'offline', retrying: false });
  }
  online = true;
  // After the two automatic attempts, a retry by hand still works.
  machine.retry();
  await settled();
  expect(machine.current.phase).toBe('ready');
});

it('drops what an abandoned attempt answers', async () => {
  // Holds the answer of the version check back until the test gives it.
  let answer: (decision: UpdateDecision) => void = () => undefined;
  deps.checkUpdate = () =>
    new Promise((resolve) => {
      answer = resolve;
    });
  void machine.run();
  await settled();
  tellNetwork(false);
  expect(machine.current).toMatchObject({ kind: 'offline', phase: 'error' });
  // The forced update arrives after the error has replaced the loading, so it must change nothing.
  answer(forced);
  await settled();
  expect(machine.current).toMatchObject({ kind: 'offline', phase: 'error' });
  expect(deps.loadBusiness).not.toHaveBeenCalled();
});

it('gives a loading that stalls twenty seconds, then only a new page helps', async () => {
  deps.loadBusiness = () => new Promise(() => undefined);
  void machine.run();
  // The steps add up from the start: 299 + 1 = 300 ms for the spinner, + 7,700 = 8,000 ms for the
  // slow hint, + 12,000 = 20,000 ms for the timeout.
  await pass(299);
  expect(machine.current).toMatchObject({ spinner: false });
  await pass(1);
  expect(machine.current).toMatchObject({ slow: false, spinner: true });
  await pass(7700);
  expect(machine.current).toMatchObject({ slow: true, spinner: true });
  await pass(12_000);
  expect(machine.current).toMatchObject({ code: '0AFF-007B', kind: 'timeout' });
  machine.retry();
  // The first retry has set `retrying`, so the page is reloaded just once.
  machine.retry();
  expect(deps.reload).toHaveBeenCalledTimes(1);
});

it('shows a failed application, keeps an optional update and never leaves a forced one', async () => {
  deps.loadBusiness = () => Promise.reject(new Error('no chunk'));
  deps.checkUpdate = async () => ({ kind: 'optional', manifest });
  void machine.run();
  await settled();
  expect(machine.current).toMatchObject({ kind: 'unavailable' });
  // The update was found before the loading failed and is still there to be taken, once.
  expect(machine.takeOptionalUpdate()?.manifest).toBe(manifest);
  expect(machine.takeOptionalUpdate()).toBeNull();

  deps.checkUpdate = async () => forced;
  machine = new StartupMachine(deps);
  void machine.run();
  // Past the twenty seconds, to show that a forced update has no timeout running behind it.
  await pass(30_000);
  machine.reportError('unavailable');
  expect(machine.current.phase).toBe('forced-update');
});
