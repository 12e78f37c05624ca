/*
 * Checks when leaving a page with unsaved input is allowed, blocked or asked about. A helper
 * builds a guard around one dirty registration and collects the resolver of each question, so a
 * test decides when and how the user answers. Navigations are started without awaiting them where
 * a question must stay open while another one arrives.
 */
import { expect, it, vi } from 'vitest';
import type { RouteLocationNormalized } from 'vue-router';

import { createLeaveGuard, leaveGuardMessage, type UnsavedRegistration } from './leave-guard';

const at = (path: string) => ({ fullPath: path, path }) as RouteLocationNormalized;
const here = at('/sales/customers');

function open(form: Partial<UnsavedRegistration> = {}) {
  // Resolvers in the order the questions were asked; a second navigation that shares the open
  // question adds none.
  const answers: ((leave: boolean) => void)[] = [];
  const registration = {
    discard: vi.fn(),
    isDirty: () => true,
    isSaving: () => false,
    kind: 'edit' as const,
    // The spaces around the name are deliberate: the question is expected to carry it trimmed.
    subject: () => ' 云杉精密 ',
    ...form,
  };
  const options = {
    activeUnsaved: () => [registration],
    confirm: vi.fn(() => new Promise<boolean>((resolve) => answers.push(resolve))),
    dismiss: vi.fn(() => answers.at(-1)?.(false)),
    fallbackSubject: () => '客户',
    sessionEnding: () => false,
    yieldTo: (to: RouteLocationNormalized) => to.path === '/taken-by-a-sheet',
  };
  return { answers, guard: createLeaveGuard(options), options, registration };
}

it('asks once for overlapping navigations and lets only the latest pass', async () => {
  const { answers, guard, options, registration } = open();
  const first = guard(at('/a'), here);
  const second = guard(at('/b'), here);
  expect(options.confirm).toHaveBeenCalledExactlyOnceWith({ kind: 'edit', subject: '云杉精密' });
  // One yes settles both navigations: the older one to /a is refused, /b passes, and the input is
  // discarded once.
  answers[0]?.(true);
  expect(await Promise.all([first, second])).toEqual([false, true]);
  expect(registration.discard).toHaveBeenCalledOnce();

  const third = guard(at('/c'), here);
  // Index 1 because this is the second question; the earlier answer does not carry over to a new
  // navigation.
  answers[1]?.(false);
  expect(await third).toBe(false);
});

it('asks about what waits with its page only for a link within', async () => {
  const { answers, guard, options } = open({ waits: true });
  expect(await guard(at('/a'), here)).toBe(true);
  expect(options.confirm).not.toHaveBeenCalled();
  // Same path but another query: the page itself stays, so input that waits with its page would
  // meet a different record and the guard has to ask.
  const other = guard({ ...here, fullPath: `${here.path}?entityId=2` }, here);
  answers[0]?.(false);
  expect(await other).toBe(false);
});

it('blocks without a question while saving', async () => {
  const { guard, options } = open({ isSaving: () => true });
  expect(await guard(at('/a'), here)).toBe(false);
  expect(options.confirm).not.toHaveBeenCalled();
});

it('leaves the way to the sign-in, to sheets and within the view open', async () => {
  const { guard, options } = open();
  // The last address equals the current one, so nothing is left behind.
  const free = ['/auth/login', '/oauth/callback', '/taken-by-a-sheet', here.fullPath];
  for (const path of free) expect(await guard(at(path), here)).toBe(true);
  expect(options.confirm).not.toHaveBeenCalled();

  // Going to the sign-in while a question is open passes at once, and the navigation still waiting
  // is refused rather than left hanging.
  const asked = guard(at('/a'), here);
  expect(await guard(at('/auth/login'), here)).toBe(true);
  expect(await asked).toBe(false);
});

// An error from both checks must not trap the user on the page, so the guard lets the navigation
// through.
it('takes a form that cannot tell its state for a clean one', async () => {
  const broken = () => {
    throw new Error('gone');
  };
  expect(await open({ isDirty: broken, isSaving: broken }).guard(at('/a'), here)).toBe(true);
});

it('names what would be lost', () => {
  // The verb follows the kind, filled in or changed, and an empty subject is replaced by a general
  // name for the page.
  expect(leaveGuardMessage({ kind: 'create', subject: '新增客户' })).toBe(
    '“新增客户”中填写的内容尚未保存，离开后不会保留。',
  );
  expect(leaveGuardMessage({ kind: 'edit', subject: '' })).toBe(
    '当前页面中修改的内容尚未保存，离开后不会保留。',
  );
});
