import { HR_FIELD_SCHEMAS } from '@/api/hr/record-fields';
import type { HrFieldSpec } from '@/api/hr/record-fields';
import { buildHrRecordPayload, defaultHrFormData, hrFormDataOf } from '@/api/hr/record-form';
import type { HrFormData } from '@/api/hr/record-form';
import { HR_RECORD_KIND_LABELS } from '@/api/hr/record-kinds';
import type { HrRecordKind } from '@/api/hr/record-kinds';
import { hrValueFaults } from '@/api/hr/record-rules';
import type { HrFaults } from '@/api/hr/record-rules';
import type { HrRecord, HrRecordWrite } from '@/api/hr/records';

/** The fields of the kind, and what belongs to every record. */
export interface HrForm extends HrFormData {
  /** Of a candidate: the new contact data takes the place of the old. */
  replacesSensitive: boolean;
  subjectUserId: string;
  title: string;
}

/** Kinds that are called what the user types; the others are named after what they are. */
export const TYPED_NAMES: Partial<Record<HrRecordKind, string>> = {
  POSITION: '职位名称',
  SHIFT: '班次名称',
  SOCIAL_POLICY: '政策名称',
};

/** Kinds for which the employee is chosen apart from the fields. */
export const asksEmployee = (kind: HrRecordKind) => kind === 'PAYROLL' || kind === 'PERFORMANCE';

const STATEMENT_FAULT = '请重新选择社保明细，或清空关联后填写金额。';

const social = ['employeeHousing', 'employeeSocial', 'employerHousing', 'employerSocial'];
const fixedInEdit = [
  'interviewerUserId',
  'period',
  'periodEnd',
  'periodStart',
  'profileId',
  'staffId',
];
const movedByChanges = ['departmentId', 'entryDate', 'postId', 'workType'];

export const emptyHrForm = (kind: HrRecordKind): HrForm => ({
  ...defaultHrFormData(kind),
  expectedAttendanceVersion: undefined,
  expectedProfileVersion: undefined,
  expectedSocialVersion: undefined,
  replacesSensitive: kind === 'CANDIDATE',
  subjectUserId: '',
  title: '',
});

export const hrFormOf = (record: HrRecord): HrForm => ({
  ...hrFormDataOf(record),
  replacesSensitive: false,
  subjectUserId: record.subjectUserId,
  title: record.title,
});

/** An employee who has entered is moved by changes of employment alone. */
const hasEntered = (record: HrRecord | undefined) =>
  record?.kind === 'EMPLOYEE' && record.data.employmentState !== 'PRE_ENTRY';

/** The amount comes from the statement that the payslip names. */
export const fromStatement = (kind: HrRecordKind, key: string, form: HrForm): boolean =>
  kind === 'PAYROLL' && social.includes(key) && Boolean(form.socialStatementId);

/** A changed payslip names its statement anew; the empty text when it has. */
export const statementFault = (form: HrForm): string =>
  form.socialStatementId && social.some((key) => !form[key]) ? STATEMENT_FAULT : '';

/** Whether a field only shows its value; `record` is the one that is edited. */
export function isLocked(
  kind: HrRecordKind,
  { key, sensitive }: Pick<HrFieldSpec, 'key' | 'sensitive'>,
  form: HrForm,
  record?: HrRecord,
): boolean {
  if (key === 'employeeNo' && form.staffId) return true;
  if (fromStatement(kind, key, form)) return true;
  if (kind === 'CANDIDATE' && sensitive) return !form.replacesSensitive;
  if (!record) return false;
  return fixedInEdit.includes(key) || (hasEntered(record) && movedByChanges.includes(key));
}

/** Of somebody whom the record names, but no list offers any more; the empty text for others. */
export function nameOfChosen({ data, subjectName }: HrRecord, key: string, id: unknown): string {
  if (key === 'interviewerUserId' || key === 'staffId') return subjectName;
  const names = (data.userNames ?? {}) as Record<string, string>;
  const name = names[String(id)];
  return name ? `${name}（已离职）` : '';
}

/** What keeps the form from being saved, by field; empty when nothing does. */
export function hrFormFaults(kind: HrRecordKind, form: HrForm, record?: HrRecord): HrFaults {
  const faults = hrValueFaults(kind, form);
  if (!form.title.trim() && TYPED_NAMES[kind]) faults.title = '请填写名称。';
  if (asksEmployee(kind) && !form.subjectUserId) faults.subjectUserId = '请选择关联员工。';
  for (const { hidden, key, label, required } of HR_FIELD_SCHEMAS[kind]) {
    const excused =
      (record && key === 'staffId') ||
      (hasEntered(record) && ['departmentId', 'postId'].includes(key));
    const value = form[key];
    const missing = value === null || value === undefined || String(value).trim() === '';
    if (!required || hidden || excused || !missing || Array.isArray(value)) continue;
    if (fromStatement(kind, key, form)) faults.socialStatementId = statementFault(form);
    else faults[key] = `请填写${label}。`;
  }
  return faults;
}

/** What is sent; throws for a time that cannot be read. */
export function hrWriteOf(
  kind: HrRecordKind,
  form: HrForm,
  { record, staffName }: { record?: HrRecord; staffName?: string },
): HrRecordWrite {
  return {
    data: buildHrRecordPayload(kind, form, form.replacesSensitive),
    kind,
    subjectUserId: form.subjectUserId,
    title: titleOf(kind, form, staffName || record?.subjectName || '员工'),
    ...(record && { expectedVersion: record.version }),
  };
}

function titleOf(kind: HrRecordKind, form: HrForm, employee: string): string {
  const text = (key: string) => String(form[key] ?? '').trim();
  switch (kind) {
    case 'CANDIDATE':
      return text('candidateName');
    case 'EMPLOYEE':
      return `${employee} 人事档案`;
    case 'PAYROLL':
      return `${text('period')} 工资单`;
    case 'PERFORMANCE':
      return `${text('periodStart')}至${text('periodEnd')} 绩效`;
    default:
      return form.title.trim() || HR_RECORD_KIND_LABELS[kind];
  }
}
