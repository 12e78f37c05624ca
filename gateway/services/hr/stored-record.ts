import type { HrRecordKind } from '../../../src/api/hr/record-kinds';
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

type Order = (one: StoredHrRecord, other: StoredHrRecord) => number;

const lastChangedFirst: Order = (one, other) => other.updatedAt.localeCompare(one.updatedAt);
const latestDayFirst: Order = (one, other) =>
  String(other.data.day).localeCompare(String(one.data.day)) || lastChangedFirst(one, other);

/** How the records of a kind are listed. A file brings a whole month of days at once. */
export const inOrder = (kind: HrRecordKind): Order =>
  kind === 'ATTENDANCE' ? latestDayFirst : lastChangedFirst;

export const interviewTitle = (candidateName: unknown) => `${String(candidateName)} 面试安排`;

/** Input that the service does not take; the form shows the words. */
export const refused = (message: string) =>
  new GatewayError(400, { code: 'VALIDATION_FAILED', message });

/** The same for what the form could have said at its fields */
export function refuseFaults(faults: HrFaults): void {
  const [fault] = Object.values(faults);
  if (fault) throw refused(fault);
}
