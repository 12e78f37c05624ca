import type {
  Campaign,
  CampaignHistoryAction,
  CampaignHistoryEntry,
  CampaignRecord,
  CampaignSubmission,
  CampaignSubmissionRecord,
  SubmissionResolution,
} from '../../../src/api/sales/marketing';
import { isCampaignOver } from '../../../src/api/sales/marketing-rules';
import { maskValue } from '../../core/mask';
import { randomToken } from '../../core/random-token';
import { answerableFor, holdsButton, isAdministrator } from '../../core/rights';
import { shelf } from '../../core/shelf';
import type { Gateway, GatewayUser } from '../../core/types';
import { customerBook } from '../customers/customer-book';
import { notificationBook } from '../notifications';
import { seedCampaigns, seedSignUps } from './campaign-seed';

export interface StoredCampaign {
  campaign: Campaign;
  /** Newest first. */
  history: CampaignHistoryEntry[];
  /** Leads to the sign-up page; told once, to whoever created or rotated it. */
  publicToken: string;
  tenantId: string;
  /** How often the sign-up page was opened */
  views: number;
}

export interface StoredSignUp {
  /** In plain, unlike those of the submission. */
  contact: { email: string; mobile: string };
  remark: string;
  resolution?: SubmissionResolution;
  submission: CampaignSubmission;
  /** Names the visitor's try, so that its repetition is known. */
  submissionKey: string;
  tenantId: string;
}

export type SignUpContent = Pick<StoredSignUp, 'contact' | 'remark' | 'submissionKey'> &
  Pick<CampaignSubmission, 'company' | 'fullName'>;

const hour = 60 * 60 * 1000;

/** All campaigns of all tenants, and the people who signed up for them. */
export function campaignBook(gateway: Gateway) {
  // Everybody with the page sees all campaigns of the tenant.
  const everybody = () => true;
  const campaigns = shelf<StoredCampaign, Exclude<keyof CampaignRecord, 'campaign'>>(gateway, {
    actionsOf,
    canRead: everybody,
    recordOf: ({ campaign }) => campaign,
    refusal: '当前活动不能执行此操作。',
    seeds: seedCampaigns(gateway),
  });
  const signUps = shelf<StoredSignUp, 'resolve' | 'reveal'>(gateway, {
    actionsOf: signUpActions,
    canRead: everybody,
    recordOf: ({ submission }) => submission,
    refusal: '当前账号不能处理该留资。',
    seeds: seedSignUps(gateway),
  });
  // One whose time is over is not said to be running.
  gateway.every(hour, () => {
    for (const stored of campaigns.records.values()) {
      const { status } = stored.campaign;
      if (status === 'DRAFT' || status === 'ENDED' || !hasEnded(stored)) continue;
      stored.campaign.status = 'ENDED';
      note(stored, { id: 'SYSTEM' }, 'ENDED', '到达计划的结束时间');
    }
  });
  const tiedTo = (customerId: string) =>
    [...signUps.records.values()].flatMap(({ resolution }) =>
      resolution?.customerId === customerId ? resolution : [],
    );
  gateway.part(customerBook).belongings.push({
    count: (customerId) => tiedTo(customerId).length,
    kind: 'campaignSubmissions',
    move(from, to) {
      for (const resolution of tiedTo(from)) resolution.customerId = to;
    },
  });

  function actionsOf({ campaign }: StoredCampaign, user: GatewayUser) {
    const { ownerUserId, status } = campaign;
    const manages =
      holdsButton(user, 'CRM_MARKETING_MANAGE') &&
      (isAdministrator(user) || ownerUserId === user.id);
    return {
      activate: manages && status === 'DRAFT',
      edit: manages && status === 'DRAFT',
      end: manages && (status === 'ACTIVE' || status === 'PAUSED'),
      pause: manages && status === 'ACTIVE',
      resume: manages && status === 'PAUSED' && !isCampaignOver(campaign, gateway.clock.now()),
      rotateToken: manages && status !== 'ENDED',
    };
  }

  function signUpActions({ submission }: StoredSignUp, user: GatewayUser) {
    return {
      resolve: submission.status === 'PENDING' && holdsButton(user, 'CRM_MARKETING_MANAGE'),
      reveal: user.pages['/sales/leads']?.includes('CRM_SENSITIVE_READ') ?? false,
    };
  }

  const hasEnded = ({ campaign }: StoredCampaign) =>
    campaign.status === 'ENDED' || isCampaignOver(campaign, gateway.clock.now());

  /** Whether people can sign up right now. */
  function isOpen(stored: StoredCampaign): boolean {
    const { startAt, status } = stored.campaign;
    return status === 'ACTIVE' && Date.parse(startAt) <= gateway.clock.now() && !hasEnded(stored);
  }

  /** A draft: nobody can sign up for it yet. */
  function create(
    user: GatewayUser,
    fields: Omit<Campaign, 'createdAt' | 'id' | 'status' | 'tenantId' | 'updatedAt'>,
  ): StoredCampaign {
    const now = gateway.clock.iso();
    const tenantId = user.tenantId ?? '';
    const own = { createdAt: now, id: crypto.randomUUID(), tenantId, updatedAt: now };
    const stored = campaigns.add({
      campaign: { ...fields, ...own, status: 'DRAFT' },
      history: [],
      publicToken: randomToken(),
      tenantId,
      views: 0,
    });
    note(stored, user, 'CREATED');
    return stored;
  }

  /** The old link ends at once. */
  function rotateToken(stored: StoredCampaign): string {
    stored.publicToken = randomToken();
    return stored.publicToken;
  }

  /** Moves the version on, and keeps who did what for which reason. */
  function note(
    stored: StoredCampaign,
    { id: changedByUserId }: Pick<GatewayUser, 'id'>,
    action: CampaignHistoryAction,
    reason = '',
  ) {
    campaigns.touch(stored);
    stored.history.unshift({
      action,
      changedAt: stored.campaign.updatedAt,
      changedByUserId,
      id: crypto.randomUUID(),
      reason,
    });
  }

  /** Somebody has to look through it. */
  function signUp(stored: StoredCampaign, content: SignUpContent): StoredSignUp {
    const { campaign, tenantId } = stored;
    const added = addSignUp(stored, content);
    const { fullName, id } = added.submission;
    const concerned = answerableFor(gateway, campaign.ownerUserId, tenantId);
    gateway.part(notificationBook).tell('', concerned, {
      category: 'TASK',
      targetPath: `/sales/marketing-submissions?campaignId=${campaign.id}&submissionId=${id}`,
      title: `收到新的活动留资：${fullName}`,
    });
    return added;
  }

  function addSignUp({ campaign, tenantId }: StoredCampaign, content: SignUpContent): StoredSignUp {
    const { company, contact, fullName, remark, submissionKey } = content;
    const now = gateway.clock.iso();
    return signUps.add({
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
        mobile: contact.mobile && maskValue(contact.mobile),
        status: 'PENDING',
        tenantId,
        updatedAt: now,
      },
      submissionKey,
      tenantId,
    });
  }

  return {
    ...campaigns,
    addSignUp,
    create,
    hasEnded,
    isOpen,
    note,
    /** Newest first. */
    ofCampaign: (campaignId: string) =>
      [...signUps.records.values()]
        .filter(({ submission }) => submission.campaignId === campaignId)
        .sort((a, b) => b.submission.createdAt.localeCompare(a.submission.createdAt)),
    ofToken: (token: string) =>
      [...campaigns.records.values()].find(
        ({ publicToken }) => token !== '' && publicToken === token,
      ),
    recordOf: (stored: StoredCampaign, user: GatewayUser): CampaignRecord => ({
      ...actionsOf(stored, user),
      campaign: stored.campaign,
    }),
    rotateToken,
    signUp,
    signUpOf(stored: StoredSignUp, user: GatewayUser): CampaignSubmissionRecord {
      const { resolution, submission } = stored;
      const { resolve, reveal } = signUpActions(stored, user);
      return { canResolve: resolve, canReveal: reveal, resolution, submission };
    },
    signUps,
  };
}
