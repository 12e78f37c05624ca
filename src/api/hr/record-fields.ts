/*
 * Describes the fields of each kind of HR record as plain data that other modules go through:
 * starting values, the payload of a save, the format checks and the detail rows are all worked out
 * from these lists. Small builders make the entries: `field` fills in the defaults, `record` adds
 * the kind that is linked to, and `optionsOf` turns codes into labelled options. The table is
 * built once while the module loads, so the builders and shared fragments have to stand above it.
 */
import type { HrRecordKind } from './record-kinds';
import { hrCodeLabel } from './record-labels';

/**
 * The type steers more than the control. An empty form starts `dates` and `members` as empty lists
 * and `days` as 1 to 5, a save turns `datetime` into an instant and an empty `date` or `record`
 * into null, and the detail rows choose their wording by it.
 */
type HrFieldType =
  | 'area'
  | 'date'
  | 'dates'
  | 'datetime'
  | 'days'
  | 'members'
  | 'metrics'
  | 'number'
  | 'policy-items'
  | 'record'
  | 'select'
  | 'text'
  | 'time';

interface HrFieldOption {
  label: string;
  /**
   * The code that is stored and sent; `label` is only what people read.
   */
  value: string;
}

/** One field of a kind of record: how it is filled, shown and sent. */
export interface HrFieldSpec {
  /** Kept and sent, but never a control. */
  hidden?: boolean;
  /**
   * The same name is used in the form, in the payload and in the `data` of a record. Some rules go
   * by it: `headcount` starts at 1 where other numbers start at 0, and a `text` field whose key
   * starts with `period` must hold a month such as 2026-12.
   */
  key: string;
  /**
   * Also opens the fault messages for amounts and dates, so it has to read well in front of 须为.
   */
  label: string;
  /**
   * Set where the choices are a fixed list of codes; selects such as `staffId` or `postId` go
   * without.
   */
  options?: readonly HrFieldOption[];
  /**
   * `hrValueFaults` does not look at this: it skips the format check of an empty text, so a
   * missing value must be found elsewhere.
   */
  required: boolean;
  /** Never comes with a record; only an explicit look shows it. */
  sensitive?: boolean;
  /** The kind of record that it names. */
  target?: HrRecordKind;
  type: HrFieldType;
}

/** One indicator of a KPI record or key result of an OKR record; every value is text. */
export interface HrMetric {
  baseline: string;
  /** `UP`, `DOWN` or, with KPI only, `RANGE` */
  direction: string;
  maxScore: string;
  maximum: string;
  minimum: string;
  /**
   * For the method `LEGACY_MANUAL`, a save keeps only this and `weight` of each metric.
   */
  name: string;
  objective: string;
  /** Who keeps the actual value; empty for the employee. */
  ownerUserId: string;
  target: string;
  unit: string;
  /** Percent with two decimals; those of a record make 100. */
  weight: string;
}

/** One insurance or the housing fund in a policy; every value is text. */
export interface SocialPolicyItem {
  /** `RATE`: base by rate; `FIXED`: a fixed fee */
  calculation: string;
  /** `SOCIAL` or `HOUSING` */
  category: string;
  code: string;
  employeeFixed: string;
  /** From 0 to 1 */
  employeeRate: string;
  employerFixed: string;
  employerRate: string;
  lowerBase: string;
  name: string;
  upperBase: string;
}

/**
 * Key and label are left out because `field` takes them as arguments of their own; a second value
 * in the rest would override them.
 */
type FieldRest = Partial<Omit<HrFieldSpec, 'key' | 'label'>>;

/**
 * `rest` is spread last and so wins over the defaults: with `optional` as its rest, `required:
 * true` becomes false. Without a type and a rest the result is a required text.
 */
const field = (key: string, label: string, type: HrFieldType = 'text', rest: FieldRest = {}) => ({
  key,
  label,
  required: true,
  type,
  ...rest,
});
/**
 * Wrapped in an object so that it can serve as the `rest` of a field: `optionsOf('KPI')` gives `{
 * options: [{ label: 'KPI考核', value: 'KPI' }] }`. The options keep the order of the codes, and a
 * code without a label shows as itself.
 */
const optionsOf = (...codes: string[]) => ({
  options: codes.map((value) => ({ label: hrCodeLabel(value), value })),
});
const record = (key: string, label: string, target: HrRecordKind, rest: FieldRest = {}) =>
  field(key, label, 'record', { target, ...rest });

const optional = { required: false };
/**
 * Fields with this mark are left out of the detail rows and of the stored values that fill a form.
 * A save sends them for a candidate only when they are to be replaced, and for other kinds unless
 * the form holds undefined.
 */
const sensitive = { sensitive: true };
/**
 * Shared by `EMPLOYEE` and `EMPLOYMENT`; the latter puts an option with an empty value in front,
 * which keeps the present type.
 */
const workTypes = optionsOf('FULL_TIME', 'PART_TIME', 'CONTRACTOR', 'INTERN');

/**
 * The order of a list is the order of the detail rows. `ATTENDANCE` is empty because nobody may
 * add such a record by hand, and its rows are put together in `factsOf`. The `Record` type asks
 * for a list for each kind, so a new kind needs one here, even an empty one.
 */
export const HR_FIELD_SCHEMAS: Readonly<Record<HrRecordKind, readonly HrFieldSpec[]>> = {
  ATTENDANCE: [],
  CANDIDATE: [
    record('positionId', '开放职位', 'POSITION'),
    field('candidateName', '候选姓名'),
    field('source', '来源'),
    field('usageBasis', '资料使用依据', 'area'),
    field('retentionUntil', '保留截止日（含该日）', 'date'),
    field('phone', '联系电话', 'text', { ...optional, ...sensitive }),
    field('email', '邮箱', 'text', { ...optional, ...sensitive }),
    field('resume', '经历摘要', 'area', { ...optional, ...sensitive }),
  ],
  CORRECTION: [
    record('attendanceId', '现有考勤（整日缺卡时可留空）', 'ATTENDANCE', optional),
    record('shiftId', '班次', 'SHIFT'),
    field('day', '考勤日期', 'date'),
    field('actualIn', '实际上班', 'datetime'),
    field('actualOut', '实际下班', 'datetime'),
    field('reason', '补卡原因', 'area'),
  ],
  EMPLOYEE: [
    field('staffId', '关联员工', 'select'),
    field('employeeNo', '工号（共享资料快照）'),
    field('postId', '岗位', 'select'),
    field('departmentId', '任职部门', 'select'),
    field('businessDepartment', '业务部门名称', 'text', { hidden: true }),
    field('jobTitle', '岗位', 'text', { hidden: true }),
    field('workType', '任职类型', 'select', workTypes),
    field('entryDate', '计划入职日期', 'date', optional),
    field('probationEnd', '计划试用结束', 'date', optional),
  ],
  EMPLOYMENT: [
    record('profileId', '员工档案', 'EMPLOYEE'),
    field('changeType', '变更类型', 'select', optionsOf('ENTRY', 'REGULAR', 'TRANSFER', 'EXIT')),
    field('effectiveDate', '生效日期', 'date'),
    field('departmentId', '任职部门', 'select', optional),
    field('businessDepartment', '新业务部门名称', 'text', { ...optional, hidden: true }),
    field('postId', '任职岗位', 'select', optional),
    field('jobTitle', '新岗位名称', 'text', { ...optional, hidden: true }),
    field('reason', '变更原因', 'area'),
    field('workType', '变更后的任职类型', 'select', {
      ...optional,
      options: [{ label: '沿用现有类型', value: '' }, ...workTypes.options],
    }),
  ],
  INTERVIEW: [
    record('candidateId', '候选人', 'CANDIDATE'),
    field('plannedAt', '面试时刻', 'datetime'),
    field('interviewerUserId', '面试员工', 'select'),
    field('location', '面试地点', 'text', optional),
  ],
  LEAVE: [
    field('leaveType', '请假类型', 'select', optionsOf('ANNUAL', 'SICK', 'PERSONAL', 'OTHER')),
    field('startsAt', '请假开始', 'datetime'),
    field('endsAt', '请假结束', 'datetime'),
    field('reason', '申请原因', 'area'),
  ],
  PAYROLL: [
    field('period', '工资月份（YYYY-MM）'),
    record('socialStatementId', '引用已确认社保明细', 'SOCIAL_STATEMENT', optional),
    field('basic', '基本工资', 'text', sensitive),
    field('bonus', '奖金', 'text', sensitive),
    field('allowance', '津贴', 'text', sensitive),
    field('deduction', '其他扣款', 'text', sensitive),
    field('employeeSocial', '个人社保', 'text', sensitive),
    field('employeeHousing', '个人公积金', 'text', sensitive),
    field('incomeTax', '本期税额登记', 'text', sensitive),
    field('employerSocial', '单位社保', 'text', sensitive),
    field('employerHousing', '单位公积金', 'text', sensitive),
    field('note', '核算说明', 'area', { ...optional, ...sensitive }),
  ],
  PERFORMANCE: [
    field('method', '绩效方法', 'select', optionsOf('KPI', 'OKR', 'LEGACY_MANUAL')),
    field('periodStart', '周期开始', 'date'),
    field('periodEnd', '周期结束', 'date'),
    field('goal', '工作目标', 'area', optional),
    field('metrics', '考核指标 / 关键结果', 'metrics'),
  ],
  POSITION: [
    field('businessDepartment', '业务部门'),
    field('headcount', '招聘人数', 'number'),
    field('location', '工作地点'),
    field('description', '职位说明', 'area', optional),
  ],
  SHIFT: [
    field('startTime', '上班时刻', 'time'),
    field('endTime', '下班时刻', 'time'),
    field('graceMinutes', '迟到宽限（分钟）', 'number'),
    field('workDays', '工作日', 'days'),
    field('excludedDates', '排除日期', 'dates', optional),
    field('userIds', '适用账号', 'members', optional),
    field('assignedSubjectIds', '适用任职档案（可无账号）', 'members', optional),
  ],
  SOCIAL_ENROLLMENT: [
    record('profileId', '员工任职档案', 'EMPLOYEE'),
    record('policyId', '已启用政策', 'SOCIAL_POLICY'),
    field('periodFrom', '参保起始月（YYYY-MM）'),
    field('periodTo', '参保结束月（YYYY-MM）'),
    field('base', '个人核定基数', 'text', sensitive),
    field('employerBase', '单位核定基数 / 已分摊基数', 'text', sensitive),
  ],
  SOCIAL_POLICY: [
    field('region', '适用地区'),
    field('source', '政策来源与依据', 'area'),
    field('effectiveFrom', '生效日期', 'date'),
    field('effectiveTo', '结束日期', 'date'),
    field('rounding', '项目金额舍入', 'select', optionsOf('HALF_UP', 'UP', 'DOWN')),
    field('items', '险种 / 公积金规则', 'policy-items'),
  ],
  SOCIAL_STATEMENT: [
    record('enrollmentId', '已启用参保关系', 'SOCIAL_ENROLLMENT'),
    field('period', '计算月份（YYYY-MM）'),
  ],
};
