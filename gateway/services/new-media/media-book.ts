import type { MediaAccount } from '../../../src/api/agent/new-media/accounts';
import type {
  ContentAsset,
  SourceMaterial,
  TopicBrief,
} from '../../../src/api/agent/new-media/content';
import type { DictOption } from '../../../src/api/agent/new-media/dict-options';
import type {
  AdCampaignBinding,
  CohortRetrospective,
  CommentLeadCapture,
  DistributionPlan,
  OcpaConversionPostback,
  ViralBoostProposal,
} from '../../../src/api/agent/new-media/distribution';
import type { CharacterAvatar, VisualPassport } from '../../../src/api/agent/new-media/passports';
import type {
  DocumentarySkill,
  VideoEngineConfig,
  VideoVendor,
} from '../../../src/api/agent/new-media/video-engine';
import type {
  ContactResource,
  MediaPlatformEntry,
  ProductLine,
} from '../../../src/api/agent/new-media/workspace';
import { shanghaiToday } from '../../../src/shared/date-range';
import { invalid, notFound } from '../../core/error';
import { tenants } from '../../core/people';
import type { Gateway } from '../../core/types';
import { seedAccounts, seedContacts } from './seed/account-seed';
import { seedContent } from './seed/content-seed';
import { seedDistribution } from './seed/distribution-seed';
import { mediaPlatforms, productLinesOf } from './seed/media-catalogue';
import { seedMaterials } from './seed/material-seed';
import { builtInPassports } from './seed/passport-seed';
import { seedEngine, seedOptions, seedSkill } from './seed/tenant-settings-seed';

export interface StoredPlatform extends MediaPlatformEntry {
  /** The platform itself lets people authorise others. */
  authorises: boolean;
}

export type StoredContact = Pick<ContactResource, 'id' | 'resourceType' | 'status'> & {
  value: string;
};

/** Without what is worked out at each read: names, masked values and most reminders. */
export interface StoredAccount extends Omit<
  MediaAccount,
  | 'boundEmailMasked'
  | 'boundMobileMasked'
  | 'configuredSecretPurposes'
  | 'healthWarnings'
  | 'officialOAuthSupported'
  | 'platformName'
  | 'postsTodayCount'
  | 'productLineName'
> {
  /** What the platform reminds of */
  notices: string[];
  /** How many went out without a plan, by their day */
  posts: Partial<Record<string, number>>;
  /** What the account signs in with; the interface credentials by their purpose */
  secrets: { interfaces: Record<string, string>; login: string };
}

/** What became of a published work since the last receipt */
interface PlanReceipt {
  at: number;
  closedDeals: number;
  demos: number;
  visits: number;
}

/** Its counts are those of its receipts, leads and spending. */
export interface StoredPlan extends Omit<
  DistributionPlan,
  | 'accountName'
  | 'assetTitle'
  | 'attendedDemosCount'
  | 'bookingsCount'
  | 'closedDealsCount'
  | 'leadsCount'
  | 'platformCode'
  | 'platformName'
  | 'spentAmount'
  | 'validLeadsCount'
  | 'validVisitsCount'
> {
  /** Interactions by views, as the platform last told it */
  engagementPct?: number;
  /** The day on which it went out, as far as somebody has told */
  publishedOn?: string;
  receipts: PlanReceipt[];
  /** In yuan */
  spending: { amount: string; at: number }[];
}

/** The account and the platform are those of its plan. */
export interface StoredMediaLead extends Omit<
  CommentLeadCapture,
  'accountId' | 'accountName' | 'maskedContact' | 'platformName'
> {
  at: number;
  /** The mobile number or e-mail address in the clear */
  contact: string;
}

export interface StoredPassport extends Omit<
  VisualPassport,
  'characterAvatars' | 'hasReferenceImage'
> {
  avatars: (CharacterAvatar & { picture: Uint8Array<ArrayBuffer> })[];
  referenceImage?: Uint8Array<ArrayBuffer>;
}

/** All that one tenant has in the workbench */
export interface MediaDesk {
  accounts: StoredAccount[];
  /** Offered no more, but still in the packages that were made of them */
  archivedMaterials: SourceMaterial[];
  assets: ContentAsset[];
  /** Authorisations that people are about to give, by their `state` */
  authorisations: Map<string, { accountId: string; code: string; redirectUri: string }>;
  bindings: Omit<AdCampaignBinding, 'accountId'>[];
  briefs: TopicBrief[];
  companyName: string;
  contacts: StoredContact[];
  engine?: Omit<VideoEngineConfig, `${VideoVendor}Key${string}`>;
  /** It runs the product's own website, whose column takes packages. */
  flagship: boolean;
  /** Plans that somebody publishes by hand, by the tokens of their tickets */
  handoffs: Map<string, string>;
  leads: StoredMediaLead[];
  /** The files of the materials, by their ids */
  materialFiles: Map<string, Uint8Array<ArrayBuffer>>;
  materials: SourceMaterial[];
  options: DictOption[];
  passports: StoredPassport[];
  plans: StoredPlan[];
  platforms: readonly StoredPlatform[];
  postbacks: Omit<OcpaConversionPostback, 'accountId'>[];
  productLines: readonly ProductLine[];
  proposals: (Omit<ViralBoostProposal, 'assetTitle'> & { assetId: string })[];
  retrospectives: CohortRetrospective[];
  /** Who looked at credentials, when and why */
  reveals: { accountId: string; at: string; reason: string; userId: string }[];
  skill?: DocumentarySkill;
  /** What is said in the videos that were made of their packages' scenes */
  spoken: Map<string, string>;
  tenantId: string;
  today: () => string;
  /** The tenant's own keys of the vendors of video models */
  videoKeys: Partial<Record<VideoVendor, string>>;
  /** The finished video of each package that has one, as MP4 */
  videos: Map<string, Uint8Array<ArrayBuffer>>;
}

/** What every tenant has in the new-media workbench; each read is worked out from here. */
export function mediaBook(gateway: Gateway) {
  const desks = new Map(
    tenants.map(({ id, name }, index) => [id as string, openDesk(gateway, id, name, index === 0)]),
  );

  function deskOf(tenantId: string): MediaDesk {
    const desk = desks.get(tenantId);
    if (!desk) throw notFound();
    return desk;
  }

  return { deskOf };
}

/** The first tenant has worked with it for a while, the others begin. */
function openDesk(gateway: Gateway, tenantId: string, name: string, used: boolean): MediaDesk {
  const productLines = productLinesOf(used);
  const desk: MediaDesk = {
    accounts: [],
    archivedMaterials: [],
    assets: [],
    authorisations: new Map(),
    bindings: [],
    briefs: [],
    companyName: name,
    contacts: [],
    flagship: used,
    handoffs: new Map(),
    leads: [],
    materialFiles: new Map(),
    materials: [],
    options: [],
    passports: builtInPassports(),
    plans: [],
    platforms: mediaPlatforms,
    postbacks: [],
    productLines,
    proposals: [],
    retrospectives: [],
    reveals: [],
    spoken: new Map(),
    tenantId,
    today: () => shanghaiToday(gateway.clock.now()),
    videoKeys: {},
    videos: new Map(),
  };
  if (!used) return desk;
  const now = gateway.clock.now();
  return {
    ...desk,
    ...seedContent(),
    ...seedDistribution(now),
    ...seedMaterials(),
    accounts: seedAccounts(desk.today()),
    contacts: seedContacts(),
    engine: seedEngine(),
    options: seedOptions(gateway.clock.iso()),
    skill: seedSkill(),
    videoKeys: { dashscope: 'sk-91c0e7ab52d4f6018c3b' },
  };
}

/** The entry of a list with this id; none of the tenant's does not exist for the call. */
export function entryOf<T extends { id: string }>(
  entries: readonly T[],
  id: unknown,
  otherwise?: string,
): T {
  const entry = entries.find((one) => one.id === id);
  if (!entry) throw notFound(otherwise);
  return entry;
}

export function dropEntry<T extends { id: string }>(entries: T[], id: string): void {
  const at = entries.findIndex((entry) => entry.id === id);
  if (at >= 0) entries.splice(at, 1);
}

/** The line that a write names, as its records keep it */
export function productLineOf({ productLines }: MediaDesk, code: unknown) {
  const line = productLines.find((one) => one.code === code);
  if (!line) throw invalid({ productLineCode: '请选择产品线。' }, '请选择所属业务或产品线。');
  return { productLineCode: line.code, productLineName: line.name };
}

/** Archived ones stay where they are used. */
export function knownMaterials({ materialFiles }: MediaDesk, ids: readonly string[]): string[] {
  if (ids.some((id) => !materialFiles.has(id))) throw notFound('所选素材不存在，请重新选择。');
  return [...ids];
}

/** A mobile number or an e-mail address as somebody typed it */
export function expectReachable({
  plainEmail,
  plainMobile,
}: {
  plainEmail?: string;
  plainMobile?: string;
}): void {
  if (plainMobile && !/^1\d{10}$/.test(plainMobile)) {
    throw invalid(
      { plainMobile: '请填写 11 位手机号。' },
      '手机号应为 11 位数字，请核对后再保存。',
    );
  }
  if (plainEmail && !/^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(plainEmail)) {
    throw invalid({ plainEmail: '请填写有效的邮箱。' }, '邮箱地址不正确，请核对后再保存。');
  }
}
