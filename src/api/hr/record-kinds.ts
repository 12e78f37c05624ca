/** The kinds of HR records and the five areas, each a page, that keep them. */

export type HrRecordKind =
  | 'ATTENDANCE'
  | 'CANDIDATE'
  | 'CORRECTION'
  | 'EMPLOYEE'
  | 'EMPLOYMENT'
  | 'INTERVIEW'
  | 'LEAVE'
  | 'PAYROLL'
  | 'PERFORMANCE'
  | 'POSITION'
  | 'SHIFT'
  | 'SOCIAL_ENROLLMENT'
  | 'SOCIAL_POLICY'
  | 'SOCIAL_STATEMENT';

/**
 * `HR_DOMAINS` must have an entry for each of these keys, or it does not compile.
 */
export type HrDomainKey = 'attendance' | 'employees' | 'payroll' | 'performance' | 'recruitment';

export interface HrDomain {
  /** In the order of their tabs. */
  kinds: readonly HrRecordKind[];
  path: string;
  purpose: string;
  title: string;
}

/**
 * Each kind stands in exactly one domain, and `hrDomainOf` searches these lists for it: `SHIFT`
 * leads to `attendance`. The types do not check that a kind is listed at all; one that is left out
 * falls back to `employees`, so a new kind has to be added here by hand.
 */
export const HR_DOMAINS: Readonly<Record<HrDomainKey, HrDomain>> = {
  employees: {
    kinds: ['EMPLOYEE', 'EMPLOYMENT'],
    path: '/hr/employees',
    purpose:
      '关联用户中心员工资料，登记岗位与入转调离，追踪生效和账号权限交接；平台账号与组织权限仍由用户中心管理。',
    title: '人事档案与任职',
  },
  recruitment: {
    kinds: ['POSITION', 'CANDIDATE', 'INTERVIEW'],
    path: '/hr/recruitment',
    purpose:
      '从开放职位管理候选人、面试反馈和录用关联；候选资料独立授权，录用关联已有员工档案，不创建平台账号。',
    title: '招聘管理',
  },
  attendance: {
    kinds: ['ATTENDANCE', 'SHIFT', 'CORRECTION', 'LEAVE'],
    path: '/hr/attendance',
    purpose:
      '按单位班次记录本人上下班，申请补卡和请假，由指定人审核；汇总展示已记录事实，不推断旷工或自动扣薪。',
    title: '考勤与请假',
  },
  payroll: {
    kinds: ['PAYROLL', 'SOCIAL_POLICY', 'SOCIAL_ENROLLMENT', 'SOCIAL_STATEMENT'],
    path: '/hr/payroll',
    purpose:
      '按有效政策和参保基数计算月度社保公积金明细，确认后供工资单引用；工资单经审核发布，不自动扣税、付款或缴费。',
    title: '薪资与社保',
  },
  performance: {
    kinds: ['PERFORMANCE'],
    path: '/hr/performance',
    purpose:
      '按周期设置KPI目标与评分规则，或OKR目标与关键结果，登记实际值和进展依据，经指定人员审核后发布；绩效不自动转为工资系数。',
    title: '员工绩效',
  },
};

/**
 * Names the kind itself, not a code that happens to be spelled the same: `INTERVIEW` is 面试安排 here,
 * but 面试中 as the status of a candidate.
 */
export const HR_RECORD_KIND_LABELS: Readonly<Record<HrRecordKind, string>> = {
  ATTENDANCE: '打卡记录',
  CANDIDATE: '候选人',
  CORRECTION: '补卡申请',
  EMPLOYEE: '任职档案',
  EMPLOYMENT: '任职变更',
  INTERVIEW: '面试安排',
  LEAVE: '请假申请',
  PAYROLL: '工资单',
  PERFORMANCE: '绩效评审',
  POSITION: '招聘职位',
  SHIFT: '班次规则',
  SOCIAL_ENROLLMENT: '员工参保',
  SOCIAL_POLICY: '社保政策',
  SOCIAL_STATEMENT: '社保月明细',
};

/**
 * For corrections and changes of employment, where approval and taking effect are two separate
 * statuses. `LEAVE` has the same list without `APPLIED`.
 */
const applied = [
  'DRAFT',
  'SUBMITTED',
  'APPROVED',
  'APPLIED',
  'REJECTED',
  'WITHDRAWN',
  'CANCELLED',
] as const;
/**
 * For payslips and performance reviews: `PUBLISHED` stands where `applied` has `APPLIED`, and
 * there is no `CANCELLED`.
 */
const published = ['DRAFT', 'SUBMITTED', 'APPROVED', 'PUBLISHED', 'REJECTED', 'WITHDRAWN'] as const;
/**
 * For what is in force until it is turned off: shifts, social policies and enrolments.
 */
const switched = ['DRAFT', 'ACTIVE', 'DISABLED'] as const;

/** In the order in which a status is looked for. */
export const HR_KIND_STATUSES: Readonly<Record<HrRecordKind, readonly string[]>> = {
  ATTENDANCE: ['RECORDED'],
  CANDIDATE: [
    'APPLIED',
    'SCREENING',
    'INTERVIEW',
    'OFFERED',
    'HIRED',
    'REJECTED',
    'WITHDRAWN',
    'ANONYMIZED',
  ],
  CORRECTION: applied,
  EMPLOYEE: ['ACTIVE'],
  EMPLOYMENT: applied,
  INTERVIEW: ['SCHEDULED', 'COMPLETE', 'CANCELLED', 'ANONYMIZED'],
  LEAVE: ['DRAFT', 'SUBMITTED', 'APPROVED', 'REJECTED', 'WITHDRAWN', 'CANCELLED'],
  PAYROLL: published,
  PERFORMANCE: published,
  POSITION: ['DRAFT', 'OPEN', 'CLOSED', 'ARCHIVED'],
  SHIFT: switched,
  SOCIAL_ENROLLMENT: switched,
  SOCIAL_POLICY: switched,
  SOCIAL_STATEMENT: ['DRAFT', 'CONFIRMED'],
};
