/*
 * Pins down how raw failures become the kinds and texts that mobile screens show. The failures are
 * plain objects with a status, code, reason or message, run through tables of cases for reads and
 * submits, with uploads checked separately.
 */
import { describe, expect, it } from 'vitest';

import type { FailureOptions } from './request-failure';
import type { MobileReadFailureKind, MobileSubmitFailure } from './mobile-failure';
import {
  describeMobileReadFailure,
  describeMobileSubmitFailure,
  describeUploadFailure,
} from './mobile-failure';

// The flag says whether a single record was read. It turns a 403 from `forbidden` into
// `unreadable`, with the same words as a 404, so the text does not tell the two apart.
describe('reads', () => {
  it.each<[unknown, boolean, MobileReadFailureKind, string]>([
    [{ status: 403 }, true, 'unreadable', '记录不存在或您没有权限。'],
    [{ status: 403 }, false, 'forbidden', '您没有执行该操作的权限，如需开通请联系租户管理员。'],
    [{ status: 404 }, false, 'unreadable', '记录不存在或您没有权限。'],
    [{ reason: 'CONTENT_WITHDRAWN', status: 404 }, true, 'unreadable', '内容已撤回，不能再查看。'],
    [{ code: 'ERR_NETWORK' }, false, 'offline', '无法连接服务器，请检查网络后重试。'],
    [{ code: 'ECONNABORTED' }, false, 'unavailable', '服务器响应超时，请稍后重试。'],
    [{ code: 'ERR_CANCELED' }, false, 'unavailable', ''],
    [{ status: 401 }, false, 'session-expired', '登录已过期，请重新登录。'],
  ])('%j of one record: %s is %s', (error, record, kind, message) => {
    // Compares kind and message only; further fields in the result do not fail the case.
    expect(describeMobileReadFailure(error, { record })).toMatchObject({ kind, message });
  });
});

describe('submits', () => {
  const traceId = 'trace-0001';
  // A 409 is a `conflict` only for a versioned write without a known reason; POOL_NOT_IN_POOL
  // keeps its own words even when versioned.
  it.each<[string, unknown, FailureOptions, MobileSubmitFailure]>([
    [
      'field errors with and without a field',
      { fieldErrors: [{ field: 'name', message: '必填' }, { message: '请核对' }], status: 422 },
      {},
      { errors: [{ field: 'name', message: '必填' }], kind: 'fields', unmatched: ['请核对'] },
    ],
    [
      'validation without field errors',
      { code: 'VALIDATION_FAILED', traceId },
      {},
      { kind: 'rejected', message: '提交的内容不符合要求，请核对输入与当前状态。', traceId },
    ],
    [
      'a refusal in words of the service',
      { message: '合同仍有回款。', status: 400 },
      {},
      {
        detail: '合同仍有回款。',
        kind: 'rejected',
        message: '提交的内容不符合要求，请核对输入与当前状态。',
      },
    ],
    ['a newer version', { status: 409, traceId }, { versioned: true }, { kind: 'conflict' }],
    [
      'a conflict of an unversioned write',
      { status: 409 },
      {},
      { kind: 'rejected', message: '记录资料或业务状态不满足当前操作条件，请刷新核对后再操作。' },
    ],
    [
      'a known reason',
      { reason: 'POOL_NOT_IN_POOL', status: 409 },
      { versioned: true },
      {
        detail: '客户已由管理员分配负责人或已被移出公海。已为您刷新公海列表。',
        kind: 'rejected',
        message: '未能领取：客户已不在公海。',
      },
    ],
    ['a lost answer', { code: 'ECONNABORTED' }, {}, { kind: 'unknown' }],
    ['a lost session', { status: 401, traceId }, {}, { kind: 'session-expired' }],
  ])('%s', (_, error, options, failure) => {
    // Compares the whole result, so a traceId that slipped into a `conflict` or `session-expired`
    // would fail here.
    expect(describeMobileSubmitFailure(error, options)).toEqual(failure);
  });

  // After a 504 the server may still have stored the file, so the outcome stays `unknown`; a 413
  // is a definite refusal.
  it('tells a refused upload from one whose outcome is open', () => {
    expect(describeUploadFailure({ status: 504, traceId })).toEqual({ kind: 'unknown', traceId });
    expect(describeUploadFailure({ status: 413 })).toEqual({
      kind: 'failed',
      message: '文件超过上传上限，请压缩或拆分后重新上传。',
    });
  });
});
