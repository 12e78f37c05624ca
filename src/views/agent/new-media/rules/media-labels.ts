/*
 * Translates the codes of accounts, packages, plans and leads into the words and colours shown in
 * the workbench. Plain codes go through tables wrapped by labelsOf, where an unknown or absent
 * code gets a default text and never an empty one. States that depend on several fields have
 * functions of their own, which test the most pressing condition first and return a label together
 * with its tone. Nothing here changes a record or keeps state.
 */
import type { AccountLifecycle, MediaAccount } from '@/api/agent/new-media/accounts';
import type { ContentAsset } from '@/api/agent/new-media/content';
import type { DictOptionStatus } from '@/api/agent/new-media/dict-options';
import type { DistributionPlan } from '@/api/agent/new-media/distribution';
import type { VideoChannel } from '@/api/agent/new-media/video-engine';
import { toneEntry } from '@/shared/crm-enum';
import type { CrmEnumEntry, SemanticTone } from '@/shared/crm-enum';

type Labels = Readonly<Record<string, string>>;

/** The label of a code; the last one stands for every other code. */
const labelsOf = (labels: Labels, otherwise: string) => (code: null | string | undefined) =>
  labels[code ?? ''] ?? otherwise;

/**
 * `as const` keeps the keys and texts literal, so a default such as TIER_LABELS.KNOWLEDGE_IP is
 * checked by the compiler.
 */
export const TIER_LABELS = {
  KNOWLEDGE_IP: '行业干货创作者号',
  OFFICIAL_BLUE_V: '企业官方主号',
  ENTERTAINMENT_IP: '职场共鸣号',
  AD_ADVERTISER: '付费推广广告户',
} as const;

export const FORMAT_LABELS = {
  ARTICLE_AND_VIDEO: '图文 + 短视频双栖',
  VIDEO_ONLY: '仅竖屏短视频',
  ARTICLE_ONLY: '仅图文长帖',
} as const;

export const PUBLISH_MODE_LABELS = {
  ASSISTED_PACKAGE: '合规成品包人工发表',
  WECHAT_DRAFT_API: '公众号官方草稿箱直推',
  OAUTH_API: '开放平台自动直投',
} as const;

/**
 * Typed by AccountLifecycle: a state added to that type does not compile until it has a label
 * here. accountHealth uses the same three texts but also weighs the warnings.
 */
export const LIFECYCLE_LABELS: Readonly<Record<AccountLifecycle, string>> = {
  ACTIVE: '正常在用',
  WARNING: '需关注提醒',
  SUSPENDED: '暂停使用',
};

const TEMPLATE_LABELS = {
  SHORT_DRAMA_REVERSAL: '模板1·短剧剧情反转风',
  WORKPLACE_RESTRAINED_DEMO: '模板2·职场实景+产品微演示风',
} as const;

/** In the order in which a receipt offers them */
export const RELEASE_LABELS = {
  PENDING_PUBLISH: '待发布',
  SUBMITTED: '已提交待公开',
  PLATFORM_REVIEWING: '平台审核中',
  PUBLIC_VISIBLE: '公开可见',
  PAUSED_EXCEPTION: '发布异常待核查',
} as const;

/**
 * PENDING_PUBLISH has no entry, and planStatus shows such stages in a neutral tone.
 */
const RELEASE_TONES: Readonly<Record<string, SemanticTone>> = {
  PAUSED_EXCEPTION: 'danger',
  PLATFORM_REVIEWING: 'info',
  PUBLIC_VISIBLE: 'success',
  SUBMITTED: 'info',
};

/**
 * An account without a subject is shown under this label, so one with an unknown tier reads as a
 * knowledge account.
 */
const tierLabel = labelsOf(TIER_LABELS, TIER_LABELS.KNOWLEDGE_IP);
export const formatLabel = labelsOf(FORMAT_LABELS, FORMAT_LABELS.ARTICLE_AND_VIDEO);
export const publishModeLabel = labelsOf(PUBLISH_MODE_LABELS, PUBLISH_MODE_LABELS.ASSISTED_PACKAGE);
/**
 * A stage that is not in the table is shown as waiting to be published.
 */
const releaseLabel = labelsOf(RELEASE_LABELS, RELEASE_LABELS.PENDING_PUBLISH);
export const templateLabel = labelsOf(TEMPLATE_LABELS, TEMPLATE_LABELS.WORKPLACE_RESTRAINED_DEMO);

/**
 * A suspended account is reported as such whatever its warnings say. Otherwise a single warning is
 * enough to ask for attention, even while the lifecycle is still ACTIVE.
 */
export function accountHealth(
  account: Pick<MediaAccount, 'healthWarnings' | 'lifecycleStatus'>,
): CrmEnumEntry {
  if (account.lifecycleStatus === 'SUSPENDED') return toneEntry('neutral', '暂停使用');
  return account.healthWarnings.length > 0 || account.lifecycleStatus === 'WARNING'
    ? toneEntry('warning', '需关注提醒')
    : toneEntry('success', '正常在用');
}

/** Whose name it was opened in */
export const accountSubject = ({ accountTier, entitySubject }: MediaAccount): string =>
  entitySubject || tierLabel(accountTier);

/** Where those go who ask about something */
export const accountEntry = ({ consultationEntry }: MediaAccount): string =>
  consultationEntry || '统一落地页承接';

/** What is worth knowing beside its state */
export const accountNote = ({
  dailyPostLimit,
  healthWarnings,
  postsTodayCount,
  remark,
}: MediaAccount): string =>
  healthWarnings[0] || remark || `今日发文 ${postsTodayCount}/${dailyPostLimit}`;

/**
 * Every status other than ACTIVE reads as switched off.
 */
export const optionStatus = (status: DictOptionStatus): CrmEnumEntry =>
  status === 'ACTIVE' ? toneEntry('success', '启用中') : toneEntry('neutral', '已停用');

/**
 * Whatever is not approved, published or rejected is shown as waiting for a person, so an unknown
 * state never looks ready to publish.
 */
export function reviewState(state: ContentAsset['approvalState']): CrmEnumEntry {
  switch (state) {
    case 'APPROVED': {
      return toneEntry('success', '已通过可发布');
    }
    case 'PUBLISHED': {
      return toneEntry('info', '已发布归档');
    }
    case 'REJECTED': {
      return toneEntry('danger', '已退回重改');
    }
    default: {
      return toneEntry('warning', '待人工审核');
    }
  }
}

/**
 * Checks in order of weight: a stopped budget, a budget not yet granted, and only then the stage
 * of the release. A plan that is publicly visible but over budget is therefore shown as paused.
 */
export function planStatus(
  plan: Pick<
    DistributionPlan,
    'circuitBreakerTriggered' | 'releaseStage' | 'spentAmount' | 'status' | 'totalBudget'
  >,
): CrmEnumEntry {
  if (plan.circuitBreakerTriggered || plan.status === 'PAUSED_OVER_BUDGET') {
    // The amounts are converted because text compares by characters, by which "900.00" would
    // exceed "3000.00".
    const total = Number(plan.totalBudget);
    // Tells the two reasons for a stop apart: 3000.00 spent of 3000.00 is the total used up,
    // 300.00 of 3000.00 is the daily limit. Without a total above 0 the daily limit is named,
    // since 0 >= 0 would otherwise count as used up.
    const usedUp = total > 0 && Number(plan.spentAmount) >= total;
    return toneEntry('danger', usedUp ? '总预算已用完' : '超日限已暂停');
  }
  if (plan.status === 'PENDING_BUDGET_APPROVAL') return toneEntry('warning', '待批准推广预算');
  if (plan.status === 'BUDGET_RETURNED') return toneEntry('neutral', '推广预算已退回');
  // Tone and label are looked up separately, so an unknown stage still gets both: neutral, and the
  // label for waiting.
  return toneEntry(RELEASE_TONES[plan.releaseStage] ?? 'neutral', releaseLabel(plan.releaseStage));
}

/**
 * Levels that are not listed fall to the default and are shown as a clear wish for an appointment.
 */
export function leadIntent(level: string): CrmEnumEntry {
  switch (level) {
    case 'CURIOUS_INQUIRY': {
      return toneEntry('info', '一般了解提问');
    }
    case 'EXISTING_CUSTOMER': {
      return toneEntry('info', '老客户服务咨询');
    }
    case 'INVALID_NOISE': {
      return toneEntry('neutral', '无效噪音互动');
    }
    default: {
      return toneEntry('success', '明确预约意向');
    }
  }
}

/** In the order in which they are offered */
export const FOLLOWUP_LABELS = {
  CONTACTED: '已电话/微信联系',
  BOOKED_NEXT: '已预约演示时间',
  NOT_NEEDED_NOW: '当前暂不需要',
  UNREACHABLE: '暂无法联系上',
  REASSIGNED: '已转交对应顾问',
} as const;

/**
 * The default is kept out of FOLLOWUP_LABELS: it describes a lead that nobody has contacted, which
 * is not a result to choose from.
 */
export const followupLabel = labelsOf(FOLLOWUP_LABELS, '待真人首次联系');

/**
 * Without a known routing result, the lead is said to stay in this ledger.
 */
export const leadRoutingLabel = labelsOf(
  {
    MATCHED_EXISTING_CUSTOMER: '已关联既有客户档案',
    MATCHED_EXISTING_LEAD: '已归并既有线索防撞单',
    ROUTED_NEW_LEAD: '已转入销售线索池',
  },
  '留在获客台账跟进',
);

/**
 * Only an acknowledgement or a rejection by the platform has its own text; every other state reads
 * as stored and not yet sent back.
 */
export const postbackLabel = labelsOf(
  { DELIVERED_ACK: '广告平台已确认接收', REJECTED_BY_PLATFORM: '平台接口退回待核对' },
  '已加密存档待配置令牌回传',
);

export const skillStorageLabel = labelsOf(
  {
    LOCAL_DIRECTORY: '单机本地受控目录直读',
    NACOS_CORVANE_CONFIG: 'corvane-config 配置中心动态热拉取',
  },
  '内置默认技能包兜底',
);

/** In the order in which they are offered */
export const VIDEO_CHANNEL_LABELS: Readonly<Record<VideoChannel, string>> = {
  ALI_BAILIAN_DOCUMENTARY:
    '阿里百炼直连 · 极简纪实稳态通道（通义万相 + CosyVoice · 国内零代理默认）',
  ALI_HAPPYHORSE_PRIMARY: '阿里 HappyHorse 1.1 国内多角色通道（2-3头像锁脸推荐 · 百炼直连）',
  ALI_WAN_PRIMARY: '阿里通义万相 Wan 2.7 国内旗舰通道（百炼直连 wan2.7-r2v/i2v）',
  KLING_VIDEO_PRIMARY: '快手可灵 Kling 4.0 国内短剧通道（评估替代商汤 Seko）',
  VOLC_SEEDANCE_PRIMARY: '火山方舟 Seedance 2.5 主通道（国内直连）',
  GOOGLE_FLOW_PRIMARY: 'Google 音画视频大模型通道（gemini-omni-1.2-flash · 直连无代理）',
  NANO_BANANA_CINEMATIC: 'Nano Banana 2 写实剧照 + 真人配音稳态通道',
};

/**
 * Several codes may share one text, as both Seedance codes do. For a code without an entry,
 * videoProviderLabel goes by whether a video is stored: then it names a finished video, otherwise
 * a script ready to be rendered.
 */
const PROVIDERS: Labels = {
  ALI_BAILIAN_DOCUMENTARY: '阿里百炼纪实稳态直出',
  ALI_HAPPYHORSE_1_1: '阿里 HappyHorse 1.1 多角色直出',
  ALI_WAN_2_7: '阿里通义万相 Wan 2.7 直出',
  EXTERNAL_UPLOAD: '外部工作台精修成片',
  GOOGLE_FLOW_OMNI: 'Google 音画视频大模型直出',
  GOOGLE_GEMINI_OMNI_VIDEO: 'Google 音画视频大模型直出',
  KLING_VIDEO_V4: '快手可灵 Kling 4.0 直出',
  MULTIMODAL_MATERIAL_CUT: '真实录屏与截图多模态混剪',
  NANO_BANANA_CINEMATIC: 'Nano Banana 2 写实剧照+真人配音',
  NANO_BANANA_CINEMATIC_TTS: 'Nano Banana 2 写实剧照+真人配音',
  VOLC_SEEDANCE_2_5: '火山方舟 Seedance 2.5 直出',
  VOLC_SEEDANCE_VIDEO: '火山方舟 Seedance 2.5 直出',
};

/** What made the video of a package */
export const videoProviderLabel = ({
  hasPersistedVideo,
  videoProviderUsed,
}: Pick<ContentAsset, 'hasPersistedVideo' | 'videoProviderUsed'>): string =>
  PROVIDERS[videoProviderUsed ?? ''] ??
  (hasPersistedVideo ? '已持久化成片视频' : '脚本已就绪·可一键渲染真视频');
