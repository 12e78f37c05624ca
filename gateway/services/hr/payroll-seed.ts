/*
 * Builds linked payroll samples from one policy: for each listed account an enrollment, then a
 * statement and a payslip for the current month and the one before. Statement amounts are worked
 * out from the policy and enrollment, then spread into the payslip, whose totals are computed from
 * them. The records therefore have to be made in that order.
 */
import { addDays } from '../../../src/shared/date-range';
import { staff as accounts } from '../../core/people';
import type { HrSamples } from './hr-seed';
import { payslipTotals } from './payslip-totals';
import { amountsOf } from './social-statement';
import type { StoredHrRecord } from './stored-record';

/**
 * Defaults that each item spreads first, so whatever it writes after them wins, as the housing
 * item does with its own base limits.
 */
const item = {
  calculation: 'RATE',
  category: 'SOCIAL',
  employeeFixed: '0',
  employerFixed: '0',
  lowerBase: '4812',
  upperBase: '24930',
};
const items = [
  { ...item, code: 'YANGLAO', employeeRate: '0.08', employerRate: '0.16', name: '基本养老保险' },
  { ...item, code: 'YILIAO', employeeRate: '0.02', employerRate: '0.095', name: '基本医疗保险' },
  { ...item, code: 'SHIYE', employeeRate: '0.005', employerRate: '0.005', name: '失业保险' },
  { ...item, code: 'GONGSHANG', employeeRate: '0', employerRate: '0.002', name: '工伤保险' },
  {
    ...item,
    calculation: 'FIXED',
    code: 'DAE',
    employeeFixed: '4',
    employeeRate: '0',
    employerRate: '0',
    name: '大额医疗补助',
  },
  {
    ...item,
    category: 'HOUSING',
    code: 'GJJ',
    employeeRate: '0.12',
    employerRate: '0.12',
    lowerBase: '2490',
    name: '住房公积金',
    upperBase: '40694',
  },
];

/**
 * Whole amounts as text, since the payslip appends ".00" to them. The position in this list also
 * picks the status below and the record numbers.
 */
const paid = [
  ['sales', '16800'],
  ['colleague', '14200'],
  ['manager', '24600'],
  ['tenantAdmin', '21500'],
  ['hrClerk', '13600'],
] as const;
/**
 * This month's payslip statuses, matched to the people above by position: manager gets SUBMITTED,
 * hrClerk REJECTED.
 */
const states = ['DRAFT', 'DRAFT', 'SUBMITTED', 'APPROVED', 'REJECTED'] as const;

/** A policy with the people enrolled in it, and the payslips of two months. */
export function seedPayroll({ profileOf, record, today }: HrSamples): StoredHrRecord[] {
  const month = today.slice(0, 7);
  // The day before the first of the month always falls in the previous one, across a year's end
  // too: 2027-01-01 gives 2026-12-31, hence 2026-12.
  const lastMonth = addDays(`${month}-01`, -1).slice(0, 7);
  const policy = record('SOCIAL_POLICY', 0, {
    data: {
      effectiveFrom: '2026-07-01',
      effectiveTo: '2027-06-30',
      items,
      region: '杭州',
      rounding: 'HALF_UP',
      source:
        '杭州市人力资源和社会保障局《关于公布2026年度社会保险缴费基数上下限的通知》；杭州住房公积金管理中心《关于调整2026年度住房公积金缴存基数的通知》。',
    },
    status: 'ACTIVE',
    title: '杭州2026年度社保公积金',
  });

  return [policy, ...paid.flatMap(([who, basic], nth) => recordsOf(who, basic, nth))];

  function recordsOf(who: keyof typeof accounts, basic: string, nth: number): StoredHrRecord[] {
    const { id: profileId, subjectUserId } = profileOf(who);
    const enrollment = record('SOCIAL_ENROLLMENT', nth, {
      data: {
        periodFrom: '2026-07',
        periodTo: '2027-06',
        policyId: policy.id,
        policyName: policy.title,
        profileId,
      },
      secret: { base: basic, employerBase: basic },
      status: 'ACTIVE',
      subjectUserId,
      title: '员工参保',
    });
    // Two numbers per person keep the records apart: the second person, nth 1, gets 2 for this
    // month and 3 for the last.
    const statements = [month, lastMonth].map((period, back) =>
      record('SOCIAL_STATEMENT', nth * 2 + back, {
        data: { enrollmentId: enrollment.id, period, policyName: policy.title, region: '杭州' },
        secret: amountsOf(policy, enrollment),
        // The last one is still to be confirmed.
        status: back === 0 && who === 'hrClerk' ? 'DRAFT' : 'CONFIRMED',
        subjectUserId,
        title: '社保月明细',
      }),
    );
    const payslips = statements.map((statement, back) => {
      const { period } = statement.data;
      const status = back === 0 ? (states[nth] ?? 'DRAFT') : 'PUBLISHED';
      // For sales the gross comes to 16800 + 800 = 17600 this month, and 20100 last month with the
      // bonus of 2500.
      const amounts = {
        allowance: '800.00',
        basic: `${basic}.00`,
        bonus: back === 0 ? '0.00' : '2500.00',
        deduction: '0.00',
        incomeTax: '286.40',
        note: '按考勤核对无误。',
        ...(statement.secret as Record<string, string>),
      };
      // A payslip names its statement only when that is CONFIRMED. For hrClerk this month the link
      // is left out, though the amounts are still copied.
      return record('PAYROLL', nth * 2 + back, {
        data: {
          period,
          ...(statement.status === 'CONFIRMED' && {
            socialStatementId: statement.id,
            socialStatementName: `${policy.title} · ${String(period)}`,
          }),
        },
        reviewerUserId: status === 'DRAFT' ? '' : accounts.everything.id,
        secret: { ...amounts, ...payslipTotals(amounts) },
        status,
        subjectUserId,
        title: `${String(period)} 工资单`,
      });
    });
    return [enrollment, ...statements, ...payslips];
  }
}
