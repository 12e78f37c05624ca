import type { HrRecordKind } from '../../../src/api/hr/record-kinds';
import type { Gateway } from '../../core/types';
import { hrBook } from './hr-book';
import { refused } from './stored-record';
import type { StoredHrRecord } from './stored-record';

/** The record that another one names; one that is gone or in no fit status is refused. */
export function linkedRecord(gateway: Gateway) {
  const book = gateway.part(hrBook);
  return (
    { tenantId }: { tenantId: string },
    kind: HrRecordKind,
    id: unknown,
    label: string,
    statuses?: readonly string[],
  ): StoredHrRecord => {
    const found = book.ofKind(tenantId, kind).find((stored) => stored.id === id);
    if (!found || (statuses && !statuses.includes(found.status))) {
      throw refused(`${label}已不可用，请重新选择。`);
    }
    return found;
  };
}
