/*
 * Builds the sample works, topic briefs and videos of a media desk. A table of topics holds
 * problem, cost and solution, and a table of packages points into it by position. seedContent
 * makes a brief of each topic and a work of each package, taking the texts from packageTexts and
 * the findings from adLawCheck. Ids come from positions too, and the distribution seed refers to
 * works by them, so new topics and packages belong at the end of their tables.
 */
import type { ContentAsset, TopicBrief } from '../../../../src/api/agent/new-media/content';
import { seedId } from '../../../core/seed';
import { adLawCheck, AI_LABEL, packageTexts } from '../content-texts';
import type { PackageSubject } from '../content-texts';
import type { MediaDesk } from '../media-book';
import { sampleVideo, secondsOf } from '../video-file';
import { seedMaterialId } from './material-seed';
import { productLinesOf } from './media-catalogue';

type Line = 'FLEX_ASSEMBLY' | 'LINE_DATA' | 'VISION_INSPECTION';

const productLines = productLinesOf(true);

/**
 * Spread into works and briefs alike, so that both carry the same line fields. If the catalogue
 * lacks the code, the code itself stands in as the name and the audience stays empty.
 */
function lineOf(code: Line) {
  const line = productLines.find((one) => one.code === code);
  return {
    productLineCode: code,
    productLineName: line?.name ?? code,
    targetAudience: line?.defaultAudience ?? '',
  };
}

/** The questions that customers ask, with what is said about them */
const topics: readonly (Omit<PackageSubject, 'keyword'> & {
  /**
   * Chooses the keyword and the landing path, so a new action needs an entry in both tables below.
   */
  action: 'BOOK_10MIN_DEMO' | 'FREE_SAMPLE_TEST' | 'PLATFORM_CONSULT' | 'WATCH_DEMO';
  line: Line;
  /**
   * Where the problem was noticed; the brief takes REPEATED_INQUIRY if this is left out.
   */
  source?: string;
})[] = [
  {
    action: 'BOOK_10MIN_DEMO',
    cost: '一颗螺丝漏检，整批返工要停线三天',
    line: 'VISION_INSPECTION',
    problem: '人工目检到下午就漏检',
    solution: '每个工位自动拍照比对，不良品当场拦下并留图',
  },
  {
    action: 'WATCH_DEMO',
    cost: '每次换型停线四十分钟，小订单越接越亏',
    line: 'FLEX_ASSEMBLY',
    problem: '换一次产品要重新调一遍夹具',
    solution: '扫码调出上次的参数，夹具自动到位',
  },
  {
    action: 'FREE_SAMPLE_TEST',
    cost: '供应商说合格，装到一半才发现尺寸超差',
    line: 'VISION_INSPECTION',
    problem: '来料检验只抽三件，坏的偏偏在第四件',
    solution: '整盘零件一次拍完，三十秒给出尺寸报告',
  },
  {
    action: 'BOOK_10MIN_DEMO',
    cost: '厂长月底才知道上周停了九个小时',
    line: 'LINE_DATA',
    problem: '停机原因写在纸上，没有人汇总',
    solution: '停机当场选原因，班后自动排出前三项损失',
  },
  {
    action: 'PLATFORM_CONSULT',
    cost: '采购只比单价，忽略停线的损失',
    line: 'VISION_INSPECTION',
    problem: '检测设备报价差三倍，不知道差在哪里',
    solution: '用同一批样件实测，漏检率和节拍写进报告',
  },
  {
    action: 'WATCH_DEMO',
    cost: '老师傅一请假，新人不敢放行',
    line: 'VISION_INSPECTION',
    problem: '判定标准全在老师傅的眼睛里',
    solution: '把历次判定的图片存成标准，新人照着比',
    source: 'DEMO_BOTTLENECK',
  },
  {
    action: 'BOOK_10MIN_DEMO',
    cost: '客户投诉时找不到当天的检验记录',
    line: 'LINE_DATA',
    problem: '追溯一个批次要翻两天的纸质记录',
    solution: '输入批号，三步看到人员、设备和检验图片',
    source: 'LOST_DEAL_REASON',
  },
  {
    action: 'WATCH_DEMO',
    cost: '投诉退货的运费比利润还高',
    line: 'VISION_INSPECTION',
    problem: '反光零件拍不清，只能靠人看',
    solution: '多角度打光合成一张图，划痕清晰可见',
    source: 'RELEASED_CAPABILITY',
  },
  {
    action: 'BOOK_10MIN_DEMO',
    cost: '订单排不进去，只能往外推',
    line: 'FLEX_ASSEMBLY',
    problem: '上一条新产线要等半年',
    solution: '标准单元拼装，六周完成安装和试产',
  },
];

const keywords = {
  BOOK_10MIN_DEMO: '预约10分钟演示',
  FREE_SAMPLE_TEST: '预约打样',
  PLATFORM_CONSULT: '在线咨询',
  WATCH_DEMO: '看3步演示',
};
/**
 * Same keys as the keywords: the action behind a work's call also decides the page it leads to.
 */
const landingPaths = {
  BOOK_10MIN_DEMO: '/start?intent=book_10min_demo',
  FREE_SAMPLE_TEST: '/start?intent=free_sample_test',
  PLATFORM_CONSULT: '/start?intent=platform_consult',
  WATCH_DEMO: '/start?intent=watch_demo',
};

/** Packages by topic; the title is what a viewer reads first. */
const packages: readonly (Partial<ContentAsset> & {
  /** Its video was made. */
  filmed?: boolean;
  title: string;
  /**
   * Position in the topics. Topics that no package points to, here 7 and 8, leave their brief
   * WAITING.
   */
  topic: number;
})[] = [
  { filmed: true, title: '漏检一颗螺丝，返工三天谁来付', topic: 0, versionNo: 3 },
  {
    approvalState: 'APPROVED',
    filmed: true,
    targetPlatforms: ['DOUYIN', 'BILIBILI'],
    title: '换型停线四十分钟，小订单怎么赚钱',
    topic: 1,
    versionNo: 2,
    videoTemplateCode: 'WORKPLACE_RESTRAINED_DEMO',
  },
  {
    approvalState: 'PUBLISHED',
    assetFormat: 'ARTICLE',
    targetPlatforms: ['WECHAT_MP', 'ZHIHU', 'OFFICIAL_WEBSITE'],
    title: '来料只抽三件，为什么总抽不到坏的',
    topic: 2,
    versionNo: 5,
  },
  {
    approvalState: 'APPROVED',
    assetFormat: 'ARTICLE',
    targetPlatforms: ['WECHAT_MP', 'TOUTIAO'],
    title: '一张表看懂上周为什么停了九个小时',
    topic: 3,
    versionNo: 2,
  },
  {
    approvalNote: '标题含极限词，请改为实测数据。',
    approvalState: 'REJECTED',
    targetPlatforms: ['OFFICIAL_WEBSITE', 'BILIBILI', 'BAIJIAHAO'],
    title: '全网最低价检测方案真省钱吗',
    topic: 4,
    videoAspectRatio: '16:9',
    videoTemplateCode: 'WORKPLACE_RESTRAINED_DEMO',
  },
  {
    approvalState: 'APPROVED',
    engineType: 'PAID_AD',
    filmed: true,
    targetPlatforms: ['OCEAN_ENGINE', 'DOUYIN'],
    title: '老师傅请假那天，谁敢放行',
    topic: 5,
  },
  { title: '追溯一个批次，为什么要翻两天', topic: 6 },
];

/**
 * Position in the packages. Plans use it to name their work, so it has to stay the same for a
 * given package.
 */
export const seedAssetId = (at: number) => seedId('media-asset', at);

export function seedContent(): Pick<MediaDesk, 'assets' | 'briefs' | 'videos'> {
  // One sample film serves all filmed packages; its length is read from the file, so the stated
  // duration agrees with what is played.
  const film = sampleVideo('9:16');
  return {
    assets: packages.flatMap(({ filmed = false, topic, ...own }, at) => {
      const subject = topics[topic];
      // A package without a topic is skipped, yet the others keep their ids, because the position
      // counts the table and not the result.
      if (!subject) return [];
      // Settled before the rest, since texts, materials, aspect ratio and template depend on it.
      // An article gets no source material, aspect ratio or template unless its row states one.
      const format = own.assetFormat ?? 'SHORT_VIDEO';
      const keyword = keywords[subject.action];
      const texts = packageTexts({ ...subject, keyword }, { format });
      // Later spreads win: defaults first, then line, texts and findings, and the package's own
      // fields last. The check is given the package's own title, so it judges the title that is
      // shown. Source materials are taken by position modulo 5, which stays among the five
      // pictures and never reaches the clip at position 5: package 5 uses material 0 and package 6
      // material 1. The flag hasPersistedVideo and the map of videos both follow filmed and have
      // to agree.
      return {
        aigcExplicitBadge: AI_LABEL,
        approvalState: 'PENDING_REVIEW',
        assetFormat: format,
        ctaKeyword: keyword,
        engineType: 'ORGANIC_KNOWLEDGE',
        hasPersistedVideo: filmed,
        id: seedAssetId(at),
        landingPagePath: landingPaths[subject.action],
        portalPublished: false,
        primaryActionType: subject.action,
        problemStatement: subject.problem,
        sourceMaterialIds: format === 'SHORT_VIDEO' ? [seedMaterialId(at % 5)] : [],
        speechMode: 'CHARACTER_DIALOGUE',
        targetPlatforms: ['DOUYIN', 'XIAOHONGSHU'],
        topicPrompt: subject.problem,
        versionNo: 1,
        videoAspectRatio: format === 'SHORT_VIDEO' ? '9:16' : null,
        videoDurationSeconds: filmed ? secondsOf(film) : 0,
        videoProviderUsed: filmed ? 'ALI_BAILIAN_DOCUMENTARY' : null,
        videoTemplateCode: format === 'SHORT_VIDEO' ? 'SHORT_DRAMA_REVERSAL' : null,
        ...lineOf(subject.line),
        ...texts,
        ...adLawCheck({ ...texts, title: own.title }),
        ...own,
      };
    }),
    briefs: topics.map((subject, at): TopicBrief => ({
      createdVia: at % 3 === 1 ? 'COMMANDER' : 'WORKBENCH',
      id: seedId('media-brief', at),
      landingPagePath: landingPaths[subject.action],
      primaryActionType: subject.action,
      problemSourceType: subject.source ?? 'REPEATED_INQUIRY',
      problemStatement: subject.problem,
      sourceMaterialIds: at < 2 ? [seedMaterialId(at)] : [],
      status: packages.some(({ topic }) => topic === at) ? 'PRODUCED' : 'WAITING',
      verifiedFeatureFact: subject.solution,
      ...lineOf(subject.line),
    })),
    videos: new Map(
      packages.flatMap(({ filmed }, at) => (filmed ? [[seedAssetId(at), film] as const] : [])),
    ),
  };
}
