/*
 * Gives the mobile customer form its starting values and its checks, and judges what a refused
 * repeat of a create proves. The checks in customerFormFaults return a text, empty when the field
 * is fine; customerFormRules ties them to one model and directory for the form component.
 */
import { salesFailureReason } from '@/api/failures/failure-text';
import type { CustomerRecord, CustomerStatus } from '@/api/sales/customer-records';
import { validateCustomerName } from '@/api/sales/customer-rules';
import { fieldRule } from '@/components/mobile/form';
import type { SalesDirectory } from '@/records/sales';

import { createFormErrors, DIRECTORY_MISSING_TEXT } from '../customer-create';
import type { CustomerCreateForm } from '../customer-create';

export interface CustomerFormModel extends CustomerCreateForm {
  status: CustomerStatus;
}

export const customerFormFields = {
  customerNumber: { label: '客户编号' },
  name: { label: '客户名称' },
  ownerUserId: { label: '负责人' },
  reason: { label: '建档依据' },
};

/**
 * An existing record lends just its name and status. Number and reason start empty and the owner
 * is the user, whatever the record says.
 */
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
  // The length is taken after trimming, and an empty number passes.
  customerNumber: ({ customerNumber }: CustomerFormModel) =>
    customerNumber.trim().length > 64 ? '客户编号不能超过64个字符。' : '',
  name: ({ name }: CustomerFormModel) => validateCustomerName(name),
  // As long as the directory is loading or unavailable no owner can be confirmed, so the field
  // counts as faulty instead of passing unchecked.
  ownerUserId: (model: CustomerFormModel, { loading, members, unavailable }: Owners) =>
    loading || unavailable
      ? DIRECTORY_MISSING_TEXT
      : (createFormErrors(model, members).ownerUserId ?? ''),
  reason: (model: CustomerFormModel) => createFormErrors(model, []).reason ?? '',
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
  // A 409 has more than one meaning. A number already in use refuses the content, while a request
  // id used for other content says nothing about the first create, so the start of the message
  // decides.
  if (status === 409) return reason.startsWith('客户编号已使用');
  return status === 400 || status === 422;
}
