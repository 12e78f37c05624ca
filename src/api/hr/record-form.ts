import { addDays, shanghaiLocalToIso, shanghaiToday } from '@/shared/shanghai-time';
import { toShanghaiDateTimeInput } from '@/shared/date-time-input';

import { HR_FIELD_SCHEMAS } from './record-fields';
import type { HrFieldSpec, HrMetric, SocialPolicyItem } from './record-fields';
import type { HrRecordKind } from './record-kinds';
import type { HrRecord } from './records';

/** By field key; further keys name the versions of linked records. */
export type HrFormData = Record<string, unknown>;

/** What is kept of a candidate unless the candidate agrees to more. */
const RETENTION_DAYS = 180;

export const newHrMetric = (): HrMetric => ({
  baseline: '0',
  direction: 'UP',
  maxScore: '100',
  maximum: '100',
  minimum: '0',
  name: '',
  objective: '',
  ownerUserId: '',
  target: '100',
  unit: '项',
  weight: '',
});

export const newSocialPolicyItem = (): SocialPolicyItem => ({
  calculation: 'RATE',
  category: 'SOCIAL',
  code: '',
  employeeFixed: '0',
  employeeRate: '0',
  employerFixed: '0',
  employerRate: '0',
  lowerBase: '0',
  name: '',
  upperBase: '100000000',
});

/** A version that a save sends along, by kind; the linked record may have changed meanwhile. */
const linkedVersions: Partial<Record<HrRecordKind, string>> = {
  CORRECTION: 'expectedAttendanceVersion',
  EMPLOYMENT: 'expectedProfileVersion',
  PAYROLL: 'expectedSocialVersion',
};

export function defaultHrFormData(kind: HrRecordKind): HrFormData {
  const entries = HR_FIELD_SCHEMAS[kind].map((field) => [field.key, emptyValue(field)]);
  return { ...Object.fromEntries(entries), ...startingValues(kind) };
}

function emptyValue({ key, type }: HrFieldSpec): unknown {
  if (type === 'dates' || type === 'members') return [];
  if (type === 'days') return [1, 2, 3, 4, 5];
  if (type === 'number') return key === 'headcount' ? 1 : 0;
  return '';
}

function startingValues(kind: HrRecordKind): HrFormData {
  switch (kind) {
    case 'CANDIDATE':
      return { retentionUntil: addDays(shanghaiToday(), RETENTION_DAYS) };
    case 'EMPLOYEE':
      return { workType: 'FULL_TIME' };
    case 'EMPLOYMENT':
      return { changeType: 'ENTRY' };
    case 'LEAVE':
      return { leaveType: 'PERSONAL' };
    case 'PERFORMANCE':
      return {
        method: 'KPI',
        metrics: [{ ...newHrMetric(), name: '工作完成', weight: '100.00' }],
      };
    case 'SHIFT':
      return { endTime: '18:00', startTime: '09:00' };
    case 'SOCIAL_POLICY':
      return { items: [], rounding: 'HALF_UP' };
    default:
      return {};
  }
}

/** The stored values to change; sensitive ones never come back, so their fields start empty. */
export function hrFormDataOf({ data, kind }: Pick<HrRecord, 'data' | 'kind'>): HrFormData {
  const stored = HR_FIELD_SCHEMAS[kind]
    .filter(({ key, sensitive }) => !sensitive && data[key] !== undefined && data[key] !== null)
    .map(({ key, type }) => [
      key,
      type === 'datetime' ? toShanghaiDateTimeInput(String(data[key])) : data[key],
    ]);
  const version = linkedVersions[kind];
  return {
    ...defaultHrFormData(kind),
    // Until somebody types one, the stored note stays.
    ...(kind === 'PAYROLL' && { note: undefined }),
    ...(kind === 'PERFORMANCE' && { method: 'LEGACY_MANUAL' }),
    ...Object.fromEntries(stored),
    ...(version && { [version]: data[version] }),
  };
}

/** What a save sends; throws for a time that cannot be read. */
export function buildHrRecordPayload(
  kind: HrRecordKind,
  form: HrFormData,
  replacesSensitive: boolean,
): HrFormData {
  const sent = HR_FIELD_SCHEMAS[kind]
    .filter(({ key, sensitive }) => {
      if (kind === 'CANDIDATE') return !sensitive || replacesSensitive;
      return !sensitive || form[key] !== undefined;
    })
    .map((field) => [field.key, valueToSend(field, form[field.key])]);
  const version = linkedVersions[kind];
  return {
    ...Object.fromEntries(sent),
    ...(form.method === 'LEGACY_MANUAL' && { metrics: normalizeHrMetrics(form.metrics) }),
    ...(version && form[version] !== undefined && { [version]: form[version] }),
  };
}

function valueToSend({ type }: HrFieldSpec, value: unknown): unknown {
  if (type === 'datetime') return fromHrDateTimeInput(String(value ?? ''));
  return (type === 'date' || type === 'record') && !value ? null : value;
}

/** The instant of a time on the clocks of Shanghai; nothing for an empty text. */
function fromHrDateTimeInput(text: string): null | string {
  if (!text) return null;
  const instant = text.endsWith('Z')
    ? Date.parse(text)
    : Date.parse(shanghaiLocalToIso(text) ?? '');
  if (Number.isNaN(instant)) throw new RangeError('时刻无效');
  return new Date(instant).toISOString();
}

/** Metrics that are scored by hand have a name and a weight. */
export function normalizeHrMetrics(value: unknown): Pick<HrMetric, 'name' | 'weight'>[] {
  const metrics = Array.isArray(value) ? (value as (null | Partial<HrMetric>)[]) : [];
  return metrics.map((metric) => ({
    name: String(metric?.name ?? ''),
    weight: String(metric?.weight ?? ''),
  }));
}
