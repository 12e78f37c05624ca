import {
  describeConfigurationError,
  UNCONFIRMED_REQUEST_TEXT,
} from '@/api/configuration/configuration-error';
import { definiteFailureStatus } from '@/api/failures/write-outcome';
import type { DropQuestion } from '@/components/desktop/confirm';

export const describeChannelRead = (error: unknown): string =>
  describeConfigurationError(error, 'read');

/** Also when a service says that it failed, it may have done what was asked. */
export function describeChannelWrite(error: unknown): string {
  const text = describeConfigurationError(error);
  const open = definiteFailureStatus(error) === undefined && text !== UNCONFIRMED_REQUEST_TEXT;
  return open ? `${text}${UNCONFIRMED_REQUEST_TEXT}` : text;
}

export const LEAVE_QUESTION: DropQuestion = [
  '离开当前编辑？',
  '未保存的内容将清除；已提交但待核对的操作仍需查看原回执。',
];
