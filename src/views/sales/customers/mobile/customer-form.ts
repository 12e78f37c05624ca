import { salesFailureReason } from '@/api/failures/failure-text';
import type { CustomerRecord, CustomerStatus } from '@/api/sales/customer-records';
import { validateCustomerName } from '@/api/sales/customer-rules';
import { fieldRule } from '@/components/mobile/form';
import type { SalesDirectory } from '@/records/sales';

import type { CustomerCreateForm } from '../customer-create';

export interface CustomerFormModel extends CustomerCreateForm {
  status: CustomerStatus;
}

export const DIRECTORY_MISSING_TEXT = '负责人目录未加载，请关闭后重新打开，不能使用过期人员资料。';

export const customerFormFields = {
  customerNumber: { label: '客户编号' },
  name: { label: '客户名称' },
  ownerUserId: { label: '负责人' },
  reason: { label: '建档依据' },
};

export const customerFormModel = (
  record: CustomerRecord | undefined,
  selfId: string,
): CustomerFormModel => ({
  customerNumber: '',
  name: record?.customer.name ?? '',
  ownerUserId: selfId,
  reason: '',
  status: record?.customer.status ?? 'ACTIVE',
});

type Owners = Pick<SalesDirectory, 'loading' | 'members' | 'unavailable'>;

/** What is wrong with each field, or the empty text. */
export const customerFormFaults = {
  customerNumber: ({ customerNumber }: CustomerFormModel) =>
    customerNumber.trim().length > 64 ? '客户编号不能超过64个字符。' : '',
  name: ({ name }: CustomerFormModel) => validateCustomerName(name),
  ownerUserId({ ownerUserId }: CustomerFormModel, { loading, members, unavailable }: Owners) {
    if (loading || unavailable) return DIRECTORY_MISSING_TEXT;
    const known = members.some(({ userId }) => userId === ownerUserId);
    return known ? '' : '请选择有权目录中的负责人。';
  },
  reason({ reason }: CustomerFormModel) {
    const { length } = reason.trim();
    return length === 0 || length > 500 ? '请填写建档依据，最多500字。' : '';
  },
};

export function customerFormRules(model: CustomerFormModel, owners: Owners) {
  const { customerNumber, name, ownerUserId, reason } = customerFormFaults;
  return {
    customerNumber: fieldRule(() => customerNumber(model)),
    name: fieldRule(() => name(model), true),
    ownerUserId: fieldRule(() => ownerUserId(model, owners), true),
    reason: fieldRule(() => reason(model), true),
  };
}

/** Whether a create sent once more was refused for its content: then the first one did nothing. */
export function provesNothingCreated(error: unknown): boolean {
  const { reason, status } = salesFailureReason(error);
  if (status === 409) return reason.startsWith('客户编号已使用');
  return status === 400 || status === 422;
}
