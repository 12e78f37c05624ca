import type { FieldRule } from '@/components/controls/form-fields';

/** What a field of a form must fulfil; the fault is looked for at the time of the check. */
export function fieldRule(fault: () => string, required = false): FieldRule {
  return { fault, required };
}
