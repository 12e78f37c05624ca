import type { HrRecordKind } from '@/api/hr/record-kinds';
import { hrText } from '@/api/hr/record-labels';
import { hrDetailRows, summarizeHrRecord } from '@/api/hr/record-texts';
import type { HrRecord } from '@/api/hr/records';
import { toShanghaiDateTimeInput } from '@/shared/date-time-input';

import type { HrForm } from './hr-form';

/** Names of linked records by the key of their field. */
export type LinkLabels = Record<string, string>;

const statementAmounts = {
  employeeHousing: '0',
  employeeSocial: '0',
  employerHousing: '0',
  employerSocial: '0',
};

/** All of one employee have the same title. */
const toldByContent: readonly HrRecordKind[] = ['SOCIAL_ENROLLMENT', 'SOCIAL_STATEMENT'];

/** How a chosen record is called. */
export function linkLabel(record: HrRecord): string {
  const name = toldByContent.includes(record.kind) ? summarizeHrRecord(record) : record.title;
  return record.subjectName ? `${record.subjectName} · ${name}` : name;
}

/** What a chosen record brings into the form besides its id, and how that is called. */
export function valuesOfLink(
  key: string,
  { data, subjectUserId, version }: HrRecord,
): { labels?: LinkLabels; values: Partial<HrForm> } {
  switch (key) {
    case 'attendanceId':
      return {
        labels: { shiftId: hrText(data.shiftName) },
        values: {
          actualIn: timeInput(data.effectiveIn),
          actualOut: timeInput(data.effectiveOut),
          day: data.day,
          expectedAttendanceVersion: version,
          shiftId: data.shiftId,
        },
      };
    case 'candidateId':
      return { values: { title: `${hrText(data.candidateName)} 面试安排` } };
    case 'profileId':
      return { values: { expectedProfileVersion: version, subjectUserId } };
    case 'socialStatementId':
      return { values: { expectedSocialVersion: version, ...statementAmounts } };
    default:
      return { values: {} };
  }
}

/** What goes with a link that is taken back: nothing that came with it passes as typed. */
export function valuesWithoutLink(key: string): Partial<HrForm> {
  if (key === 'attendanceId') return { expectedAttendanceVersion: undefined };
  if (key !== 'socialStatementId') return {};
  const amounts = Object.fromEntries(Object.keys(statementAmounts).map((amount) => [amount, '']));
  return { expectedSocialVersion: undefined, ...amounts };
}

/** The name to show for a link: the chosen one's, or what the open record says of it. */
export function shownLink(
  { key, label }: { key: string; label: string },
  form: HrForm,
  labels: LinkLabels,
  record?: HrRecord,
): string {
  if (!form[key]) return '尚未选择';
  const stored = record && hrDetailRows(record).find((row) => row.label === label)?.value;
  return labels[key] ?? stored ?? '已关联记录';
}

/** What has to be there before a record of this kind can be chosen. */
export const FIRST_LINK_TEXTS: Partial<Record<HrRecordKind, string>> = {
  ATTENDANCE: '暂无打卡记录；整日缺卡时可留空。',
  CANDIDATE: '暂无可安排面试的候选人，请先在“候选人”中登记并进入筛选。',
  EMPLOYEE: '暂无任职档案，请先在“人事档案与任职”的“任职档案”中新增。',
  POSITION: '暂无开放职位，请先在“招聘职位”中新增并开放。',
  SHIFT: '暂无适用于您的班次，请联系人事在“班次规则”中新增并启用。',
  SOCIAL_ENROLLMENT: '暂无已启用的参保关系，请先在“员工参保”中新增并启用。',
  SOCIAL_POLICY: '暂无已启用的政策，请先在“社保政策”中新增并启用。',
  SOCIAL_STATEMENT: '暂无已确认的社保明细；可留空，直接填写社保与公积金金额。',
};

/** What the picker looks through for a field that names a record. */
export interface LinkWish {
  /** What the list is narrowed to at first */
  keyword?: string;
  kind: HrRecordKind;
  onChosen: (record: HrRecord) => unknown;
  title: string;
}

const timeInput = (instant: unknown) =>
  typeof instant === 'string' ? toShanghaiDateTimeInput(instant) : '';
