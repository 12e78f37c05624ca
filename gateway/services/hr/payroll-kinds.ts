/*
 * Checks and completes the data and secret amounts of payroll records, changing the input in
 * place. The kinds form a chain: an enrollment names a policy, a statement names an enrollment,
 * and a payslip may name a confirmed statement. Each rule looks up the record before it through
 * the linked lookup, which refuses an unusable one, and then copies titles, subject or amounts
 * from it.
 */
import { HR_FIELD_SCHEMAS } from '../../../src/api/hr/record-fields';
import type { HrRecordKind } from '../../../src/api/hr/record-kinds';
import { isAmount } from '../../../src/api/hr/record-rules';
import { hrLinkFaults } from '../../../src/api/hr/related-rules';
import { centsOf, moneyText } from '../../core/money';
import type { Gateway } from '../../core/types';
import { hrBook } from './hr-book';
import type { KindInput, KindRule } from './hr-kinds';
import { linkedRecord } from './linked-record';
import { payslipTotals } from './payslip-totals';
import { amountsOf, checkPolicyItems } from './social-statement';
import { refused, refuseFaults } from './stored-record';

/**
 * The secret keys that a payslip takes over from its statement. The four amounts go into its
 * totals; socialItems only comes along.
 */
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
    data.items = checkPolicyItems(data.items);
  };

  const SOCIAL_ENROLLMENT: KindRule = (input) => {
    const { data, secret } = input;
    const profile = linked(input, 'EMPLOYEE', data.profileId, '员工任职档案');
    const policy = linked(input, 'SOCIAL_POLICY', data.policyId, '社保政策', ['ACTIVE']);
    keepAmounts('SOCIAL_ENROLLMENT', secret);
    input.subjectUserId = profile.subjectUserId;
    data.policyName = policy.title;
  };

  const SOCIAL_STATEMENT: KindRule = (input) => {
    const { data, form, secret } = input;
    const enrollment = linked(input, 'SOCIAL_ENROLLMENT', data.enrollmentId, '参保关系', [
      'ACTIVE',
    ]);
    // No status is asked for here, unlike at enrollment, so a policy that is no longer ACTIVE can
    // still serve the people enrolled under it.
    const policy = linked(input, 'SOCIAL_POLICY', enrollment.data.policyId, '社保政策');
    refuseFaults(hrLinkFaults('SOCIAL_STATEMENT', form, { enrollmentId: enrollment }));
    const period = String(data.period);
    const { effectiveFrom, effectiveTo, region } = policy.data;
    // Cutting the dates to year and month lets plain text comparison work, with both end months
    // included: 2026-07-01 to 2027-06-30 admits 2026-07 through 2027-06.
    if (period < String(effectiveFrom).slice(0, 7) || period > String(effectiveTo).slice(0, 7)) {
      throw refused('计算月份不在政策有效期内，请选择按当时政策登记的参保关系。');
    }
    input.subjectUserId = enrollment.subjectUserId;
    Object.assign(data, { policyName: policy.title, region });
    Object.assign(secret, amountsOf(policy, enrollment));
  };

  const PAYROLL: KindRule = (input) => {
    const { data, form, secret, sent, subjectUserId, tenantId } = input;
    if (!book.profileOf(subjectUserId, tenantId)) throw refused('请选择已有任职档案的员工。');
    // Items and name from an earlier choice must not remain when the payslip names no statement
    // now.
    delete secret.socialItems;
    data.socialStatementName = '';
    if (data.socialStatementId) {
      const statement = linked(input, 'SOCIAL_STATEMENT', data.socialStatementId, '社保明细', [
        'CONFIRMED',
      ]);
      refuseFaults(hrLinkFaults('PAYROLL', form, { socialStatementId: statement }));
      // The sender must have seen this very version, or the payslip would take amounts that nobody
      // looked at.
      if (sent.expectedSocialVersion !== statement.version) {
        throw refused('社保明细已有变化，请重新选择后再保存。');
      }
      data.socialStatementName = `${String(statement.data.policyName)} · ${String(data.period)}`;
      for (const key of fromStatement) secret[key] = statement.secret[key];
    }
    // This comes after the copying and before the totals, so that typed and copied amounts are in
    // one form when they are added up.
    keepAmounts('PAYROLL', secret);
    Object.assign(secret, payslipTotals(secret as Record<string, string>));
  };

  return { PAYROLL, SOCIAL_ENROLLMENT, SOCIAL_POLICY, SOCIAL_STATEMENT };
}

/** Whatever was typed is kept with both of its decimals. */
function keepAmounts(kind: HrRecordKind, secret: KindInput['secret']): void {
  for (const field of HR_FIELD_SCHEMAS[kind]) {
    if (isAmount(kind, field)) secret[field.key] = moneyText(centsOf(String(secret[field.key])));
  }
}
