/*
 * Supplies the write side of the mobile customer form, once for a create and once for a change. A
 * create whose answer is lost is settled by repeating the kept body, and the answer or refusal
 * tells what became of it. A change is handed to recordChange with functions that read, compare
 * and send the name and status.
 */
import { businessReasonOf } from '@/api/failures/request-failure';
import {
  createCustomerRecordApi,
  getCustomerRecordApi,
  updateCustomerRecordApi,
  type CustomerCreateRequest,
  type CustomerRecord,
  type CustomerUpdate,
} from '@/api/sales/customer-records';
import type { FormVerifyResult, MobileFormOptions } from '@/components/mobile/form';
import { recordChange } from '@/records/mobile/detail/record-change';

import { createRequest } from '../customer-create';
import { provesNothingCreated, type CustomerFormModel } from './customer-form';

/** How a customer form writes, and how it finds out what became of a write without an answer. */
interface CustomerWrite extends Pick<
  MobileFormOptions<CustomerRecord>,
  'amend' | 'reusedRequestIsUnknown' | 'submit' | 'verify' | 'verifyCopy'
> {
  /** The customer as the verification found it. */
  found: () => CustomerRecord | undefined;
}

export function customerCreation(
  model: CustomerFormModel,
  reservationId: () => string | undefined,
): CustomerWrite {
  // The body that verify repeats. It must be kept whole with its requestId, since the model may
  // have been edited in the meantime.
  let sent: CustomerCreateRequest | undefined;
  let created: CustomerRecord | undefined;

  return {
    amend: {
      fields: ['name'],
      // Works on the customer that verify found, as nothing else sets created. It is read anew so
      // that expectedUpdatedAt and status are current; the name is the one part taken from the
      // form.
      async submit() {
        const { customer } = await getCustomerRecordApi(created?.customer.id ?? '');
        const { id, status, updatedAt: expectedUpdatedAt } = customer;
        const change = { expectedUpdatedAt, name: model.name.trim(), status };
        return updateCustomerRecordApi(id, change);
      },
    },
    found: () => created,
    reusedRequestIsUnknown: true,
    async submit({ requestId }) {
      const body = { ...createRequest(model, reservationId()), requestId };
      try {
        return await createCustomerRecordApi(body);
      } catch (error) {
        // An id that was used stands for the body sent with it first: only that one can be repeated.
        if (businessReasonOf(error) !== 'POOL_REQUEST_REUSED') sent = body;
        throw error;
      }
    },
    async verify(): Promise<FormVerifyResult> {
      // No body is kept, so there is nothing to repeat.
      if (!sent) return 'not-saved';
      try {
        // Same body, same requestId. A returned record means the customer exists, whether the
        // first attempt or this one made it.
        created = await createCustomerRecordApi(sent);
        return 'saved';
      } catch (error) {
        if (provesNothingCreated(error)) return 'not-saved';
        // Other failures, such as a lost connection, leave the outcome open, so they go on to the
        // caller instead of counting as not saved.
        throw error;
      }
    },
    verifyCopy: {
      notSaved: '已核对：客户没有建立。已填写的内容仍在，确认后可以重新提交。',
      saved: '已核对：客户已建立。无需重新提交，即将进入该客户。',
      verifying: '正在按原请求核对建档结果。',
    },
  };
}

export function customerChange(model: CustomerFormModel, record: CustomerRecord | undefined) {
  const id = record?.customer.id ?? '';
  return recordChange<CustomerRecord, Pick<CustomerUpdate, 'name' | 'status'>>({
    // The name is trimmed here and in fieldsOf alike, so added spaces alone make no difference
    // between form and record.
    fields: () => ({ name: model.name.trim(), status: model.status }),
    fieldsOf: ({ customer }) => ({ name: customer.name.trim(), status: customer.status }),
    fill: ({ customer: { name, status } }) => Object.assign(model, { name, status }),
    isEditable: ({ actions }) => actions.edit,
    read: () => getCustomerRecordApi(id),
    record,
    resultOf: (changed) => changed,
    send: (change) => updateCustomerRecordApi(id, change),
    // The time of the last update serves as the version of the record that the form started from.
    versionOf: ({ customer }) => customer.updatedAt,
  });
}
