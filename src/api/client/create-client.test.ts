/*
 * Tests the request client without a network. `sendThrough` puts every request into `sent` and
 * lets the current `answer` decide its outcome, while a stubbed `fetch` counts the refreshes of
 * the sign-in and replies with `answerRefresh`. A test holds a session, sets these two functions,
 * makes its calls and then looks at what was sent, how often the sign-in was renewed and what the
 * user was shown. `beforeEach` sets this shared state anew except for `answer`, which keeps what
 * was last assigned.
 */
import { inspect } from 'node:util';

import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';

import { preferences } from '@/framework/preferences';
import { completePaliskLogin, loginTimedOut } from '@/framework/session/palisk-session';
import { holdSession, heldSession, openSessionPage } from '@/framework/session/session-fixture';
import { beginLogout } from '@/framework/session/session-revocation';
import { useAccessStore } from '@/framework/stores';

import { describeMobileSubmitFailure } from '../failures/mobile-failure';
import { describeRecordReadFailure, describeRecordWriteFailure } from '../failures/record-failure';
import { normalizeRequestError, readRequestErrorContext } from '../failures/request-error';
import { definiteFailureStatus } from '../failures/write-outcome';
import type { CrmClientOptions } from './create-client';
import { createCrmRequestClient } from './create-client';
import { HttpFailure } from './http-failure';
import { CRM_CREATION_CONFIG } from './request-config';
import { registerSessionHooks } from './session-hooks';
import type { SentRequest } from './transport';
import { sendThrough } from './transport';

interface Answer {
  body?: unknown;
  headers?: Record<string, string>;
  status: number;
}

const showError = vi.fn<(text: string) => void>();
const logout = vi.fn(() => Promise.resolve());
const warn = vi.spyOn(console, 'warn').mockImplementation(() => undefined);

let sent: SentRequest[];
let answer: (config: SentRequest) => Answer | Promise<Answer>;
let refreshes: number;
let answerRefresh: () => Promise<Response> | Response;

sendThrough(async (request) => {
  sent.push(request);
  const { headers, status, ...given } = await answer(request);
  // An answer without a body becomes an empty text when it succeeds and `{}` when it fails, so `{
  // status: 503 }` arrives as the JSON `{}`.
  const body = given.body ?? (status < 300 ? '' : {});
  // Texts and bytes pass unchanged, which lets a test answer with broken JSON or an HTML page.
  const data =
    typeof body === 'string' || body instanceof ArrayBuffer ? body : JSON.stringify(body);
  return { data, headers: new Headers(headers), status };
});

function client(options?: CrmClientOptions) {
  return createCrmRequestClient('/crm-api', { responseReturn: 'body' }, false, options);
}

const tokenOf = ({ headers }: SentRequest) => headers?.Authorization;
/** What the caller is given; by then the notice has been shown, or never will be. */
async function failureOf(call: Promise<unknown>, handle?: (error: unknown) => unknown) {
  // Both handlers go to one `then`, so the error thrown by `unreachable` is not caught by the
  // second and fails the test.
  const failure = await call.then(
    () => expect.unreachable('the call should fail'),
    (error: unknown) => {
      // Runs as soon as the failure arrives and before the wait below, as a page would word it in
      // its own `catch`.
      handle?.(error);
      return error as Record<string, unknown>;
    },
  );
  // The notice comes later than the failure, so one turn of the timers must pass before
  // `showError` can be judged. Under fake timers this promise would wait for a clock that nobody
  // advances.
  if (!vi.isFakeTimers()) await new Promise((resolve) => setTimeout(resolve));
  return failure;
}

/** Only this access token is good. */
function accept(token: string) {
  // The token is read from each request, so a call refused with the old one succeeds when it is
  // sent again with the new one. The address comes back in the body to show which call was
  // answered.
  answer = (config) =>
    tokenOf(config) === `Bearer ${token}`
      ? { body: { address: config.address }, status: 200 }
      : { body: { message: '未登录' }, status: 401 };
}

beforeEach(() => {
  openSessionPage();
  preferences.app.enableRefreshToken = true;
  preferences.app.loginExpiredMode = 'modal';
  registerSessionHooks({ logout, showError });
  sent = [];
  refreshes = 0;
  // By default a refresh succeeds and brings token B; tests that hold A and accept B therefore
  // describe a sign-in that can be renewed.
  answerRefresh = () => Response.json({ access_token: 'B', expires_in: 600 });
  // Ordinary calls go through `sendThrough` and never get here, so `refreshes` does not count
  // them.
  vi.stubGlobal('fetch', async () => {
    refreshes += 1;
    return answerRefresh();
  });
});

afterEach(() => {
  // Forgets the recorded calls only: `warn` stays muted and `logout` still resolves.
  vi.clearAllMocks();
  vi.useRealTimers();
});

describe('a call on its way', () => {
  it('names the user, the tenant and the language, and goes to the service asked for', async () => {
    answer = () => ({ body: { ok: 1 }, status: 200 });
    holdSession('A', { tenantId: '7' });
    const params = {
      a: [1, 2],
      at: '10:30',
      gone: undefined,
      none: null,
      on: new Date(0),
      q: '云 &',
    };
    const call = client().get('/v1/x', { baseURL: '/crm-office/', params });
    // Under way before the page that asked is drawn.
    expect(sent).toHaveLength(1);
    expect(await call).toEqual({ ok: 1 });
    // A list repeats its key, `undefined` and `null` drop out, and a date is written in ISO form.
    // The colon stays as it is, while the space becomes `+` and the ampersand `%26`, so that it
    // cannot begin another parameter.
    const query = 'a=1&a=2&at=10:30&on=1970-01-01T00:00:00.000Z&q=%E4%BA%91+%26';
    // The `baseURL` of the call replaces the client's `/crm-api`, and its closing slash is not
    // doubled with the one that opens the path.
    expect(sent[0]).toMatchObject({ address: `/crm-office/v1/x?${query}`, timeout: 10_000 });
    expect(sent[0]?.headers).toMatchObject({
      'Accept-Language': 'zh-CN',
      Authorization: 'Bearer A',
      'J-Cat': '7',
    });
  });

  it('sends a body whole, whatever its keys are called', async () => {
    // Every plain object inherits something called `constructor`, so code that looks keys up
    // carelessly could lose or mistake this one.
    await client().put('/v1/record', { values: { constructor: '中建三局' } });
    expect(sent[0]?.body).toBe('{"values":{"constructor":"中建三局"}}');
    expect(sent[0]?.headers?.['Content-Type']).toContain('application/json');
  });

  it('sends a form as a form', async () => {
    answer = () => ({ status: 200 });
    const form = new FormData();
    form.set('reason', '归档');
    // This type names no boundary, without which the receiver could not tell the parts of the form
    // apart.
    const headers = { 'Content-Type': 'multipart/form-data' };
    await client({ authenticated: false }).post('/v1/files', form, { headers });
    expect(sent[0]?.body).toBe(form);
    // The browser names the boundary.
    expect(sent[0]?.headers).not.toHaveProperty('Content-Type');
  });

  it('takes the answer to an early read once, unless it is another user’s', async () => {
    // `at` is the number of the request that was answered. The first read takes early request 1
    // and the second sends request 2. Early request 3 was made for A, so after the change to B the
    // read has to send request 4.
    answer = () => ({ body: { at: sent.length }, status: 200 });
    const http = client();
    const read = async () => http.get('/v1/x', { params: { page: 1 } });
    holdSession('A');
    http.getEarly('/v1/x?page=1');
    expect([await read(), await read()]).toEqual([{ at: 1 }, { at: 2 }]);
    http.getEarly('/v1/x?page=1');
    holdSession('B');
    expect(await read()).toEqual({ at: 4 });
  });

  it('asks again for what was asked early and got no answer', async () => {
    const http = client();
    answer = () => Promise.reject(new HttpFailure('ECONNABORTED'));
    http.getEarly('/v1/x');
    // Requests go out at once, so the early one has already met its failure; this answer is for
    // the repeat alone.
    answer = () => ({ body: { ok: 1 }, status: 200 });
    // Some clients name the service by its whole address.
    const own = { baseURL: 'https://crm.example/crm-api', timeout: 35_000 };
    expect(await http.get('/v1/x', own)).toEqual({ ok: 1 });
    // The repeat waits as long as its own caller asked, not as long as the early request did.
    expect(sent.map(({ timeout }) => timeout)).toEqual([10_000, 35_000]);
  });

  it('gives what others wrote without marks that would turn the sentence around it', async () => {
    // The marks come as raw characters and as JSON escapes, with a small and a capital letter. In
    // `path` an escaped backslash stands before the plain letters `u202e`; that is no mark and
    // must survive.
    const body = '{"name":"\u202e限上\u2069 \\u202E日预算\\u2066","path":"C:\\\\u202e"}';
    answer = () => ({ body, status: 200 });
    await expect(client().get('/x')).resolves.toEqual({
      name: '限上 日预算',
      path: 'C:\\u202e',
    });
  });

  it('opens the envelope of the platform, and fails with it when its code is not 0', async () => {
    const platform = createCrmRequestClient('', { responseReturn: 'data' });
    answer = () => ({ body: { code: 0, data: [1] }, status: 200 });
    expect(await platform.get('/admin/x')).toEqual([1]);
    // The HTTP status is 200 here as well, so `code` alone makes this a failure.
    answer = () => ({ body: { code: 1, msg: '应用已停用' }, status: 200 });
    expect(await failureOf(platform.get('/admin/x'))).toMatchObject({ code: 1 });
    expect(showError).toHaveBeenCalledWith('应用已停用');
  });
});

describe('a refused sign-in', () => {
  it('is renewed once for all waiting calls, each sent once more, with no word on screen', async () => {
    holdSession('A', { tenantId: '7' });
    accept('B');
    const http = client();
    const bodies = await Promise.all([http.get('/1'), http.get('/2'), http.post('/3', { a: 1 })]);
    expect(bodies).toEqual([1, 2, 3].map((nth) => ({ address: `/crm-api/${nth}` })));
    // Three calls go out with A and are refused, one refresh serves them all, and three go out
    // again with B: six requests in all.
    expect([refreshes, sent.length]).toEqual([1, 6]);
    expect(sent[5]).toMatchObject({ body: '{"a":1}', method: 'POST' });
    // The answer to the refresh names no tenant, so the one already held has to be carried over.
    expect(heldSession()).toMatchObject({ access_token: 'B', tenantId: '7' });
    expect(showError).not.toHaveBeenCalled();
  });

  it('is settled with the present token when a refresh overtook the call', async () => {
    holdSession('A');
    accept('B');
    let release: (() => void) | undefined;
    const held = new Promise<void>((resolve) => {
      release = resolve;
    });
    const decide = answer;
    answer = async (config) => {
      // The decision is made before the wait: the slow call is refused for its token A, but hears
      // of it only after B has arrived. Only its first attempt is held back; the resend with B
      // passes.
      const decision = decide(config);
      if (config.address.endsWith('/slow') && tokenOf(config) === 'Bearer A') await held;
      return decision;
    };
    const http = client();
    const slow = http.get('/slow');
    await http.get('/fast');
    release?.();
    expect(await slow).toEqual({ address: '/crm-api/slow' });
    // Slow and fast go out with A, then fast and slow again with B. The late refusal finds a newer
    // token and needs no second refresh.
    expect([refreshes, sent.length]).toEqual([1, 4]);
  });

  it('of an earlier session stays quiet and leaves the new one alone', async () => {
    holdSession('A');
    answer = () => {
      // Another sign-in takes place while the call is under way, so the refusal concerns a session
      // that is no longer held.
      holdSession('A2');
      return { body: { message: '未登录' }, status: 401 };
    };
    expect(await failureOf(client().get('/old'))).toMatchObject({ message: '未登录' });
    expect([refreshes, heldSession()?.access_token]).toEqual([0, 'A2']);
    expect(showError).not.toHaveBeenCalled();
  });

  // In none of these cases does the service refuse the session; it merely gives no usable answer.
  // A 400, as in the tests further down, is a refusal and ends the sign-in.
  it.each<[string, () => Promise<Response> | Response]>([
    ['answers 503', () => new Response('{}', { status: 503 })],
    ['sends a page of a proxy', () => new Response('<html>')],
    ['cannot be reached', () => Promise.reject(new TypeError('Failed to fetch'))],
  ])('keeps a good session when its service %s', async (_, away) => {
    holdSession('A');
    accept('B');
    const renew = answerRefresh;
    answerRefresh = away;
    // With a page already built, a lost sign-in would raise `loginExpired`, so the `false` below
    // shows that the session was kept.
    useAccessStore().isAccessChecked = true;
    const failure = await failureOf(client().post('/x'));
    // Surely not done, so that no form waits for news of it.
    expect([definiteFailureStatus(failure), useAccessStore().loginExpired]).toEqual([425, false]);
    expect(describeRecordWriteFailure(failure)).toBe('暂时无法确认登录状态，请稍后重试。');
    answerRefresh = renew;
    // A is still held and refused again, but now the refresh works and the call goes through with
    // B.
    expect(await client().post('/x')).toEqual({ address: '/crm-api/x' });
  });

  it('sends no write without a network, and tells it as one that can be made again', async () => {
    holdSession('A');
    accept('A');
    vi.stubGlobal('navigator', { onLine: false });
    const failure = await failureOf(client().post('/x'));
    expect(definiteFailureStatus(failure)).toBe(425);
    expect(describeRecordWriteFailure(failure)).toBe('无法连接服务器，请检查网络后重试。');
    // Reads are still tried while the browser says it is offline; only the write is held back.
    expect(await client().get('/x')).toEqual({ address: '/crm-api/x' });
    // `afterEach` does not undo stubbed globals, so this also puts the browser back online for
    // what follows.
    vi.stubGlobal('navigator', { onLine: true });
    expect(await client().post('/x')).toEqual({ address: '/crm-api/x' });
  });

  it('does not end a sign-in that took place while the refresh was failing', async () => {
    holdSession('A');
    accept('A2');
    // The refresh is refused, but by then A2 is held. Only the session that the refresh was for
    // may be ended, so A2 must stay and no dialog may come up.
    answerRefresh = () => {
      holdSession('A2');
      return new Response('{}', { status: 400 });
    };
    await failureOf(client().get('/x'));
    expect([useAccessStore().accessToken, useAccessStore().loginExpired]).toEqual(['A2', false]);
  });

  it('without any token only fails', async () => {
    accept('B');
    expect(await failureOf(client().get('/x'))).toMatchObject({ message: '未登录' });
    // Without a token there is no session to renew or to end, so the refusal is told like any
    // other failure.
    expect([refreshes, logout.mock.calls.length]).toEqual([0, 0]);
    expect(showError.mock.calls).toEqual([['未登录']]);
  });

  it('raises the login dialog over a built page, once and quietly', async () => {
    // The name is unusual so that any trace of the token can be searched for in the warnings
    // below.
    holdSession('secret-A');
    accept('B');
    answerRefresh = () => new Response('{}', { status: 400 });
    const access = useAccessStore();
    access.isAccessChecked = true;
    const http = client();
    await Promise.all(['/1', '/2'].map((url) => failureOf(http.get(url))));
    expect([access.loginExpired, access.accessToken, heldSession()]).toEqual([true, null, null]);
    // Both calls are refused, yet they share one failed refresh and leave one warning.
    expect([refreshes, warn.mock.calls.length]).toEqual([1, 1]);
    expect(JSON.stringify(warn.mock.calls)).not.toContain('secret-A');
    expect(logout).not.toHaveBeenCalled();
    expect(showError).not.toHaveBeenCalled();
  });

  it('signs out where no page stands yet, and tells a time-out only when there was one', async () => {
    accept('B');
    answerRefresh = () => new Response('{}', { status: 400 });
    holdSession('A');
    await failureOf(client().get('/x'));
    expect([logout.mock.calls.length, loginTimedOut.value]).toEqual([1, false]);
    // The refresh is refused in both rounds; the expiry in the past is what makes this one a
    // time-out.
    holdSession('A', { expiresAt: Date.now() - 1 });
    await failureOf(client().get('/x'));
    expect([logout.mock.calls.length, loginTimedOut.value]).toEqual([2, true]);
    // `loginTimedOut` outlives the test and `beforeEach` does not touch it, so it has to be
    // lowered here.
    await signInAgain();
  });

  it('after the resend ends the sign-in, and the news shows once', async () => {
    holdSession('A');
    // Neither A nor the renewed B is good. The call is sent twice with one refresh between, and
    // the second refusal ends the sign-in instead of starting another round.
    accept('never');
    useAccessStore().isAccessChecked = true;
    expect(await failureOf(client().get('/x'))).toMatchObject({ message: '未登录' });
    expect([refreshes, sent.length, useAccessStore().loginExpired]).toEqual([1, 2, true]);
    expect(showError).not.toHaveBeenCalled();
  });

  it('is left alone during a sign-out and by silent calls', async () => {
    holdSession('A');
    accept('B');
    const failure = await failureOf(client().get('/x', { crmSilent: true }));
    expect(readRequestErrorContext(failure)).toMatchObject({ method: 'GET', status: 401 });
    const release = beginLogout();
    await failureOf(client().get('/x'));
    // Ends the state of signing out; if it were left open, refusals in later tests would not be
    // renewed either.
    release();
    expect([refreshes, useAccessStore().accessToken]).toEqual([0, 'A']);
    expect([logout.mock.calls.length, showError.mock.calls.length]).toEqual([0, 0]);
  });

  it('comes as 424 from the user centre', async () => {
    holdSession('A');
    answer = (config) => ({ status: tokenOf(config) === 'Bearer B' ? 200 : 424 });
    await client({ userCentre: true }).get('/x');
    expect(refreshes).toBe(1);
    holdSession('A');
    // The same 424 without `userCentre` is an ordinary failure, so the count of refreshes stays at
    // 1.
    await failureOf(client().get('/x'));
    expect(refreshes).toBe(1);
  });
});

describe('other failures', () => {
  const fail = async (given: Answer, config = {}) => {
    answer = () => given;
    // The client is unauthenticated so that a 401 among the given answers starts no refresh.
    return failureOf(client({ authenticated: false }).post('/x', {}, config));
  };

  it('reach the caller as the body, with what else is known out of sight', async () => {
    const headers = { 'Retry-After': ' 30 ', 'x-crm-diagnostic-id': ' trace-0001 ' };
    const failure = await fail({ body: { code: 'CONFLICT' }, headers, status: 409 });
    // The caller sees only the keys the server sent; status, trace and the rest have to be fetched
    // with `readRequestErrorContext`.
    expect(Object.keys(failure)).toEqual(['code']);
    expect(readRequestErrorContext(failure)).toEqual({
      method: 'POST',
      nonJson: false,
      retryAfter: '30',
      status: 409,
      traceId: 'trace-0001',
    });
    // The page has 606 characters, of which 500 are kept. The caller gets only the status in place
    // of the page.
    const page = await fail({ body: `<html>${'x'.repeat(600)}`, status: 502 });
    expect(page).toEqual({ status: 502 });
    expect(readRequestErrorContext(page)?.rawText).toHaveLength(500);
    expect(normalizeRequestError(page)).toMatchObject({ nonJson: true, status: 502 });
  });

  it('include a page of a proxy that comes in place of the answer', async () => {
    const headers = { 'content-type': 'text/html; charset=utf-8' };
    const { buffer } = new TextEncoder().encode('<html>登录网络');
    // The page is tried as text and as bytes, since a call for bytes can meet the same proxy.
    for (const body of ['<html>登录网络', buffer]) {
      const failure = await fail({ body, headers, status: 200 });
      expect(normalizeRequestError(failure)).toMatchObject({ nonJson: true, status: 200 });
    }
    // The disposition says that this HTML is a file somebody asked for, so the same bytes are
    // handed over instead of failing.
    const sentAsFile = { ...headers, 'content-disposition': 'attachment; filename="a.html"' };
    answer = () => ({ body: buffer, headers: sentAsFile, status: 200 });
    const file = client().get('/x', { responseType: 'arraybuffer' });
    await expect(file).resolves.toBe(buffer);
  });

  it('include half an answer: nobody knows what was done', async () => {
    const headers = { 'x-crm-diagnostic-id': 'trace-0003' };
    const failure = await fail({ body: '{"id":"7","na', headers, status: 200 });
    // The status was 200 and only the body broke off, so the write may well have taken place and
    // must not be reported as surely failed.
    expect(definiteFailureStatus(failure)).toBeUndefined();
    expect(describeMobileSubmitFailure(failure)).toEqual({
      kind: 'unknown',
      traceId: 'trace-0003',
    });
  });

  it('include a record without a field, unless each of them may be missing', async () => {
    answer = () => ({ body: {}, status: 200 });
    const failure = await failureOf(client().get('/x'));
    expect(describeRecordReadFailure(failure)).toContain('服务暂时不可用');
    await expect(client().get('/x', { crmMayBeEmpty: true })).resolves.toEqual({});
    // Nobody reads what most commands answer, but a creation names its record.
    await expect(client().post('/x')).resolves.toEqual({});
    // The same `{}` that suits a plain command fails here. The outcome is unknown, because the
    // record may exist although its id did not come back.
    const creation = await failureOf(client().post('/x', {}, CRM_CREATION_CONFIG));
    expect(describeMobileSubmitFailure(creation)).toEqual({ kind: 'unknown' });
  });

  // `detail` is preferred to `msg`; where the body holds no words for the user, the status chooses
  // them.
  it.each([
    [{ body: { detail: 'As sent', msg: '说明' }, status: 400 }, 'As sent'],
    [{ body: { msg: '名称已存在' }, status: 400 }, '名称已存在'],
    [{ status: 409 }, '请求内容与已有记录冲突，请核对原申请或已有资料。'],
    [{ body: '<html>', status: 500 }, '内部服务器错误，请稍后再试。'],
  ])('%j shows %s', async (given, text) => {
    await fail(given);
    expect(showError.mock.calls).toEqual([[text]]);
  });

  it('of a call for bytes are read as any other', async () => {
    const { buffer } = new TextEncoder().encode(
      '{"message":"附件已不可用","traceId":"trace-0002"}',
    );
    // The error is JSON but arrives as bytes, because the call asked for bytes. It has to be
    // decoded before the message and trace can be read from it.
    const failure = await fail({ body: buffer, status: 409 }, { responseType: 'arraybuffer' });
    expect(normalizeRequestError(failure)).toMatchObject({
      serverMessage: '附件已不可用',
      status: 409,
      traceId: 'trace-0002',
    });
  });

  it('without an answer do not carry the token to whoever logs them', async () => {
    holdSession('secret-A');
    answer = () => Promise.reject(new HttpFailure('ERR_NETWORK'));
    const failure = await failureOf(client().get('/x'));
    expect(normalizeRequestError(failure).network).toBe('unreachable');
    // `showHidden` and the depth also reach properties that do not enumerate, where the request
    // with its `Authorization` header could otherwise hang unnoticed.
    expect(inspect(failure, { depth: 9, showHidden: true })).not.toContain('secret-A');
    expect(showError).toHaveBeenCalledWith('网络异常，请检查您的网络连接后重试。');
  });

  it('are left to callers that take them over', async () => {
    await fail({ status: 409 }, { crmTakeover: true });
    await fail({ status: 500 }, { crmSilent: true });
    expect(showError).not.toHaveBeenCalled();
    // Taking failures over does not cover a 401, which is still told to the user.
    await fail({ status: 401 }, { crmTakeover: true });
    expect(showError).toHaveBeenCalledTimes(1);
  });

  it('are left to the screens of the phone, all but a lost sign-in', async () => {
    registerSessionHooks({ logout, screensTell: true, showError });
    await fail({ status: 409 });
    await fail({ body: { message: '请重新登录。' }, status: 401 });
    expect(showError.mock.calls).toEqual([['请重新登录。']]);
  });

  it('that a page words itself are not told twice, nor are others of the same moment', async () => {
    const http = client({ authenticated: false });
    // Only the failure of `/list` is worded by its caller. `/options` fails right after it with
    // the same answer and nobody wording it, and must stay quiet too.
    for (const [path, words] of [['/list', describeRecordWriteFailure], ['/options']] as const) {
      answer = () => ({ body: { message: '服务正在升级。' }, status: 503 });
      await failureOf(http.post(path), words);
    }
    expect(showError).not.toHaveBeenCalled();
    // The quiet does not spread to a different failure: this one has another status and message,
    // and is shown.
    answer = () => ({ body: { message: '名称已存在。' }, status: 409 });
    await failureOf(http.post('/other'));
    expect(showError.mock.calls).toEqual([['名称已存在。']]);
  });
});

describe('a read answered 503', () => {
  beforeEach(() => {
    vi.useFakeTimers();
    // `sent` already holds the present request, so the first gets 503 and those after it 200.
    answer = () => ({ status: sent.length === 1 ? 503 : 200 });
  });

  it('is sent once more after a second; a write is not', async () => {
    // Is called when the wait begins, not when the request is repeated, and its error must not
    // stop the repeat.
    const crmOnRetry = vi.fn(() => {
      throw new Error('ignored');
    });
    const read = client().get('/x', { crmOnRetry });
    // One millisecond short of the second, so that together with the next step the exact delay is
    // pinned down.
    await vi.advanceTimersByTimeAsync(999);
    expect([sent.length, crmOnRetry.mock.calls.length]).toEqual([1, 1]);
    await vi.advanceTimersByTimeAsync(1);
    await read;
    expect(sent).toHaveLength(2);
    answer = () => ({ status: 503 });
    await failureOf(client().put('/x', {}));
    await failureOf(client().get('/x', { crmRetry: false }));
    // Two requests came from the read above; the write and the read with `crmRetry: false` add one
    // each.
    expect(sent).toHaveLength(4);
  });

  it('ends as cancelled when it is aborted while waiting', async () => {
    const controller = new AbortController();
    // `failureOf` listens before the abort, so the rejection never goes unhandled.
    const failure = failureOf(client().get('/x', { signal: controller.signal }));
    await vi.advanceTimersByTimeAsync(500);
    controller.abort();
    expect(normalizeRequestError(await failure).aborted).toBe(true);
    // The abort also clears the waiting timer; one left behind would still send the read later.
    expect([sent.length, vi.getTimerCount()]).toEqual([1, 0]);
    expect(showError).not.toHaveBeenCalled();
  });
});

/** Only a completed sign-in lowers the flag of the time-out. */
async function signInAgain() {
  const pending = { codeVerifier: 'v', redirectPath: '/overview', state: 's' };
  // Stands for a sign-in already begun; its `state` must be the one handed to
  // `completePaliskLogin` below.
  sessionStorage.setItem('corvane-crm.oauth-state', JSON.stringify(pending));
  answerRefresh = () => Response.json({ access_token: 'C', expires_in: 60, refresh_token: 'r' });
  await completePaliskLogin('code', 's');
  expect(loginTimedOut.value).toBe(false);
}
