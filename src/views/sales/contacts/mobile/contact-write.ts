import { CRM_TAKEOVER_CONFIG } from '@/api/request';
import { businessReasonOf } from '@/api/request-failure';
import {
  getContactRecordApi,
  updateContactRecordApi,
  type ContactRecord,
  type ContactRecordUpdate,
} from '@/api/sales/contact-records';
import { createContactApi, getContactReceiptApi, type Contact } from '@/api/sales/contacts';
import { readRequestReceipt, RequestReceiptMismatch } from '@/api/write-outcome';
import type { FormVerifyResult, MobileFormOptions } from '@/components/mobile/form';

export interface ContactFormModel {
  businessRole: string;
  customerId: string;
  name: string;
  primary: boolean;
}

/** How a contact form writes, and how it finds out what became of a write without an answer. */
interface ContactWrite<Result> extends Pick<
  MobileFormOptions<Result>,
  'amend' | 'onConflict' | 'reusedRequestIsUnknown' | 'submit' | 'verify'
> {
  /** The contact as the verification found it. */
  found: () => Result | undefined;
}

const typedTexts = (model: ContactFormModel) => ({
  businessRole: model.businessRole.trim(),
  displayName: model.name.trim(),
});

export function contactCreation(model: ContactFormModel): ContactWrite<Contact> {
  /** The customers to whom the request went, the latest first. */
  let sentTo: { customerIds: string[]; requestId: string } | undefined;
  let created: Contact | undefined;

  return {
    amend: {
      fields: ['businessRole', 'name'],
      async submit() {
        const { contact } = await getContactRecordApi(created?.id ?? '', CRM_TAKEOVER_CONFIG);
        const change = { ...typedTexts(model), expectedUpdatedAt: contact.updatedAt };
        const changed = await updateContactRecordApi(contact.id, change, CRM_TAKEOVER_CONFIG);
        return changed.contact;
      },
    },
    found: () => created,
    reusedRequestIsUnknown: true,
    submit({ requestId }) {
      const { customerId, primary } = model;
      const earlier = sentTo?.requestId === requestId ? sentTo.customerIds : [];
      sentTo = { customerIds: [...new Set([customerId, ...earlier])], requestId };
      const body = { ...typedTexts(model), primary, requestId };
      return createContactApi(customerId, body, CRM_TAKEOVER_CONFIG);
    },
    async verify({ requestId }) {
      let reused = false;
      for (const customerId of sentTo?.customerIds ?? []) {
        const answer = await readCreated(customerId, requestId);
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
    const receipt = await getContactReceiptApi(customerId, requestId, CRM_TAKEOVER_CONFIG);
    const contact = readRequestReceipt(receipt, requestId, ({ id }) => id);
    if (contact && contact.customerId !== customerId) throw new RequestReceiptMismatch();
    return contact;
  } catch (error) {
    if (businessReasonOf(error) === 'POOL_REQUEST_REUSED') return 'reused';
    throw error;
  }
}

export function contactChange(
  model: ContactFormModel,
  record: ContactRecord | undefined,
): ContactWrite<ContactRecord> {
  const id = record?.contact.id ?? '';
  let updatedAt = record?.contact.updatedAt ?? '';
  let sent: ContactRecordUpdate | undefined;
  let saved: ContactRecord | undefined;

  const read = () => getContactRecordApi(id, CRM_TAKEOVER_CONFIG);

  return {
    found: () => saved,
    async onConflict() {
      const { contact } = await read();
      model.name = contact.displayName;
      model.businessRole = contact.businessRole ?? '';
      updatedAt = contact.updatedAt;
    },
    async submit() {
      if (!id) throw new Error('没有可编辑的联系人');
      sent = { ...typedTexts(model), expectedUpdatedAt: updatedAt };
      return updateContactRecordApi(id, sent, CRM_TAKEOVER_CONFIG);
    },
    async verify(): Promise<FormVerifyResult> {
      if (!sent) return 'not-saved';
      const now = await read();
      const { businessRole, displayName, updatedAt: changedAt } = now.contact;
      const arrived =
        changedAt !== sent.expectedUpdatedAt &&
        displayName.trim() === sent.displayName &&
        (businessRole ?? '').trim() === sent.businessRole;
      if (!arrived) return 'not-saved';
      saved = now;
      return 'saved';
    },
  };
}
