/*
 * Tables for the two pure decisions of the back button, and a run of the exit presser on a clock
 * set by hand. Each row changes only a few fields of a base state, so it shows what those fields
 * decide.
 */
import { expect, it, vi } from 'vitest';

import { createExitPresser, decideBusinessBack, decideShellBack } from './back-decision';
import type { BusinessBackInput, ShellBackAction } from './back-decision';
import { createShellUi } from './shell-ui';
import type { ShellUiState } from './shell-ui';

// The first rows open several layers at once to fix their order: legal text, permission, then the
// about page with its question first.
it.each<[Partial<ShellUiState>, ShellBackAction]>([
  [{ about: {}, legal: 'terms', permission: { kind: 'x' } }, 'close-legal'],
  [{ about: {}, permission: { kind: 'x' } }, 'cancel-permission'],
  [{ about: {}, aboutConfirm: true }, 'close-about-confirm'],
  [{ about: {} }, 'close-about'],
  [{ startup: { phase: 'consent', requirement: { kind: 'first' } } }, 'disagree'],
  [{ startup: { code: '', kind: 'offline', phase: 'error', retrying: false } }, 'press-exit'],
  [{ startup: { phase: 'ready' } }, 'business'],
  [{}, 'exit'],
])('back with %j: %s', (open, action) => {
  expect(decideShellBack({ ...createShellUi(null), ...open })).toBe(action);
});

/**
 * Unchanged, this page leads to 'history'; each row below departs from that.
 */
const page: BusinessBackInput = {
  dialogOpen: false,
  dialogStays: false,
  handled: false,
  hasSession: true,
  mobileLayout: true,
  mobilePlan: { kind: 'history', targetName: 'SalesLeads', title: '线索' },
  path: '/sales/leads',
  previousPath: '/overview',
};
const parent = { kind: 'replace', location: '/sales/leads', targetName: 'a', title: 'a' } as const;

// '/authors' is not under '/auth', because a path must equal the parent or go on with a slash.
// Without the mobile layout the plan is ignored and the previous path decides.
it.each<[Partial<BusinessBackInput>, string]>([
  [{ dialogOpen: true, path: '/oauth/callback' }, 'close-dialog'],
  [{ dialogOpen: true, dialogStays: true, hasSession: false }, 'root'],
  [{ handled: true }, 'handled'],
  [{ path: '/oauth/callback' }, 'wait-login'],
  [{ path: '/auth/login' }, 'root'],
  [{ path: '/authors' }, 'history'],
  [{ hasSession: false }, 'root'],
  [{ mobilePlan: null }, 'root'],
  [{ mobilePlan: { kind: 'none' } }, 'root'],
  [{ mobilePlan: parent }, 'replace'],
  [{ mobileLayout: false }, 'history'],
  [{ mobileLayout: false, previousPath: null }, 'root'],
])('back in the application with %j: %s', (change, kind) => {
  expect(decideBusinessBack({ ...page, ...change }).kind).toBe(kind);
});

it('leaves at the second press within two seconds', () => {
  let now = 10_000;
  const exit = vi.fn();
  const warn = vi.fn();
  const presser = createExitPresser({ exit, now: () => now, warn });
  // The press at 2000 is just too late and warns again. The reset at 3000 makes that press a first
  // one, and 3999 follows it by 999 ms, so it exits.
  for (const at of [0, 2000, 3000, 3999]) {
    now = 10_000 + at;
    if (at === 3000) presser.reset();
    presser.press();
  }
  expect(warn).toHaveBeenCalledTimes(3);
  expect(exit).toHaveBeenCalledTimes(1);
});
