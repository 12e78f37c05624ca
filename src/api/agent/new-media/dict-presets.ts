/*
 * Supplies the built-in dictionary options in the same shape as those the service stores, so that
 * both can be shown alike. `presets` fills in the common fields for one category at a time, and
 * the results are joined into one flat list. `isPreset` recognises them by the id prefix given
 * there, so the two must change together.
 */
import type { DictCategory, DictOption } from './dict-options';

/**
 * Code and label are required; other fields given here replace the defaults.
 */
type Preset = Pick<DictOption, 'optionCode' | 'optionLabel'> & Partial<DictOption>;

/**
 * Id and order come from the position: `DEMO_BOTTLENECK`, second under `src`, gets `preset-src-2`
 * and 20. Inserting an option therefore shifts the ids of those after it. The option is spread
 * last so that its own values win over the defaults.
 */
const presets = (prefix: string, dictCategory: DictCategory, options: readonly Preset[]) =>
  options.map((option, at): DictOption => ({
    dictCategory,
    id: `preset-${prefix}-${at + 1}`,
    sortOrder: (at + 1) * 10,
    status: 'ACTIVE',
    systemPreset: true,
    updatedAt: '',
    ...option,
  }));

/** A built-in one; what the tenant has saved bears an id of the service. */
export const isPreset = ({ id }: Pick<DictOption, 'id'>): boolean => id.startsWith('preset-');

/** Used until the tenant has options of its own. */
export const presetDictOptions: readonly DictOption[] = [
  ...presets('src', 'PROBLEM_SOURCE', [
    { optionCode: 'REPEATED_INQUIRY', optionLabel: '客户高频重复提问' },
    { optionCode: 'DEMO_BOTTLENECK', optionLabel: '演示卡点问题' },
    { optionCode: 'LOST_DEAL_REASON', optionLabel: '未成交真实原因' },
    { optionCode: 'RELEASED_CAPABILITY', optionLabel: '新上线已验证能力' },
  ]),
  ...presets('act', 'PRIMARY_ACTION', [
    {
      defaultCtaKeyword: '预约10分钟演示',
      landingPagePath: '/start?intent=book_10min_demo',
      optionCode: 'BOOK_10MIN_DEMO',
      optionLabel: '预约10分钟一对一演示',
    },
    {
      defaultCtaKeyword: '看3步演示',
      landingPagePath: '/start?intent=watch_demo',
      optionCode: 'WATCH_DEMO',
      optionLabel: '先看3分钟产品演示',
    },
    {
      defaultCtaKeyword: '在线咨询',
      landingPagePath: '/start?intent=platform_consult',
      optionCode: 'PLATFORM_CONSULT',
      optionLabel: '平台私信/评论咨询',
    },
  ]),
  ...presets('eng', 'CONTENT_ENGINE_TYPE', [
    {
      baseBehavior: 'ORGANIC_KNOWLEDGE',
      optionCode: 'ORGANIC_KNOWLEDGE',
      optionLabel: '免费问题解答干货',
    },
    {
      baseBehavior: 'ORGANIC_ENTERTAINMENT',
      optionCode: 'ORGANIC_ENTERTAINMENT',
      optionLabel: '免费职场场景共鸣',
    },
    { baseBehavior: 'PAID_AD', optionCode: 'PAID_AD', optionLabel: '付费推广评测' },
  ]),
  ...presets('role', 'MATERIAL_USAGE_ROLE', [
    {
      baseBehavior: 'PRODUCT_SHOWCASE',
      optionCode: 'PRODUCT_SHOWCASE',
      optionLabel: '产品实操演示（中段暗色景深无裁切混剪）',
    },
    {
      baseBehavior: 'SCENE_REFERENCE',
      optionCode: 'SCENE_REFERENCE',
      optionLabel: '首帧锁景参考图（直传视频大模型锁景锁脸）',
    },
    {
      baseBehavior: 'B_ROLL_FOOTAGE',
      optionCode: 'B_ROLL_FOOTAGE',
      optionLabel: '办公实拍空镜（归一化 9:16 氛围过场）',
    },
  ]),
];
