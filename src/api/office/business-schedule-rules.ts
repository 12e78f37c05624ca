import { readLocalDateTime, toLocalDateTimeInput } from '@/shared/date-time-input';
import { asUuid } from '@/shared/random';

import { visibleIdentityValue } from '@/framework/auth/user-identity';

import { CRM_TAKEOVER_CONFIG } from '../request';
import { listSalesCalendarNodesApi } from '../sales/calendar-nodes';
import type { BusinessNode, BusinessNodeType } from '../sales/calendar-nodes';
import { LONGEST_EVENT_MS } from './event-rules';
import type { EventFormModel } from './calendar-rules';
import type { BusinessEventDraft, BusinessSource, SchedulableSourceType } from './business-events';
import { isOverdueSource } from './overdue-sources';

export { isOverdueSource };

/** What can be given a time in the calendar; return visits have a page of their own. */
export const SCHEDULABLE_SOURCE_TYPES: readonly SchedulableSourceType[] = Object.freeze([
  'FOLLOW_UP_DUE',
  'PAYMENT_PLAN_DUE',
  'CONTRACT_EXPIRING',
]);

/** The input values of the schedule pages. */
export type BusinessScheduleForm = EventFormModel;

const followedUp = ['CUSTOMER', 'LEAD', 'OPPORTUNITY'];

/** The address query of the page where a node gets its event; none for what has no place there. */
export function businessScheduleQuery({
  source: { key, type },
}: Pick<BusinessNode, 'source'>): null | { sourceId: string; sourceType: SchedulableSourceType } {
  const sourceType = SCHEDULABLE_SOURCE_TYPES.find((known) => known === type);
  const sourceId = key.startsWith(`${type}:`) && asUuid(key.slice(type.length + 1));
  return sourceType && sourceId ? { sourceId, sourceType } : null;
}

/** The record's name, or nothing where it has none that can be read. */
export function businessNodeName({ reference, source }: BusinessNode): string {
  const name = visibleIdentityValue(reference);
  return name === source.entityId || name === source.key ? '' : name;
}

/** What a new event is called: its kind and the name of the record that it is for. */
export async function eventTitleFor(
  kind: string,
  type: BusinessNodeType,
  id: string,
): Promise<string> {
  const found = await listSalesCalendarNodesApi(90, CRM_TAKEOVER_CONFIG).catch(() => undefined);
  const node = found?.items.find(({ source }) => source.key === `${type}:${id}`);
  return [kind, node && businessNodeName(node)].filter(Boolean).join(' · ').slice(0, 200);
}

export const isSourceVersion = (version: unknown): boolean =>
  typeof version === 'string' && /^[\da-f]{64}$/.test(version);

/** Whether the service told of the asked source, and of nobody else's. */
export function isValidBusinessSource(
  source: BusinessSource,
  expected: { id: string; tenantId: string; type: string; userId: string },
): boolean {
  const { dueAt, dueDate, entityId, entityType, id, timeBasis, type } = source;
  const known =
    id === expected.id &&
    type === expected.type &&
    source.tenantId === expected.tenantId &&
    source.ownerUserId === expected.userId &&
    asUuid(entityId) !== null &&
    isSourceVersion(source.version) &&
    isMoment(source.observedAt);
  if (!known) return false;
  if (type === 'FOLLOW_UP_DUE') {
    return (
      timeBasis === 'INSTANT' &&
      dueDate === null &&
      isMoment(dueAt) &&
      followedUp.includes(entityType)
    );
  }
  return (
    timeBasis === 'BUSINESS_DATE' &&
    dueAt === null &&
    /^\d{4}-\d{2}-\d{2}$/.test(dueDate ?? '') &&
    entityId === id &&
    entityType === (type === 'PAYMENT_PLAN_DUE' ? 'PAYMENT_PLAN' : 'CONTRACT')
  );
}

/** The start of the event of something overdue, or an error: what has gone by is no time for it. */
export function catchUpStart(startAt: string, now = Date.now()): number {
  const start = readLocalDateTime(startAt);
  // The field knows no seconds.
  if (!(start > now - 60_000)) throw new Error('此事项已过期，请选择现在以后的开始时间。');
  return start;
}

/** What is sent to make or to move the event, or an error with what is wrong with the form. */
export function buildBusinessEventDraft(
  source: BusinessSource,
  form: BusinessScheduleForm,
  timeZone: string,
  now = Date.now(),
): BusinessEventDraft {
  const title = form.title.trim();
  const overdue = isOverdueSource(source, now);
  const byDay = !overdue && source.timeBasis === 'BUSINESS_DATE';
  const typed = overdue || byDay;
  const start = typed ? new Date(form.startAt).getTime() : Date.parse(source.dueAt ?? '');
  const end = new Date(form.endAt).getTime();
  if (!isEventText({ ...form, title }) || !isEventSpan(start, end)) {
    throw new Error('请填写有效标题和起止时间，日程最长31天。');
  }
  if (overdue) catchUpStart(form.startAt, now);
  if (
    byDay &&
    (form.startAt.slice(0, 10) !== source.dueDate || Number.isNaN(readLocalDateTime(form.startAt)))
  ) {
    throw new Error('请明确选择业务日期当天的有效预约时刻。');
  }
  if (Number.isNaN(readLocalDateTime(form.endAt))) {
    throw new Error('结束时刻无效，请重新选择。');
  }
  return {
    description: form.description,
    endAt: new Date(end).toISOString(),
    location: form.location,
    sourceId: source.id,
    sourceType: source.type,
    sourceVersion: source.version,
    startAt: typed ? new Date(start).toISOString() : (source.dueAt ?? ''),
    timeZone,
    title,
  };
}

export function isEventText(form: Pick<EventFormModel, 'description' | 'location' | 'title'>) {
  const { description, location, title } = form;
  return (
    title !== '' && title.length <= 200 && description.length <= 4000 && location.length <= 300
  );
}

export function isEventSpan(start: number, end: number): boolean {
  return end > start && end - start <= LONGEST_EVENT_MS;
}

/** The start and the end of an event that keeps its length, as input values. */
export function movedSpan(
  start: string,
  event: { endAt: string; startAt: string },
): Pick<EventFormModel, 'endAt' | 'startAt'> {
  const end = Date.parse(start) + Date.parse(event.endAt) - Date.parse(event.startAt);
  return {
    endAt: toLocalDateTimeInput(new Date(end)),
    startAt: toLocalDateTimeInput(new Date(start)),
  };
}

export const deviceTimeZone = (): string => Intl.DateTimeFormat().resolvedOptions().timeZone;

function isMoment(text: null | string | undefined): boolean {
  return Boolean(text) && !Number.isNaN(Date.parse(text ?? ''));
}
