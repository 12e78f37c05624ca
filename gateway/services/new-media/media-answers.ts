/*
 * Turns the desk's stored records into what the API answers. Names, counts and warnings are joined
 * in from the other lists at each read, so they cannot drift from the records they derive from.
 * Private fields are taken out by destructuring before the rest is spread, and contacts and keys
 * pass through `maskValue`. The functions leave the desk unchanged; a field newly added to a
 * stored type reaches the answer unless it is taken out here as well.
 */
import type { MediaAccount } from '../../../src/api/agent/new-media/accounts';
import type {
  CommentLeadCapture,
  DistributionPlan,
} from '../../../src/api/agent/new-media/distribution';
import type { VisualPassport } from '../../../src/api/agent/new-media/passports';
import type { VideoEngineConfig, VideoVendor } from '../../../src/api/agent/new-media/video-engine';
import { maskValue } from '../../core/mask';
import { moneyText, sumOf } from '../../core/money';
import { countPeople } from './funnels';
import type {
  MediaDesk,
  StoredAccount,
  StoredMediaLead,
  StoredPassport,
  StoredPlan,
} from './media-book';

/** Masked, and with what the service has noticed about it. */
export function accountAnswer(desk: MediaDesk, stored: StoredAccount): MediaAccount {
  const { notices, posts, secrets, ...account } = stored;
  const platform = desk.platforms.find(({ code }) => code === account.platformCode);
  const line = desk.productLines.find(({ code }) => code === account.productLineCode);
  // Gives null for an account without such a contact as well as for an id that the desk does not
  // know.
  const masked = (contactId: null | string | undefined) => {
    const contact = desk.contacts.find(({ id }) => id === contactId);
    return contact ? maskValue(contact.value) : null;
  };
  const healthWarnings = [...notices, ...sharedRegistrations(desk, stored)];
  // Posts without a plan are counted under their day, planned ones by `publishedOn`, and both must
  // be written just as `today` is. With 2 under today's key and one plan published today, the
  // answer is 3.
  const today = desk.today();
  const published = desk.plans.filter(
    ({ accountId, publishedOn }) => accountId === account.id && publishedOn === today,
  );
  // Just the answer changes, not the stored status. A status other than ACTIVE stays visible as it
  // is, with the warnings beside it.
  const noticed = account.lifecycleStatus === 'ACTIVE' && healthWarnings.length > 0;
  return {
    ...account,
    boundEmailMasked: masked(account.boundEmailId),
    boundMobileMasked: masked(account.boundMobileId),
    configuredSecretPurposes: Object.keys(secrets.interfaces),
    healthWarnings,
    lifecycleStatus: noticed ? 'WARNING' : account.lifecycleStatus,
    officialOAuthSupported: platform?.authorises ?? false,
    platformName: platform?.name ?? account.platformCode,
    postsTodayCount: (posts[today] ?? 0) + published.length,
    productLineName: line?.name ?? account.productLineCode,
  };
}

/** A platform takes a mobile number once, and public accounts need an address each. */
function sharedRegistrations({ accounts }: MediaDesk, account: StoredAccount): string[] {
  const others = accounts.filter(
    ({ id, platformCode }) => platformCode === account.platformCode && id !== account.id,
  );
  // Without the check for a set id, two accounts that both have null there would count as sharing.
  // Ids of contacts are compared, not numbers or addresses, and the first match is the one named
  // in the warning.
  const sharing = (key: 'boundEmailId' | 'boundMobileId') =>
    account[key] ? others.find((other) => other[key] === account[key]) : undefined;
  const sameMobile = sharing('boundMobileId');
  const sameEmail = account.platformCode === 'WECHAT_MP' ? sharing('boundEmailId') : undefined;
  return [
    ...(sameMobile ? [`绑定手机与同平台账号【${sameMobile.accountName}】重复`] : []),
    ...(sameEmail ? [`注册邮箱已用于公众号【${sameEmail.accountName}】`] : []),
  ];
}

/** Plans of its column belong to no account. */
const website = {
  accountName: '企业官网',
  platformCode: 'OFFICIAL_WEBSITE',
  platformName: '官方网站专栏',
};

export function planAnswer(desk: MediaDesk, stored: StoredPlan): DistributionPlan {
  // The underscored names exist to keep those fields out of `plan`; receipts and spending go out
  // as totals instead.
  const { engagementPct: _pct, publishedOn: _day, receipts, spending, ...plan } = stored;
  // Stays undefined for a plan of the website column, and every account or platform field below
  // then falls back to `website`.
  const account = desk.accounts.find(({ id }) => id === plan.accountId);
  const platform = desk.platforms.find(({ code }) => code === account?.platformCode);
  const leads = desk.leads.filter(({ planId }) => planId === plan.id);
  const { bookings, people } = countPeople(leads);
  // Receipts hold what was added each time, so the total is their sum: visits of 12 and 5 give 17,
  // and a plan without receipts gives 0.
  const total = (key: 'closedDeals' | 'demos' | 'visits') =>
    receipts.reduce((sum, receipt) => sum + receipt[key], 0);
  return {
    ...plan,
    accountName: account?.accountName ?? website.accountName,
    assetTitle: desk.assets.find(({ id }) => id === plan.assetId)?.title ?? '',
    attendedDemosCount: total('demos'),
    bookingsCount: bookings,
    closedDealsCount: total('closedDeals'),
    leadsCount: leads.length,
    platformCode: account?.platformCode ?? website.platformCode,
    platformName: platform?.name ?? website.platformName,
    // As the account publishes by then
    publishMode:
      plan.releaseStage === 'PENDING_PUBLISH'
        ? (account?.apiPublishMode ?? plan.publishMode)
        : plan.publishMode,
    spentAmount: moneyText(sumOf(spending.map(({ amount }) => amount))),
    validLeadsCount: people,
    validVisitsCount: total('visits'),
  };
}

/**
 * Account and platform are reached through the plan. If the plan has no account, the lead carries
 * the website's names and an empty `accountId`.
 */
export function leadAnswer(desk: MediaDesk, stored: StoredMediaLead): CommentLeadCapture {
  const { at: _at, contact, ...lead } = stored;
  const plan = desk.plans.find(({ id }) => id === lead.planId);
  const account = desk.accounts.find(({ id }) => id === plan?.accountId);
  const platform = desk.platforms.find(({ code }) => code === account?.platformCode);
  return {
    ...lead,
    accountId: account?.id ?? '',
    accountName: account?.accountName ?? website.accountName,
    maskedContact: contact ? maskValue(contact) : null,
    platformName: platform?.name ?? website.platformName,
  };
}

/**
 * Adds the account to a record that stores just its plan, as a new object. The id is empty when
 * the plan is missing or belongs to no account.
 */
export function withAccount<T extends { planId: string }>({ plans }: MediaDesk, record: T) {
  return { ...record, accountId: plans.find(({ id }) => id === record.planId)?.accountId ?? '' };
}

/**
 * The picture bytes stay behind: avatars go out without theirs, and the reference image is reduced
 * to whether there is one.
 */
export function passportAnswer(stored: StoredPassport): VisualPassport {
  const { avatars, referenceImage, ...passport } = stored;
  return {
    ...passport,
    characterAvatars: avatars.map(({ picture: _picture, ...avatar }) => avatar),
    hasReferenceImage: referenceImage !== undefined,
  };
}

/**
 * A vendor missing from this list would have no key fields in the answer, and the cast in
 * `engineAnswer` would keep the type checker from noticing.
 */
const vendors: readonly VideoVendor[] = ['dashscope', 'google', 'kling', 'seedance'];

export function engineAnswer({ engine, videoKeys }: MediaDesk): undefined | VideoEngineConfig {
  if (!engine) return undefined;
  // `flatMap` removes one level of nesting, leaving the name and value pairs that
  // `Object.fromEntries` expects. With no key for kling, they are klingKeyConfigured false,
  // klingKeyMasked null and klingKeySource null.
  const keys = vendors.flatMap((vendor) => {
    const key = videoKeys[vendor];
    return [
      [`${vendor}KeyConfigured`, key !== undefined],
      [`${vendor}KeyMasked`, key === undefined ? null : maskValue(key)],
      [`${vendor}KeySource`, key === undefined ? null : 'TENANT_VAULT'],
    ];
  });
  return {
    ...engine,
    ...(Object.fromEntries(keys) as Omit<VideoEngineConfig, keyof typeof engine>),
  };
}
