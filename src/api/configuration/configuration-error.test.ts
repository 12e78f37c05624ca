/*
 * Pins down which sentence a failed configuration call gets, and that secrets in a server's text
 * do not reach it. Failures come in both forms that the client rejects with: an answered body with
 * its context attached, or a bare `HttpFailure`.
 */
import { expect, test } from 'vitest';

import { HttpFailure } from '../client/http-failure';
import { attachRequestErrorContext } from '../failures/request-error';
import { describeConfigurationError } from './configuration-error';

/** A refusal as the request client hands it on. */
function refused(status: number, body: Record<string, unknown> = {}) {
  // The context is attached to the body itself, so the same object must be returned, as
  // `bodyWithContext` does.
  attachRequestErrorContext(body, { nonJson: false, status });
  return body;
}

test('what the server says comes first, then its status, then what was attempted', () => {
  const unconfirmed = '操作结果未确认，请先核对上次请求，不会自动重复提交。';
  const detail = 'Field limit of tenant reached';
  const timeout = new HttpFailure('ECONNABORTED');
  for (const [failure, text] of [
    [refused(409, { detail, message: '冲突' }), detail],
    [refused(400, { message: '请选择密钥：A 组或 B 组' }), '请选择密钥：A 组或 B 组'],
    [refused(424), '登录已过期，请重新登录后读取配置。'],
    [refused(409), '配置版本或请求内容已变化，请刷新核对。'],
    [refused(500), unconfirmed],
    [timeout, unconfirmed],
  ] as const) {
    expect(describeConfigurationError(failure)).toBe(text);
  }
  // The same timeout as above reads differently here: a read changes nothing, so there is no
  // earlier submission to check.
  expect(describeConfigurationError(timeout, 'read')).toBe(
    '配置读取失败，请刷新重试；本次读取没有提交修改。',
  );
  expect(describeConfigurationError(refused(409, { traceId: 'gw-000001' }), 'read')).toBe(
    '配置版本或请求内容已变化，请刷新核对。（诊断编号：gw-000001）',
  );
  expect(describeConfigurationError(new Error('文件超过 5 MiB。'), 'file')).toBe(
    '文件超过 5 MiB。',
  );
});

test('a server text that carries a secret is withheld', () => {
  for (const message of [
    'Bearer 0f9a8b7c rejected',
    'appSecret=9f8e7d6c 无效',
    '渠道密码：Abc12345 不正确',
    'api-key "sk-live-12345678" expired',
  ]) {
    // The expected sentence is the one for status 403, so the whole message is dropped, not just
    // the secret within it.
    expect(describeConfigurationError(refused(403, { message }))).toBe(
      '用户中心未授权此菜单所属配置按钮。',
    );
  }
});
