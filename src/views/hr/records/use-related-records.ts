import { shallowReactive, shallowRef } from 'vue';

import { takeOver } from '@/api/client/failure-marks';
import type { HrRecordKind } from '@/api/hr/record-kinds';
import { isOwnRequest } from '@/api/hr/record-rights';
import type { HrFaults } from '@/api/hr/record-rules';
import { listHrRecordsApi } from '@/api/hr/records';
import type { HrRecord } from '@/api/hr/records';
import { hrLinkFaults, hrSingleAmong, hrSingleFaults } from '@/api/hr/related-rules';

import type { HrForm } from './hr-form';

/** What a form knows of other records: those that it names, and what its employee has already. */
export function useRelatedRecords(kind: HrRecordKind, form: HrForm) {
  const among = hrSingleAmong(kind);
  /** By the field that names them */
  const linked = shallowReactive<Record<string, HrRecord | undefined>>({});
  const others = shallowRef<readonly HrRecord[]>([]);

  return { clear, faults, linked, readOf };

  function clear() {
    for (const key of Object.keys(linked)) linked[key] = undefined;
    others.value = [];
  }

  /** What would be refused for their sake; `own` is the record that is changed. */
  function faults(own?: HrRecord): HrFaults {
    const subjectUserId = linked.enrollmentId?.subjectUserId ?? form.subjectUserId;
    return {
      ...hrLinkFaults(kind, form, linked),
      ...hrSingleFaults(kind, form, others.value, { id: own?.id, subjectUserId }),
    };
  }

  /** Without an answer the service alone decides. */
  async function readOf(employee: string, isCurrent: () => boolean): Promise<void> {
    if (!among) return;
    const scope = isOwnRequest(kind) ? 'SELF' : 'ALL';
    const query = { keyword: employee.slice(0, 160), page: 1, scope, size: 100 } as const;
    const found = await listHrRecordsApi(among, query).catch(takeOver);
    if (found && isCurrent()) others.value = found.items;
  }
}
