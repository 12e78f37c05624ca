/*
 * Serves the anonymous side of a campaign: reading it, sending in a sign-up and asking for its
 * receipt. The routes find the campaign by the X-Marketing-Token header, not by an id in the path.
 * Reading and submitting also need it to be open, while a receipt just needs a valid link.
 * Submissions and receipts share one lookup by submission key, which is how a repeated submission
 * gets the ids of the first one back.
 */
import type { PublicSubmissionReceipt } from '../../../src/api/public-submission';
import type {
  PublicCampaign,
  PublicMarketingSubmission,
} from '../../../src/api/sales/public-campaign';
import { GatewayError, forbidden, invalid, notFound } from '../../core/error';
import { textOf } from '../../core/text-of';
import type { Gateway } from '../../core/types';
import { humanVerification } from '../acquisition/human-verification';
import { campaignBook } from './campaign-book';
import type { StoredCampaign } from './campaign-book';

const path = '/crm-acquisition/marketing';
const anyone = { anonymous: true };
/** As the page takes them; whoever calls without it may send anything. */
const longest = { company: 200, email: 254, fullName: 160, mobile: 40, remark: 2000 };
type FieldName = keyof typeof longest;
/**
 * Derived from the limits, so a field added there is read and length-checked without more code;
 * the call of signUp still has to pass it on.
 */
const fieldNames = Object.keys(longest) as FieldName[];

/** What people do with the link of a campaign: read it, sign up, ask whether that arrived. */
export function registerPublicSignUps(gateway: Gateway): void {
  const book = gateway.part(campaignBook);
  const verification = gateway.part(humanVerification);

  function campaignOf({ headers }: Request): StoredCampaign {
    const stored = book.ofToken(headers.get('X-Marketing-Token') ?? '');
    if (!stored) throw forbidden('链接无效。');
    return stored;
  }

  /** One that is still to open, or was paused, has a link that will work again. */
  function openCampaignOf(request: Request): StoredCampaign {
    const stored = campaignOf(request);
    if (book.isOpen(stored)) return stored;
    const [message, reason] = book.hasEnded(stored)
      ? ['活动报名已结束。', 'MARKETING_CAMPAIGN_ENDED']
      : ['活动暂未开放报名。', 'MARKETING_CAMPAIGN_NOT_OPEN'];
    throw new GatewayError(403, { code: 'FORBIDDEN', message, reason });
  }

  // Searches this campaign's sign-ups alone, so a key used for another campaign finds nothing.
  // Without a match it gives undefined: the submission route then goes on, the receipt route
  // answers not found.
  function received({ campaign }: StoredCampaign, key: null | string) {
    const stored = book.ofCampaign(campaign.id).find(({ submissionKey }) => submissionKey === key);
    return stored && { campaignId: campaign.id, submissionId: stored.submission.id };
  }

  gateway.get<never, PublicCampaign>(
    path,
    ({ request }) => {
      const stored = openCampaignOf(request);
      stored.views += 1;
      // Picked one by one because the stored campaign holds more, such as its ownerUserId, than an
      // anonymous reader gets.
      const { address, endAt, id, name, startAt, summary } = stored.campaign;
      return { address, endAt, id, name, startAt, summary };
    },
    anyone,
  );

  gateway.post<PublicMarketingSubmission, PublicSubmissionReceipt>(
    `${path}/submissions`,
    ({ body, request }) => {
      const stored = openCampaignOf(request);
      verification.take(request.headers.get('X-Human-Verification'), stored.publicToken);
      // A retry with the same key ends here with the first receipt, before its fields are looked
      // at, so no second sign-up is stored.
      const known = received(stored, body.idempotencyKey);
      if (known) return known;
      const fields = Object.fromEntries(
        fieldNames.map((name) => [name, textOf(body[name])]),
      ) as Record<FieldName, string>;
      // Faults are collected per field and thrown together further down. The limit itself still
      // passes: a company of 200 characters is accepted, 201 is not.
      const faults = Object.fromEntries(
        fieldNames
          .filter((name) => fields[name].length > longest[name])
          .map((name) => [name, `最多${longest[name]}字`]),
      );
      const { company, email, fullName, mobile, remark } = fields;
      if (!fullName) faults.fullName = '请填写姓名';
      // Separators are dropped for the test alone: "+1 (555) 010-0199" is judged as 15550100199,
      // 11 digits, but stored with its separators.
      if (!/^\d{6,20}$/.test(mobile.replace(/[\s+()-]/g, ''))) {
        faults.mobile = '手机号码格式不正确';
      }
      if (email && !/^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(email)) faults.email = '邮箱格式不正确';
      if (!body.consentGranted) faults.consentGranted = '请勾选同意后再提交';
      if (Object.keys(faults).length > 0) throw invalid(faults);
      const { submission } = book.signUp(stored, {
        company,
        contact: { email, mobile },
        fullName,
        remark,
        submissionKey: body.idempotencyKey,
      });
      return { campaignId: submission.campaignId, submissionId: submission.id };
    },
    anyone,
  );

  gateway.get<never, PublicSubmissionReceipt>(
    `${path}/receipt`,
    ({ request }) => {
      // Also for whoever signed up in the last minute
      const receipt = received(campaignOf(request), request.headers.get('X-Submission-Key'));
      if (!receipt) throw notFound('没有收到这份资料。');
      return receipt;
    },
    anyone,
  );
}
