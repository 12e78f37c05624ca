import { moneyText } from '../../core/money';
import type { Gateway } from '../../core/types';
import { unitsOf } from './decimals';
import { hrBook } from './hr-book';
import type { KindInput, KindRule } from './hr-kinds';
import { linkedRecord } from './linked-record';
import { payslipTotals } from './payslip-totals';
import { amountsOf, checkPolicyItems } from './social-statement';
import { refused } from './stored-record';

const amounts = {
  allowance: '津贴',
  basic: '基本工资',
  bonus: '奖金',
  deduction: '其他扣款',
  employeeHousing: '个人公积金',
  employeeSocial: '个人社保',
  employerHousing: '单位公积金',
  employerSocial: '单位社保',
  incomeTax: '本期税额登记',
};
const fromStatement = [
  'employeeHousing',
  'employeeSocial',
  'employerHousing',
  'employerSocial',
  'socialItems',
];

/** Payslips, and what social insurance and housing fund cost. */
export function payrollKinds(gateway: Gateway) {
  const book = gateway.part(hrBook);
  const linked = gateway.part(linkedRecord);

  const SOCIAL_POLICY: KindRule = ({ data }) => {
    if (String(data.effectiveTo) < String(data.effectiveFrom)) {
      throw refused('结束日期不能早于生效日期。');
    }
    data.items = checkPolicyItems(data.items);
  };

  const SOCIAL_ENROLLMENT: KindRule = (input) => {
    const { data, secret } = input;
    const profile = linked(input, 'EMPLOYEE', data.profileId, '员工任职档案');
    const policy = linked(input, 'SOCIAL_POLICY', data.policyId, '社保政策', ['ACTIVE']);
    const [from, to] = [monthOf(data.periodFrom), monthOf(data.periodTo)];
    if (to < from) throw refused('参保结束月不能早于起始月。');
    keepAmounts(secret, { base: '个人核定基数', employerBase: '单位核定基数' });
    input.subjectUserId = profile.subjectUserId;
    data.policyName = policy.title;
  };

  const SOCIAL_STATEMENT: KindRule = (input) => {
    const { data, secret } = input;
    const enrollment = linked(input, 'SOCIAL_ENROLLMENT', data.enrollmentId, '参保关系', [
      'ACTIVE',
    ]);
    const policy = linked(input, 'SOCIAL_POLICY', enrollment.data.policyId, '社保政策');
    const period = monthOf(data.period);
    const { periodFrom, periodTo } = enrollment.data;
    if (period < String(periodFrom) || period > String(periodTo)) {
      throw refused('计算月份不在参保期间内。');
    }
    const { effectiveFrom, effectiveTo, region } = policy.data;
    if (period < String(effectiveFrom).slice(0, 7) || period > String(effectiveTo).slice(0, 7)) {
      throw refused('计算月份不在政策有效期内。');
    }
    input.subjectUserId = enrollment.subjectUserId;
    expectOnly(input, 'SOCIAL_STATEMENT', '该员工当月已有社保明细。');
    Object.assign(data, { policyName: policy.title, region });
    Object.assign(secret, amountsOf(policy, enrollment));
  };

  const PAYROLL: KindRule = (input) => {
    const { data, secret, sent, subjectUserId, tenantId } = input;
    if (!book.profileOf(subjectUserId, tenantId)) throw refused('请选择已有任职档案的员工。');
    const period = monthOf(data.period);
    expectOnly(input, 'PAYROLL', '该员工当月已有工资单。');
    delete secret.socialItems;
    data.socialStatementName = '';
    if (data.socialStatementId) {
      const statement = linked(input, 'SOCIAL_STATEMENT', data.socialStatementId, '社保明细', [
        'CONFIRMED',
      ]);
      const fits = statement.subjectUserId === subjectUserId && statement.data.period === period;
      if (!fits) throw refused('只能引用同一员工同一月份已确认的社保明细。');
      if (sent.expectedSocialVersion !== statement.version) {
        throw refused('社保明细已有变化，请重新选择后再保存。');
      }
      data.socialStatementName = `${String(statement.data.policyName)} · ${period}`;
      for (const key of fromStatement) secret[key] = statement.secret[key];
    }
    keepAmounts(secret, amounts);
    Object.assign(secret, payslipTotals(secret as Record<string, string>));
  };

  return { PAYROLL, SOCIAL_ENROLLMENT, SOCIAL_POLICY, SOCIAL_STATEMENT };

  function expectOnly(
    { before, data, subjectUserId, tenantId }: KindInput,
    kind: 'PAYROLL' | 'SOCIAL_STATEMENT',
    refusal: string,
  ): void {
    const others = book.ofKind(tenantId, kind).filter(({ id }) => id !== before?.id);
    const taken = others.some(
      (other) => other.subjectUserId === subjectUserId && other.data.period === data.period,
    );
    if (taken) throw refused(refusal);
  }
}

/** Whatever was typed is kept with both of its decimals. */
function keepAmounts(secret: KindInput['secret'], labels: Record<string, string>): void {
  for (const [key, label] of Object.entries(labels)) {
    secret[key] = moneyText(unitsOf(secret[key], 2, label));
  }
}

function monthOf(value: unknown): string {
  const text = String(value);
  if (!/^\d{4}-(?:0[1-9]|1[0-2])$/.test(text)) throw refused('月份须为YYYY-MM，例如2026-12。');
  return text;
}
