/*
 * Turns an HR record into a read-only card for the phone. `contentOf` picks title, fields and tags
 * by the kind of record, and `hrReadonlyCard` adds the person's name where needed and a status.
 * Values in `data` are untyped, so they pass through small text helpers that put a dash in place
 * of what is missing or unusable. Contact details and scores are replaced by a pointer to the
 * desktop.
 */
import { hrCodeLabel } from '@/api/hr/record-labels';
import { attendanceMarks } from '@/api/hr/record-texts';
import type { HrRecord } from '@/api/hr/records';
import type { CardField, CardTag } from '@/components/mobile/card';
import type { RecordCard } from '@/records/mobile/list/record-card';
import { formatShanghaiDateTime } from '@/shared/shanghai-time';
import { VIEW_ON_DESKTOP_LABEL, weekdayName } from '@/shell/desktop-viewing';

import { employmentStateEntry, hrReadonlyStatus } from '../record-status';

const DASH = '—';

/** Cards that are called after a day or a period say whose it is, unless it is the reader's own. */
const namedByTime = ['ATTENDANCE', 'CORRECTION', 'LEAVE', 'PERFORMANCE'];

/** What a phone shows of a record: never a sensitive value. */
export function hrReadonlyCard(record: HrRecord, ownName?: string): RecordCard {
  const { kind, status, subjectName } = record;
  // Fields are split off so that the name can go before them; the rest is spread over the defaults
  // further down.
  const { fields = [], ...content } = contentOf(record);
  // Without `ownName`, every non-empty name counts as somebody else's and is shown.
  const isOthers = namedByTime.includes(kind) && subjectName !== '' && subjectName !== ownName;
  // The spread comes last, so a title or tags from `contentOf` replace the defaults; kinds that
  // set no title keep the record's own.
  const card = {
    fields: isOthers ? [field('员工', subjectName), ...fields] : fields,
    tags: [],
    title: record.title,
    ...content,
  };
  // Attendance says how the day went through its tags, so it gets no status.
  if (kind === 'ATTENDANCE') return card;
  // For an employee the state in `data` counts, not the status of the record.
  const entry =
    kind === 'EMPLOYEE'
      ? employmentStateEntry(record.data.employmentState)
      : hrReadonlyStatus(kind, status);
  return { ...card, status: entry };
}

function contentOf(record: HrRecord): Partial<RecordCard> {
  const { data, kind, reviewerName, subjectName, title } = record;
  const text = (key: string) => hrCardText(data[key]);
  // Checked before the label is looked up, so an absent code becomes a dash and is never passed to
  // `hrCodeLabel`.
  const code = (key: string) => (data[key] ? hrCodeLabel(data[key]) : DASH);
  // A missing or blank name falls back to the title of the record, since a dash would make a
  // useless heading.
  const named = (name: unknown) => (hrCardText(name) === DASH ? title : hrCardText(name));
  const reviewer = field('审核人', reviewerName.trim() || '尚未指定');
  switch (kind) {
    case 'ATTENDANCE':
      // An empty weekday is filtered out, so the title does not end in a space.
      return {
        fields: [
          figure('上班', hrCardTime(data.effectiveIn)),
          figure('下班', hrCardTime(data.effectiveOut)),
          field('班次', text('shiftName')),
        ],
        tags: attendanceTags(data),
        title: [text('day'), weekdayName(text('day'))].filter(Boolean).join(' '),
      };
    case 'CANDIDATE':
      // The contact field is fixed text, whatever the record holds.
      return {
        fields: [
          field('职位', text('positionName')),
          field('来源', text('source')),
          figure('保留至', text('retentionUntil')),
          field('联系方式', VIEW_ON_DESKTOP_LABEL),
        ],
        title: named(data.candidateName),
      };
    case 'CORRECTION':
      return {
        fields: [field('补卡原因', text('reason')), reviewer],
        title: `${text('day')} · ${hrCardTime(data.actualIn)} 至 ${hrCardTime(data.actualOut)}`,
      };
    case 'EMPLOYEE':
      // For somebody who has left, the handover of access takes the place of the work type, so the
      // card keeps four fields.
      return {
        fields: [
          figure('工号', text('employeeNo')),
          field('部门', text('businessDepartment')),
          field('岗位', text('jobTitle')),
          data.employmentState === 'EXITED'
            ? field('权限交接', code('platformAccessHandover'))
            : field('任职类型', code('workType')),
        ],
        title: named(subjectName),
      };
    case 'INTERVIEW':
      return {
        fields: [
          figure('面试时刻', timeText(data.plannedAt)),
          field('地点', text('location')),
          field('职位', text('positionName')),
          field('关联员工', hrCardText(subjectName)),
        ],
        title: named(data.candidateName),
      };
    case 'LEAVE':
      // An absent leave type gives the general word for leave, where `code` would put a dash in
      // the title.
      return {
        fields: [
          figure('开始', timeText(data.startsAt)),
          figure('结束', timeText(data.endsAt)),
          reviewer,
        ],
        title: `${data.leaveType ? code('leaveType') : '请假'} · ${text('naturalHours')} 自然小时`,
      };
    case 'PERFORMANCE':
      return {
        fields: [
          field('方法', code('method')),
          figure('周期', `${text('periodStart')} 至 ${text('periodEnd')}`),
          field('评分', VIEW_ON_DESKTOP_LABEL),
        ],
      };
    case 'POSITION':
      // The unit is added only to a real value: 3 becomes '3 人', while a missing headcount stays a
      // plain dash.
      return {
        fields: [
          field('业务部门', text('businessDepartment')),
          figure('招聘人数', text('headcount') === DASH ? DASH : `${text('headcount')} 人`),
          field('工作地点', text('location')),
        ],
      };
    default:
      // A kind without a case still gets a card, with the record's title and no content fields of
      // its own.
      return {};
  }
}

/**
 * The keys have to equal the labels from `attendanceMarks` exactly; a label not listed here is
 * drawn neutral.
 */
const tones: Readonly<Record<string, CardTag['tone']>> = {
  已补卡: 'info',
  已下班: 'success',
  早退: 'warning',
  正常上班: 'success',
  缺上班卡: 'warning',
  迟到: 'warning',
};

function attendanceTags(data: HrRecord['data']): CardTag[] {
  const { arrival, departure } = attendanceMarks(data);
  return [arrival, departure].map((label) => ({ label, tone: tones[label] ?? 'neutral' }));
}

/**
 * Zero is a value and gives '0'. NaN, blank text, booleans and objects all give a dash.
 */
function hrCardText(value: unknown): string {
  if (typeof value === 'number' && Number.isFinite(value)) return String(value);
  return (typeof value === 'string' && value.trim()) || DASH;
}

/**
 * Anything but a string goes to the formatter as undefined.
 */
const timeText = (value: unknown) =>
  formatShanghaiDateTime(typeof value === 'string' ? value : undefined);

/** The time of day alone */
function hrCardTime(value: unknown): string {
  // Takes characters 11 to 15: '2024-05-06 09:30' gives '09:30'. The position depends on the
  // formatter's layout, and a text of 11 characters or fewer gives a dash.
  return timeText(value).slice(11, 16) || DASH;
}

const field = (label: string, value: string): CardField => ({ label, value });
/**
 * Marked numeric, which tells the card that the value is a figure or a time and not prose.
 */
const figure = (label: string, value: string): CardField => ({ label, numeric: true, value });
