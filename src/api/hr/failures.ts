import { takeOver } from '../client/failure-marks';
import { normalizeRequestError } from '../request-error';

const INPUT_TEXT = '输入资料有误，请修正后再保存。';

/** A code that is taken can be corrected in the same form. */
const POST_CODE_TAKEN = '岗位编码重复';

/** Why the service refused the input itself; empty for every other failure. */
export function hrInputErrorMessage(error: unknown): string {
  takeOver(error);
  const { serverMessage, status } = normalizeRequestError(error);
  if (status !== 400) return '';
  const { error: text } = (error ?? {}) as { error?: unknown };
  return serverMessage ?? (typeof text === 'string' && text ? text : INPUT_TEXT);
}

export function describeHrMasterFailure(error: unknown): { message: string; retryable: boolean } {
  takeOver(error);
  const { serverMessage = '', status } = normalizeRequestError(error);
  const stated = status === 400 || status === 409;
  return {
    message: stated ? serverMessage : '',
    retryable: status === 400 || (status === 409 && serverMessage === POST_CODE_TAKEN),
  };
}
