/*
 * Holds the two ways a contact form writes: making a contact and changing a stored one. A creation
 * remembers the customers to whom its request id was sent, so that after a lost answer the receipt
 * can be looked up at each of them. A contact found that way is kept, and later edits of the form
 * are then written onto it as an amendment. Both an amendment and a change of a stored record
 * carry an updatedAt as the version they are based on.
 */
import { businessReasonOf } from '@/api/failures/request-failure';
import {
  getContactRecordApi,
  updateContactRecordApi,
  type ContactRecord,
} from '@/api/sales/contact-records';
import { createContactApi, getContactReceiptApi, type Contact } from '@/api/sales/contacts';
import { readRequestReceipt, RequestReceiptMismatch } from '@/api/failures/write-outcome';
import type { MobileFormOptions } from '@/components/mobile/form';
import { recordChange } from '@/records/mobile/detail/record-change';

import { formOfContact, contactFieldsOf, type ContactForm } from '../contact-form';

/** How a contact form writes, and how it finds out what became of a write without an answer. */
interface ContactWrite<Result> extends Pick<
  MobileFormOptions<Result>,
  'amend' | 'reusedRequestIsUnknown' | 'submit' | 'verify'
> {
  /** The contact as the verification found it. */
  found: () => Result | undefined;
}

export function contactCreation(model: ContactForm): ContactWrite<Contact> {
  /** The customers to whom the request went, the latest first. */
  let sentTo: { customerIds: string[]; requestId: string } | undefined;
  let created: Contact | undefined;

  return {
    amend: {
      fields: ['businessRole', 'name'],
      async submit() {
        const { contact } = await getContactRecordApi(created?.id ?? '');
        // The version comes from the record just read, not from the contact that the verification
        // found, which may be older by now.
        const change = { ...contactFieldsOf(model), expectedUpdatedAt: contact.updatedAt };
        const changed = await updateContactRecordApi(contact.id, change);
        return changed.contact;
      },
    },
    found: () => created,
    reusedRequestIsUnknown: true,
    submit({ requestId }) {
      const { customerId, primary } = model;
      const earlier = sentTo?.requestId === requestId ? sentTo.customerIds : [];
      // Noted before the call, so a request whose answer is lost can still be traced. Customers
      // add up under one request id without duplicates: sent to A and then to B, the list is [B,
      // A]. A new request id starts again with one customer.
      sentTo = { customerIds: [...new Set([customerId, ...earlier])], requestId };
      const body = { ...contactFieldsOf(model), primary, requestId };
      return createContactApi(customerId, body);
    },
    async verify({ requestId }) {
      let reused = false;
      for (const customerId of sentTo?.customerIds ?? []) {
        const answer = await readCreated(customerId, requestId);
        // A reused id at one customer does not end the search, as a later one in the list may
        // still hold the contact.
        if (answer === 'reused') reused = true;
        else if (answer) {
          created = answer;
          return 'saved';
        }
      }
      // The id belongs to some other request: this one's outcome cannot be told.
      if (reused) throw new RequestReceiptMismatch();
      return 'not-saved';
    },
  };
}

async function readCreated(
  customerId: string,
  requestId: string,
): Promise<'reused' | Contact | null> {
  try {
    const receipt = await getContactReceiptApi(customerId, requestId);
    const contact = readRequestReceipt(receipt, requestId, ({ id }) => id);
    if (contact && contact.customerId !== customerId) throw new RequestReceiptMismatch();
    return contact;
  } catch (error) {
    // Any other failure is thrown on, so the verification fails rather than answering 'not-saved'
    // without having looked.
    if (businessReasonOf(error) === 'POOL_REQUEST_REUSED') return 'reused';
    throw error;
  }
}

export function contactChange(model: ContactForm, record: ContactRecord | undefined) {
  const id = record?.contact.id ?? '';
  return recordChange<ContactRecord, ReturnType<typeof contactFieldsOf>>({
    fields: () => contactFieldsOf(model),
    fieldsOf: (stored) => contactFieldsOf(formOfContact(stored)),
    fill({ contact }) {
      model.name = contact.displayName;
      model.businessRole = contact.businessRole ?? '';
    },
    isEditable: ({ canEdit }) => canEdit,
    read: () => getContactRecordApi(id),
    record,
    resultOf: (changed) => changed,
    send: (change) => updateContactRecordApi(id, change),
    versionOf: ({ contact }) => contact.updatedAt,
  });
}
