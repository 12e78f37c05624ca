import type { HrFormData } from '../../../src/api/hr/record-form';
import type { HrRecordKind } from '../../../src/api/hr/record-kinds';
import type { Gateway, GatewayUser } from '../../core/types';
import { attendanceKinds } from './attendance-kinds';
import { payrollKinds } from './payroll-kinds';
import { recruitmentKinds } from './recruitment-kinds';
import { staffKinds } from './staff-kinds';
import type { StoredHrRecord } from './stored-record';
import { refused } from './stored-record';

/** A save on its way into the book; the rules of its kind complete or refuse it. */
export interface KindInput {
  before: StoredHrRecord | undefined;
  data: Record<string, unknown>;
  /** The same as the form holds it, for the rules that both of them know */
  form: HrFormData;
  secret: Record<string, unknown>;
  /** As it came, with the versions of linked records */
  sent: Record<string, unknown>;
  subjectUserId: string;
  tenantId: string;
  title: string;
  user: GatewayUser;
}

export type KindRule = (input: KindInput) => void;

export function hrKinds(gateway: Gateway): Record<HrRecordKind, KindRule> {
  return {
    ...attendanceKinds(gateway),
    ...payrollKinds(gateway),
    ...recruitmentKinds(gateway),
    ...staffKinds(gateway),
    ATTENDANCE() {
      throw refused('考勤记录只由打卡和导入产生。');
    },
  };
}
