import { RecordClosed } from '@/api/failures/write-outcome';
import type { MobileFormOptions } from '@/components/mobile/form';
import { sameContent } from '@/shared/same-content';

/**
 * How a phone form changes a stored record. Without an answer the record itself tells: it has
 * another version by then, and holds what was sent.
 */
export function recordChange<R, F extends object, Answer = R>(options: {
  /** What the form sends, as it is typed by now */
  fields: () => F;
  /** Puts the record as it is now into the form. */
  fill: (record: R) => void;
  /** The same fields as a record holds them */
  fieldsOf: (record: R) => F;
  /** Whether the user may still change the record as it is now */
  isEditable: (record: R) => boolean;
  read: () => Promise<R>;
  /** None in a form that has nothing to change */
  record: R | undefined;
  /** What the form answers for a record that was found to be changed */
  resultOf: (record: R) => Answer;
  /** Whether a stored value is what was sent, however the service writes it */
  same?: (stored: F, sent: F) => boolean;
  /** With the version that the user saw */
  send: (change: F & { expectedUpdatedAt: string }) => Promise<Answer>;
  versionOf: (record: R) => string;
}): Pick<MobileFormOptions<Answer>, 'found' | 'onConflict' | 'submit' | 'verify' | 'verifyCopy'> {
  const { fields, fieldsOf, fill, isEditable, read, resultOf, same = sameContent } = options;
  const { send, versionOf } = options;
  let { record } = options;
  let sent: undefined | { fields: F; version: string };
  let found: R | undefined;

  return {
    found: () => found && resultOf(found),
    async onConflict() {
      const fresh = await read();
      if (!isEditable(fresh)) throw new RecordClosed();
      record = fresh;
      fill(record);
    },
    async submit() {
      if (!record) throw new Error('没有可编辑的记录');
      sent = { fields: fields(), version: versionOf(record) };
      const answer = await send({ ...sent.fields, expectedUpdatedAt: sent.version });
      // `{}` tells that it was saved, not how the record is now.
      return sameContent(answer, {}) ? resultOf(await read()) : answer;
    },
    async verify() {
      if (!sent) return 'not-saved';
      const now = await read();
      const arrived = versionOf(now) !== sent.version && same(fieldsOf(now), sent.fields);
      found = arrived ? now : undefined;
      return arrived ? 'saved' : 'not-saved';
    },
    verifyCopy: { verifying: '正在读取这条记录的最新资料。' },
  };
}
