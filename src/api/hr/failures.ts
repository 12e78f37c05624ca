import { takeOver } from '../client/failure-marks';
import { normalizeRequestError } from '../failures/request-error';

const INPUT_TEXT = '输入资料有误，请修正后再保存。';

/** Why the service refused the input itself; empty for every other failure. */
export function hrInputErrorMessage(error: unknown): string {
  takeOver(error);
  const { serverMessage, status } = normalizeRequestError(error);
  if (status !== 400) return '';
  const { error: text } = (error ?? {}) as { error?: unknown };
  return serverMessage ?? (typeof text === 'string' && text ? text : INPUT_TEXT);
}

/** The same for staff entries and posts, where a taken code or a changed version is told too. */
export function hrMasterErrorMessage(error: unknown): string {
  takeOver(error);
  const { serverMessage = '', status } = normalizeRequestError(error);
  return status === 400 || status === 409 ? serverMessage : '';
}
