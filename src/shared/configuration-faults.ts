/*
 * Finds the faults of one draft entry and files each text under the name of its input. The kind
 * picks the checks: fields and numbering rules have their own, while teams and dictionaries share
 * the key and label checks. The whole draft is passed in because duplicates and references can
 * only be judged against the other entries. Default values go through the same check as entered
 * values.
 */
import type {
  BusinessConfiguration,
  ConfigFieldSpec,
  NumberingRule,
} from './business-configuration';
import { isConfigurationKey } from './configuration-rules';
import { faultOfValue } from './custom-field-value';

/** What is wrong with an entry, by its input; an empty text for nothing. */
export type EntryFaults = Readonly<Record<string, string>>;

/** What the service refuses in one entry of a draft, beyond the rules of the draft as a whole. */
export function entryFaults(
  draft: BusinessConfiguration,
  kind: keyof BusinessConfiguration,
  index: number,
): EntryFaults {
  const { dictionaries, fields, numbering, teams } = draft;
  const field = kind === 'fields' && fields[index];
  if (field) return fieldFaults(field, draft);
  const rule = kind === 'numbering' && numbering[index];
  if (rule) return ruleFaults(rule, numbering);
  const entries = kind === 'teams' ? teams : dictionaries;
  const { key = '', label = '' } = entries[index] ?? {};
  // Fields find what they refer to by its key.
  const twice = entries.filter((entry) => entry.key === key).length > 1;
  // The shape of the key is judged before its uniqueness, so an input shows one text at a time.
  return {
    key: keyFault(key) || (twice ? `${kind === 'teams' ? '部门范围' : '字典'}键不能重复。` : ''),
    label: labelFault(label),
  };
}

function fieldFaults(field: ConfigFieldSpec, draft: BusinessConfiguration) {
  const { dictionaries, fields, teams } = draft;
  const { defaultValue, dictionaryKey, entity, key, label, teamKey, type } = field;
  const { maximum, maxLength, minimum } = field;
  const isNumber = type === 'INTEGER' || type === 'DECIMAL';
  // An unset bound counts as 0 and passes.
  const boundFault = (name: string, bound: null | string) =>
    isNumber && Number.isNaN(Number(bound || 0)) ? `${name}须为数字。` : '';
  // Bounds that are not numbers become NaN, which compares false, so they are reported as such and
  // not as crossed too. Minimum 9 with maximum 1 is crossed, and the text goes to the minimum.
  const crossed = isNumber && minimum && maximum && Number(minimum) > Number(maximum);
  const whole = Number.isInteger(maxLength) && Number(maxLength) > 0;
  // Undefined when the dictionary is not in the draft; any default value of a DICT field is then
  // refused.
  const options = dictionaries.find((dictionary) => dictionary.key === dictionaryKey)?.options;
  // The field finds itself too, so a duplicate means more than one match. The same key under
  // another entity is fine.
  const twice = fields.filter((other) => other.entity === entity && other.key === key).length > 1;
  const known = !teamKey || teams.some((team) => team.key === teamKey);
  // The label is swapped so that the text names the default value input instead of the field.
  return {
    defaultValue: faultOfValue({ ...field, label: '默认值' }, defaultValue ?? '', options),
    key: keyFault(key) || (twice ? '同一业务域的字段键不能重复。' : ''),
    label: labelFault(label),
    maximum: boundFault('最大值', maximum),
    maxLength: type === 'TEXT' && maxLength && !whole ? '长度上限须为正整数。' : '',
    minimum: boundFault('最小值', minimum) || (crossed ? '最小值不能大于最大值。' : ''),
    teamKey: known ? '' : '引用的部门范围不存在。',
  };
}

function ruleFaults(rule: NumberingRule, rules: readonly NumberingRule[]) {
  const { entity, prefix, timeZone, width } = rule;
  const others = rules.filter((other) => other.entity === entity).length > 1;
  const digits = Number.isInteger(width) && width >= 1 && width <= 12;
  return {
    entity: others ? '同一业务域只能有一条编号规则。' : '',
    prefix: /^[\w-]{0,20}$/.test(prefix)
      ? ''
      : '编号前缀须为 20 个以内的字母、数字、下划线或连字符。',
    timeZone: isTimeZone(timeZone) ? '' : '编号时区不存在。',
    width: digits ? '' : '流水号位数须为 1 至 12 的整数。',
  };
}

const keyFault = (key: string) =>
  isConfigurationKey(key) ? '' : '键须为小写字母开头的 2 至 40 个小写字母、数字或下划线。';

const labelFault = (label: string) => (label.trim() ? '' : '名称必填。');

function isTimeZone(timeZone: string): boolean {
  try {
    // The constructor throws a RangeError for a time zone it does not know, which the catch turns
    // into false.
    return Boolean(new Intl.DateTimeFormat('zh-CN', { timeZone }));
  } catch {
    return false;
  }
}
