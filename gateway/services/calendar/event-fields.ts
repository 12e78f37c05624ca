import type { OfficeEventFields } from '../../../src/api/office/events';
import { invalid } from '../../core/error';

const longest = 31 * 24 * 60 * 60 * 1000;

export type Span = Pick<OfficeEventFields, 'endAt' | 'startAt'>;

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
  const lasts = Date.parse(fields.endAt) - Date.parse(fields.startAt);
  if (!fields.title || fields.title.length > 200) throw invalid({ title: '标题须为1至200字。' });
  if (fields.description.length > 4000) throw invalid({ description: '说明最多4000字。' });
  if (fields.location.length > 300) throw invalid({ location: '地点最多300字。' });
  if (!(lasts > 0 && lasts <= longest)) {
    throw invalid({ endAt: '结束须晚于开始，日程最长31天。' });
  }
  return fields;
}
