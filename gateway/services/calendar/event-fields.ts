/*
 * Compares time spans and checks what a user sent for an event. checkedEvent turns whatever is not
 * a string into an empty one, lets eventFaults judge the result and throws the faults that it
 * reports.
 */
import { eventFaults } from '../../../src/api/office/event-rules';
import type { OfficeEventFields } from '../../../src/api/office/events';
import { invalid } from '../../core/error';

export type Span = Pick<OfficeEventFields, 'endAt' | 'startAt'>;

/**
 * Spans that merely touch do not overlap: 09:00 to 10:00 leaves 10:00 to 11:00 free.
 */
export const overlap = (one: Span, other: Span): boolean =>
  Date.parse(one.startAt) < Date.parse(other.endAt) &&
  Date.parse(one.endAt) > Date.parse(other.startAt);

export const sameSpan = (one: Span, other: Span): boolean =>
  Date.parse(one.startAt) === Date.parse(other.startAt) &&
  Date.parse(one.endAt) === Date.parse(other.endAt);

/** What an event may hold; the times stay as they were written. */
export function checkedEvent(sent: Partial<OfficeEventFields>): OfficeEventFields {
  const text = (value: unknown) => (typeof value === 'string' ? value : '');
  const fields: OfficeEventFields = {
    description: text(sent.description),
    endAt: text(sent.endAt),
    location: text(sent.location),
    startAt: text(sent.startAt),
    title: text(sent.title).trim(),
  };
  const faults = eventFaults(fields, Date.parse);
  if (Object.keys(faults).length > 0) throw invalid(faults);
  return fields;
}
