import type { MediaAccount } from './accounts';
import type { ContentAsset, SourceMaterial, TopicBrief } from './content';
import type { DictOption } from './dict-options';
import type {
  AdCampaignBinding,
  CohortRetrospective,
  CommentLeadCapture,
  DistributionPlan,
  OcpaConversionPostback,
  ViralBoostProposal,
} from './distribution';
import { getFromMedia } from './media-request';
import type { VisualPassport } from './passports';
import type { DocumentarySkill, VideoEngineConfig } from './video-engine';

export interface NewMediaPermissions {
  canApprovePublish: boolean;
  canRevealSecrets: boolean;
  canWrite: boolean;
}

export interface MediaPlatformEntry {
  /** `AD` for advertising; every other one takes content. */
  category: string;
  code: string;
  freeCreatorPortalUrl?: null | string;
  freeOpeningGuide?: null | string;
  name: string;
  officialPortalUrl: string;
  primaryBindingRule: string;
}

export interface ProductLine {
  code: string;
  defaultAudience?: null | string;
  name: string;
}

/** A mobile number or e-mail address that accounts were registered with */
export interface ContactResource {
  boundAccountCount: number;
  id: string;
  maskedValue: string;
  resourceType: 'EMAIL' | 'MOBILE';
  status: string;
}

interface RoiSummary {
  activeAccountsCount: number;
  healthWarningsCount: number;
  pendingAssetApprovalsCount: number;
  pendingBudgetApprovalsCount: number;
  /** In yuan */
  totalSpent: string;
}

/** From visit to deal, of the last days. The service words the rates. */
export interface CohortFunnel {
  attendanceRateText: string;
  attendedDemosCount: number;
  bookingRateText: string;
  bookingsCount: number;
  closedDealsCount: number;
  closeRateText: string;
  knownCostYuan: string;
  landingConversionRateText: string;
  missingCostHint: string;
  totalManualReviewMinutes: number;
  unitValidLeadCostText: string;
  validLeads: number;
  validVisits: number;
  windowDays: number;
}

/** Something that waits for the user */
export interface UnifiedTodo {
  assigneeName?: null | string;
  category: string;
  categoryLabel: string;
  dueHint: string;
  id: string;
  summary: string;
  targetRecordId: string;
  /** `content` for a content package */
  targetTab: string;
  title: string;
}

/** Everything that the workbench shows, read as a whole */
export interface NewMediaWorkspace {
  adCampaignBindings?: AdCampaignBinding[];
  cohortFunnels?: CohortFunnel[];
  commentLeadCaptures?: CommentLeadCapture[];
  companyName?: string;
  contactResources?: ContactResource[];
  contentAssets: ContentAsset[];
  controlledManifestVersion?: string;
  dictOptions?: DictOption[];
  distributionPlans: DistributionPlan[];
  documentarySkill?: DocumentarySkill | null;
  /** Its packages can go to the column of the official website. */
  flagshipTenant?: boolean;
  ocpaConversionPostbacks?: OcpaConversionPostback[];
  permissions: NewMediaPermissions;
  platformAccounts: MediaAccount[];
  platformCatalog?: MediaPlatformEntry[];
  productLines: ProductLine[];
  retrospectives?: CohortRetrospective[];
  roiSummary: RoiSummary;
  sourceMaterials?: SourceMaterial[];
  topicBriefs?: TopicBrief[];
  unifiedTodos?: UnifiedTodo[];
  videoEngineConfig?: null | VideoEngineConfig;
  viralBoostProposals?: ViralBoostProposal[];
  visualPassports?: VisualPassport[];
}

/** No cache on the way answers it. */
export function getNewMediaWorkspaceApi(): Promise<NewMediaWorkspace> {
  return getFromMedia('workspace', {
    headers: { 'Cache-Control': 'no-cache' },
    params: { _t: Date.now() },
  });
}
