import { failingWith } from './failure-text';
import { definiteFailureStatus, describeWriteFailure } from './write-outcome';

const OPEN_TEXT = '结果未确认，填写的内容仍在。再次提交会先核对，不会重复保存。';

/**
 * Words a failed write that goes out again under its request id when the same button is pressed: an
 * open outcome is no failure.
 */
export function describeSentAgain(error: unknown): string {
  return definiteFailureStatus(error) === undefined
    ? failingWith(OPEN_TEXT)(error)
    : describeWriteFailure(error, '操作未完成，可保留内容重试。');
}
