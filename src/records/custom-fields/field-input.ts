import type { ConfiguredField } from '@/api/configuration/configured-records';
import { faultOfValue } from '@/shared/custom-field-value';

import { storedText } from './custom-fields-file';

/** What the input of a field starts with: a protected value is replaced, never edited. */
export function startingInput(field: ConfiguredField): string {
  return field.readMode === 'PLAIN' ? storedText(field) : '';
}

/** What the service refuses in any case; how long or large a value may be only it knows. */
export const inputFault = ({ label, options, type }: ConfiguredField, typed = ''): string =>
  faultOfValue({ label, maxLength: Infinity, type }, typed, options ?? []);

/** Whether what was chosen is no longer among the options of its field. */
export const lacksOption = ({ options, type }: ConfiguredField, chosen = '') =>
  type === 'DICT' && chosen !== '' && !options?.some(({ value }) => value === chosen);

/**
 * The fields to send: those that the user changed, and those that take their default. A protected
 * value whose input was left blank stays as it is, unless it was cleared.
 */
export function valuesToSend(
  fields: readonly ConfiguredField[],
  inputs: ReadonlyMap<string, string>,
  changed: ReadonlySet<string>,
  cleared: ReadonlySet<string> = new Set(),
): Record<string, string> {
  const sent = fields.filter(({ defaultValue, key, readMode, value, writable }) => {
    if (!writable) return false;
    if (readMode !== 'PLAIN' && !inputs.get(key)?.trim()) return cleared.has(key);
    return changed.has(key) || (typeof value !== 'string' && Boolean(defaultValue));
  });
  return Object.fromEntries(sent.map(({ key }) => [key, inputs.get(key) ?? '']));
}
