/*
 * Checks one custom field value against its field's type, length, range or options, and answers
 * with the message for the user.
 */
import type { ConfigFieldSpec, ConfigFieldType } from '../../../src/shared/business-configuration';

const patterns: Partial<Record<ConfigFieldType, RegExp>> = {
  BOOLEAN: /^(true|false)$/,
  DATE: /^\d{4}-(0[1-9]|1[0-2])-(0[1-9]|[12]\d|3[01])$/,
  DECIMAL: /^-?\d+(\.\d+)?$/,
  INTEGER: /^-?\d+$/,
};

/** Why a value cannot be stored in a field, or an empty text. */
export function faultOfValue(
  field: ConfigFieldSpec,
  given: string,
  options: readonly { value: string }[],
): string {
  const value = given.trim();
  const { label, maxLength, maximum, minimum, type } = field;
  // Blank passes for every type; whether a field must be filled is not decided here.
  if (!value) return '';
  if (type === 'DICT') {
    return options.some((option) => option.value === value) ? '' : `“${label}”的选项已失效。`;
  }
  if (type === 'TEXT') {
    return value.length > (maxLength ?? 1000) ? `“${label}”过长。` : '';
  }
  // A type without a pattern is refused too, since the missing test counts as failed.
  if (!patterns[type]?.test(value)) return `“${label}”的格式不正确。`;
  if (type !== 'INTEGER' && type !== 'DECIMAL') return '';
  // An empty or absent limit is not checked.
  if (minimum && Number(value) < Number(minimum)) return `“${label}”不能小于 ${minimum}。`;
  return maximum && Number(value) > Number(maximum) ? `“${label}”不能大于 ${maximum}。` : '';
}
