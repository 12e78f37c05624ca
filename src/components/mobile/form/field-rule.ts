import type { FieldRule } from '@/components/controls/form-fields';

/** What a field of a form must fulfil; the fault is looked for at the time of the check. */
export function fieldRule(fault: () => string, required = false): FieldRule {
  return { fault, required };
}

/** The same for a form whose faults are found all at once: each field, and whether it is required. */
export function fieldRules<Key extends string>(
  faults: () => Partial<Record<NoInfer<Key>, string>>,
  fields: Readonly<Record<Key, boolean>>,
): Record<Key, FieldRule> {
  const rules = Object.entries<boolean>(fields).map(([key, required]) => [
    key,
    fieldRule(() => faults()[key as Key] ?? '', required),
  ]);
  return Object.fromEntries(rules) as Record<Key, FieldRule>;
}

/** The fields of a form by their labels: `labelledFields({ title: '标题' })` */
export const labelledFields = (
  labels: Readonly<Record<string, string>>,
): Record<string, { label: string }> =>
  Object.fromEntries(Object.entries(labels).map(([key, label]) => [key, { label }]));
