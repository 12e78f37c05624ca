import type { HrDomainKey, HrRecordKind } from '@/api/hr/record-kinds';
import { CANDIDATES_FORBIDDEN_TEXT } from '@/api/hr/record-rights';

/** The areas that a phone shows; the amounts of payroll are for a computer. */
export type HrMobileDomain = Exclude<HrDomainKey, 'payroll'>;

/** One kind of records in an area's list. */
export interface HrSegment {
  emptyText: string;
  /** For a list that the user may not read at all */
  forbiddenText?: string;
  kind: HrRecordKind;
  /** What the records are called */
  label: string;
}

interface HrMobileArea {
  /** Without one there is nothing to search by. */
  searchPlaceholder?: string;
  segments: readonly HrSegment[];
}

export const HR_READONLY_SEGMENTS: Readonly<Record<HrMobileDomain, HrMobileArea>> = {
  attendance: {
    segments: [
      {
        emptyText: '按单位班次上下班打卡后在这里显示。',
        kind: 'ATTENDANCE',
        label: '打卡记录',
      },
      { emptyText: '在电脑上提交的请假申请会出现在这里。', kind: 'LEAVE', label: '请假申请' },
      { emptyText: '在电脑上提交的补卡申请会出现在这里。', kind: 'CORRECTION', label: '补卡申请' },
    ],
  },
  employees: {
    searchPlaceholder: '搜索姓名或工号',
    segments: [
      {
        emptyText: '人事档案关联用户中心的员工资料，在电脑上新增。',
        kind: 'EMPLOYEE',
        label: '人事档案',
      },
    ],
  },
  performance: { segments: [{ emptyText: '', kind: 'PERFORMANCE', label: '绩效评审' }] },
  recruitment: {
    segments: [
      { emptyText: '', kind: 'INTERVIEW', label: '面试安排' },
      { emptyText: '', kind: 'POSITION', label: '招聘职位' },
      {
        emptyText: '',
        forbiddenText: CANDIDATES_FORBIDDEN_TEXT,
        kind: 'CANDIDATE',
        label: '候选人',
      },
    ],
  },
};
