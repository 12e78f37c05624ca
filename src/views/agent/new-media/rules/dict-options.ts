/*
 * Looks up the configurable options and turns their codes into labels, paths and short
 * explanations. Every lookup goes through optionsOf, which picks either the tenant's list or the
 * built-in one and never mixes them. Since the tenant's list may lack a code that a record uses,
 * the label and path functions have fixed texts to fall back on. The functions keep no state; they
 * take the workspace, or undefined before it is loaded, as their source.
 */
import { presetDictOptions } from '@/api/agent/new-media/dict-presets';
import type { DictCategory, DictOption } from '@/api/agent/new-media/dict-options';
import type { NewMediaWorkspace } from '@/api/agent/new-media/workspace';

/** The tenant's options, or the built-in ones as long as it has none of any category */
export type DictSource = Pick<NewMediaWorkspace, 'dictOptions'> | undefined;

export function optionsOf(source: DictSource): readonly DictOption[] {
  // One option of the tenant in any category is enough to put all built-in ones aside, so its
  // other categories can then be empty.
  const own = source?.dictOptions ?? [];
  return own.length > 0 ? own : presetDictOptions;
}

/** What a picker offers: a record keeps showing an option that was archived since. */
export function activeOptions(
  source: DictSource,
  category: DictCategory,
  current?: null | string,
): DictOption[] {
  // An archived option passes only if it is the current one; without a current code, just the
  // active ones are left.
  return optionsOf(source).filter(
    ({ dictCategory, optionCode, status }) =>
      dictCategory === category && (status === 'ACTIVE' || optionCode === current),
  );
}

export function findOption(
  source: DictSource,
  category: DictCategory,
  code: null | string | undefined,
): DictOption | undefined {
  // Records without a code are common input here and simply have no option.
  if (!code) return undefined;
  // The status is not looked at, so an archived option still gives its label, path and behaviour
  // to older records.
  return optionsOf(source).find(
    ({ dictCategory, optionCode }) => dictCategory === category && optionCode === code,
  );
}

/** For a picker: <CrmSelect :options="pickerOptions(workspace, 'PRIMARY_ACTION', form.action)" /> */
export const pickerOptions = (...asked: Parameters<typeof activeOptions>) =>
  activeOptions(...asked).map(({ optionCode, optionLabel }) => ({
    label: optionLabel,
    value: optionCode,
  }));

/** Where a conversion action leads */
export function landingPathOf(source: DictSource, action: null | string | undefined): string {
  // An empty path counts as none and falls through to the fixed ones: an action TRIAL with an
  // empty path leads to the ten-minute demo, as does an unknown or absent action.
  const own = findOption(source, 'PRIMARY_ACTION', action)?.landingPagePath;
  if (own) return own;
  if (action === 'PLATFORM_CONSULT') return '/start?intent=platform_consult';
  return action === 'WATCH_DEMO' ? '/start?intent=watch_demo' : '/start?intent=book_10min_demo';
}

/** Only paid content has budgets and advertisements. */
export function isPaidAdEngine(source: DictSource, engine: null | string | undefined): boolean {
  // The code PAID_AD is enough, even if the tenant's list does not contain it. Any other code, say
  // FEED, counts as paid when its option has the behaviour PAID_AD.
  return (
    engine === 'PAID_AD' ||
    findOption(source, 'CONTENT_ENGINE_TYPE', engine)?.baseBehavior === 'PAID_AD'
  );
}

/**
 * Builds a label function that tries three things in turn: the option's own label, the fixed label
 * of the code, then `otherwise`. For WATCH_DEMO, a tenant's wording wins over the fixed one, and a
 * null code ends at `otherwise`.
 */
const labelOf =
  (category: DictCategory, labels: Readonly<Record<string, string>>, otherwise: string) =>
  (source: DictSource, code: null | string | undefined): string =>
    findOption(source, category, code)?.optionLabel ?? labels[code ?? ''] ?? otherwise;

export const problemSourceLabel = labelOf(
  'PROBLEM_SOURCE',
  {
    DEMO_BOTTLENECK: '演示卡点问题',
    LOST_DEAL_REASON: '未成交真实原因',
    RELEASED_CAPABILITY: '新上线已验证能力',
  },
  '客户高频重复提问',
);

export const conversionActionLabel = labelOf(
  'PRIMARY_ACTION',
  { PLATFORM_CONSULT: '平台私信/评论咨询', WATCH_DEMO: '先看3分钟产品演示' },
  '预约10分钟一对一演示',
);

export const materialRoleLabel = labelOf(
  'MATERIAL_USAGE_ROLE',
  {
    B_ROLL_FOOTAGE: '办公实拍空镜（竖屏氛围过场）',
    SCENE_REFERENCE: '首帧锁景参考图（直传视频大模型）',
  },
  '产品实操演示（中段无裁切混剪）',
);

const CATEGORY_LABELS: Readonly<Record<DictCategory, string>> = {
  CONTENT_ENGINE_TYPE: '内容引流类型',
  MATERIAL_USAGE_ROLE: '素材参演角色',
  PRIMARY_ACTION: '唯一承接动作（含联动落地页）',
  PROBLEM_SOURCE: '痛点问题来源',
};

export const DICT_CATEGORIES: readonly DictCategory[] = [
  'PROBLEM_SOURCE',
  'PRIMARY_ACTION',
  'CONTENT_ENGINE_TYPE',
  'MATERIAL_USAGE_ROLE',
];

/**
 * Takes any string, so the table is read as one that may have no entry; an unknown category is
 * called a problem source.
 */
export const categoryLabel = (category: string): string =>
  (CATEGORY_LABELS as Readonly<Record<string, string>>)[category] ?? '痛点问题来源';

/**
 * Keyed by the behaviour of an option, not by its code. Behaviours without an entry, the empty one
 * included, get the default text in optionDetail.
 */
const ENGINE_DETAILS: Readonly<Record<string, string>> = {
  ORGANIC_ENTERTAINMENT: '免费共鸣引流（默认短剧反转模板）',
  PAID_AD: '付费推广投流（启用预算审批与日限熔断）',
};
const ROLE_DETAILS: Readonly<Record<string, string>> = {
  B_ROLL_FOOTAGE: '归一化 9:16 氛围空镜过场',
  SCENE_REFERENCE: '首帧锁景参考图（直传视频大模型）',
};

/** What an option brings about */
export function optionDetail(option: DictOption): string {
  const behavior = option.baseBehavior ?? '';
  switch (option.dictCategory) {
    case 'CONTENT_ENGINE_TYPE': {
      return ENGINE_DETAILS[behavior] ?? '免费干货引流（默认职场实景微演示模板）';
    }
    case 'MATERIAL_USAGE_ROLE': {
      return ROLE_DETAILS[behavior] ?? '中段暗色景深无裁切混剪（保留16:9全界面）';
    }
    case 'PRIMARY_ACTION': {
      // Stays empty without a keyword, so that no separator is left hanging behind the path.
      const keyword = option.defaultCtaKeyword ? ` · 暗号「${option.defaultCtaKeyword}」` : '';
      return `落地页：${option.landingPagePath || '/start?intent=book_10min_demo'}${keyword}`;
    }
    default: {
      return option.description || '选题池痛点来源分类';
    }
  }
}
