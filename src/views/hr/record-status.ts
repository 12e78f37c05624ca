/*
 * Gives records and employees a status tag with a label, a tone and a description. Labels come
 * from the shared HR lookups and tones from the two tables here. A code that cannot be resolved
 * ends in one common entry that asks the reader to refresh, so a raw code is not shown as a
 * status.
 */
import type { HrRecordKind } from '@/api/hr/record-kinds';
import { hrCodeLabel, hrStatusLabel } from '@/api/hr/record-labels';
import type { CrmEnumEntry, SemanticTone } from '@/shared/crm-enum';

const HR_READONLY_STATUS_TONES: Readonly<Record<string, SemanticTone>> = {
  ACTIVE: 'success',
  APPLIED: 'success',
  APPROVED: 'success',
  COMPLETE: 'success',
  CONFIRMED: 'success',
  HIRED: 'success',
  INTERVIEW: 'info',
  OFFERED: 'warning',
  OPEN: 'success',
  PUBLISHED: 'success',
  REJECTED: 'danger',
  SCHEDULED: 'info',
  SCREENING: 'info',
  SUBMITTED: 'warning',
};

const EMPLOYMENT_STATE_TONES: Readonly<Record<string, SemanticTone>> = {
  EXITED: 'neutral',
  NO_PROFILE: 'neutral',
  PRE_ENTRY: 'warning',
  PROBATION: 'info',
  REGULAR: 'success',
};

const unknown: CrmEnumEntry = {
  description: '状态需要刷新后核对。',
  known: false,
  label: '状态待核实',
  semantic: 'neutral',
};

/**
 * The default applies when the tone is undefined, so a status with a label but no tone in the
 * table is drawn neutral.
 */
const known = (label: string, semantic: SemanticTone = 'neutral'): CrmEnumEntry => ({
  description: `状态为“${label}”。`,
  known: true,
  label,
  semantic,
});

/** The status of a record as a tag. */
export function hrReadonlyStatus(kind: HrRecordKind, status: string): CrmEnumEntry {
  const label = hrStatusLabel(kind, status);
  // A label equal to the code means that no wording was found for it.
  if (!status || label === status) return unknown;
  // A candidate who has applied is at the start, not at the end.
  const starts = kind === 'CANDIDATE' && status === 'APPLIED';
  // APPLIED is therefore 'info' for a candidate and 'success' for every other kind.
  return known(label, starts ? 'info' : HR_READONLY_STATUS_TONES[status]);
}

/** Where an employee stands. */
export function employmentStateEntry(state: unknown): CrmEnumEntry {
  // Null and undefined become an empty text, which has no tone and so ends as unknown.
  const code = String(state ?? '');
  // `Object.hasOwn` keeps inherited names out: 'toString' would otherwise find a function on the
  // prototype and pass for a tone.
  const tone = Object.hasOwn(EMPLOYMENT_STATE_TONES, code)
    ? EMPLOYMENT_STATE_TONES[code]
    : undefined;
  return tone ? known(hrCodeLabel(code), tone) : unknown;
}
