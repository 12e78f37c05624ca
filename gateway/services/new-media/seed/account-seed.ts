/*
 * Builds the sample contacts and media accounts from short tables. Contacts and accounts get their
 * ids from their position in a table, and an account row points to its phone, mailbox and owner by
 * position or key. seedAccounts turns those pointers into ids and fills in defaults, while
 * seedAccountId lets other seeds name an account by its key. Inserting or reordering entries
 * therefore moves the ids of those behind them; adding at the end does not.
 */
import type {
  AccountTier,
  PublishMode,
  SupportedFormats,
} from '../../../../src/api/agent/new-media/accounts';
import { staff } from '../../../core/people';
import { seedId } from '../../../core/seed';
import type { StoredAccount, StoredContact } from '../media-book';

/**
 * Account rows refer to these numbers by position, from 0 to 4, and several accounts may share
 * one: zhou and changeover both use number 1.
 */
const mobiles = ['13812346021', '13956788870', '13700125512', '13644102209', '18621004477'];
const emails = ['xhs-notes@ch.example', 'douyin@ch.example', 'mp@ch.example', 'video@ch.example'];

/**
 * Used for the contact itself and for the account bound to it, so both sides arrive at the same
 * id.
 */
const mobileId = (at: number) => seedId('media-mobile', at);
const emailId = (at: number) => seedId('media-email', at);

export const seedContacts = (): StoredContact[] => [
  ...mobiles.map((value, at) => ({
    id: mobileId(at),
    resourceType: 'MOBILE' as const,
    status: 'ACTIVE',
    value,
  })),
  ...emails.map((value, at) => ({
    id: emailId(at),
    resourceType: 'EMAIL' as const,
    status: 'ACTIVE',
    value,
  })),
];

/** Accounts that plans belong to are named by these keys. */
type Row = Partial<StoredAccount> &
  Pick<StoredAccount, 'accountName' | 'platformCode'> & {
    /**
     * Position in the list of mailboxes; left out where the account has none.
     */
    email?: number;
    /**
     * Has to be unique, as seedAccountId takes the first row that matches.
     */
    key: string;
    mobile?: number;
    owner: keyof typeof staff;
    /**
     * Works already posted on the day that is passed to seedAccounts, 0 if left out.
     */
    posted?: number;
  };

/**
 * Shared parts are spread first in a row, so that the row's own fields win: zhou takes the tier
 * from here but replaces the formats with VIDEO_ONLY.
 */
const knowledge: { accountTier: AccountTier; supportedFormats: SupportedFormats } = {
  accountTier: 'KNOWLEDGE_IP',
  supportedFormats: 'ARTICLE_AND_VIDEO',
};
const official: { accountTier: AccountTier; entitySubject: string } = {
  accountTier: 'OFFICIAL_BLUE_V',
  entitySubject: '企业官方主号',
};
/**
 * The type is written out because the value would otherwise widen to string and no longer fit a
 * row.
 */
const byInterface: { apiPublishMode: PublishMode } = { apiPublishMode: 'OAUTH_API' };

const rows: readonly Row[] = [
  {
    ...knowledge,
    accountName: '质检笔记',
    consultationEntry: '主页置顶预约链接',
    email: 0,
    homepageUrl: 'https://www.xiaohongshu.com/user/profile/zhijian_notes',
    key: 'notes',
    mobile: 0,
    owner: 'sales',
    platformCode: 'XIAOHONGSHU',
    platformUid: 'zhijian_notes',
    posted: 1,
  },
  {
    ...knowledge,
    ...byInterface,
    accountName: '老周讲检测',
    consultationEntry: '私信关键词接待',
    email: 1,
    key: 'zhou',
    mobile: 1,
    notices: ['授权将在 3 天后到期'],
    oauthGrant: { autoRefreshEnabled: true, openAppKey: 'awx7q2m', openUserId: 'u_88213' },
    openAppClientKey: 'awx7q2m',
    openUserId: 'u_88213',
    owner: 'tenantAdmin',
    platformCode: 'DOUYIN',
    platformUid: 'laozhou_qc',
    supportedFormats: 'VIDEO_ONLY',
  },
  {
    ...official,
    accountName: '澄海智能装备',
    apiPublishMode: 'WECHAT_DRAFT_API',
    email: 2,
    key: 'official',
    mobile: 0,
    owner: 'manager',
    platformCode: 'WECHAT_MP',
    platformUid: 'gh_7f20c41b',
    remark: '每周二、周四发文',
    supportedFormats: 'ARTICLE_ONLY',
  },
  {
    ...official,
    accountName: '澄海直播间',
    consultationEntry: '直播间预约卡片',
    key: 'live',
    mobile: 2,
    owner: 'sales',
    platformCode: 'WECHAT_CHANNELS',
    platformUid: 'v2_06009a8e1f',
  },
  {
    ...knowledge,
    accountName: '工厂质量那些事',
    email: 3,
    homepageUrl: 'https://space.bilibili.com/48291063',
    key: 'factory',
    mobile: 3,
    owner: 'colleague',
    platformCode: 'BILIBILI',
    platformUid: '48291063',
    supportedFormats: 'VIDEO_ONLY',
  },
  {
    ...byInterface,
    accountName: '澄海推广户',
    accountTier: 'AD_ADVERTISER',
    advertiserAccountId: '1795520347',
    entitySubject: '付费推广广告户',
    key: 'ads',
    owner: 'sales',
    platformCode: 'OCEAN_ENGINE',
    remark: '每月 5 日前核对充值余额',
    supportedFormats: 'VIDEO_ONLY',
  },
  {
    ...knowledge,
    accountName: '质检笔记（旧）',
    key: 'notes-old',
    mobile: 4,
    owner: 'sales',
    platformCode: 'XIAOHONGSHU',
    remark: '更名前的账号，待合并',
  },
  {
    ...knowledge,
    accountName: '产线换型手记',
    key: 'changeover',
    mobile: 1,
    owner: 'colleague',
    platformCode: 'ZHIHU',
    platformUid: 'huanxing-shouji',
    supportedFormats: 'ARTICLE_ONLY',
  },
  {
    accountName: '厂长今天也在救火',
    accountTier: 'ENTERTAINMENT_IP',
    key: 'firefighter',
    mobile: 2,
    owner: 'sales',
    platformCode: 'DOUYIN',
    platformUid: 'changzhang_119',
    posted: 2,
    supportedFormats: 'VIDEO_ONLY',
  },
  {
    ...official,
    accountName: '澄海装备头条号',
    key: 'toutiao',
    mobile: 0,
    owner: 'manager',
    platformCode: 'TOUTIAO',
    supportedFormats: 'ARTICLE_ONLY',
  },
  {
    ...official,
    accountName: '澄海智能装备官方',
    key: 'douyin-official',
    mobile: 0,
    owner: 'manager',
    platformCode: 'DOUYIN',
    platformUid: 'chenghai_official',
  },
  {
    ...knowledge,
    accountName: '车间里的数据',
    key: 'data',
    mobile: 3,
    owner: 'colleague',
    platformCode: 'KUAISHOU',
    supportedFormats: 'VIDEO_ONLY',
  },
  {
    ...official,
    accountName: '澄海展会速递',
    key: 'fair',
    lifecycleStatus: 'SUSPENDED',
    owner: 'manager',
    platformCode: 'WECHAT_CHANNELS',
    remark: '展会期间启用',
  },
  {
    ...knowledge,
    accountName: '检测问答',
    key: 'answers',
    mobile: 0,
    owner: 'sales',
    platformCode: 'ZHIHU',
    platformUid: 'jiance-wenda',
  },
];

/**
 * Pass a key that is in the table. For another one findIndex gives -1, and an id is made from that
 * without an error.
 */
export const seedAccountId = (key: string) =>
  seedId(
    'media-account',
    rows.findIndex((row) => row.key === key),
  );

/**
 * The pointers email, key, mobile, owner and posted are taken out of the row, and what remains is
 * spread last, over the defaults. So fair ends up SUSPENDED although the default is ACTIVE. Phone
 * and mailbox are compared with undefined because 0 is a valid position: a plain truth test would
 * leave notes, which uses 0 for both, without either. Name and id of the owner come from the same
 * staff entry and cannot drift apart.
 */
export const seedAccounts = (today: string): StoredAccount[] =>
  rows.map(({ email, key, mobile, owner, posted = 0, ...row }) => ({
    accountTier: 'KNOWLEDGE_IP',
    apiPublishMode: 'ASSISTED_PACKAGE',
    boundEmailId: email === undefined ? null : emailId(email),
    boundMobileId: mobile === undefined ? null : mobileId(mobile),
    dailyPostLimit: 3,
    entitySubject: '个人实名创作者',
    id: seedAccountId(key),
    lifecycleStatus: 'ACTIVE',
    notices: [],
    ownerName: staff[owner].name,
    ownerUserId: staff[owner].id,
    posts: { [today]: posted },
    productLineCode: 'VISION_INSPECTION',
    secrets: { interfaces: {}, login: mobile === undefined ? '' : `Ch-${key}-2026` },
    ...row,
  }));
