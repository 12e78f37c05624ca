/*
 * Turns the codes of statuses, actions, field options and history entries into Chinese text. Each
 * lookup goes from the narrower table to the wider one, so wording for one kind wins over the
 * shared wording. `labelIn` gives undefined for a code that a table lacks, which passes the turn
 * to the next table; a code that none of them knows still shows as text.
 */
import type { HrRecordKind } from './record-kinds';

/**
 * One flat table for codes of several origins, so each code has a single label here. Where a kind
 * needs other words, a smaller table is asked first: `APPLIED` is 已生效 here but 已申请 for a
 * candidate.
 */
const HR_CODE_LABELS: Readonly<Record<string, string>> = {
  // Statuses
  ACTIVE: '有效',
  ANONYMIZED: '已匿名化',
  APPLICANT: '已申请',
  APPLIED: '已生效',
  APPROVED: '已通过',
  ARCHIVED: '已归档',
  CANCELLED: '已取消',
  CLOSED: '关闭',
  COMPLETE: '已完成',
  CONFIRMED: '已确认',
  DISABLED: '已停用',
  DRAFT: '草稿',
  HIRED: '已录用',
  INTERVIEW: '面试中',
  OFFERED: '拟录用',
  OPEN: '开放',
  PUBLISHED: '已发布',
  RECORDED: '已记录',
  REJECTED: '已驳回/淘汰',
  SCHEDULED: '已安排',
  SCREENING: '筛选中',
  SUBMITTED: '待审核',
  WITHDRAWN: '已撤回/退出',
  // Where an employee stands
  EXITED: '已离职',
  NO_PROFILE: '尚无HR档案',
  PRE_ENTRY: '待入职',
  PROBATION: '试用期',
  REGULAR: '正式在岗',
  // Who has to take care of the account
  NOT_REQUESTED: '无待办交接',
  PENDING_MANUAL: '待用户中心办理',
  RECORDED_BY_HR: '人事已登记办理结果',
  // What the fields offer
  ANNUAL: '年假',
  CONTRACTOR: '合同人员',
  DOWN: '向下舍入（两位）',
  ENTRY: '入职',
  EXIT: '离职',
  FULL_TIME: '全职',
  HALF_UP: '四舍五入（两位）',
  INTERN: '实习',
  KPI: 'KPI考核',
  LEGACY_MANUAL: '历史人工评分',
  OKR: 'OKR目标管理',
  OTHER: '其他',
  PART_TIME: '兼职',
  PERSONAL: '事假',
  SICK: '病假',
  TRANSFER: '调动',
  UP: '向上舍入（两位）',
};

/**
 * Kept apart from the statuses because both use some of the same codes: `OPEN` is 开放 as a status
 * and 开放职位 as an action.
 */
export const HR_ACTION_LABELS: Readonly<Record<string, string>> = {
  ACTIVATE: '启用',
  ANONYMIZE: '匿名化',
  APPLY: '执行生效',
  APPROVE: '通过',
  ARCHIVE: '归档',
  CANCEL: '取消面试',
  CANCEL_APPROVED: '取消已通过事项',
  CLOSE: '关闭职位',
  CONFIRM: '确认社保明细',
  DISABLE: '停用',
  EDIT: '编辑',
  EVALUATE: '指标评分',
  FEEDBACK: '面试反馈',
  HANDOVER: '登记权限交接',
  HIRE: '录用关联',
  INTERVIEW: '进入面试',
  OFFER: '拟录用',
  OPEN: '开放职位',
  PUBLISH: '发布',
  PUNCH_OUT: '下班打卡',
  REJECT: '驳回/淘汰',
  REOPEN: '重新编辑',
  REQUEST_CORRECTION: '申请补卡',
  RESTORE: '恢复',
  REVEAL: '查看敏感资料',
  SCREEN: '进入筛选',
  SELF_EVALUATE: '填写自评',
  SUBMIT: '提交审核',
  UPDATE_PROGRESS: '更新实际值 / 进展',
  WITHDRAW: '撤回/退出',
};

const candidateStatuses: Readonly<Record<string, string>> = {
  APPLIED: '已申请',
  REJECTED: '已淘汰',
  WITHDRAWN: '已退出',
};

const actionsOfKinds: Partial<Record<HrRecordKind, Readonly<Record<string, string>>>> = {
  CANDIDATE: { REJECT: '淘汰', WITHDRAW: '候选退出' },
  INTERVIEW: { REVEAL: '查看面试结果' },
};

/** The value as text, "无" for none. */
export function hrText(value: unknown): string {
  // Zero and false are values and show as `0` and `false`.
  return value === null || value === undefined || value === '' ? '无' : String(value);
}

export function hrCodeLabel(code: unknown): string {
  const text = hrText(code);
  // An empty code has already become 无 by now, which is no key of the table and so comes back
  // unchanged.
  return labelIn(HR_CODE_LABELS, text) ?? text;
}

export function hrStatusLabel(kind: HrRecordKind, status: string): string {
  // `||` and not `??`, because for other kinds the left side is `false`, which `??` would let
  // through.
  return (kind === 'CANDIDATE' && labelIn(candidateStatuses, status)) || hrCodeLabel(status);
}

export function hrActionLabel(kind: HrRecordKind, action: string): string {
  return labelIn(actionsOfKinds[kind], action) ?? labelIn(HR_ACTION_LABELS, action) ?? action;
}

/**
 * Asked before the actions, as history tells what was done: `SELF_EVALUATE` is 员工自评 here, but 填写自评
 * on offer as an action.
 */
const auditLabels: Readonly<Record<string, string>> = {
  CANDIDATE_ANONYMIZED: '候选资料匿名化',
  CORRECTION_APPLIED: '补卡生效',
  CORRECTION_CREATED: '审核补卡建档',
  CREATE: '创建',
  EDIT: '编辑',
  INTERVIEW_FEEDBACK: '面试反馈',
  PERFORMANCE_EVALUATE: '指标评分',
  PLATFORM_HANDOVER_RECORDED: '登记账号权限交接',
  PUNCH_IN: '上班打卡',
  PUNCH_OUT: '下班打卡',
  SELF_EVALUATE: '员工自评',
  SENSITIVE_READ: '查看敏感资料',
};

/** What an entry of the management history says was done. */
export function hrHistoryLabel(kind: HrRecordKind, code: string): string {
  // The general label would speak of sensitive data; for an interview the protected part is its
  // result.
  if (kind === 'INTERVIEW' && code === 'SENSITIVE_READ') return '查看面试结果';
  const known = labelIn(auditLabels, code) ?? labelIn(HR_ACTION_LABELS, code);
  // Without its prefix, `EMPLOYMENT_APPLIED` is found as the status `APPLIED` and shows 已生效.
  return known ?? hrCodeLabel(code.replace(/^EMPLOYMENT_/, ''));
}

function labelIn(labels: Readonly<Record<string, string>> | undefined, code: string) {
  // Only own keys count, so a code such as `constructor` does not bring back something inherited
  // from the object.
  return labels && Object.hasOwn(labels, code) ? labels[code] : undefined;
}
