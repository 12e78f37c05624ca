import { safeServerMessage } from '@/api/failures/request-error';
import { definiteFailureStatus } from '@/api/failures/write-outcome';

export const LOOK_TEXT = '结果未确认，请先核对最新内容再试。';

/** After a write that took effect, when what came of it cannot be shown. */
export const SAVED_UNREAD_TEXT = '已确认保存，但最新内容未能读取，请刷新核对，不要重复提交。';

/**
 * The words for a failed write, after what it may have changed was read again: without an answer
 * from the service it may have taken effect all the same, and the text says to look there.
 */
export async function tellFailedWrite(
  error: unknown,
  text: string,
  reread: () => Promise<unknown>,
): Promise<string> {
  if (definiteFailureStatus(error) !== undefined) return text;
  await reread().catch(() => undefined);
  return `${text}${LOOK_TEXT}`;
}

/** The service's own reason for a refusal. While the outcome is open, `text` says where to look. */
export const refusalOr =
  (text: string, refused = text) =>
  (error: unknown): string =>
    definiteFailureStatus(error) === undefined ? text : safeServerMessage(error, refused);
