/*
 * Makes the form an author writes in, either empty or from a stored record, and condenses a record
 * into a string by which two of its states can be compared.
 */
import type { ContentDraft, ContentRecord } from '@/api/office/office-content';
import { toLocalDateTimeInput } from '@/shared/date-time-input';
import { copyContent } from '@/shared/same-content';

/** What an author writes */
export type ContentForm = Omit<ContentDraft, 'expectedVersion'>;

/**
 * A function, so that every form has its own arrays and the date is that of the moment it is
 * opened.
 */
export const emptyForm = (): ContentForm => ({
  businessDate: toLocalDateTimeInput(new Date()).slice(0, 10),
  content: '',
  nextPlan: '',
  periodType: 'DAILY',
  recipients: [],
  references: [],
  title: '',
});

/**
 * An empty date becomes today, a missing period DAILY, and recipients shrink to their user ids.
 */
export function formOf(record: ContentRecord): ContentForm {
  const { businessDate, content, nextPlan, periodType, recipients, references, title } = record;
  return {
    businessDate: businessDate || emptyForm().businessDate,
    content,
    nextPlan: nextPlan ?? '',
    periodType: periodType ?? 'DAILY',
    recipients: recipients.map(({ userId }) => userId),
    references: copyContent(references),
    title,
  };
}

/** What readers say about a document need not move its version. */
export const stateOf = ({ comments, liked, recipients, version }: ContentRecord): string =>
  JSON.stringify([version, liked, comments.map(({ id }) => id), recipients]);
