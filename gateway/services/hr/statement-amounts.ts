import type { Gateway } from '../../core/types';
import { linkedRecord } from './linked-record';
import { amountsOf } from './social-statement';
import type { StoredHrRecord } from './stored-record';

/** What a statement comes to by its enrolment and policy as they are now. */
export function statementAmounts(gateway: Gateway) {
  const linked = gateway.part(linkedRecord);
  return (statement: StoredHrRecord) => {
    const { enrollmentId } = statement.data;
    const enrollment = linked(statement, 'SOCIAL_ENROLLMENT', enrollmentId, '参保关系');
    const policy = linked(statement, 'SOCIAL_POLICY', enrollment.data.policyId, '社保政策');
    return amountsOf(policy, enrollment);
  };
}
