import { hrFormDataOf } from '../../../src/api/hr/record-form';
import { hrSingleAmong, hrSingleFaults } from '../../../src/api/hr/related-rules';
import type { Gateway } from '../../core/types';
import { hrBook } from './hr-book';
import { refuseFaults } from './stored-record';
import type { StoredHrRecord } from './stored-record';

type Written = Partial<Pick<StoredHrRecord, 'id'>> &
  Pick<StoredHrRecord, 'data' | 'kind' | 'subjectUserId' | 'tenantId'>;

/** Refuses a second one where an employee has one, one a month, or one at a time. */
export function expectSingle(gateway: Gateway) {
  const book = gateway.part(hrBook);

  return (written: Written): void => {
    const { kind, tenantId } = written;
    const among = hrSingleAmong(kind);
    if (!among) return;
    const others = book.ofKind(tenantId, among);
    refuseFaults(hrSingleFaults(kind, hrFormDataOf(written), others, written));
  };
}
