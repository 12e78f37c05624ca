import type { HrFaults } from '../../../src/api/hr/record-rules';
import type { HrHistoryEntry, HrRecord } from '../../../src/api/hr/records';
import { GatewayError } from '../../core/error';

export interface StoredHrRecord extends Omit<
  HrRecord,
  'actions' | 'ownerName' | 'reviewerName' | 'subjectName'
> {
  /** Newest first. */
  history: HrHistoryEntry[];
  ownerUserId: string;
  reviewerUserId: string;
  /** Only shown to who gives a reason for looking. */
  secret: Record<string, unknown>;
  tenantId: string;
}

export const lastChangedFirst = (one: StoredHrRecord, other: StoredHrRecord): number =>
  other.updatedAt.localeCompare(one.updatedAt);

export const interviewTitle = (candidateName: unknown) => `${String(candidateName)} 面试安排`;

/** Input that the service does not take; the form shows the words. */
export const refused = (message: string) =>
  new GatewayError(400, { code: 'VALIDATION_FAILED', message });

/** The same for what the form could have said at its fields */
export function refuseFaults(faults: HrFaults): void {
  const [fault] = Object.values(faults);
  if (fault) throw refused(fault);
}
