/*
 * Drives a whole gateway through its fetch with the small notebook service below, and tests the
 * helpers for lists, versions and visible owners directly. Each call of open builds a gateway of
 * its own with a fixed starting time, a token for the sales account and access to the service's
 * array, so that a test can compare what was answered with what was really stored. Time moves by
 * the gateway's clock instead of by waiting.
 */
import { describe, expect, test } from 'vitest';

import { asked } from './asked';
import { ConnectionLost, GatewayError, expectVersion } from './error';
import { createGateway } from './gateway';
import { pageOf, cursorPageOf } from './paging';
import { staff } from './people';
import { visibleOwners } from './scope';
import type { Gateway } from './types';

/**
 * The service and open both pass this function to part, and the tests rely on getting the same
 * array from each call.
 */
const notes = () => [] as { id: number; text: string }[];

/** A small notebook service: enough to see every rule at work. */
function registerNotes(gateway: Gateway) {
  const book = gateway.part(notes);
  gateway.get('/crm-api/v1/notes', ({ query }) => pageOf(book, query));
  gateway.post<{ text: string }, unknown>('/crm-api/v1/notes', ({ body, files }) => {
    // Thrown before the push, so a refused note leaves the book as it was.
    if (!body.text) throw new GatewayError(400, { code: 'VALIDATION_FAILED', message: '请填写' });
    // The file's name joins the text, so the answer shows that the upload reached the handler.
    const note = { id: book.length + 1, text: body.text + (files.get('file')?.name ?? '') };
    book.push(note);
    return note;
  });
  gateway.put('/crm-api/v1/notes/:id', ({ params }) => {
    const note = book[Number(params.id) - 1];
    // Changes the very object that the POST returned, so a receipt holding only a reference to it
    // would repeat the changed text.
    if (note) note.text = 'changed';
  });
  // The sales account may not open this page but holds the button of the route below; the tests of
  // rights build on both.
  gateway.get('/crm-api/v1/settings', () => [], { pages: ['/settings/business'] });
  gateway.delete('/crm-api/v1/follow-ups', () => [], { buttons: ['CRM_FOLLOWUP_WRITE'] });
}

function open() {
  const gateway = createGateway({ services: [registerNotes], startAt: Date.UTC(2026, 0, 5) });
  const { access_token: token } = gateway.tokens.issue(staff.sales.id);
  // A form goes in as it is, so that Request can set the multipart type with its boundary; other
  // bodies become JSON. Headers given by a test come last and can replace the token.
  const call = (method: string, path: string, body?: unknown, headers = {}) =>
    gateway.fetch(
      new Request(`http://gateway/crm-api/v1${path}`, {
        body: body instanceof FormData || body === undefined ? body : JSON.stringify(body),
        headers: { Authorization: `Bearer ${token}`, ...headers },
        method,
      }),
    );
  return { book: gateway.part(notes), call, gateway, token };
}

describe('receipts', () => {
  test('a repeated write gets the first answer, even when the record changed meanwhile', async () => {
    const { book, call } = open();
    const first = await call('POST', '/notes', { requestId: 'r1', text: 'a' });
    await call('PUT', '/notes/1');
    // The same fields in another order still count as the same request.
    const again = await call('POST', '/notes', { text: 'a', requestId: 'r1' });
    expect(await again.json()).toEqual(await first.json());
    expect(book).toHaveLength(1);

    const other = await call('POST', '/notes', { requestId: 'r1', text: 'b' });
    expect(other.status).toBe(409);
    expect(await other.json()).toMatchObject({ reason: 'POOL_REQUEST_REUSED' });
  });

  test('answers from the receipt before it looks at rights or tenant', async () => {
    const { call } = open();
    await call('DELETE', '/follow-ups', { requestId: 'r1' });
    const foreign = { 'J-Cat': '1002' };
    // r1 has a receipt and is answered from it despite the added header; r2 has none, reaches the
    // checks and is refused.
    expect((await call('DELETE', '/follow-ups', { requestId: 'r1' }, foreign)).status).toBe(200);
    expect((await call('DELETE', '/follow-ups', { requestId: 'r2' }, foreign)).status).toBe(403);
  });

  test('a refused write leaves none, and two at once do the write once', async () => {
    const { book, call, gateway } = open();
    expect((await call('POST', '/notes', { requestId: 'r1' })).status).toBe(400);
    // As the refusal left no receipt, r1 is free for the complete note below.
    expect(gateway.receipts.find(staff.sales.id, 'r1')).toBeUndefined();
    const write = () => call('POST', '/notes', { requestId: 'r1', text: 'a' });
    // Both calls are started before either is awaited; a single note in the book shows that the
    // handler wrote once.
    const both = await Promise.all([write(), write()]);
    expect(both.map(({ status }) => status)).toEqual([200, 200]);
    expect(book).toHaveLength(1);
  });

  test('the files of a form count', async () => {
    const { call } = open();
    const upload = (content: string) => {
      const form = new FormData();
      form.set('requestId', 'r1');
      form.set('text', 'see ');
      form.set('file', new File([content], 'a.txt'));
      return call('POST', '/notes', form);
    };
    expect(await (await upload('one')).json()).toMatchObject({ text: 'see a.txt' });
    expect((await upload('one')).status).toBe(200);
    // Only the content differs here, while the name and the text are equal, so the comparison has
    // to cover what is inside a file.
    expect((await upload('two')).status).toBe(409);
  });
});

describe('sessions', () => {
  test('an expired, replaced or revoked token is refused', async () => {
    const { call, gateway, token } = open();
    // An undefined token falls back to the one from open, which has expired by the time of the
    // refresh, so a failed refresh cannot pass for a 200.
    const status = async (access = token) =>
      (await call('GET', '/notes', undefined, { Authorization: `Bearer ${access}` })).status;
    expect(await status()).toBe(200);
    gateway.clock.advance(3_600_000);
    expect(await status()).toBe(401);

    const first = gateway.tokens.issue(staff.sales.id);
    const second = gateway.tokens.refresh(first.refresh_token);
    expect(await status(first.access_token)).toBe(401);
    expect(await status(second?.access_token)).toBe(200);
    // The page was loaded anew before the answer reached it.
    expect(gateway.tokens.refresh(first.refresh_token)).toEqual(second);
    // A used refresh token repeats its answer only for a short while; 30 seconds later it gives
    // nothing.
    gateway.clock.advance(30_000);
    expect(gateway.tokens.refresh(first.refresh_token)).toBeUndefined();

    // Revoking by the access token also ends the refresh token issued with it.
    gateway.tokens.revoke(second?.access_token ?? '');
    expect(await status(second?.access_token)).toBe(401);
    expect(gateway.tokens.refresh(second?.refresh_token ?? '')).toBeUndefined();
  });

  test('pages of the grant open, others are refused with a diagnosis number', async () => {
    const { call } = open();
    const refused = await call('GET', '/settings');
    const body: { code: string; traceId: string } = await refused.json();
    expect([refused.status, body.code]).toEqual([403, 'MENU_ACCESS_DENIED']);
    expect(refused.headers.get('X-Crm-Diagnostic-Id')).toBe(body.traceId);
  });

  test.each([
    ['sales', ['sales']],
    ['manager', ['sales', 'colleague', 'manager', 'newcomer']],
    ['stranger', ['stranger']],
  ] as const)('%s sees the records of %j', (who, owners) => {
    // Both sides are sorted, because the order of the owners is no part of the rule.
    const ids = owners.map((key) => staff[key].id).sort();
    expect([...visibleOwners(staff[who], Object.values(staff))].sort()).toEqual(ids);
  });
});

describe('faults', () => {
  test('come as often as asked, in order, and only where asked', async () => {
    const { book, call, gateway } = open();
    const path = '/crm-api/v1/notes';
    // The order of adding decides: the first GET takes the status, the two POSTs take drop-before
    // and lose-answer, and the html fault, which fits any method, is left for the second GET. The
    // third GET is served normally.
    gateway.fail({
      kind: 'status',
      method: 'get',
      path,
      status: 503,
      headers: { 'Retry-After': '7' },
    });
    gateway.fail({ kind: 'drop-before', method: 'POST', path });
    gateway.fail({ kind: 'lose-answer', method: 'POST', path });
    gateway.fail({ kind: 'html', path: /notes$/, status: 200 });

    const unavailable = await call('GET', '/notes');
    expect([unavailable.status, unavailable.headers.get('Retry-After')]).toEqual([503, '7']);

    const write = () => call('POST', '/notes', { requestId: 'r1', text: 'a' });
    await expect(write()).rejects.toThrow(ConnectionLost);
    expect(book).toHaveLength(0);
    // The dropped call did not reach the service, so this repeat of r1 does the write and only its
    // answer is lost.
    await expect(write()).rejects.toThrow(ConnectionLost);
    expect(book).toHaveLength(1);
    expect(gateway.receipts.find(staff.sales.id, 'r1')?.answer).toMatchObject({ id: 1 });

    expect((await call('GET', '/notes')).headers.get('Content-Type')).toContain('text/html');
    expect(await (await call('GET', '/notes')).json()).toMatchObject({ total: 1 });

    gateway.fail({ kind: 'status-after', method: 'POST', path, status: 502 });
    expect((await call('POST', '/notes', { requestId: 'r2', text: 'b' })).status).toBe(502);
    expect(book).toHaveLength(2);
  });
});

test('an address that nobody wrote names itself', async () => {
  const missing = await open().call('GET', '/nowhere');
  expect(missing.status).toBe(501);
  expect(await missing.json()).toMatchObject({ message: expect.stringContaining('/nowhere') });
});

test.each([
  ['/notes/:id', '/notes/page', true],
  ['/notes/page', '/notes/:id', false],
  ['/notes/:id', '/notes/:id/files', false],
  ['/files/*', '/files/:id/preview', true],
])('%s before %s: the second is never reached: %s', (first, second, refused) => {
  // Only the GET on the second address competes with the first one; the POST differs in method.
  const register = (gateway: Gateway) => {
    gateway.get(first, () => []);
    gateway.post(second, () => []);
    gateway.get(second, () => []);
  };
  const start = () => createGateway({ services: [register] });
  // Given a string, toThrow looks for it in the message, so the refusal has to name the address
  // that hides the other.
  if (refused) expect(start).toThrow(first);
  else expect(start).not.toThrow();
});

// The instant below is 00:30 on 18 December in Shanghai, eight hours ahead of UTC, so a range
// ending on the 17th or starting on the 19th misses it. Each row that expects false fails in
// exactly one condition.
test.each([
  ['', true],
  ['status=NEW&canWrite=false&from=2026-12-18&to=2026-12-18&keyword=Acme', true],
  ['status=OLD', false],
  ['canWrite=true', false],
  ['to=2026-12-17', false],
  ['from=2026-12-19', false],
  ['keyword=else', false],
])('a record meets the conditions "%s": %s', (query, meets) => {
  const { among, is, names } = asked(new URLSearchParams(query));
  const found = [
    is('status', 'NEW'),
    is('canWrite', false),
    among('2026-12-17T16:30:00Z'),
    names(null, 'ACME Ltd'),
  ];
  expect(found.every(Boolean)).toBe(meets);
});

test('pages end where the list ends', () => {
  const items = Array.from({ length: 45 }, (_, index) => index);
  const query = (text: string) => new URLSearchParams(text);
  // The last argument makes 0 the first page, so page 2 of size 20 starts at item 40 and holds the
  // remaining 5.
  expect(pageOf(items, query('page=2&size=20'), 0)).toMatchObject({ page: 2, total: 45 });
  expect(pageOf(items, query('page=2&size=20'), 0).items).toEqual([40, 41, 42, 43, 44]);
  // The cursor is the key of the last item given out, 39, and the next call goes on behind it.
  const first = cursorPageOf(items, query('limit=40'), String);
  expect(first).toMatchObject({ more: true, nextCursor: '39' });
  const rest = cursorPageOf(items, query(`limit=40&cursor=${first.nextCursor}`), String);
  expect(rest).toMatchObject({ items: [40, 41, 42, 43, 44], more: false, nextCursor: null });
});

test('a change on an older state is refused', () => {
  // Versions are compared as text, so the number 3 and the string agree.
  expect(() => expectVersion(3, '3')).not.toThrow();
  expect(() => expectVersion(3, 2)).toThrow(GatewayError);
});
