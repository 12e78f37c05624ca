/*
 * Lets staff list, read, resolve and reveal the sign-ups of a campaign, and lets other services
 * record visitors whose lead or customer is already settled. Resolving first finds or creates the
 * target record, then writes the outcome to the sign-up. Whenever a lead is involved, the campaign
 * is also noted as an origin of that lead. Revealing returns the plain contact and leaves an audit
 * entry.
 */
import type {
  CampaignSubmission,
  CampaignSubmissionPage,
  CampaignSubmissionRecord,
  RevealedCampaignSubmission,
  SubmissionResolution,
  SubmissionResolveBody,
  SubmissionResolveReceipt,
} from '../../../src/api/sales/marketing';
import { sameContent } from '../../../src/shared/same-content';
import { asked } from '../../core/asked';
import { checkedReason } from '../../core/checked-reason';
import { invalid } from '../../core/error';
import { pageOf } from '../../core/paging';
import type { Gateway, GatewayUser } from '../../core/types';
import { customerBook } from '../customers/customer-book';
import { leadBook } from '../leads/lead-book';
import { leadSources } from '../leads/lead-sources';
import { campaignBook } from './campaign-book';
import type { SignUpContent, StoredSignUp } from './campaign-book';

interface RevealAudit {
  at: string;
  purpose: string;
  submissionId: string;
  userId: string;
}

const path = '/crm-api/v1/marketing-submission-records';
const readers = { pages: ['/sales/marketing'] };
const managers = { ...readers, buttons: ['CRM_MARKETING_MANAGE'] };
/**
 * The keys double as the list of accepted actions. Both kinds of link end in the same status; the
 * stored resolution still tells them apart by its action.
 */
const outcomes = {
  CREATE: 'CONVERTED',
  LINK_CUSTOMER: 'LINKED',
  LINK_LEAD: 'LINKED',
  REJECT: 'REJECTED',
} as const;

/** Who saw which sign-up in plain, and what for. */
const signUpRevealAudits = (): RevealAudit[] => [];

export function registerSignUps(gateway: Gateway): void {
  const book = gateway.part(campaignBook);
  const { signUps } = book;
  const audits = gateway.part(signUpRevealAudits);

  gateway.get<never, CampaignSubmissionPage>(
    '/crm-api/v1/marketing-records/:id/submissions',
    ({ params, query, user }) => {
      const { is, names } = asked(query);
      const found = book
        .ofCampaign(book.readable(params.id, user).campaign.id)
        .filter(
          ({ submission }) =>
            is('status', submission.status) && names(submission.fullName, submission.company),
        );
      const page = pageOf(found, query);
      // Converted after paging, so signUpOf runs just for the sign-ups on the requested page.
      return { ...page, items: page.items.map((stored) => book.signUpOf(stored, user)) };
    },
    readers,
  );

  gateway.get<never, CampaignSubmissionRecord>(
    `${path}/:id`,
    ({ params, user }) => book.signUpOf(signUps.readable(params.id, user), user),
    readers,
  );

  gateway.post<SubmissionResolveBody, SubmissionResolveReceipt>(
    `${path}/:id/resolve`,
    ({ body, params, user }) => {
      const stored = signUps.unchanged(params.id, user, 'resolve', body.expectedUpdatedAt);
      const { submission } = stored;
      // The body's type is not enforced at run time. An unknown action would otherwise reach the
      // default of settle and leave the status undefined.
      if (!Object.hasOwn(outcomes, body.action)) throw invalid({ action: '请选择处理方式。' });
      const reason = checkedReason(body.reason);
      // Runs before the sign-up is changed: if the target record is refused, the sign-up keeps its
      // status and can be resolved again.
      const target = settle(gateway, user, stored, body);
      submission.status = outcomes[body.action];
      // A linked customer has no field set here; its id is kept in the resolution alone.
      if (target.leadId) submission.leadId = target.leadId;
      if (body.action === 'REJECT') submission.rejectReason = reason;
      // Has to precede the next line, which takes its processedAt from updatedAt.
      signUps.touch(stored);
      stored.resolution = { action: body.action, processedAt: submission.updatedAt, ...target };
      return { campaignId: submission.campaignId, submissionId: submission.id };
    },
    managers,
  );

  gateway.post<{ purpose: string }, RevealedCampaignSubmission>(
    `${path}/:id/reveal`,
    ({ body, params, user }) => {
      const { contact, remark, submission } = signUps.allowed(params.id, user, 'reveal');
      const { campaignId, company, fullName, id, tenantId } = submission;
      // The purpose is checked before anything is logged or returned, so a refused one yields
      // neither an audit entry nor the plain contact.
      const purpose = checkedReason(body.purpose);
      audits.unshift({ at: gateway.clock.iso(), purpose, submissionId: id, userId: user.id });
      return { ...contact, campaignId, company, fullName, id, remark, tenantId };
    },
    readers,
  );
}

/** Somebody who came to a campaign by a work elsewhere, and whose record was found or made there. */
export function noteVisitor(
  gateway: Gateway,
  campaignId: string,
  visitor: Pick<CampaignSubmission, 'utmMedium' | 'utmSource'> & SignUpContent,
  found: Omit<SubmissionResolution, 'processedAt'> & { action: keyof typeof outcomes },
): void {
  const book = gateway.part(campaignBook);
  const campaign = book.records.get(campaignId);
  const isTheirs = ({ contact }: StoredSignUp) => sameContent(contact, visitor.contact);
  // An unknown campaign is passed over silently, and a contact already signed up to this campaign
  // is not added twice.
  if (!campaign || book.ofCampaign(campaignId).some(isTheirs)) return;
  const stored = book.addSignUp(campaign, visitor);
  const { submission } = stored;
  const { leadId } = found;
  const { utmMedium, utmSource } = visitor;
  // Must come before noteOrigin, which reads the utm values from the submission.
  Object.assign(submission, { leadId, status: outcomes[found.action], utmMedium, utmSource });
  stored.resolution = { ...found, processedAt: submission.createdAt };
  if (leadId) noteOrigin(gateway, stored, leadId);
}

/** The record that the sign-up now belongs to. */
function settle(
  gateway: Gateway,
  user: GatewayUser,
  signUp: StoredSignUp,
  body: SubmissionResolveBody,
): Pick<SubmissionResolution, 'customerId' | 'leadId'> {
  const leads = gateway.part(leadBook);
  switch (body.action) {
    case 'CREATE': {
      // The user must be able to read the campaign. Its owner, not the user who resolves the
      // sign-up, becomes the owner of the new lead.
      const { campaign } = gateway.part(campaignBook).readable(signUp.submission.campaignId, user);
      const { company, fullName } = signUp.submission;
      // Makes one line of the remark for the lead's name: "Need a quote", a line break and "for 5
      // seats" become "Need a quote for 5 seats", cut to "Need a quo". A blank remark leaves
      // nothing, so the name is built from the person's name instead.
      const need = signUp.remark.replaceAll(/\s+/g, ' ').trim();
      const stored = leads.create(
        user,
        {
          companyName: company?.slice(0, 160) ?? '',
          contactName: fullName,
          // The whole of it stays with the sign-up.
          intention: signUp.remark.slice(0, 1000),
          name: need.slice(0, 10) || `${fullName}的空白需求，需要即时跟踪`,
          sourceNote: '',
        },
        { ownerUserId: campaign.ownerUserId, sourceType: 'MARKETING_CAMPAIGN' },
      );
      Object.assign(stored.contactValues, signUp.contact);
      noteOrigin(gateway, signUp, stored.lead.id);
      // Comes last, when the contact values and the origin are already in place.
      leads.announce(stored, user);
      return { leadId: stored.lead.id };
    }
    // Needs the edit right on the customer. No origin is noted, as origins are kept by lead id.
    case 'LINK_CUSTOMER': {
      return { customerId: gateway.part(customerBook).allowed(body.customerId, user, 'edit').id };
    }
    case 'LINK_LEAD': {
      const { id } = leads.allowed(body.leadId, user, 'edit').lead;
      noteOrigin(gateway, signUp, id);
      return { leadId: id };
    }
    // Reached by REJECT, which ties the sign-up to no record; unknown actions were refused
    // earlier.
    default: {
      return {};
    }
  }
}

/** Shows in the lead which sign-up it came from, also when it was there before. */
function noteOrigin(gateway: Gateway, { submission }: StoredSignUp, leadId: string) {
  const { campaignId, id: submissionId, utmMedium, utmSource } = submission;
  const stored = gateway.part(campaignBook).records.get(campaignId);
  // Without its campaign there is no name or channel to show, so the lead simply gets no origin.
  if (!stored) return;
  const { channel, name: campaignName } = stored.campaign;
  const { marketing } = gateway.part(leadSources);
  // Newest first, with earlier origins kept: a lead linked from two sign-ups has two entries.
  marketing.set(leadId, [
    {
      ...{ campaignId, campaignName, channel, leadId, submissionId },
      utmMedium: utmMedium ?? '',
      utmSource: utmSource ?? '',
    },
    ...(marketing.get(leadId) ?? []),
  ]);
}
