import type { ConfiguredField } from '@/api/configuration/configured-records';
import { textOrDash } from '@/shared/display-format';

export const BOOLEAN_LABELS: Readonly<Record<string, string>> = { true: '是', false: '否' };

/** A custom field's value in words. */
export function customFieldText({ options, type, value }: ConfiguredField): string {
  const text = value?.trim() ?? '';
  if (type === 'BOOLEAN') return BOOLEAN_LABELS[text] ?? textOrDash(text);
  if (!text || !options?.length) return textOrDash(text);
  const labels = new Map(options.map((option) => [option.value, option.label]));
  // A comma parts several values, but may also stand inside one.
  const parts = labels.has(text) ? [text] : text.split(',').map((part) => part.trim());
  return parts.map((part) => labels.get(part) ?? part).join('、');
}

/** The same where it can only be read, if at all. */
export const fixedFieldText = (field: ConfiguredField): string =>
  field.readMode === 'HIDDEN' ? '不显示' : customFieldText(field);
