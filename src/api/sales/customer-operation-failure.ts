/*
 * Turns a failed customer operation into one sentence for the user. Status, code and texts are
 * read from the error, then a table of refusals is searched from the top and the first fitting row
 * decides. The validation row adds field errors, the conflict row looks for a more exact reason,
 * and the other rows give their text unchanged. A failure that fits no row falls back to a
 * business reason, then to a text that leaves the outcome open.
 */
import { REQUEST_FAILURE_TEXTS } from '@/shared/failure-texts';
import { fieldsOf } from '@/shared/fields-of';

import { POOL_RELEASE_BLOCKER_LABELS } from '../failures/business-reasons';
import { takeOver } from '../client/failure-marks';
import { composeFailureText, statedReason } from '../failures/failure-text';
import { normalizeRequestError, readRequestErrorContext } from '../failures/request-error';
import { businessReasonText } from '../failures/request-failure';

interface FailureFacts {
  code: string;
  detail: unknown;
  message: unknown;
  status: number | undefined;
}

/**
 * Anchored at both ends, so a sentence with anything before or after it is not read as a list of
 * blockers.
 */
const blockerMessage = /^Customer cannot enter the pool because of: \[([A-Z_, ]+)\]$/;

/**
 * Order matters, since a row fits by status or by code. Status 504 stops at the timeout row before
 * the one for 500 to 599, and status 507 with `VALIDATION_FAILED` stops at the server row, which
 * stands above the validation row.
 */
const refusals: readonly { codes: readonly string[]; statuses: readonly number[]; text: string }[] =
  [
    {
      codes: ['UNAUTHORIZED'],
      statuses: [401],
      text: '登录已失效，请重新登录后核对当前状态。',
    },
    {
      codes: ['FORBIDDEN', 'MENU_ACCESS_DENIED', 'TENANT_CONTEXT_FORBIDDEN'],
      statuses: [403],
      text: '当前账号没有执行此操作的权限，请联系管理员核对授权。',
    },
    {
      codes: ['RECORD_NOT_FOUND', 'NOT_FOUND'],
      statuses: [404],
      text: '当前记录或关联对象不存在或您没有权限，请刷新当前范围。',
    },
    {
      codes: ['CONFLICT'],
      statuses: [409],
      text: '记录资料或业务状态不满足当前操作条件，请刷新核对后再操作。',
    },
    { codes: [], statuses: [429], text: REQUEST_FAILURE_TEXTS.tooManyRequests },
    {
      codes: ['ECONNABORTED', 'ETIMEDOUT', 'GATEWAY_TIMEOUT', 'REQUEST_TIMEOUT'],
      statuses: [408, 504],
      text: '请求超时，操作结果暂未确认，请先核对当前状态。',
    },
    {
      codes: ['ERR_NETWORK'],
      statuses: [],
      text: '网络连接未完成，操作结果暂未确认，请先核对当前状态。',
    },
    {
      codes: ['BAD_GATEWAY', 'DATA_ACCESS_FAILED', 'INTERNAL_ERROR', 'SERVICE_UNAVAILABLE'],
      statuses: Array.from({ length: 100 }, (_, index) => 500 + index),
      text: '服务暂时无法完成操作，请稍后核对当前状态；如问题持续，请联系管理员。',
    },
    {
      codes: [
        'BAD_REQUEST',
        'PARAMETER_INVALID',
        'REQUEST_BODY_UNREADABLE',
        'UNPROCESSABLE_ENTITY',
        'VALIDATION_FAILED',
      ],
      statuses: [400, 422],
      text: '提交的内容不符合要求，请核对输入与当前状态。',
    },
  ];

/** The one text that a screen shows for a failed pool, ownership, share, merge or basic-data call. */
export function describeCustomerOperationFailure(error: unknown): string {
  takeOver(error);
  const facts = readFacts(error);
  // No row lists 0, so a failure without a status can match by its code alone.
  const status = facts.status ?? 0;
  const refusal = refusals.find(
    ({ codes, statuses }) => statuses.includes(status) || codes.includes(facts.code),
  );
  if (!refusal) return businessReasonText(error) ?? '操作结果暂未确认，请先核对当前对象状态。';
  // The status list identifies the validation row, so a 422 or a match by code alone gets its
  // field errors too.
  if (refusal.statuses.includes(400)) {
    const { fieldErrors } = normalizeRequestError(error);
    return composeFailureText(refusal.text, { reason: statedReason({ fieldErrors }) }, '');
  }
  // Returning here keeps a business reason from hiding, for example, an expired login. What
  // follows is for the conflict row.
  if (!refusal.statuses.includes(409)) return refusal.text;
  return (
    businessReasonText(error) ??
    blockerText(facts.message) ??
    blockerText(facts.detail) ??
    refusal.text
  );
}

/** Older answers name the blockers in an English sentence only. */
function blockerText(message: unknown): string | undefined {
  if (typeof message !== 'string' || message.length > 500) return undefined;
  const codes = blockerMessage
    .exec(message)?.[1]
    ?.split(',')
    .map((code) => code.trim());
  // One unknown code voids the whole list: `ACTIVE_OPPORTUNITY, OTHER` gives a label and an
  // undefined, so the caller falls back to the general text instead of naming half of the
  // blockers.
  const labels = codes?.map((code) => POOL_RELEASE_BLOCKER_LABELS[code]);
  return labels?.every(Boolean)
    ? `客户暂不能进入公海：${labels.join('、')}。请先核对相关业务。`
    : undefined;
}

function readFacts(error: unknown): FailureFacts {
  const failure = fieldsOf(error);
  const response = fieldsOf(failure.response);
  // An error with a `response` keeps the service's answer in `data`; without one, the error itself
  // is read as the answer.
  const body = failure.response ? fieldsOf(response.data) : failure;
  const status = response.status ?? body.status ?? readRequestErrorContext(body)?.status;
  // The service's code goes before the one on the error object, which may describe just the
  // transport, as `ERR_NETWORK` does.
  const code = body.code ?? failure.code;
  return {
    code: typeof code === 'string' ? code : '',
    detail: body.detail,
    message: body.message,
    status: typeof status === 'number' ? status : undefined,
  };
}
