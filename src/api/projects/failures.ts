import { failingWith } from '../failures/failure-text';
import { definiteFailureStatus, describeWriteFailure } from '../failures/write-outcome';

/** Words a write on projects or their tasks; the service says itself why it refused one. */
export const projectWriteFailure =
  (openText: string) =>
  (error: unknown): string =>
    definiteFailureStatus(error) === undefined
      ? failingWith(openText)(error)
      : describeWriteFailure(error, '操作未完成。');
