/*
 * Checks a value, given as text, against the type and limits of a custom field, and returns the
 * first fault. Options and text length are settled early; the other types must match a pattern,
 * and numbers then their bounds.
 */
import type { ConfigFieldSpec, ConfigFieldType } from './business-configuration';

type ValueRules = Pick<ConfigFieldSpec, 'label' | 'type'> &
  Partial<Pick<ConfigFieldSpec, 'maximum' | 'maxLength' | 'minimum'>>;

const forms: Partial<Record<ConfigFieldType, { name: string; pattern: RegExp }>> = {
  BOOLEAN: { name: '是或否', pattern: /^(true|false)$/ },
  DATE: { name: '日期', pattern: /^\d{4}-(0[1-9]|1[0-2])-(0[1-9]|[12]\d|3[01])$/ },
  DECIMAL: { name: '数字', pattern: /^-?\d+(\.\d+)?$/ },
  INTEGER: { name: '整数', pattern: /^-?\d+$/ },
};

/** Why a value cannot be stored in a custom field, or an empty text. */
export function faultOfValue(
  { label, maximum, maxLength, minimum, type }: ValueRules,
  given: string,
  options: readonly { value: string }[] = [],
): string {
  const value = given.trim();
  // Blank passes for each type; whether a value is required is not judged here.
  if (!value) return '';
  if (type === 'DICT') {
    return options.some((option) => option.value === value) ? '' : `“${label}”的选项已失效。`;
  }
  if (type === 'TEXT') {
    const limit = maxLength ?? 1000;
    return value.length > limit ? `“${label}”不能超过 ${limit} 字。` : '';
  }
  const form = forms[type];
  if (form && !form.pattern.test(value)) return `“${label}”须为${form.name}。`;
  if (type !== 'INTEGER' && type !== 'DECIMAL') return '';
  // Bounds are texts, so "0" is truthy and still applies, while null or an empty one sets no
  // limit. A value equal to a bound passes.
  if (minimum && Number(value) < Number(minimum)) return `“${label}”不能小于 ${minimum}。`;
  return maximum && Number(value) > Number(maximum) ? `“${label}”不能大于 ${maximum}。` : '';
}
