/*
 * Puts HR records into words, as one summary line for a list and as labelled rows for the details.
 * The rows follow the field table: hidden and sensitive fields drop out, `valueOf` words each
 * remaining value by its key or else by its type, and `factsOf` adds what no form field holds.
 * Missing values mostly end as 无, because helpers return an empty text and `hrText` replaces it at
 * the end.
 */
import { formatMoney } from '@/shared/money';
import { formatSalesDateTime, formatShanghaiTime } from '@/shared/shanghai-time';

import { HR_FIELD_SCHEMAS } from './record-fields';
import type { HrFieldSpec, SocialPolicyItem } from './record-fields';
import { hrCodeLabel, hrText } from './record-labels';
import type { HrRecord } from './records';

type Shown = Pick<HrRecord, 'data' | 'kind' | 'subjectName'>;

export const HR_WEEKDAYS = ['周一', '周二', '周三', '周四', '周五', '周六', '周日'] as const;

/** The long form of date and time in Shanghai, "无" for none. */
export function formatHrDateTime(instant: unknown): string {
  // The parse check keeps a text that is no date from reaching the formatter; it shows as 无 like a
  // missing one.
  const known = typeof instant === 'string' && !Number.isNaN(Date.parse(instant));
  return known ? formatSalesDateTime(instant) : '无';
}

/** One line of a list on what the record says. */
export function summarizeHrRecord(record: Shown): string {
  return summaryOf(record).join(' · ');
}

function summaryOf({ data, kind }: Shown): string[] {
  const text = (key: string) => hrText(data[key]);
  const time = (key: string) => formatHrDateTime(data[key]);
  const clock = (key: string) => formatShanghaiTime(text(key));
  // There is no default case: each kind returns its own parts, and under strict checks a new kind
  // does not compile until it has a case here.
  switch (kind) {
    case 'ATTENDANCE': {
      const { arrival, departure } = attendanceMarks(data);
      return [text('day'), arrival, departure];
    }
    case 'CANDIDATE':
      return [text('positionName'), text('source'), `保留至${text('retentionUntil')}`];
    case 'CORRECTION':
      // Both are on that day.
      return [text('day'), `${clock('actualIn')} 至 ${clock('actualOut')}`];
    case 'EMPLOYEE':
      return [
        text('employeeNo'),
        text('businessDepartment'),
        text('jobTitle'),
        hrCodeLabel(data.employmentState),
      ];
    case 'EMPLOYMENT':
      return [hrCodeLabel(data.changeType), text('effectiveDate'), text('jobTitle')];
    case 'INTERVIEW':
      return [text('candidateName'), time('plannedAt'), text('location')];
    case 'LEAVE':
      return [hrCodeLabel(data.leaveType), `${text('naturalHours')}自然小时`];
    case 'PAYROLL':
      // The amounts are sensitive and do not come with the record, so the line says that they need
      // an explicit look.
      return [text('period'), '金额需显式查看'];
    case 'PERFORMANCE':
      return [`${text('periodStart')} 至 ${text('periodEnd')}`, '评分需显式查看'];
    case 'POSITION':
      return [text('businessDepartment'), `${text('headcount')}人`, text('location')];
    case 'SHIFT':
      return [`${text('startTime')} 至 ${text('endTime')}`, `迟到宽限${text('graceMinutes')}分钟`];
    case 'SOCIAL_ENROLLMENT':
      return [text('policyName'), `${text('periodFrom')} 至 ${text('periodTo')}`];
    case 'SOCIAL_POLICY':
      return [text('region'), `${text('effectiveFrom')} 至 ${text('effectiveTo')}`];
    case 'SOCIAL_STATEMENT':
      // Falls back to the region when the statement carries no name of its policy.
      return [text('period'), text(data.policyName ? 'policyName' : 'region'), amountIn(data)];
  }
}

/** Told only to who may choose the statement for a payslip. */
const amountIn = ({ personalAmount }: HrRecord['data']) =>
  personalAmount ? `个人扣款${formatMoney(String(personalAmount))}` : '明细需显式查看';

/** How somebody came and went on a day. */
export function attendanceMarks(data: HrRecord['data']) {
  // These marks are read in a fixed order: a correction hides lateness, and lateness hides a
  // missing arrival. A record with only `effectiveOut` and neither mark shows 缺上班卡. `early` counts
  // only once there is an `effectiveOut`.
  const { corrected, early, effectiveIn, effectiveOut, late } = data;
  // A device may only have seen somebody go.
  const arrived = effectiveIn || !effectiveOut;
  return {
    arrival: corrected ? '已补卡' : late ? '迟到' : arrived ? '正常上班' : '缺上班卡',
    departure: !effectiveOut ? '未下班' : early ? '早退' : '已下班',
  };
}

/** What the record says, in the order of its form. */
export function hrDetailRows(record: Shown): { label: string; value: string }[] {
  // Hidden fields are not lost to the reader: `departmentId` shows the hidden
  // `businessDepartment`, and `postId` the hidden `jobTitle`.
  const fields = HR_FIELD_SCHEMAS[record.kind]
    .filter(({ hidden, sensitive }) => !hidden && !sensitive)
    .map((field) => ({ label: field.label, value: hrText(valueOf(field, record)) }));
  return [...fields, ...factsOf(record)];
}

function factsOf({ data, kind }: Shown): { label: string; value: string }[] {
  // This kind has no form fields, so these are all of its rows.
  if (kind === 'ATTENDANCE') {
    // Unlike `attendanceMarks`, which picks one word, this states all three marks side by side, so
    // a corrected day still tells whether it was late.
    const marks = [
      data.late ? '迟到' : '未迟到',
      data.early ? '早退' : '未早退',
      data.corrected ? '已更正' : '原始记录',
    ];
    return [
      { label: '考勤日期', value: hrText(data.day) },
      { label: '班次', value: hrText(data.shiftName) },
      { label: '原始上班', value: formatHrDateTime(data.originalIn) },
      { label: '原始下班', value: formatHrDateTime(data.originalOut) },
      { label: '有效上班', value: formatHrDateTime(data.effectiveIn) },
      { label: '有效下班', value: formatHrDateTime(data.effectiveOut) },
      { label: '异常/补卡', value: marks.join('；') },
    ];
  }
  if (kind !== 'EMPLOYEE') return [];
  return [
    { label: '业务任职状态', value: hrCodeLabel(data.employmentState) },
    { label: '建档时平台部门', value: hrText(data.platformDepartmentSnapshot) },
    { label: '平台权限交接', value: hrCodeLabel(data.platformAccessHandover) },
  ];
}

function valueOf({ key, type }: HrFieldSpec, record: Shown): unknown {
  const { data } = record;
  const value = data[key];
  // The key is asked before the type, since fields such as `staffId` are selects whose value is an
  // id and not a code with a label. The table stands further down, which works because this runs
  // only after the module has loaded.
  const named = namesOfIds[key];
  if (named) return named(record);
  switch (type) {
    case 'datetime':
      return formatHrDateTime(value);
    case 'days':
      // Days count from 1 for Monday, hence the minus one: `[1, 2]` becomes 周一、周二. A number
      // outside 1 to 7 shows as itself.
      return listed(value, (day) => HR_WEEKDAYS[Number(day) - 1] ?? String(day));
    case 'members':
      return membersText(value, data.userNames);
    case 'metrics':
      // Only the count is worked out here; the total is fixed wording that relies on the weights
      // of a record making 100.
      return Array.isArray(value) ? `${value.length}项指标，权重合计100%` : '';
    case 'policy-items':
      return listed(value, (item) => (item as SocialPolicyItem).name);
    case 'select':
      return hrCodeLabel(value);
    default:
      return Array.isArray(value) ? listed(value, String) : value;
  }
}

/** Fields that keep an id show what the record says of it. */
const namesOfIds: Readonly<Record<string, (record: Shown) => unknown>> = {
  // An empty id stands for a day without any attendance record, which is why the form lets it be
  // left out.
  attendanceId: ({ data }) => (data.attendanceId ? data.day : '整日缺卡'),
  candidateId: ({ data }) => data.candidateName,
  departmentId: ({ data }) => data.businessDepartment,
  // `||` lets an empty name fall back as well as a missing one.
  enrollmentId: ({ data }) => data.policyName || linkText(data.enrollmentId),
  interviewerUserId: ({ subjectName }) => subjectName || '已指定',
  policyId: ({ data }) => data.policyName,
  positionId: ({ data }) => data.positionName,
  postId: ({ data }) => data.jobTitle,
  profileId: ({ subjectName }) => subjectName,
  // The name comes from the snapshot in the record itself, so no shift has to be looked up.
  shiftId: ({ data }) =>
    (data.shiftSnapshot as null | undefined | { shiftName?: string })?.shiftName || '关联班次',
  // Without a link the empty id itself is returned and ends as 无; with one, the name or the
  // general text shows.
  socialStatementId: ({ data }) =>
    data.socialStatementId && (data.socialStatementName || linkText(data.socialStatementId)),
  staffId: ({ subjectName }) => subjectName,
};

/** For what the record keeps no name of */
const linkText = (id: unknown) => (id ? '已关联记录' : '');

/** Without names the reader may only know that the shift is one of the reader's. */
function membersText(ids: unknown, names: unknown): string {
  if (!names || typeof names !== 'object') return '当前账号有权班次';
  // A map finds only the ids that were given, nothing inherited from the object.
  const known = new Map(Object.entries(names));
  // An id without a name becomes an empty text, which `listed` drops, so the line may name fewer
  // members than there are ids.
  return listed(ids, (id) => String(known.get(String(id)) ?? ''));
}

function listed(value: unknown, textOf: (entry: unknown) => string): string {
  const entries: unknown[] = Array.isArray(value) ? value : [];
  // Empty entries go before joining, so no separator is left dangling. Anything but an array
  // counts as an empty list and gives an empty text.
  return entries.map(textOf).filter(Boolean).join('、');
}
