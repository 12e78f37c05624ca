/*
 * Lets staff list, open, settle and reveal inbound submissions. Settling either creates a lead,
 * links the submission to an existing lead or customer, or rejects it, and the outcome is written
 * to the submission only once that has worked. Answers carry masked contact data; the plain values
 * leave through the reveal route alone, which records user and purpose first.
 */
import type {
  AcquisitionPage,
  InboundResolveBody,
  InboundSubmission,
  InboundSubmissionReveal,
} from '../../../src/api/sales/acquisition-records';
import { asked } from '../../core/asked';
import { checkedReason } from '../../core/checked-reason';
import { invalid } from '../../core/error';
import { pageOf } from '../../core/paging';
import type { Gateway, GatewayUser } from '../../core/types';
import { customerBook } from '../customers/customer-book';
import { leadBook } from '../leads/lead-book';
import { intakeFieldNames } from './intake-fields';
import { createIntakeLead, noteOrigin } from './new-lead';
import type { StoredSubmission } from './submission-book';
import { submissionBook } from './submission-book';

/**
 * The entry names the submission and the user but repeats none of the revealed values.
 */
interface RevealAudit {
  at: string;
  purpose: string;
  submissionId: string;
  userId: string;
}

const path = '/crm-api/v1/inbound-submissions';
const readers = { pages: ['/sales/inbound'] };

/** Who saw which submission in plain, and what for. */
const inboundRevealAudits = (): RevealAudit[] => [];

export function registerInboundSubmissions(gateway: Gateway): void {
  const book = gateway.part(submissionBook);
  const audits = gateway.part(inboundRevealAudits);

  gateway.get<never, AcquisitionPage<InboundSubmission>>(
    path,
    ({ query, tenantId, user }) => {
      const { is, names } = asked(query);
      // A submission must pass the read check as well as the filters of the query, so the total
      // counts only what this user may see.
      const found = book
        .ofTenant(tenantId)
        .filter(
          (stored) =>
            book.accessOf(stored, user).canRead &&
            is('status', stored.submission.status) &&
            is('sourceId', stored.sourceId) &&
            names(stored.submission.name, stored.submission.companyName),
        )
        .sort((a, b) => b.submission.createdAt.localeCompare(a.submission.createdAt));
      const page = pageOf(found, query);
      return {
        ...page,
        canCreate: false,
        items: page.items.map((stored) => book.recordOf(stored, user)),
      };
    },
    readers,
  );

  gateway.get<never, InboundSubmission>(
    `${path}/:id`,
    ({ params, user }) => book.recordOf(book.readable(params.id, user), user),
    readers,
  );

  gateway.post<InboundResolveBody, InboundSubmission>(
    `${path}/:id/resolve`,
    ({ body, params, user }) => {
      // The resolve action is granted only while the submission is pending, so one that is already
      // settled cannot be settled again.
      const stored = book.unchanged(params.id, user, 'resolve', body.expectedUpdatedAt);
      // Checked before settle, so that a refused reason does not leave a new lead behind.
      const reason = checkedReason(body.reason);
      // Whatever settle refuses, it refuses by throwing, and the submission then stays pending and
      // can be tried again.
      const leadId = settle(gateway, stored, user, body);
      // Both kinds of link end in the same status; the action tells them apart. The leadId is null
      // after a rejection or a link to a customer.
      Object.assign(stored.submission, {
        action: body.action,
        leadId,
        reason,
        status: {
          CREATE: 'CREATED',
          LINK_CUSTOMER: 'LINKED',
          LINK_LEAD: 'LINKED',
          REJECT: 'REJECTED',
        }[body.action],
      });
      book.touch(stored);
      return book.recordOf(stored, user);
    },
    { ...readers, buttons: ['CRM_INBOUND_MANAGE'] },
  );

  gateway.post<{ purpose: string }, InboundSubmissionReveal>(
    `${path}/:id/reveal`,
    ({ body, params, user }) => {
      const stored = book.allowed(params.id, user, 'reveal');
      // The purpose passes the same check as a reason, and without a valid one nothing is recorded
      // or revealed.
      const purpose = checkedReason(body.purpose);
      // Recorded before the answer is built, newest first.
      audits.unshift({
        at: gateway.clock.iso(),
        purpose,
        submissionId: stored.submission.id,
        userId: user.id,
      });
      const { fields } = stored;
      // Empty fields are dropped, so a submission without an email has no email key in the answer.
      // The intention is left out here because it is added below under the name remark, even when
      // empty.
      const filled = intakeFieldNames
        .filter((name) => name !== 'intention' && fields[name])
        .map((name) => [name, fields[name]]);
      return {
        consentReference: stored.consentReference,
        consentVersion: stored.consentVersion,
        fields: Object.fromEntries([...filled, ['remark', fields.intention]]),
      };
    },
    readers,
  );
}

/** Makes the lead, or ties the submission to a record that the user may change. Answers the lead. */
function settle(
  gateway: Gateway,
  { fields, sourceId, submission }: StoredSubmission,
  user: GatewayUser,
  body: InboundResolveBody,
): null | string {
  // Describes where the lead came from. receivedAt is the arrival of the submission, not the
  // moment of settling.
  const origin = {
    formCode: submission.formCode,
    receivedAt: submission.createdAt,
    sourceId,
    sourceName: submission.sourceName,
    submissionId: submission.id,
  };
  switch (body.action) {
    case 'CREATE': {
      // The lead goes to the owner of the submission, who need not be the user settling it.
      const { ownerUserId } = submission;
      const sourceType = 'INBOUND_SUBMISSION';
      const made = { ...fields, origin, ownerUserId, sourceType } as const;
      const stored = createIntakeLead(gateway, user, made);
      gateway.part(leadBook).announce(stored, user);
      return stored.lead.id;
    }
    case 'LINK_CUSTOMER': {
      // Called only for its check: it has to throw if the user may not edit this customer. No lead
      // is involved, hence null.
      gateway.part(customerBook).allowed(body.customerId, user, 'edit');
      return null;
    }
    case 'LINK_LEAD': {
      // The right to edit the lead is checked before its origin is noted, so a refusal leaves the
      // lead unchanged.
      const { lead } = gateway.part(leadBook).allowed(body.leadId, user, 'edit');
      noteOrigin(gateway, lead.id, origin);
      return lead.id;
    }
    case 'REJECT': {
      return null;
    }
    // The body comes from outside, so an action unknown to the types can still arrive. Throwing
    // here keeps it from reaching the status table in the resolve route.
    default: {
      throw invalid({ action: '请选择处理方式。' });
    }
  }
}
