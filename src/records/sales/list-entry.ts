import type { LocationQuery } from 'vue-router';

import { formatShanghaiTime } from '@/shared/shanghai-time';

import type { ServerDataScope } from '../data-scope';

/** Query keys by which a dashboard opens a list on the records that it counted. */
export const SALES_LIST_ENTRY_QUERY_KEYS = Object.freeze([
  'asOf',
  'from',
  'metric',
  'metricValue',
  'owner',
  'scope',
  'source',
  'status',
  'to',
] as const);

/** Stands for all opportunities that are neither won nor lost. */
export const PIPELINE_STATUS = 'PIPELINE';

const SALES_LIST_ENTRY_METRICS = Object.freeze([
  'customers-active',
  'leads-new',
  'leads-week',
  'opportunities-pipeline',
  'opportunities-stage',
  'opportunities-won',
] as const);

export type SalesListEntryMetric = (typeof SALES_LIST_ENTRY_METRICS)[number];

/** Both days belong to the range. */
interface CreatedRange {
  from: string;
  to: string;
}

interface SalesListEntrySource {
  /** When the figure was worked out */
  asOf?: string;
  metric: SalesListEntryMetric;
  /** The figure that was tapped */
  value?: number;
}

export interface SalesListEntry {
  created: CreatedRange | null;
  ownerSelf: boolean;
  scope: '' | 'DEPARTMENT' | 'TENANT';
  source: null | SalesListEntrySource;
  status: string;
}

export interface SalesListEntryTarget {
  created?: CreatedRange | null;
  path: string;
  scope?: '' | ServerDataScope;
  source?: null | SalesListEntrySource;
  status?: string;
}

export function buildSalesListEntry({
  created,
  path,
  scope,
  source,
  status,
}: SalesListEntryTarget): {
  path: string;
  query: Record<string, string>;
} {
  const query: Record<string, string> = {};
  if (status) query.status = status;
  if (scope === 'SELF') query.owner = 'SELF';
  else if (scope) query.scope = scope;
  if (created && isDay(created.from) && isDay(created.to)) {
    query.from = created.from;
    query.to = created.to;
  }
  if (source) {
    query.source = 'overview';
    query.metric = source.metric;
    if (isCount(source.value)) query.metricValue = String(source.value);
    if (isInstant(source.asOf)) query.asOf = source.asOf;
  }
  return { path, query };
}

/** Keys that are malformed, or not allowed on the list, are left out. */
export function parseSalesListEntry(
  query: LocationQuery,
  allowedStatuses: readonly string[],
): SalesListEntry {
  const scope = query.scope === 'DEPARTMENT' || query.scope === 'TENANT' ? query.scope : '';
  return {
    created: readCreated(query),
    ownerSelf: query.owner === 'SELF' && !scope,
    scope,
    source: readSource(query),
    status: readStatus(query, allowedStatuses),
  };
}

/** The user to whom the entry narrows the list, or the empty text. */
export function listEntryOwner({ ownerSelf }: SalesListEntry, selfId: string): string {
  return ownerSelf ? selfId : '';
}

/** Tells above the list where it was opened from, and whether its total still fits the figure. */
export function listEntrySourceNote(
  { source }: SalesListEntry,
  label: string,
  total?: number,
  unit = '条',
): string {
  if (!source || !label) return '';
  const { asOf, value } = source;
  const time = formatShanghaiTime(asOf);
  const facts = [time && `截至 ${time}`, value !== undefined && `为 ${value} ${unit}`];
  const known = facts.filter(Boolean).join(' ');
  const changed = total !== undefined && value !== undefined && total !== value;
  return `来自今日经营：${label}${known && `，${known}`}${changed ? `；当前列表共 ${total} ${unit}` : ''}`;
}

function readStatus({ pipeline, status }: LocationQuery, allowed: readonly string[]): string {
  if (typeof status === 'string' && allowed.includes(status)) return status;
  return pipeline === 'true' && allowed.includes(PIPELINE_STATUS) ? PIPELINE_STATUS : '';
}

function readCreated({ from, to }: LocationQuery): CreatedRange | null {
  return isDay(from) && isDay(to) && from <= to ? { from, to } : null;
}

function readSource({ asOf, metric, metricValue, source }: LocationQuery) {
  const known = SALES_LIST_ENTRY_METRICS.find((key) => key === metric);
  if (source !== 'overview' || !known) return null;
  return {
    metric: known,
    ...(typeof metricValue === 'string' &&
      /^\d{1,9}$/.test(metricValue) && { value: Number(metricValue) }),
    ...(isInstant(asOf) && { asOf }),
  };
}

function isDay(value: unknown): value is string {
  return typeof value === 'string' && /^\d{4}-\d{2}-\d{2}$/.test(value);
}

function isInstant(value: unknown): value is string {
  return typeof value === 'string' && !Number.isNaN(Date.parse(value));
}

function isCount(value: unknown): boolean {
  return Number.isSafeInteger(value) && Number(value) >= 0;
}
