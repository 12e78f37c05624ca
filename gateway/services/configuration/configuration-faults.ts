import type {
  BusinessConfiguration,
  ConfigFieldSpec,
  NumberingRule,
} from '../../../src/shared/business-configuration';
import { validateConfiguration } from '../../../src/shared/configuration-rules';
import type { PublishedVersion } from './configuration-book';
import { faultOfValue } from './field-values';

export const configurationLimits = { dictionaryLimit: 100, fieldLimit: 200 };

/** Why a draft cannot be stored, or an empty text. */
export function faultOfDraft(
  draft: BusinessConfiguration,
  versions: readonly PublishedVersion[],
): string {
  const { dictionaryLimit, fieldLimit } = configurationLimits;
  if (draft.fields.length > fieldLimit) return `自定义字段不能超过 ${fieldLimit} 个。`;
  if (draft.dictionaries.length > dictionaryLimit) return `字典不能超过 ${dictionaryLimit} 个。`;
  return (
    validateConfiguration(draft) ||
    faultOfChange(draft, versions) ||
    firstFault(draft.fields, (field) => faultOfField(field, draft)) ||
    firstFault(draft.numbering, (rule) => faultOfRule(rule, draft)) ||
    faultOfTeams(draft) ||
    (hasTwice(draft.dictionaries) ? '字典键不能重复。' : '')
  );
}

/** Records hold values of whatever was published once. */
function faultOfChange(draft: BusinessConfiguration, versions: readonly PublishedVersion[]) {
  const inDraft = (wanted: ConfigFieldSpec) =>
    draft.fields.find(({ entity, key }) => entity === wanted.entity && key === wanted.key);
  const lost = versions[0]?.spec.fields.find((field) => !inDraft(field));
  if (lost) return `已发布字段“${lost.label}”的业务域和键不能修改，可停用该字段。`;
  const changed = versions
    .flatMap(({ spec }) => spec.fields)
    .find((field) => (inDraft(field)?.type ?? field.type) !== field.type);
  return changed ? `已发布字段“${changed.label}”的类型不能修改。` : '';
}

function faultOfField(field: ConfigFieldSpec, { dictionaries, teams }: BusinessConfiguration) {
  const { defaultValue, dictionaryKey, label, maximum, maxLength, minimum, teamKey } = field;
  if (teamKey && !teams.some(({ key }) => key === teamKey)) {
    return `“${label}”引用的部门范围不存在。`;
  }
  if (maxLength && !(Number.isInteger(maxLength) && maxLength > 0)) {
    return `“${label}”的长度上限须为正整数。`;
  }
  const bounds = [minimum, maximum].map((bound) => Number(bound || 0));
  if (bounds.some(Number.isNaN)) return `“${label}”的最小值和最大值须为数字。`;
  if (minimum && maximum && Number(minimum) > Number(maximum)) {
    return `“${label}”的最小值不能大于最大值。`;
  }
  const options = dictionaries.find(({ key }) => key === dictionaryKey)?.options ?? [];
  const fault = faultOfValue(field, defaultValue ?? '', options);
  return fault && `默认值不可用：${fault}`;
}

function faultOfRule(rule: NumberingRule, { numbering }: BusinessConfiguration): string {
  const { entity, prefix, timeZone, width } = rule;
  if (numbering.filter((other) => other.entity === entity).length > 1) {
    return '同一业务域只能有一条编号规则。';
  }
  if (!/^[\w-]{0,20}$/.test(prefix)) return '编号前缀须为 20 个以内的字母、数字、下划线或连字符。';
  if (!Number.isInteger(width) || width < 1 || width > 12) {
    return '流水号位数须为 1 至 12 的整数。';
  }
  return isTimeZone(timeZone) ? '' : '编号时区不存在。';
}

function faultOfTeams({ teams }: BusinessConfiguration): string {
  if (teams.some(({ key, label }) => !/^[a-z][a-z0-9_]{1,39}$/.test(key) || !label.trim())) {
    return '部门范围的键须为小写字母开头的字母、数字或下划线，名称必填。';
  }
  return hasTwice(teams) ? '部门范围的键不能重复。' : '';
}

/** Fields find what they refer to by its key. */
const hasTwice = (entries: readonly { key: string }[]) =>
  new Set(entries.map(({ key }) => key)).size < entries.length;

function isTimeZone(timeZone: string): boolean {
  try {
    return Boolean(new Intl.DateTimeFormat('zh-CN', { timeZone }));
  } catch {
    return false;
  }
}

const firstFault = <T>(entries: readonly T[], faultOf: (entry: T) => string) =>
  entries.map(faultOf).find(Boolean) ?? '';
