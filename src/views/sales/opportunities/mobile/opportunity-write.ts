/*
 * Gives the mobile opportunity forms their ways to write: creating one, turning a follow-up into
 * one, and changing one. When a creation or conversion ends without a clear answer, verify asks
 * the service what became of it, and found then gives the id. A creation is checked by the receipt
 * of its request id, a conversion by the follow-up. Both keep what they learn in variables of the
 * call, so each form needs an instance of its own.
 */
import { businessReasonOf } from '@/api/failures/request-failure';
import {
  convertFollowUpToOpportunityApi,
  createOpportunityApi,
  getOpportunityFromFollowUpApi,
  getOpportunityReceiptApi,
  getOpportunityRecordApi,
  updateOpportunityApi,
  type FollowUpOpportunityCheck,
  type Opportunity,
  type OpportunityFields,
  type OpportunityRecord,
} from '@/api/sales/opportunity-records';
import {
  definiteFailureStatus,
  readRequestReceipt,
  RequestReceiptMismatch,
} from '@/api/failures/write-outcome';
import type { FormVerifyResult, MobileFormOptions } from '@/components/mobile/form';
import { recordChange } from '@/records/mobile/detail/record-change';
import { sameDecimal } from '@/shared/display-format';
import { sameContent } from '@/shared/same-content';

import { formOfOpportunity, opportunityFieldsOf, type OpportunityForm } from '../opportunity-form';

/** How an opportunity form writes, and how it finds out what became of a write without an answer. */
interface OpportunityWrite extends Pick<
  MobileFormOptions<string>,
  'amend' | 'reusedRequestIsUnknown' | 'submit' | 'unknownOnUnavailable' | 'verify' | 'verifyCopy'
> {
  /** Whether an earlier try was saved after all. */
  arrived?: () => Promise<boolean>;
  /** The id of the opportunity as the verification found it. */
  found: () => string | undefined;
}

/**
 * Conversion shows these texts too, so they have to fit both ways of arriving at an opportunity.
 */
const createdCopy = {
  notSaved: '已核对：商机没有建立。已填写的内容仍在，确认后可以重新提交。',
  saved: '已核对：商机已建立。无需重新提交，即将进入该商机。',
  verifying: '正在核对刚才提交的商机是否已建立。',
};

export function opportunityCreation(
  model: OpportunityForm,
  ownerUserId: () => string,
): OpportunityWrite {
  /** The customers to whom the request went */
  let sentTo: { customerIds: string[]; requestId: string } | undefined;
  // Set only by verify. submit returns its id without storing it, so found and amend rely on an
  // earlier check that ended in saved.
  let created: Opportunity | undefined;

  return {
    // Before the first submit there is no request to ask about, so this is false without a call.
    arrived: async () => sentTo !== undefined && (await verify(sentTo)) === 'saved',
    amend: {
      fields: ['name', 'primaryContactId', 'expectedAmount', 'currency', 'expectedCloseDate'],
      // Changes the opportunity that verify found instead of creating a second one. The record is
      // read first because the update has to carry its current updatedAt.
      async submit() {
        const id = created?.id ?? '';
        const { opportunity } = await getOpportunityRecordApi(id);
        const change = { ...opportunityFieldsOf(model), expectedUpdatedAt: opportunity.updatedAt };
        await updateOpportunityApi(id, change);
        return id;
      },
    },
    found: () => created?.id,
    reusedRequestIsUnknown: true,
    async submit({ requestId }) {
      const { customerId } = model;
      // A retry under the same request id may carry another customer, and any of the tries may be
      // the one that was saved. Customer A and then B under r1 give [A, B]; a new id r2 starts
      // again with its own customer alone.
      const earlier = sentTo?.requestId === requestId ? sentTo.customerIds : [];
      // Noted before the request goes out, so that verify knows the customers even if no answer
      // arrives.
      sentTo = { customerIds: [...earlier, customerId], requestId };
      const body = { ...opportunityFieldsOf(model), customerId, ownerUserId: ownerUserId() };
      const answer = await createOpportunityApi({ ...body, requestId });
      // An answer without an id, or for a customer other than the one just sent, is not taken as
      // success.
      if (!answer.id || answer.customerId !== customerId) throw new Error('新商机未获确认');
      return answer.id;
    },
    verify,
    verifyCopy: createdCopy,
  };

  async function verify({ requestId }: { requestId: string }): Promise<FormVerifyResult> {
    const receipt = await getOpportunityReceiptApi(requestId).catch((error: unknown) => {
      // Reported in the same way as a receipt for a foreign customer below; other errors pass
      // through unchanged.
      if (businessReasonOf(error) === 'POOL_REQUEST_REUSED') throw new RequestReceiptMismatch();
      throw error;
    });
    const found = readRequestReceipt(receipt, requestId, ({ id }) => id);
    if (!found) return 'not-saved';
    // The receipt must name a customer sent from this form. If nothing was sent, the optional
    // chain gives undefined and the receipt is refused as well.
    if (!sentTo?.customerIds.includes(found.customerId)) throw new RequestReceiptMismatch();
    created = found;
    return 'saved';
  }
}

/** A conversion has no request id: the follow-up itself tells whether it became an opportunity. */
export function followUpConversion(
  model: OpportunityForm,
  options: {
    followUpId: string;
    /**
     * Gives the id of an existing opportunity to link, or an empty string to create a new one.
     */
    linkTo: () => string;
    /** A colleague turned the follow-up into an opportunity meanwhile. */
    onTaken: (check: FollowUpOpportunityCheck) => void;
  },
): OpportunityWrite {
  const { followUpId, linkTo, onTaken } = options;
  let found: string | undefined;
  const check = () => getOpportunityFromFollowUpApi(followUpId, model.customerId);

  return {
    found: () => found,
    async submit() {
      const decision = { confirmed: true, customerId: model.customerId };
      // When linking, only the id of the existing opportunity is sent, and the fields of the form
      // stay behind.
      const target = linkTo() ? { existingOpportunityId: linkTo() } : opportunityFieldsOf(model);
      try {
        const { id } = await convertFollowUpToOpportunityApi(followUpId, {
          ...decision,
          ...target,
        });
        if (!id) throw new Error('商机未获确认');
        return id;
      } catch (error) {
        // A 409 leads to another look at the follow-up, which is handed to onTaken. If that look
        // fails it is ignored, and the form gets the first error either way.
        if (definiteFailureStatus(error) === 409) await check().then(onTaken, () => undefined);
        throw error;
      }
    },
    unknownOnUnavailable: true,
    async verify(): Promise<FormVerifyResult> {
      // Overwrites the earlier result, so a check that finds nothing also clears an id found
      // before.
      found = (await check()).existing?.id;
      return found ? 'saved' : 'not-saved';
    },
    verifyCopy: createdCopy,
  };
}

export function opportunityChange(model: OpportunityForm, record: OpportunityRecord | undefined) {
  const id = record?.opportunity.id ?? '';
  // The model is compared, filled and sent through the same pair of mappings, so a stored record
  // and the form are set side by side in one shape.
  return recordChange<OpportunityRecord, OpportunityFields, string>({
    fields: () => opportunityFieldsOf(model),
    fieldsOf: (stored) => opportunityFieldsOf(formOfOpportunity(stored)),
    fill: (fresh) => Object.assign(model, formOfOpportunity(fresh)),
    isEditable: ({ canEdit }) => canEdit,
    read: () => getOpportunityRecordApi(id),
    record,
    resultOf: () => id,
    // The amount is taken out of both sides and compared by sameDecimal, the other fields by
    // sameContent; both must agree.
    same: ({ expectedAmount, ...stored }, { expectedAmount: amount, ...sent }) =>
      sameContent(stored, sent) && sameDecimal(expectedAmount, amount),
    async send(change) {
      await updateOpportunityApi(id, change);
      return id;
    },
    versionOf: ({ opportunity }) => opportunity.updatedAt,
  });
}
