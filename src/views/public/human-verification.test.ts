/*
 * Runs useHumanVerification() against a stubbed global fetch and fake timers, and tests
 * encodeVerificationAnswer() directly. open() queues the responses in the order of the requests,
 * loads a challenge with the first and leaves the rest for what the test does next. Each test gets
 * a new effect scope, which is stopped afterwards so that no expiry timer outlives it.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { effectScope } from 'vue';

import { useHumanVerification } from './use-human-verification';
import { encodeVerificationAnswer } from './verification-answer';

const puzzle = {
  captchaType: 'blockPuzzle',
  jigsawImageBase64: 'cA==',
  originalImageBase64: 'cA==',
  token: 't1',
};
const json = (body: object, status = 200) =>
  new Response(JSON.stringify(body), { headers: { 'Content-Type': 'application/json' }, status });

let scope = effectScope();
const fetch = vi.fn<(address: string, request: RequestInit) => Promise<Response>>();
beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('fetch', fetch);
  // useHumanVerification() registers its clean-up with onScopeDispose(), so it has to run inside a
  // scope that the test can stop.
  scope = effectScope();
});
afterEach(() => {
  scope.stop();
  // Drops queued responses that a test did not use, or the next test would receive them.
  fetch.mockReset();
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

async function open(...answers: Response[]) {
  for (const answer of answers) fetch.mockResolvedValueOnce(answer);
  const controller = scope.run(() =>
    useHumanVerification(() => ({ kind: 'inbound', token: 'page' })),
  );
  if (!controller) throw new Error('No scope');
  await controller.load();
  return controller;
}

it.each([
  [json({ ...puzzle, captchaType: 'clickWord', wordList: [] }), '验证码加载失败，请刷新重试'],
  [json({ ...puzzle, captchaType: 'other' }), '验证码加载失败，请刷新重试'],
  [json({}, 429), '操作过于频繁，请稍后再试。'],
])('a challenge that cannot be answered says so', async (answer, text) => {
  const { phase, statusText } = await open(answer);
  expect([phase.value, statusText.value]).toEqual(['load-failed', text]);
});

it('a pass is given away once, and not when it is too old', async () => {
  // A function, because the body of a Response can be read only once and this test needs two.
  const pass = () => json({ expiresInSeconds: 120, verification: 'pass' });
  const { answer, load, phase, take } = await open(json(puzzle), pass());
  await answer({ x: 12, y: 5 });
  expect([take(), take(), phase.value]).toEqual(['pass', '', 'passed']);

  fetch.mockResolvedValueOnce(json(puzzle)).mockResolvedValueOnce(pass());
  await load();
  await answer({ x: 12, y: 5 });
  // Exactly 120 seconds reach the end of the pass: the timer fires and moves the phase to expired
  // before take() is called.
  await vi.advanceTimersByTimeAsync(120_000);
  expect([phase.value, take()]).toEqual(['expired', '']);
});

it('a wrong answer brings another picture, a failing service the same one', async () => {
  // The load uses the first response, the first answer() the 500, and the second answer() both the
  // 400 and the new puzzle.
  const controller = await open(
    json(puzzle),
    json({}, 500),
    json({ code: 'X', reason: 'HUMAN_VERIFICATION_FAILED' }, 400),
    json({ ...puzzle, token: 't2' }),
  );
  const { answer, attempt, challenge, noticeText } = controller;
  await answer({ x: 12, y: 5 });
  expect([noticeText.value, challenge.value?.token, attempt.value]).toEqual([
    '暂时无法使用，请稍后重试',
    't1',
    2,
  ]);
  await answer({ x: 12, y: 5 });
  expect([noticeText.value, challenge.value?.token]).toEqual(['验证失败，请刷新验证码重试', 't2']);
});

it('what comes back after the page was left changes nothing', async () => {
  const { answer, dispose, phase } = await open(json(puzzle), json({ verification: 'pass' }));
  const checked = answer({ x: 12, y: 5 });
  // The check is still under way here; disposing ends its turn, so the pass in the response is not
  // kept.
  dispose();
  await checked;
  expect(phase.value).toBe('idle');
});

it('answers are encrypted when the challenge brings a key', () => {
  const text = '{"x":123456,"y":5}';
  expect(encodeVerificationAnswer({ x: 123456, y: 5 })).toBe(text);
  const whole = encodeVerificationAnswer([{ x: 1, y: 23 }], '0123456789abcdef');
  // Sixteen bytes of text are followed by a whole block of padding.
  expect(atob(whole)).toHaveLength(32);
  expect(() => encodeVerificationAnswer({ x: 1, y: 5 }, '0123456789abcde')).toThrow();
});
