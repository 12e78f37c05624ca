/*
 * Creates and changes leads from the mobile form, and saves the contact values of a new lead in a
 * separate request after the lead itself. Submitting, verifying and amending a creation all end in
 * `withContacts`, so each result carries both the record and the outcome of its contacts. The
 * closure of `leadCreation` remembers the verified lead and the contact values already written,
 * which later attempts rely on. Changes to an existing lead are handed to `recordChange`.
 */
import { describeRequestFailure } from '@/api/failures/request-failure';
import { getLeadContactValuesApi, updateLeadContactValuesApi } from '@/api/sales/lead-files';
import { leadFieldsOf } from '@/api/sales/lead-rules';
import {
  createLeadApi,
  getLeadReceiptApi,
  getLeadRecordApi,
  updateLeadApi,
  type LeadFields,
  type LeadRecord,
} from '@/api/sales/leads';
import { readRequestReceipt } from '@/api/failures/write-outcome';
import type { FormVerifyResult, MobileFormOptions } from '@/components/mobile/form';
import { recordChange } from '@/records/mobile/detail/record-change';

import type { LeadFormModel } from './lead-form';

/** Contact values of a lead as they were typed, with why they may be kept */
export type TypedContacts = Record<'email' | 'mobile' | 'purpose', string>;

/** What became of the protected values of a new lead */
export type ContactsOutcome =
  | { kind: 'failed' | 'unknown'; message: string; traceId?: string; typed: TypedContacts }
  | { kind: 'none' | 'saved' };

/**
 * The record exists whatever `contacts` says; a failed outcome carries the typed values so that
 * they are not lost.
 */
export interface LeadCreated {
  contacts: ContactsOutcome;
  record: LeadRecord;
}

/** How a lead form writes, and how it finds out what became of a write without an answer. */
interface LeadWrite<Result> extends Pick<
  MobileFormOptions<Result>,
  'amend' | 'onConflict' | 'reusedRequestIsUnknown' | 'submit' | 'verify' | 'verifyCopy'
> {
  /** What the verification found. */
  found: () => Result | undefined;
}

const TEXT_KEYS = ['companyName', 'contactName', 'intention', 'name', 'sourceNote'] as const;

/**
 * Picks the five texts by name, so other parts of the form model, such as the owner or the email,
 * do not slip into a request.
 */
function trimmedTexts(fields: LeadFields): LeadFields {
  const { companyName, contactName, intention, name, sourceNote } = fields;
  return {
    companyName: companyName.trim(),
    contactName: contactName.trim(),
    intention: intention.trim(),
    name: name.trim(),
    sourceNote: sourceNote.trim(),
  };
}

/**
 * The contact values are saved while the form still counts as saving: whoever leaves it then learns
 * what is missing.
 */
export function leadCreation(model: LeadFormModel, selfId: () => string): LeadWrite<LeadCreated> {
  // Set by `verify` alone; `found` and `amend` both read it.
  let created: LeadCreated | undefined;
  let savedContacts = '';

  return {
    amend: {
      fields: [...TEXT_KEYS, 'email', 'mobile', 'purpose'],
      async submit() {
        const id = created?.record.lead.id ?? '';
        // Amending works on the lead that the verification found. It reads the record again so
        // that the update carries the current version.
        const { lead } = await getLeadRecordApi(id);
        const change = { ...trimmedTexts(model), expectedUpdatedAt: lead.updatedAt };
        return withContacts(await updateLeadApi(id, change));
      },
    },
    found: () => created,
    reusedRequestIsUnknown: true,
    async submit({ requestId }) {
      // An unassigned owner and an empty user id both give null.
      const ownerUserId = model.owner === 'unassigned' ? null : selfId() || null;
      // The same `requestId` is later used to ask for the receipt, which is how an unanswered
      // creation is recognised.
      const body = { ...trimmedTexts(model), ownerUserId, requestId };
      return withContacts(await createLeadApi(body));
    },
    async verify({ requestId }): Promise<FormVerifyResult> {
      const receipt = await getLeadReceiptApi(requestId);
      const record = readRequestReceipt(receipt, requestId, ({ lead }) => lead.id);
      if (!record) return 'not-saved';
      // A submit without an answer never reached the contact values, so they are saved here.
      // `saved` speaks of the lead only; how the contacts fared is in `created.contacts`.
      created = await withContacts(record);
      return 'saved';
    },
    verifyCopy: {
      notSaved: '已核对：线索没有建立。已填写的内容仍在，确认后可以重新提交。',
      saved: '已核对：线索已建立。无需重新提交，即将进入该线索。',
      verifying: '正在核对刚才提交的线索是否已建立。',
    },
  };

  async function withContacts(record: LeadRecord): Promise<LeadCreated> {
    return { contacts: await saveContacts(record.lead.id), record };
  }

  /** Never fails: the lead is there, whatever became of its contact values. */
  async function saveContacts(leadId: string): Promise<ContactsOutcome> {
    const [mobile = '', email = '', purpose = ''] = [model.mobile, model.email, model.purpose].map(
      (text) => text.trim(),
    );
    // The line break keeps the two values apart in the comparison. The purpose is not part of it,
    // so changing that alone causes no second write.
    const typed = [mobile, email].join('\n');
    if (!mobile && !email) return { kind: 'none' };
    // Amending with unchanged contact values would otherwise write them again.
    if (typed === savedContacts) return { kind: 'saved' };
    try {
      // The contact values have their own version, which must be read before the update.
      const { updatedAt } = await getLeadContactValuesApi(leadId);
      // A blank value is sent as null, so filling in one of the two does not send an empty text
      // for the other.
      await updateLeadContactValuesApi(leadId, mobile || null, email || null, purpose, updatedAt);
      // Noted only after the write succeeded, so a failed attempt is repeated the next time.
      savedContacts = typed;
      return { kind: 'saved' };
    } catch (error) {
      const { message, situation, traceId } = describeRequestFailure(error, {
        action: 'submit',
        surface: 'mobile-page',
      });
      // An unanswered write is kept apart from a definite failure, because its values may have
      // been stored.
      const kind = situation === 'unknown-outcome' ? 'unknown' : 'failed';
      return { kind, message, typed: { email, mobile, purpose }, ...(traceId && { traceId }) };
    }
  }
}

export function leadChange(model: LeadFormModel, record: LeadRecord | undefined) {
  const id = record?.lead.id ?? '';
  return recordChange<LeadRecord, LeadFields>({
    // Form and stored record are trimmed alike, so surrounding spaces alone do not make them
    // differ.
    fields: () => trimmedTexts(model),
    fieldsOf: (stored) => trimmedTexts(leadFieldsOf(stored)),
    // Overwrites the lead's own texts in the model; contact values and owner choice stay as they
    // were.
    fill: (fresh) => Object.assign(model, leadFieldsOf(fresh)),
    isEditable: ({ actions }) => actions.edit === true,
    read: () => getLeadRecordApi(id),
    record,
    resultOf: (changed) => changed,
    send: (change) => updateLeadApi(id, change),
    versionOf: ({ lead }) => lead.updatedAt,
  });
}
