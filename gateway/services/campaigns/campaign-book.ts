import type { Campaign, CampaignSubmission } from '../../../src/api/sales/marketing';
import { maskValue } from '../../core/mask';
import type { Gateway } from '../../core/types';
import { randomToken } from '../../core/random-token';
import { seedCampaigns, seedSignUps } from './campaign-seed';

export interface StoredCampaign {
  campaign: Campaign;
  /** Leads to the sign-up page; told once, to whoever created or rotated it. */
  publicToken: string;
}

export interface StoredSignUp {
  /** In plain, unlike those of the submission. */
  contact: { email: string; mobile: string };
  remark: string;
  submission: CampaignSubmission;
  /** Names the visitor's try, so that its repetition is known. */
  submissionKey: string;
}

export type SignUpContent = Pick<StoredSignUp, 'contact' | 'remark' | 'submissionKey'> &
  Pick<CampaignSubmission, 'company' | 'fullName'>;

/** All campaigns of all tenants, and the people who signed up for them. */
export function campaignBook(gateway: Gateway) {
  const campaigns = new Map(
    seedCampaigns(gateway).map((stored) => [stored.campaign.id, stored] as const),
  );
  const signUps = new Map(
    seedSignUps(gateway).map((stored) => [stored.submission.id, stored] as const),
  );

  /** Whether people can sign up right now. */
  function isOpen({ campaign: { endAt, startAt, status } }: StoredCampaign): boolean {
    const now = gateway.clock.now();
    return status === 'ACTIVE' && Date.parse(startAt) <= now && now < Date.parse(endAt);
  }

  /** The old link ends at once. */
  function rotateToken(stored: StoredCampaign): string {
    stored.publicToken = randomToken();
    return stored.publicToken;
  }

  function signUp({ campaign }: StoredCampaign, content: SignUpContent): StoredSignUp {
    const { company, contact, fullName, remark, submissionKey } = content;
    const now = gateway.clock.iso();
    const stored: StoredSignUp = {
      contact,
      remark,
      submission: {
        campaignId: campaign.id,
        company,
        consentAt: now,
        createdAt: now,
        email: contact.email && maskValue(contact.email),
        fullName,
        id: crypto.randomUUID(),
        mobile: maskValue(contact.mobile),
        status: 'PENDING',
        tenantId: campaign.tenantId,
        updatedAt: now,
      },
      submissionKey,
    };
    signUps.set(stored.submission.id, stored);
    return stored;
  }

  return {
    campaigns,
    isOpen,
    /** Newest first. */
    ofCampaign: (campaignId: string) =>
      [...signUps.values()]
        .filter(({ submission }) => submission.campaignId === campaignId)
        .sort((a, b) => b.submission.createdAt.localeCompare(a.submission.createdAt)),
    ofTenant: (tenantId: string) =>
      [...campaigns.values()].filter(({ campaign }) => campaign.tenantId === tenantId),
    ofToken: (token: string) =>
      [...campaigns.values()].find(({ publicToken }) => token !== '' && publicToken === token),
    rotateToken,
    signUp,
    signUps,
  };
}
