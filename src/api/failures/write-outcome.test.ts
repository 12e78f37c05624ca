/*
 * Checks how a failed request is sorted into a definite refusal or an open outcome, and which
 * words the user then sees. Plain objects stand in for server answers and pass through the same
 * classifiers that the screens use, so status, code, reason and message are tested together. Later
 * cases follow a request that was checked on or sent again, up to the receipt that ties it to a
 * record. The expected texts are compared mostly in full, so a change of wording or punctuation
 * fails here.
 */
import { describe, expect, it } from 'vitest';

import { HttpFailure } from '../client/http-failure';
import { describeRecordReadFailure, classifyRecordFailure } from './record-failure';
import { attachRequestErrorContext } from './request-error';
import {
  definiteFailureStatus,
  describeReplayRejected,
  describeVerifyFailure,
  describeWriteFailure,
  isReceiptMissing,
  isReplayRejected,
  localErrorMessage,
  readRequestReceipt,
  RequestReceiptMismatch,
} from './write-outcome';

/**
 * The code makes a status count as a refusal, as the 409 rows below show. The body is spread last,
 * so a case can add a message, a reason or a trace id.
 */
const refused = (status: number, body: object = {}) => ({ code: 'REFUSED', status, ...body });
const traceId = 'trace-0001';

describe('telling a refusal from an open outcome', () => {
  it.each<[string, unknown, number | undefined]>([
    ['409 with a code', refused(409), 409],
    ['409 without a code', { status: 409 }, undefined],
    ['408', refused(408), undefined],
    ['500', refused(500), undefined],
    ['a time-out', new HttpFailure('ECONNABORTED'), undefined],
    ['a cancelled call', { code: 'ERR_CANCELED', status: 409 }, undefined],
  ])('%s', (_, error, status) => {
    // The three readings have to agree, or a screen could drop a request whose outcome is still
    // open. 409 is the only status in this table that also ends a replay; 400 and 422 would do so
    // too.
    expect(definiteFailureStatus(error)).toBe(status);
    expect(isReplayRejected(error)).toBe(status === 409);
    expect(classifyRecordFailure(error).unknown).toBe(status === undefined);
  });
});

it('words a refused write with what the server says, once', () => {
  // Server words follow the fallback only when they add something fit for the user. A message
  // equal to the fallback is not repeated, and an English one or one naming a raw field is
  // dropped, while Latin product names inside Chinese text stay. A closing mark such as ！ is kept,
  // and 。 is added only where none stands. A known business reason replaces the fallback
  // altogether.
  const cases: [object, string][] = [
    [refused(400, { message: '名称已存在' }), '未能保存。原因：名称已存在。'],
    [refused(400, { message: '未能保存。' }), '未能保存。'],
    [refused(400, { message: 'Duplicate name' }), '未能保存。'],
    [refused(400, { message: 'CorvaneCRM 暂停写入！' }), '未能保存。原因：CorvaneCRM 暂停写入！'],
    [refused(400, { message: '“测量机 M700”已停售。' }), '未能保存。原因：“测量机 M700”已停售。'],
    [refused(400, { message: '字段“customerId”有误。' }), '未能保存。'],
    [
      refused(422, {
        fieldErrors: [{ message: '名称必填' }, { message: 'must not be null' }],
        traceId,
      }),
      `未能保存。原因：名称必填。（诊断编号：${traceId}）`,
    ],
    [refused(401), '登录已失效，请重新登录后核对当前状态。'],
    [
      refused(409, { reason: 'POOL_RELEASE_BLOCKED', reasonItems: ['ACTIVE_OPPORTUNITY'] }),
      '客户暂不能进入公海：存在活跃商机。请先核对相关业务。',
    ],
  ];
  for (const [error, text] of cases) expect(describeWriteFailure(error, '未能保存。')).toBe(text);
});

it('words failures of records by status and reason', () => {
  // The reason decides before the status: a plain 403 would not explain that the customer has left
  // the pool.
  expect(classifyRecordFailure(refused(403, { reason: 'POOL_NOT_IN_POOL', traceId }))).toEqual({
    message: '未能领取：客户已不在公海。',
    traceId,
    unknown: false,
  });
  const conflict = '客户、目标或授权状态已变化，请刷新后重新确认。';
  // The conflict text stands alone when the server's message is not fit to show; 已合并 is appended
  // as the reason.
  expect(classifyRecordFailure(refused(409, { message: 'stale' })).message).toBe(conflict);
  expect(classifyRecordFailure(refused(409, { message: '已合并' })).message).toBe(
    `${conflict}原因：已合并。`,
  );
  // A read changes nothing, so even a failure without a code gets a plain text and no talk of an
  // open outcome.
  expect(describeRecordReadFailure({ status: 504, traceId })).toBe(
    `服务器响应超时，请稍后重试。（诊断编号：${traceId}）`,
  );
  expect(describeRecordReadFailure(refused(404))).toContain('当前账号不能执行此操作');
});

it('tells what became of a request that was checked on', () => {
  // All closing marks are stripped before one 。 is added, so 编号已占用。！ ends in a single stop. The
  // fallback, used when the server gives no words, is trimmed the same way.
  expect(describeReplayRejected(refused(409, { message: '编号已占用。！' }), '', '请重填。')).toBe(
    '这次请求已不能再生效：编号已占用。请重填。',
  );
  expect(describeReplayRejected(refused(409), '资料已变化。', '请重填。')).toBe(
    '这次请求已不能再生效：资料已变化。请重填。',
  );
  // A 500 leaves the check itself open, while a 429 with a code is a definite refusal of the
  // check. Neither says anything about the original write, so both go on with the same warning.
  expect(describeVerifyFailure({ status: 500 })).toMatch(/^核对结果未确认，不会自动重发。原请求/);
  expect(describeVerifyFailure(refused(429))).toMatch(/^请求过于频繁，请稍后再核对。原请求/);
});

describe('receipts', () => {
  const idOf = (record: { id: string }) => record.id;
  const receipt = {
    found: true,
    receipt: { recordId: 'R-1' },
    record: { id: ' r-1' },
    requestId: ' ABC ',
  };

  it('takes a receipt only for its own request and record', () => {
    // Ids match after trimming and lowercasing: ' ABC ' fits 'abc', and 'R-1' fits ' r-1'.
    expect(readRequestReceipt(receipt, 'abc', idOf)).toBe(receipt.record);
    // The request id is compared first, so null means that this very request has not taken effect.
    expect(readRequestReceipt({ ...receipt, found: false }, 'abc', idOf)).toBeNull();
    const foreign = [
      null,
      { ...receipt, requestId: '' },
      { ...receipt, record: null },
      { ...receipt, record: { id: 'R-2' } },
    ];
    for (const answer of foreign) {
      expect(() => readRequestReceipt(answer, 'abc', idOf)).toThrow(RequestReceiptMismatch);
    }
    // Two empty ids are equal as text but identify nothing, so they must not count as a match.
    expect(() => readRequestReceipt({ ...receipt, requestId: '' }, '', idOf)).toThrow();
  });

  it('knows a missing receipt by its empty 404', () => {
    const answered = (context: { nonJson: boolean; rawText?: string }) => {
      const body = {};
      attachRequestErrorContext(body, { ...context, status: 404 });
      return isReceiptMissing(body);
    };
    // Only a 404 with an empty body that is not JSON means there is no receipt; a JSON answer or
    // an HTML page is an error like others.
    expect(answered({ nonJson: true, rawText: '' })).toBe(true);
    expect(answered({ nonJson: false })).toBe(false);
    expect(answered({ nonJson: true, rawText: '<html>' })).toBe(false);
  });
});

it('repeats only the words of our own errors', () => {
  expect(localErrorMessage(new Error(' 图片过大 '))).toBe('图片过大');
  // One for each way out: a blank message, a failure of the HTTP client, a cancelled call, and a
  // value that is no Error. The abort has a message of its own, yet must stay silent.
  const others = [
    new Error(' '),
    new HttpFailure('ERR_NETWORK'),
    new DOMException('x', 'AbortError'),
    {},
  ];
  expect(others.map(localErrorMessage)).toEqual(others.map(() => undefined));
});
