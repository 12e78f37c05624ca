/*
 * Pins down how thrown values become a normalized record, how that record is sorted into a
 * situation, and which server texts may be shown. The failures come in four shapes: an HttpFailure
 * with a response, one without, a delivered body with hidden context, and a plain object or Error.
 * Small builders make the first three, so each case states only what matters to it.
 */
import { describe, expect, it } from 'vitest';

import type { HttpFailureCode } from '../client/http-failure';
import { HttpFailure } from '../client/http-failure';
import type { FailureSituation, RequestErrorContext } from './request-error';
import {
  attachRequestErrorContext,
  classifyFailureSituation,
  fieldErrorsText,
  normalizeRequestError,
  readRequestErrorContext,
  safeServerMessage,
} from './request-error';

/**
 * Builds a failure that did get an answer; the status and headers sit on its response, and data is
 * the body.
 */
function answered(status: number, data: unknown, headers: Record<string, string> = {}) {
  return new HttpFailure('ERR_BAD_RESPONSE', { data, headers: new Headers(headers), status });
}

/**
 * Builds a body as a client hands it over, with the status known only through the attached
 * context.
 */
function delivered(body: object, context: RequestErrorContext) {
  attachRequestErrorContext(body, context);
  return body;
}

const unanswered = (code: HttpFailureCode) => new HttpFailure(code);

describe('normalizeRequestError', () => {
  it('reads a delivered body with its hidden context', () => {
    // The code is trimmed, and the trace id in the body is passed over because it starts with a
    // hyphen, so the one from the context is used.
    const body = delivered(
      { code: ' CONFLICT ', detail: '版本不符', reasonItems: [1], traceId: '-too-odd' },
      { nonJson: false, status: 409, traceId: 'trace-0001' },
    );
    expect(normalizeRequestError(body)).toEqual({
      aborted: false,
      code: 'CONFLICT',
      fieldErrors: [],
      nonJson: false,
      reasonItems: [1],
      serverMessage: '版本不符',
      status: 409,
      traceId: 'trace-0001',
    });
    // The context is not enumerable, so neither JSON nor a spread copy carries it.
    expect(JSON.stringify({ ...body })).not.toContain('trace-0001');
    expect(readRequestErrorContext({ ...body })).toBeUndefined();
  });

  it('reads a raw HTTP error, its trace id from the header in any case', () => {
    // A string as data marks the answer as non-JSON. The id has eight characters, the shortest
    // length that is accepted.
    expect(
      normalizeRequestError(
        answered(502, '<html>', { 'x-crm-diagnostic-id': ' abcdefgh ', 'X-Other': '1' }),
      ),
    ).toEqual({
      aborted: false,
      fieldErrors: [],
      nonJson: true,
      status: 502,
      traceId: 'abcdefgh',
    });
  });

  it('never takes the words of a local error for those of the server', () => {
    // The code of an error without a response only tells the kind of network failure; its message
    // is not the server's. A plain object is taken for a sent body, so its message counts.
    expect(normalizeRequestError(unanswered('ECONNABORTED'))).toMatchObject({ network: 'timeout' });
    expect(normalizeRequestError(unanswered('ERR_NETWORK')).serverMessage).toBeUndefined();
    expect(normalizeRequestError(new Error('本地错误')).serverMessage).toBeUndefined();
    expect(normalizeRequestError({ message: '拒绝' }).serverMessage).toBe('拒绝');
  });

  it('keeps the first 50 field errors and drops those without a message', () => {
    const entries = Array.from({ length: 60 }, (_, index) => ({
      field: index === 1 ? ' ' : `f${index}`,
      message: index === 0 ? '' : ` ${'长'.repeat(600)}`,
    }));
    // The first 50 of 60 entries are read and entry 0 has no message, which leaves 49. Entry 1
    // then comes first: its blank field is left out and its 600 characters are cut to 500.
    const { fieldErrors } = normalizeRequestError({ fieldErrors: entries });
    expect(fieldErrors).toHaveLength(49);
    expect(fieldErrors[0]).toEqual({ message: '长'.repeat(500) });
    // Values of the wrong type or range leave no key behind, rather than a key with undefined.
    expect(normalizeRequestError({ code: 7, fieldErrors: 'x', status: 99.5 })).toEqual({
      aborted: false,
      fieldErrors: [],
      nonJson: false,
    });
  });
});

describe('classifyFailureSituation', () => {
  const fieldErrors = [{ field: 'name', message: '必填' }];
  // Each row gives a name, the failure, then the situation expected for a read and for a write.
  // The two differ only where no answer is known to have settled the request, as with a time-out,
  // a 504 or a local error.
  it.each<[string, unknown, FailureSituation, FailureSituation]>([
    ['cancelled', { code: 'ERR_CANCELED', status: 401 }, 'aborted', 'aborted'],
    [
      '401 with a reason',
      answered(401, { reason: 'POOL_NOT_IN_POOL' }),
      'session-expired',
      'session-expired',
    ],
    [
      'a reason before its status',
      answered(403, { reason: 'INBOUND_FORM_CLOSED' }),
      'not-found',
      'not-found',
    ],
    ['unknown reason', answered(403, { reason: 'constructor' }), 'forbidden', 'forbidden'],
    ['code without status', { code: 'RECORD_NOT_FOUND' }, 'not-found', 'not-found'],
    ['time-out', unanswered('ECONNABORTED'), 'unavailable', 'unknown-outcome'],
    ['504', answered(504, {}), 'unavailable', 'unknown-outcome'],
    ['500', answered(500, {}), 'unavailable', 'unavailable'],
    ['400 with field errors', answered(400, { fieldErrors }), 'field-invalid', 'field-invalid'],
    ['400 without', answered(400, {}), 'business-rejected', 'business-rejected'],
    ['validation code', { code: 'VALIDATION_FAILED' }, 'field-invalid', 'field-invalid'],
    ['413', answered(413, ''), 'business-rejected', 'business-rejected'],
    ['local error', new Error('x'), 'unavailable', 'unknown-outcome'],
    ['non-JSON without status', delivered({}, { nonJson: true }), 'unavailable', 'unavailable'],
  ])('%s', (_, failure, read, write) => {
    const error = normalizeRequestError(failure);
    expect([
      classifyFailureSituation(error, { operation: 'read' }),
      classifyFailureSituation(error, { operation: 'write' }),
    ]).toEqual([read, write]);
    // Being offline outranks every row except a cancelled call.
    expect(classifyFailureSituation(error, { offline: true, operation: 'write' })).toBe(
      error.aborted ? 'aborted' : 'offline',
    );
  });
});

describe('safeServerMessage', () => {
  // The length limit is met at 160 and passed at 161. The other refused texts hold a line break,
  // an invisible character, a technical word or link, or no Chinese at all.
  it.each([
    ['客户名称已存在', true],
    ['满'.repeat(160), true],
    ['满'.repeat(161), false],
    ['第一行\n第二行', false],
    ['零宽\u200b字符', false],
    ['请看 https://example.com', false],
    ['执行 sql 失败', false],
    ['NullPointerException 异常', false],
    ['令牌 bearer 无效', false],
    ['缺少 api_key 参数', false],
    ['plain English', false],
  ])('decides on %s', (message, shown) => {
    expect(safeServerMessage(answered(400, { message }), '默认')).toBe(shown ? message : '默认');
  });

  it('prefers msg, then takes the next fit text, then the conflict text for a 409', () => {
    expect(safeServerMessage({ detail: '细节', msg: ' 首选 ' }, '')).toBe('首选');
    // The word is matched in any case, so msg is skipped and detail is the next candidate.
    expect(safeServerMessage({ detail: '细节', msg: 'SQL 错误' }, '')).toBe('细节');
    const conflict = '请求内容与已有记录冲突，请核对原申请或已有资料。';
    expect(safeServerMessage(answered(409, {}), '默认')).toBe(conflict);
    // A 409 known only from the context also gives the conflict text, ahead of the empty fallback.
    expect(safeServerMessage(delivered({}, { nonJson: false, status: 409 }), '')).toBe(conflict);
  });
});

it('counts field errors in whole numbers', () => {
  // Five characters are enough to show the count: 2.7 loses its fraction, and -1 and NaN become 0.
  const counts = [2.7, -1, Number.NaN].map((count) => fieldErrorsText(count).slice(0, 5));
  expect(counts).toEqual(['有 2 项', '有 0 项', '有 0 项']);
});
