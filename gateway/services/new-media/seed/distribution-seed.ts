/*
 * Builds the sample plans and what came of them: leads, receipts, spending, an ad binding, a
 * postback, a boost proposal and a retrospective. Rows name accounts by key and works by position,
 * and the seeds for accounts and content turn these into ids. Leads, binding and postback point to
 * plans by their position among the rows. Ages are kept as days and subtracted from the given
 * moment, so the data is equally old whenever it is built.
 */
import type { ReleaseStage } from '../../../../src/api/agent/new-media/distribution';
import { staff } from '../../../core/people';
import { seedId } from '../../../core/seed';
import type { MediaDesk, StoredMediaLead, StoredPlan } from '../media-book';
import { seedAccountId } from './account-seed';
import { seedAssetId } from './content-seed';

const day = 24 * 60 * 60 * 1000;

/**
 * Plan fields that a row states itself are spread last and replace the defaults; the fields added
 * here are instructions for the builder and do not reach the plan under these names.
 */
type Row = Partial<StoredPlan> & {
  /** Key of the account */
  account: string;
  /** Place of the package */
  asset: number;
  /**
   * Becomes utm_source in the plan's link.
   */
  source: string;
  /**
   * Becomes releaseStage; a row without it counts as PUBLIC_VISIBLE.
   */
  stage?: ReleaseStage;
  /** Visits, demos and deals by how many days ago they were noted */
  visited?: Readonly<Record<number, readonly [visits: number, demos: number, deals: number]>>;
};

/** Not out yet, so in the version that was approved last */
const second = { contentVersionNo: 2 };
/**
 * Besides the budget it sets engineType, from which utm_medium becomes paid instead of organic.
 * Amounts are strings with two decimals, as in the defaults.
 */
const paid = { dailyBudgetCap: '300.00', engineType: 'PAID_AD', targetCpl: '80.00' };

/**
 * The order matters: plan 7, the paused advertisement, is named by position in the binding, the
 * postback and one lead, and leads also point to plans 0, 1 and 2. Add rows at the end. In
 * spending, the field at holds milliseconds before now and not yet a point in time;
 * seedDistribution subtracts it from now. The three amounts of plan 7 come to 900.00 of its
 * 1500.00.
 */
const rows: readonly Row[] = [
  {
    account: 'zhou',
    asset: 1,
    engagementPct: 9.4,
    externalDraftOrPostId: '7412098834',
    externalPostUrl: 'https://www.douyin.com/video/7412098834',
    publishMode: 'OAUTH_API',
    source: 'douyin',
    visited: { 3: [164, 1, 0], 11: [208, 2, 1], 26: [320, 3, 1] },
  },
  {
    account: 'factory',
    asset: 1,
    externalDraftOrPostId: 'BV1qx4y1Z7',
    externalPostUrl: 'https://www.bilibili.com/video/BV1qx4y1Z7',
    source: 'bilibili',
    visited: { 6: [92, 0, 0], 40: [140, 1, 0] },
  },
  {
    account: 'official',
    asset: 2,
    engagementPct: 8.6,
    externalPostUrl: 'https://mp.weixin.qq.com/s/k3JqVx',
    publishMode: 'WECHAT_DRAFT_API',
    source: 'wechat_mp',
    visited: { 9: [236, 1, 0], 48: [180, 2, 0] },
  },
  { account: 'answers', asset: 2, source: 'zhihu', stage: 'PLATFORM_REVIEWING' },
  { ...second, account: 'official', asset: 3, source: 'wechat_mp', stage: 'PENDING_PUBLISH' },
  { ...second, account: 'toutiao', asset: 3, source: 'toutiao', stage: 'PENDING_PUBLISH' },
  {
    ...paid,
    account: 'ads',
    asset: 5,
    source: 'ocean_engine',
    stage: 'PENDING_PUBLISH',
    status: 'PENDING_BUDGET_APPROVAL',
    totalBudget: '3000.00',
  },
  {
    ...paid,
    account: 'ads',
    asset: 5,
    circuitBreakerTriggered: true,
    externalPostUrl: 'https://ad.oceanengine.com/promotion/1795520347',
    source: 'ocean_engine',
    spending: [3, 8, 22].map((ago) => ({ amount: '300.00', at: ago * day })),
    status: 'PAUSED_OVER_BUDGET',
    totalBudget: '1500.00',
    visited: { 4: [120, 1, 0], 21: [96, 0, 0] },
  },
  { ...second, account: 'notes', asset: 1, source: 'xiaohongshu', stage: 'PAUSED_EXCEPTION' },
];

/**
 * Used for the plan and for whatever refers to it, so the position has to be the one in the rows.
 */
const planId = (at: number) => seedId('media-plan', at);

/** Who asked below which work, how many days ago */
const askers: readonly (Pick<StoredMediaLead, 'commenterDisplayName' | 'intentLevel'> &
  Partial<StoredMediaLead> & { ago: number; plan: number })[] = [
  {
    ago: 1,
    commenterDisplayName: '汪经理',
    companyName: '常熟东南机械',
    contact: '13771120856',
    intentLevel: 'EXPLICIT_INTENT',
    intentSummary: '螺丝漏检返工多，想看检测工位怎么拦下不良品。',
    plan: 0,
    preferredContactWindow: '周四下午 15:00-16:00',
  },
  {
    ago: 2,
    commenterDisplayName: '小杨',
    intentLevel: 'CURIOUS_INQUIRY',
    intentSummary: '问反光件能不能检。',
    plan: 0,
  },
  {
    ago: 4,
    commenterDisplayName: '郭工',
    companyName: '江阴澄江轴承',
    contact: 'guo@chengjiang.example',
    followupNote: '已约周五线上演示，先寄五件样品。',
    followupOutcome: 'BOOKED_NEXT',
    intentLevel: 'EXPLICIT_INTENT',
    intentSummary: '来料尺寸超差，希望寄样检测。',
    plan: 2,
    preferredContactWindow: '工作日上午',
  },
  {
    ago: 7,
    commenterDisplayName: '路人甲',
    intentLevel: 'INVALID_NOISE',
    intentSummary: '广告留言。',
    plan: 1,
  },
  {
    ago: 9,
    commenterDisplayName: '胡厂长',
    companyName: '嘉兴南湖光伏科技',
    contact: '13930000000',
    followupOutcome: 'CONTACTED',
    intentLevel: 'EXPLICIT_INTENT',
    intentSummary: '换型停线时间长，想了解改造费用。',
    plan: 0,
    routingStatus: 'MATCHED_EXISTING_LEAD',
  },
  {
    ago: 12,
    commenterDisplayName: '梁女士',
    contact: '13912255410',
    followupOutcome: 'NOT_NEEDED_NOW',
    intentLevel: 'CURIOUS_INQUIRY',
    intentSummary: '明年扩产时再联系。',
    plan: 7,
  },
  {
    ago: 24,
    commenterDisplayName: '宋主管',
    companyName: '苏州澄观光电科技',
    contact: '13820000411',
    followupOutcome: 'CONTACTED',
    intentLevel: 'EXPLICIT_INTENT',
    intentSummary: '希望到现场看一条已上线的产线。',
    plan: 0,
    routingStatus: 'MATCHED_EXISTING_CUSTOMER',
  },
  {
    ago: 45,
    commenterDisplayName: '高工',
    contact: '13701554620',
    followupOutcome: 'CONTACTED',
    intentLevel: 'CURIOUS_INQUIRY',
    intentSummary: '询问标定周期。',
    plan: 2,
  },
];

/**
 * Fills the ledger with fourteen more leads, made by rule so that they are the same each time.
 * Ages run from 3 days in steps of 3.5 up to 48.5. The number added to 138 keeps eight digits,
 * from 20417733 to 37436254, so each contact has eleven. Three in every five have explicit intent,
 * and the plans rotate through 0, 1 and 2, which are public and have visits.
 */
const visitors = [...'陈林黄郑徐孙朱何罗谢唐许邓冯'].map((surname, at) => ({
  ago: 3 + at * 3.5,
  commenterDisplayName: `${surname}${at % 2 === 0 ? '先生' : '女士'}`,
  contact: `138${String(20_417_733 + at * 1_309_117)}`,
  followupOutcome: 'CONTACTED' as const,
  intentLevel: at % 5 < 3 ? ('EXPLICIT_INTENT' as const) : ('CURIOUS_INQUIRY' as const),
  intentSummary: at % 2 === 0 ? '看完视频想约一次演示。' : '询问设备的交付周期。',
  plan: at % 3,
}));

/** Plans of the packages with what came of them, up to this moment. */
export function seedDistribution(
  now: number,
): Pick<MediaDesk, 'bindings' | 'leads' | 'plans' | 'postbacks' | 'proposals' | 'retrospectives'> {
  // Leads are numbered across both lists: the eight askers take 0 to 7 and the visitors follow
  // from 8, so another asker moves the visitors' ids. Some values are written twice and should
  // change together: the advertiser account in the binding is that of the ads account, and the
  // proposal's 9.4 is the engagement of plan 0. The retrospective's figures are fixed and do not
  // follow the rows.
  return {
    bindings: [
      {
        advertiserAccountId: '1795520347',
        autoPauseOnBreaker: true,
        bidCpaYuan: '85.00',
        bidStrategy: 'OCPA',
        dailyBudgetYuan: '300.00',
        deepConversionGoal: 'QUALIFIED_LEAD',
        externalAdgroupId: 'AG-20931',
        externalCampaignId: 'CP-88107',
        planId: planId(7),
        remoteStatus: 'PAUSED',
      },
    ],
    leads: [...askers, ...visitors].map(({ ago, plan, ...own }, at) => ({
      assigneeName: staff.sales.name,
      assigneeUserId: staff.sales.id,
      at: now - ago * day,
      companyName: null,
      contact: '',
      followupNote: null,
      followupOutcome: 'PENDING',
      id: seedId('media-lead', at),
      intentSummary: '',
      officeTaskId: null,
      planId: planId(plan),
      preferredContactWindow: null,
      routingStatus: 'KEPT_IN_LEDGER',
      ...own,
    })),
    plans: rows.map(
      ({ account, asset, source, spending = [], stage, visited = {}, ...own }, at) => {
        // Taken from the work, so plans 0, 1 and 8, which publish the same package, share one
        // campaign. What tells them apart is utm_content, with the version and the start of the
        // plan's id.
        const campaignCode = `mkt_${seedAssetId(asset).slice(0, 6)}`;
        // Each noted day adds its visits and 18 more to the clicks: plan 0 has 164, 208 and 320
        // visits, which gives 692 + 3 × 18 = 746. A plan without visits gets 0 clicks and no
        // receipts. Object keys arrive as strings, hence Number, and whole-number keys come in
        // ascending order, so receipts run from newest to oldest. The version in utm_content falls
        // back to 1, which has to match the default of contentVersionNo.
        return {
          accountId: seedAccountId(account),
          assetId: seedAssetId(asset),
          attributionUtmQuery: new URLSearchParams({
            utm_source: source,
            utm_medium: own.engineType === 'PAID_AD' ? 'paid' : 'organic',
            utm_campaign: campaignCode,
            utm_content: `v${own.contentVersionNo ?? 1}_${planId(at).slice(0, 8)}`,
          }).toString(),
          campaignCode,
          circuitBreakerTriggered: false,
          clicksCount: Object.values(visited).reduce((sum, [visits]) => sum + visits + 18, 0),
          contentVersionNo: 1,
          dailyBudgetCap: '0.00',
          engineType: 'ORGANIC_KNOWLEDGE',
          id: planId(at),
          landingCaptureUrl: '/start?intent=book_10min_demo',
          manualReviewMinutes: 5,
          publishMode: 'ASSISTED_PACKAGE',
          receipts: Object.entries(visited).map(([ago, [visits, demos, closedDeals]]) => ({
            at: now - Number(ago) * day,
            closedDeals,
            demos,
            visits,
          })),
          releaseStage: stage ?? 'PUBLIC_VISIBLE',
          spending: spending.map(({ amount, at: ago }) => ({ amount, at: now - ago })),
          status: 'ACTIVE',
          targetCpl: '0.00',
          totalBudget: '0.00',
          ...own,
        };
      },
    ),
    postbacks: [
      {
        attributionClickId: 'oe_5f21c9a07b',
        conversionEvent: 'QUALIFIED_LEAD',
        conversionValueYuan: '0.00',
        deliveryStatus: 'STORED_PENDING_TOKEN',
        id: seedId('media-postback', 0),
        planId: planId(7),
      },
    ],
    proposals: [
      {
        assetId: seedAssetId(1),
        engagementRatePct: '9.4',
        id: seedId('media-boost', 0),
        recommendedDailyCap: '200.00',
        recommendedTotalBudget: '1200.00',
        status: 'PENDING_APPROVAL',
        targetAdAccountId: seedAccountId('ads'),
      },
    ],
    retrospectives: [
      {
        attendedDemosCount: 5,
        bookingsCount: 7,
        closedDealsCount: 1,
        cohortTitle: '30天观察窗口获客复盘',
        createdVia: 'COMMANDER',
        id: seedId('media-retrospective', 0),
        knownTotalCostYuan: '300.00',
        missingCostItems: '暂未计入内容剪辑与人工外呼工时成本',
        singleVariableChange: '下一轮只换开场提问，落地页不动',
        summaryMarkdown: '短视频带来的预约多于图文，公众号读者更愿意寄样。',
        validLeads: 12,
        validVisits: 940,
        windowDays: 30,
      },
    ],
  };
}
